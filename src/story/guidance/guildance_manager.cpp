/*
 * Owns the list of guidances of the current stage and decides when that stage is complete.
 * CreateStageStartGuildance fills the list, each guidance removes itself through RemoveGuildance
 * after its last order, and the removal that empties the list calls the stage's callback.
 * Guidances that are dropped instead go through Drop, which recycles them and gives back what they
 * hold without completing the stage. Two frame links broadcast the events that drive the time
 * conditions.
 */
#include "story/guidance/guildance_manager.h"

#include <algorithm>
#include <utility>

#include "battle/events.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "records/level_guildance_fvo.h"
#include "story/guidance/guildance.h"
#include "story/guidance/peers.h"
#include "story/produce_from.h"

namespace rail::story {

void GuildanceManager::InitParams() {
    HOT_PATCH(GuildanceManager, InitParams);
    _eventManager = _cbus->Get<EventManager>();
    OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
    OEF::Instance().AddCantPauseLink(*this, {"UpdateCantPause", [this] { UpdateCantPause(); }});
    isGuild = false;
}

void GuildanceManager::Clear() {
    HOT_PATCH(GuildanceManager, Clear);
    // GameOver may spare one guidance, which the next line then drops.
    GameOver();
    ClearGuildance();
    LessonHolds::GiveBackAll(*this);  // what a lesson has taken after the battle's end, or a script by an order alone
    _excutedGuildanceID.clear();
    OEF::Instance().Remove(*this);
    ManagerBase::Clear();
}

void GuildanceManager::GameOver() {
    HOT_PATCH(GuildanceManager, GameOver);
    // Cleared first, so a guidance that is spared below and completes later calls nothing.
    _completeFunc = nullptr;
    isGuild = false;
    const auto hasEndedIt = [](const Ref<Guildance>& each) { return each && each->IsStartingOrder(); };
    const auto teacher = std::ranges::find_if(_lastGuildanceList, hasEndedIt);
    // A guidance whose order is just starting is kept, since its CreateOrder may still be running;
    // with no such guidance all are dropped.
    teacher == _lastGuildanceList.end() ? ClearGuildance() : RemoveAllGuildanceExceptSefe(**teacher);
    // The flag is taken back here, so a second GameOver gives nothing back unless CreateGuildance
    // has run in between.
    if (std::exchange(_hasTaught, false)) LessonHolds::GiveBackAll(*this);
}

void GuildanceManager::CreateStageStartGuildance(std::span<const LevelGuildanceFVO> list,
                                                 std::function<void()> onComplete) {
    HOT_PATCH(GuildanceManager, CreateStageStartGuildance, list, onComplete);
    isGuild = true;
    ClearGuildance();
    _completeFunc = std::move(onComplete);

    // A guidance may complete as it is created, which must not end the stage before the others exist.
    _isCreatingStage = true;
    try {
        for (const LevelGuildanceFVO& row : list) CreateGuildance(row.guildanceID.id);
    } catch (...) {
        // Left set, it would keep every later removal from completing a stage.
        _isCreatingStage = false;
        throw;
    }
    _isCreatingStage = false;
    // If the list was empty or held only ids below 1, the stage completes right here.
    CompleteIfNoneIsLeft();
}

void GuildanceManager::CreateGuildance(std::int32_t id) {
    HOT_PATCH(GuildanceManager, CreateGuildance, id);
    if (id < 1) return;
    _hasTaught = true;
    Guildance& guildance = ProduceFrom<Guildance>("GuildanceFactory", id);
    // It has to be in the list before UpgradeState, which may complete it at once: the removal
    // would otherwise miss it, and a recycled entry would be added afterwards.
    _lastGuildanceList.emplace_back(guildance);
    guildance.UpgradeState(nullptr);
}

void GuildanceManager::RemoveGuildance(Guildance& guildance) {
    HOT_PATCH(GuildanceManager, RemoveGuildance, guildance);
    // Recycled first, because the sweep that follows finds it by isRecycled.
    guildance.Recycle();
    CompleteIfNoneIsLeft();
}

void GuildanceManager::CompleteIfNoneIsLeft() {
    std::erase_if(_lastGuildanceList, [](const Ref<Guildance>& each) { return !each || each->isRecycled; });
    if (_lastGuildanceList.empty() && !_isCreatingStage) Complete();
}

void GuildanceManager::RemoveAllGuildanceExceptSefe(const Guildance& guildance) {
    HOT_PATCH(GuildanceManager, RemoveAllGuildanceExceptSefe, guildance);
    std::vector<Ref<Guildance>> dropped = std::exchange(_lastGuildanceList, {});
    const auto isSelf = [&](const Ref<Guildance>& each) { return each.Get() == &guildance; };
    std::ranges::copy_if(dropped, std::back_inserter(_lastGuildanceList), isSelf);
    std::erase_if(dropped, isSelf);
    LessonHolds::Records remaining;
    // What the kept guidance's own record leads to is collected too, so that GiveBack can tell it
    // from what only the dropped ones hold.
    LessonHolds::Collect(&guildance.ca(), remaining);
    Drop(dropped, remaining);
}

void GuildanceManager::ClearGuildance() {
    HOT_PATCH(GuildanceManager, ClearGuildance);
    std::vector<Ref<Guildance>> dropped = std::exchange(_lastGuildanceList, {});
    // The newest guidance is dropped first.
    std::ranges::reverse(dropped);
    Drop(dropped, {});
}

void GuildanceManager::Drop(const std::vector<Ref<Guildance>>& guidances, const LessonHolds::Records& remaining) {
    LessonHolds::Records dropped;
    for (const Ref<Guildance>& each : guidances) {
        if (!each || each->isRecycled) continue;
        if (!_cbus->IsClearing) LessonHolds::Collect(&each->ca(), dropped);  // or the other tables may be gone
        each->Recycle();
    }
    // Runs after all of them are recycled. While the bus is clearing, nothing has been collected
    // and the dropped set is empty.
    LessonHolds::GiveBack(*this, dropped, remaining);
}

void GuildanceManager::AddExcutedGuildance(std::int32_t id) {
    HOT_PATCH(GuildanceManager, AddExcutedGuildance, id);
    _excutedGuildanceID.push_back(id);
}

void GuildanceManager::Complete() {
    HOT_PATCH(GuildanceManager, Complete);
    // Must come before the callback, which may start a stage that sets it to true again.
    isGuild = false;
    // A copy, because the callback may start the next stage.
    if (const std::function<void()> callback = _completeFunc) callback();
}

void GuildanceManager::PauseGame(bool isPaused) { OEF::Instance().pauses.Set(*this, isPaused); }

void GuildanceManager::Update() {
    HOT_PATCH(GuildanceManager, Update);
    _eventManager->Broadcast(Events::GuildanceCondition_Time);
}

void GuildanceManager::UpdateCantPause() {
    HOT_PATCH(GuildanceManager, UpdateCantPause);
    _eventManager->Broadcast(Events::GuildanceCondition_TimeCantPause);
    // Counted after the broadcast: a guidance created by it stores, say, 5 and finds 6 in its own
    // Update, while one created later stores 6 and waits until the count is 7.
    ++_updateCount;
}

bool GuildanceManager::IsExcuted(std::int32_t id) const {
    return std::ranges::find(_excutedGuildanceID, id) != _excutedGuildanceID.end();
}

}  // namespace rail::story
