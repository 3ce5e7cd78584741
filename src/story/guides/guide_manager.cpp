/*
 * Walks through the configured list of guides and keeps one of them current at a time.
 * `SetGuideNO` chooses where to begin and opens batches, `MakeCurrent` produces the guide of an
 * entry, and `ExcuteNextGuide` moves on once a guide has finished. The position lies in two
 * fields: `_currentGuideIndex` moves forward through the entries until `ClearGuide` resets it, and
 * `_clientGuideNO` limits how far it may go. Triggers are passed on to the current guide, and
 * `Update` polls it.
 */
#include "story/guides/guide_manager.h"

#include <utility>

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/manager/data_manager.h"
#include "records/guide_ca.h"
#include "records/guide_config.h"
#include "records/guide_config_ca.h"
#include "records/guide_config_fvo.h"
#include "story/guides/guide.h"
#include "story/produce_from.h"

namespace rail::story {

namespace {

const GuideCA& GuideOf(const GuideConfigFVO& entry) { return entry.guideId.RequireCA<GuideCA>(); }

bool StartUntriggered(Guide& guide) { return guide.IsActiveInMainScene() && guide.TryStart(); }

}  // namespace

void GuideManager::InitParams() {
    HOT_PATCH(GuideManager, InitParams);
    OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
    OEF::Instance().AddCantPauseLink(*this, {"RunDelays", [this] { RunDelays(); }});
}

void GuideManager::Clear() {
    HOT_PATCH(GuideManager, Clear);
    ManagerBase::Clear();
    ClearGuide();
}

void GuideManager::ClearGuide() {
    HOT_PATCH(GuideManager, ClearGuide);
    // Comes first and empties the list of guided panels, so their callbacks are no longer pending
    // when the guides are dropped.
    StopPanelGuide();
    _clientGuideNO = -1;
    _currentGuideIndex = 0;
    Drop(_currentGuide);
    _delays.clear();
    _isLastGuideInterrupt = _isInit = false;
    ClearClientGuide();
    // Dropping the guides has freed what unfinished ones blocked; this is the rest, left by
    // finished guides or by scripts without a guide. The list is emptied first, so a `free` that
    // reaches the manager can't change the list being walked.
    for (const Blocked& each : std::exchange(_blocked, {})) each.free();
    SetForbidBtnClick(false);
    RemoveTriggerPanelEvent();
}

void GuideManager::SetGuideNO(std::int32_t serverGuideNO) {
    HOT_PATCH(GuideManager, SetGuideNO, serverGuideNO);
    if (!_cbus->HasFactory("GuideFactory") || Config() == nullptr || Config()->skipGuide) return;
    // While a guide is live, or if the number is behind, nothing is selected anew. With 3 open and
    // its guide running, a 3 from the server opens the next batch and a 2 is ignored.
    if (_isInit && (Live(_currentGuide) != nullptr || _clientGuideNO > serverGuideNO)) {
        if (_clientGuideNO == serverGuideNO) OpenNextBatch();
        return;
    }
    for (const GuideConfigFVO& entry : RemainingEntries()) {
        // An interrupt guide restores what was on screen when the player left, so it only runs on entering the game.
        if (entry.guideNO > serverGuideNO && !(_isInit && GuideOf(entry).isRunInterrupt)) {
            Guide& guide = MakeCurrent(entry);
            _clientGuideNO = entry.guideNO;
            if (std::exchange(_isInit, true)) StartUntriggered(guide);
            return;
        }
        ++_currentGuideIndex;
    }
}

void GuideManager::ExcuteNextGuide() {
    HOT_PATCH(GuideManager, ExcuteNextGuide);
    // Read before the drop, since the record is reached through the guide.
    const std::int32_t assignedId = Live(_currentGuide) != nullptr ? _currentGuide->ca().assignGuideId.id : -1;
    Drop(_currentGuide);
    // The first remaining entry is the guide that just ended, so the second decides. With the
    // numbers 2, 2, 3 and 2 open, the second guide follows the first, but 3 has to wait for the
    // server.
    while (RemainingEntries().size() > 1 && RemainingEntries()[1].guideNO <= _clientGuideNO) {
        ++_currentGuideIndex;
        if (assignedId >= 1) {
            // An assigned guide is taken as it is, without the tests for interrupt guides below.
            SkipToAssigned(assignedId);
        } else if (_isInit) {
            const GuideCA& next = GuideOf(RemainingEntries().front());
            // The exchange uses the flag up, so an interrupt guide causes one such skip at most.
            if (next.isInterruptedSkip && std::exchange(_isLastGuideInterrupt, false)) continue;
            // An interrupt guide follows only directly after another one.
            if (next.isRunInterrupt && !_isLastGuideInterrupt) continue;
        }
        // A guide with a trigger becomes current without starting, and then waits for it.
        StartUntriggered(MakeCurrent(RemainingEntries().front()));
        return;
    }
}

bool GuideManager::ExcuteGuideInMainScene() {
    HOT_PATCH(GuideManager, ExcuteGuideInMainScene);
    return Live(_currentGuide) != nullptr && StartUntriggered(*_currentGuide);
}

bool GuideManager::ForceTryExecuteGuide() {
    HOT_PATCH(GuideManager, ForceTryExecuteGuide);
    return Live(_currentGuide) != nullptr && _currentGuide->TryStart();
}

void GuideManager::PanelBtnClick() {
    HOT_PATCH(GuideManager, PanelBtnClick);
    // Polls at once, so a click that completes an order needn't wait for the next update.
    UpdateCurrentGuide();
}

void GuideManager::ProtocolCallback(const String& protocol) {
    HOT_PATCH(GuideManager, ProtocolCallback, protocol);
    if (Guide* guide = Live(_currentGuide)) guide->ProtocolCallback(protocol);
}

void GuideManager::CompleteQuestCallBack(const std::vector<std::int32_t>& questIds) {
    HOT_PATCH(GuideManager, CompleteQuestCallBack, questIds);
    if (Guide* guide = Live(_currentGuide)) guide->CompleteQuest(questIds);
}

void GuideManager::TriggerMeetEvent(std::int32_t eventId) {
    HOT_PATCH(GuideManager, TriggerMeetEvent, eventId);
    if (Guide* guide = Live(_currentGuide)) guide->TriggerOnMeetEvent(eventId);
}

std::int32_t GuideManager::GetNextStepGuideNo(std::int32_t step) const {
    std::int32_t number = 0;
    for (const GuideConfigFVO& entry : RemainingEntries()) {
        if (step < 1) break;
        // Entries are counted, not batches: with 2 open and 3, 3, 4 to come, the steps 1 and 2
        // both give 3, and step 3 gives 4.
        if (entry.guideNO <= _clientGuideNO) continue;
        number = entry.guideNO;
        --step;
    }
    return number;
}

std::int32_t GuideManager::GetCurrentClientGuideNO() const {
    // The guide's own number may be lower than the open one, as the next batch can open while it
    // still runs.
    return Live(_currentGuide) != nullptr ? _currentGuide->recordGuideNo : _clientGuideNO;
}

bool GuideManager::GetCurrentGuideIsRunInterrupt() const {
    return Live(_currentGuide) != nullptr && _currentGuide->ca().isRunInterrupt;
}

Guide* GuideManager::Live(const Ref<Guide>& guide) { return guide && !guide->isRecycled ? guide.Get() : nullptr; }

void GuideManager::Drop(Ref<Guide>& guide) {
    // The field is emptied first, so whatever the cleanup calls no longer finds the guide there.
    const Ref<Guide> dropped = std::exchange(guide, nullptr);
    if (!dropped) return;
    // A finished guide leaves its delays and blocks behind, because a later guide may be the one
    // to end them.
    if (!dropped->isFinish) {
        std::erase_if(_delays, [&](const DelayedAction& each) { return each.guide == dropped; });
        FreeBlocked(*dropped);
    }
    std::erase_if(_guidePanelList, [&](const GuidedPanel& panel) {
        if (panel.guide != dropped) return false;
        FreePanel(panel.url);
        return true;
    });
    dropped->Recycle();
}

void GuideManager::Update() {
    HOT_PATCH(GuideManager, Update);
    // Runs before the guides are polled, so an order that a closed panel's callback completes can
    // be followed up in the same update.
    GoOnWithoutClosedPanels();
    UpdateCurrentGuide();
    UpdateClientGuide();
}

void GuideManager::UpdateCurrentGuide() {
    if (Guide* guide = Live(_currentGuide)) guide->Update();
    // Its orders may have replaced it.
    if (Live(_currentGuide) != nullptr && _currentGuide->isFinish) ExcuteNextGuide();
}

void GuideManager::OpenNextBatch() {
    for (const GuideConfigFVO& entry : RemainingEntries()) {
        // Only the limit is raised. The current guide stays, and `ExcuteNextGuide` reaches the new
        // entries after it.
        if (entry.guideNO <= _clientGuideNO || GuideOf(entry).isRunInterrupt) continue;
        _clientGuideNO = entry.guideNO;
        return;
    }
}

// Stays at the current entry if the open batches don't have that guide.
void GuideManager::SkipToAssigned(std::int32_t guideId) {
    const std::span<const GuideConfigFVO> entries = RemainingEntries();
    for (std::size_t i = 0; i < entries.size() && entries[i].guideNO <= _clientGuideNO; ++i) {
        if (entries[i].guideId.id != guideId) continue;
        // `i` counts from the current entry: at index 4, a match at 2 moves to 6.
        _currentGuideIndex += i;
        return;
    }
}

Guide& GuideManager::MakeCurrent(const GuideConfigFVO& entry) {
    Guide& guide = ProduceFrom<Guide>("GuideFactory", entry.guideId.id);
    guide.recordGuideNo = entry.guideNO;
    Drop(_currentGuide);
    _currentGuide = guide;
    // Kept in the manager, because `ExcuteNextGuide` needs it after the guide has been dropped.
    _isLastGuideInterrupt = guide.ca().isRunInterrupt;
    return guide;
}

// No client-only guide runs beside the current one.
Guide* GuideManager::RunningGuide() const {
    return IsCurrentGuideRunning() ? _currentGuide.Get() : Live(_clientOnlyGuide);
}

// A finished guide still counts until it is dropped, since `isRunning` stays set.
bool GuideManager::IsCurrentGuideRunning() const { return Live(_currentGuide) != nullptr && _currentGuide->isRunning; }

const GuideConfigCA* GuideManager::Config() const {
    const GuideConfig* config = _cbus->Get<DataManager>().guideConfig.Get();
    return config == nullptr ? nullptr : &config->ca();
}

std::span<const GuideConfigFVO> GuideManager::RemainingEntries() const {
    const GuideConfigCA* config = Config();
    // An empty span, without tables or past the end, lets the callers' loops simply do nothing.
    if (config == nullptr || _currentGuideIndex >= config->guideList.size()) return {};
    return {config->guideList.begin() + _currentGuideIndex, config->guideList.end()};
}

}  // namespace rail::story
