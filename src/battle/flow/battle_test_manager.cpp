/*
 * Connects battle events to Lua functions and passes leader card requests on to the current
 * player's cards. `InitLuaDelegate` has to bind the functions before a recording can start, and
 * the battle's peers must be bound too, since the events come from there. Each started recording
 * is listed until `RemoveEventListener` or `Clear` takes it out of both the event manager and the
 * list.
 */
#include "battle/flow/battle_test_manager.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/lua/environment.h"

namespace rail::battle {

void BattleTestManager::Clear() {
    HOT_PATCH(BattleTestManager, Clear);
    ManagerBase::Clear();
    while (!_recordings.empty()) {
        // A copy, because `RemoveEventListener` erases the entry from the vector and a reference
        // into it would dangle. Each round removes one entry, which ends the loop. With recordings
        // left, this needs `Peers().events`, so it has to run before the peers are unbound.
        const Recording last = _recordings.back();
        RemoveEventListener(last.event, last.listener);
    }
    _calls.Clear();
}

void BattleTestManager::InitLuaDelegate() {
    HOT_PATCH(BattleTestManager, InitLuaDelegate);
    _calls.Bind(*_cbus->luaEnv().Global());
}

// The parameters of the listener come from the signature of the Lua call, so an event has to be
// raised with the arguments that its function declares.
template <class... A>
BattleTestManager::Listener BattleTestManager::StartRecord(Enum_Event event,
                                                           const engine::LuaCall<void(A...)>& function) {
    if (!function) {
        throw InvalidOperationException(Format("Can't record: {0} is not bound, see InitLuaDelegate", function.Name()));
    }
    // A script may keep the listener for longer than this manager lives.
    const Listener listener = MakeShared<BoundFunction<void, A...>>([manager = Ref(this), &function](A... arguments) {
        // `function` is a member of the manager, captured by reference, so it may be touched only
        // after this test has shown that the manager still exists.
        if (manager) function.CallIfBound(arguments...);
    });
    Peers().events->AddListener(event, EventListener(listener));
    // Without this entry neither `Clear` nor `RemoveEventListener` would find the listener, and it
    // would stay with the event manager.
    _recordings.push_back({.event = event, .listener = listener});
    return listener;
}

// Starting twice without removing the first listener reports each damage event to the script
// twice.
BattleTestManager::Listener BattleTestManager::StartRecordDamage() {
    HOT_PATCH(BattleTestManager, StartRecordDamage);
    return StartRecord(Enum_Event::Record_Damage, _recordDamage);
}

BattleTestManager::Listener BattleTestManager::StartRecordCardDamageOver() {
    HOT_PATCH(BattleTestManager, StartRecordCardDamageOver);
    return StartRecord(Enum_Event::Record_CardDamageOver, _recordCardDamageOver);
}

BattleTestManager::Listener BattleTestManager::StartRecordCostUse() {
    HOT_PATCH(BattleTestManager, StartRecordCostUse);
    return StartRecord(Enum_Event::Record_CostUse, _recordCostUse);
}

void BattleTestManager::RemoveEventListener(Enum_Event e, const Listener& action) {
    HOT_PATCH(BattleTestManager, RemoveEventListener, e, action);
    // Event and listener must both match, so a listener given with the wrong event stays active.
    const auto found = std::ranges::find_if(
        _recordings, [&](const Recording& recording) { return recording.event == e && recording.listener == action; });
    // Leaves before `Peers().events` is used, so a call for an unlisted pair does nothing even
    // outside a battle.
    if (found == _recordings.end()) return;
    Peers().events->RemoveListener(e, EventListener(action));
    _recordings.erase(found);
}

void BattleTestManager::ClearLeaderCardCondition() {
    HOT_PATCH(BattleTestManager, ClearLeaderCardCondition);
    PlayerCards().ClearLeaderCardCondition();
}

void BattleTestManager::SetLeaderCardCondition() {
    HOT_PATCH(BattleTestManager, SetLeaderCardCondition);
    PlayerCards().SetLeaderCardCondition();
}

void BattleTestManager::LeaderCardConditionFinishCheck() {
    HOT_PATCH(BattleTestManager, LeaderCardConditionFinishCheck);
    PlayerCards().LeaderCardConditionFinishCheck(true);
}

CardSystem& BattleTestManager::PlayerCards() {
    // Covers two cases: no battle at all, where `control` is null, and a control manager that has
    // no current player team yet. Both end in the same exception, so the callers can use the
    // reference unchecked.
    TeamData* team = Peers().control == nullptr ? nullptr : Peers().control->currentPlayerTeamData;
    if (team == nullptr) throw InvalidOperationException("There is no leader card: no battle is running");
    return team->cardSystem();
}

}  // namespace rail::battle
