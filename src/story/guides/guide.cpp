/*
 * Runs the orders of one guide record. A trigger leads to `TryStart`, which checks the
 * requirements and lets `ExcuteOrder` pass orders to Lua until one is still pending. From then on
 * `Update` polls that order and resumes the list when it is done. `_orderIndex` carries the
 * position between these calls and already points past the order being waited for. Lua may recycle
 * the guide during a call, so the loop over the orders tests `isRecycled` on each round.
 */
#include "story/guides/guide.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/split.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/log/log.h"
#include "engine/time/clock.h"
#include "records/guide_ca.h"
#include "records/guide_fvo.h"
#include "story/guides/guide_manager.h"
#include "ui/panels/loading_manager.h"

namespace rail::story {

namespace {

// Only orders that jump in a circle without ever waiting get this far.
constexpr int maxOrdersAtOnce = 10'000;

// Ids count from 1; 0 and negative ids mean that the record leaves the reference empty.
bool IsSet(const FactoryOrder& reference) { return reference.id >= 1; }

// Asks the scripts about an order. If they throw, that is logged and `otherwise` returned: they would throw again in
// every step, and an exception ends the step for the rest of the game.
template <class T, class Question>
T AnswerOr(T otherwise, const Guide& guide, std::size_t orderNumber, const Question& question) {
    try {
        return question();
    } catch (const Exception& error) {
        engine::Log::Error(
            Format("order {0} of the guide {1} failed: {2}", orderNumber, guide.ca().DebugName(), error.what()));
        // The call that failed might have been the one that frees what the guide blocks.
        if (!guide.isRecycled) CBus::Instance().Get<GuideManager>().FreeBlocked(guide);
        return otherwise;
    }
}

}  // namespace

void Guide::Init() {
    HOT_PATCH(Guide, Init);
    Product::Init();
    _eventManager = _cbus->Get<EventManager>();
    _luaManager = _cbus->Get<LuaManager>();
    if (ca().triggerPanelName.IsNullOrEmpty()) return;
    // `A#B` makes the opening of either panel a trigger.
    for (const std::string_view url : Split(ca().triggerPanelName, "#")) triggerPanelNames.emplace_back(url);
}

void Guide::InitParams() {
    HOT_PATCH(Guide, InitParams);
    Product::InitParams();
    if (!triggerPanelNames.empty()) _eventManager->AddListener(Events::OpenPanel, *this, &Guide::OpenPanel);
    if (ca().isEndLoading) _eventManager->AddListener(Events::CloseLoading, *this, &Guide::CloseLoading);
    isRunning = isFinish = waitLoading = false;
    recordGuideNo = -1;
    _timer = 0;
    // 0 means that the first order is still to come, and `Update` neither counts time nor polls
    // until then.
    _orderIndex = 0;
}

void Guide::RecyclePrivate() {
    HOT_PATCH(Guide, RecyclePrivate);
    // The event manager may have been cleared first, and throws for an event without listeners.
    if (_eventManager && _eventManager->HasListener(Enum_Event::OpenPanel)) {
        _eventManager->RemoveListener(Events::OpenPanel, *this, &Guide::OpenPanel);
    }
    if (_eventManager && _eventManager->HasListener(Enum_Event::CloseLoading)) {
        _eventManager->RemoveListener(Events::CloseLoading, *this, &Guide::CloseLoading);
    }
    Product::RecyclePrivate();
}

bool Guide::ExcuteTest() {
    HOT_PATCH(Guide, ExcuteTest);
    // A broadcast that is under way still reaches a guide that an earlier listener recycled.
    if (isRunning || isRecycled || !MeetsRequirements()) return false;
    // Tested last, so `waitLoading` is set only if nothing but the loading screen stands in the
    // way; `CloseLoading` relies on that.
    if (ca().isEndLoading && _cbus->Get<ui::LoadingManager>().isLoading) {
        waitLoading = true;
        return false;
    }
    return true;
}

void Guide::ExcuteOrder() {
    HOT_PATCH(Guide, ExcuteOrder);
    const Ref<LuaManager> lua = _luaManager;
    const RecordList<GuideFVO>& orders = ca().orderList;
    // Any call into Lua may recycle the guide, for example by logging out.
    for (int count = 0; !isRecycled; ++count) {
        // The count covers one call. An order that has to wait ends the call, so a loop with a
        // pause in it isn't cut off.
        if (count == maxOrdersAtOnce) {
            engine::Log::Error(Format("the orders of the guide {0} jump in a circle; ending it", ca().DebugName()));
            _orderIndex = orders.size();
        }
        // Comes before the first order, and again if a jump leads back to it. An empty list also
        // reports its number and then finishes at once.
        if (_orderIndex == 0) ReSendGuideNo();
        if (isRecycled || _orderIndex >= orders.size()) {
            isFinish = true;
            return;
        }
        // Must be set before Lua is called: `GuideManager::RunningGuide` reads it to tell on whose
        // behalf an order blocks something.
        isRunning = true;
        const bool hasStarted = AnswerOr(false, *this, _orderIndex + 1, [&] {
            lua->ExcuteGuideOrder(orders[_orderIndex].orderId.id);
            return true;
        });
        // From here on the index equals the one-based number of the order just handed over, which
        // is what the log messages below print.
        ++_orderIndex;
        // An order that threw is neither waited for nor asked for a jump; the next one follows.
        if (!hasStarted) continue;
        if (isRecycled || !IsOrderFinish()) return;
        const std::int32_t target = AnswerOr(-1, *this, _orderIndex, [&] { return lua->GetJumpToOrderId(); });
        // A negative target just goes on to the next order. With the orders 10, 20, 30, a jump to
        // 10 after 20 turns the index from 2 to 0, while an unlisted id turns it into 3 and so
        // ends the guide.
        if (target >= 0) _orderIndex = IndexOfOrder(target);
    }
}

bool Guide::TryStart() {
    if (!ExcuteTest()) return false;
    ExcuteOrder();
    return true;
}

void Guide::Update() {
    HOT_PATCH(Guide, Update);
    if (_orderIndex == 0) return;
    _timer += engine::Clock::Get().DeltaTime();
    if (IsOrderFinish()) ExcuteOrder();
}

bool Guide::IsOrderFinish() const {
    // A poll that throws counts as finished, so the guide moves on instead of waiting forever.
    return AnswerOr(true, *this, _orderIndex, [&] { return _luaManager->IsOrderFinish(); });
}

void Guide::OpenPanel(String name) {
    HOT_PATCH(Guide, OpenPanel, name);
    if (std::ranges::count(triggerPanelNames, name) != 0) TryStart();
}

void Guide::ProtocolCallback(const String& protocol) {
    HOT_PATCH(Guide, ProtocolCallback, protocol);
    // Without the first test, an empty name would match a record that has no protocol trigger.
    if (!protocol.IsNullOrEmpty() && protocol == ca().triggerProtocol) TryStart();
}

void Guide::TriggerOnMeetEvent(std::int32_t eventId) {
    HOT_PATCH(Guide, TriggerOnMeetEvent, eventId);
    if (IsSet(ca().triggerMeetEvent) && ca().triggerMeetEvent.id == eventId) TryStart();
}

void Guide::CompleteQuest(const std::vector<std::int32_t>& questIds) {
    HOT_PATCH(Guide, CompleteQuest, questIds);
    if (IsSet(ca().triggerQuest) && std::ranges::count(questIds, ca().triggerQuest.id) != 0) TryStart();
}

void Guide::CloseLoading() {
    HOT_PATCH(Guide, CloseLoading);
    if (!ca().isEndLoading || !waitLoading) return;
    waitLoading = false;
    // The requirements aren't tested again, as they were met when `waitLoading` was set.
    if (!isRunning) ExcuteOrder();  // a trigger may have started it while the screen was fading out
}

void Guide::ReSendGuideNo() {
    HOT_PATCH(Guide, ReSendGuideNo);
    if (ca().apiName.IsNullOrEmpty() || recordGuideNo < 1) return;
    // The time is 0 at the first start; after a jump back to the first order it is what has passed
    // since, with 12.8 seconds sent as 12.
    _luaManager->SendGuideNO(ca().apiName, recordGuideNo, static_cast<int>(_timer), false);
}

bool Guide::IsActiveInMainScene() const {
    const GuideCA& record = ca();
    return record.triggerPanelName.IsNullOrEmpty() && record.triggerProtocol.IsNullOrEmpty() &&
           record.triggerQuest.id < 0 && record.triggerMeetEvent.id < 0;
}

bool Guide::MeetsRequirements() const {
    const LuaManager& lua = *_luaManager;
    const GuideCA& record = ca();
    if (IsSet(record.levelFinishedFO) && !lua.IsLevelFinished(record.levelFinishedFO.id)) return false;
    if (lua.GetPlayerLevel() < record.playerLevel) return false;
    if (IsSet(record.reachStation) && !lua.IsReachStation(record.reachStation.id)) return false;
    if (IsSet(record.completeQuest) && !lua.IsQuestComplete(record.completeQuest.id)) return false;
    if (record.curStationRepLvLimit >= 1 && lua.IsStationRepLvLimit(record.curStationRepLvLimit)) return false;
    // The script has the last word, and is asked only if it has bound a check.
    return !lua.LuaCheckCanExecute || lua.LuaCheckCanExecute(record.id);
}

std::size_t Guide::IndexOfOrder(std::int32_t orderId) const {
    const RecordList<GuideFVO>& orders = ca().orderList;
    // An unlisted id yields the end iterator, whose distance from the start is the list's size. Of
    // duplicates, the first counts.
    const GuideFVO* found = std::ranges::find(orders, FactoryOrder(orderId), &GuideFVO::orderId);
    return static_cast<std::size_t>(found - orders.begin());
}

}  // namespace rail::story
