// What a level does when the battle enters each of its states: guidance, line-up, march, fight, and the next wave.

#include "base/text/format.h"
#include "battle/control/ai_controller.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "battle/units/summon.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_camera.h"
#include "battle/view/effect_base.h"
#include "battle/view/observers.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "records/action_state_fvo.h"
#include "records/enemy_wave_ca.h"
#include "records/level_guildance_fvo.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "records/unit_state_ca.h"

namespace rail::battle {

namespace {

using BattleState = BattleControlManager::State;

constexpr std::int32_t lastGuidedWave = 3;  // later waves play no guidance at their end
constexpr float marchCameraSeconds = 6;

// So that the units of a side don't all strike at once.
void StaggerFirstAttack(ControllerBase& controller) {
    controller.SetNormalAttackInterval(static_cast<std::int32_t>(SafeMath::RandomIndex(60)));
    controller.ResetNormalAttack();
}

// A flyer that is being knocked up will fall back to the height where it flew.
std::int64_t MarchHeight(const Unit& unit) {
    // In mid-air `y_SN` is a passing height, and an order made from it would send the flyer there.
    // In the other cases the unit keeps its present height.
    return unit.ca().isFly && unit.isKnockUp() != KnockUpState::stop ? unit.flyY_SN : unit.y_SN;
}

// The level waits for every living character to arrive.
void WarnIfUnableToMarch(const Unit& role) {
    // Call this after the order is given, since `isArriveOrderDest` is about the current order.
    if (!role.isAlive || role.controller == nullptr || role.controller->isArriveOrderDest) return;
    const UnitActionCA& move = role.GetActionRecord(BaseAction::Move);
    for (const ActionStateFVO& item : move.stateIdList) {
        const auto* state = item.stateId.GetCA<UnitStateCA>();
        // One state with a positive speed is enough. A state whose record is missing counts as
        // having none.
        if (state != nullptr && state->speed_SN > 0) return;
    }
    engine::Log::Warning(
        Format("{0} can't march: its actionMoveID leads to {1}, which has no state with a positive speed_SN",
               role.ca().DebugName(), move.DebugName()));
}

}  // namespace

// Guidance is left out of replays, so each caller needs a way on that doesn't depend on it.
bool Level::IsGuided() const { return isUseScript() && !Peers().replays->isReplay && _guidance != nullptr; }

// Uses `_guidance` unchecked, so callers test `IsGuided` first. With a null `onComplete` the
// callback stays empty and nothing follows the guidance.
void Level::PlayGuidance(const RecordList<LevelGuildanceFVO>& list, void (Level::*onComplete)()) {
    std::function<void()> callback;
    // The callback may run long after this method has returned, so it holds a `Ref` to the level
    // and not a bare `this`.
    if (onComplete != nullptr) callback = [level = Ref<Level>(this), onComplete] { (*level.*onComplete)(); };
    _guidance->CreateStageStartGuildance({list.begin(), list.end()}, std::move(callback));
}

// Waves count from 1 and the index from 0, so wave 3 is index 2. Before the first wave the index
// would be -1, which is why `FightEnd` tests the wave number first.
const EnemyWaveCA& Level::CurrentWave() const { return GetEnemyWaveCA(Peers().levels->currentEnemyWave() - 1); }

void Level::StartBattle() {
    HOT_PATCH(Level, StartBattle);
    // A repeated call would throw a running battle back to its first guidance.
    if (_isBattleStart) return;
    _isBattleStart = true;
    Peers().control->ChangeState(BattleState::FirstGuildance);
    // A negative `levelFOV` leaves the camera as it is, while 0 is applied.
    if (ca().levelFOV >= 0) Peers().camera->SetFieldOfView(SafeMath::SafeNumberToFloat(ca().levelFOV));
}

void Level::StartFirstGuildence() {
    HOT_PATCH(Level, StartFirstGuildence);
    // Both branches end in `OnFirstGuildenceEnd`, at once or when the guidance completes, so the
    // order of states is the same with and without a script.
    IsGuided() ? PlayGuidance(ca().guildanceListZero, &Level::OnFirstGuildenceEnd) : OnFirstGuildenceEnd();
}

void Level::OnFirstGuildenceEnd() {
    HOT_PATCH(Level, OnFirstGuildenceEnd);
    Peers().levels->CameraStartBattle();
    // No fight has taken place yet. `FightEnd` is also the way to the first wave, since it leads
    // to `OnGuildanceFinish`, which creates the enemies.
    Peers().control->ChangeState(BattleState::FightEnd);
}

// Tidies up the player's side, then goes on to `OnGuildanceFinish`, directly or through guidance.
// At wave 0 the tidying still runs, but no end of battle is broadcast and no guidance plays. After
// waves 1 to 3 a guided battle plays the wave's finishing list first, and from wave 4 on it goes
// straight ahead.
void Level::FightEnd() {
    HOT_PATCH(Level, FightEnd);
    const UnitList allies = Peers().units->GetUnitList(1);  // a copy: summons leave
    for (auto next = allies.rbegin(); next != allies.rend(); ++next) {
        Unit& unit = **next;
        unit.DispelBuffFightEnd();
        if (Summon* summon = unit.AsSummon()) summon->FightEnd();
        // Read after the buffs are dispelled and the summon has had its own `FightEnd`, so it
        // reflects what both have done.
        if (unit.isAlive && unit.controller != nullptr) unit.controller->FightEnd();
    }
    const std::int32_t wave = Peers().levels->currentEnemyWave();
    if (wave > 0) Peers().events->Broadcast(Events::BattleStatus_BattleEnd);
    Peers().control->SetBulletTimeActive(false);

    const bool hasGuidance = IsGuided() && wave >= 1 && wave <= lastGuidedWave;
    hasGuidance ? PlayGuidance(CurrentWave().finishGuildanceList, &Level::OnGuildanceFinish) : OnGuildanceFinish();
}

void Level::OnGuildanceFinish() {
    HOT_PATCH(Level, OnGuildanceFinish);
    Peers().levels->CreateEnemy();
    // Tests the wave count as `CreateEnemy` leaves it. Asked before that call, the question would
    // be about the wave just finished.
    Peers().control->ChangeState(Peers().levels->isHaveNextWave() ? BattleState::LineUp : BattleState::Victory);
}

// The first living character stays where it is, and the others take their places behind it.
void Level::LineUp() {
    HOT_PATCH(Level, LineUp);
    std::optional<std::int64_t> anchorX_SN;
    for (Player* role : GetHomeTeam().roleList()) {
        if (!role->isAlive || role->controller == nullptr) continue;
        // Adding the leader's own distance makes its destination the spot where it stands. A
        // leader at 5000 with a distance of 300 sets the anchor to 5300 and gets 5300 - 300 =
        // 5000. A character with a distance of 1300 gets 4000.
        if (!anchorX_SN) anchorX_SN = role->x_SN + role->controller->teamDis_SN;
        role->controller->SetOrder(ControllerOrder::MoveTo, *anchorX_SN - role->controller->teamDis_SN,
                                   MarchHeight(*role));
        WarnIfUnableToMarch(*role);
    }
    // Checked at once because the leader is already in place, and a lone survivor has no way to
    // go.
    Peers().control->CheckArriveDest(homeTeamNO);
}

void Level::MoveStart() {
    HOT_PATCH(Level, MoveStart);
    LevelManager& levels = *Peers().levels;
    const std::int64_t centerX_SN = levels.GetFightAreaCenterX_SN();
    MoveTo(centerX_SN);
    // The first march goes with `GameStart`, and later ones with a camera move to the centre the
    // units march to.
    if (levels.currentEnemyWave() == 1) {
        levels.GameStart();
    } else {
        levels.MoveCameraTo(centerX_SN, marchCameraSeconds);
    }

    // Comes after the orders and the camera, so skipping the effect doesn't change the march.
    if (debug_skipBeforeBattleEffect) return;
    if (EffectBase* effect = CreateEffect(CurrentWave().effectBeforeBattleId.id)) {
        effect->SetLocalPosition(0, 0, 0);
        effect->Excute();
    }
}

void Level::MoveTo(std::int64_t destX_SN) {
    HOT_PATCH(Level, MoveTo, destX_SN);
    // Goes over a copy of the whole side, summons included, where `LineUp` orders the characters
    // alone. Each unit stops short by its own distance: for a destination of 20000, one with a
    // distance of 1300 is sent to 18700.
    for (Unit* unit : UnitList(Peers().units->GetUnitList(1))) {
        if (unit->controller == nullptr) continue;
        unit->controller->SetOrder(ControllerOrder::MoveTo, destX_SN - unit->controller->teamDis_SN,
                                   MarchHeight(*unit));
    }
    for (const Player* role : GetHomeTeam().roleList()) WarnIfUnableToMarch(*role);
    // Placed directly, without a march: for a destination of 20000 it stands at 19001.
    GetHomeTeam().sysUnit()->SetCoordinate(destX_SN - 999, 0, 0, Direction::right);
    Peers().control->CheckArriveDest(homeTeamNO);
}

void Level::ExcuteStartGuildance() {
    HOT_PATCH(Level, ExcuteStartGuildance);
    // Set before the guidance is created, because an empty list may run the callback at once, and
    // a later assignment would wipe out its `true`. Without guidance the flag is true from the
    // start.
    isStartGuildanceFinish = !IsGuided();
    if (!IsGuided()) return;
    // The control manager's next step moves on, as it does in a playback. Doing so from the callback would leave a
    // battle with an empty list one step ahead of its own replay.
    const RecordList<LevelGuildanceFVO>& list = CurrentWave().startGuildanceList;
    _guidance->CreateStageStartGuildance({list.begin(), list.end()},
                                         [level = Ref<Level>(this)] { level->isStartGuildanceFinish = true; });
}

void Level::StartGuildanceFinish() {
    HOT_PATCH(Level, StartGuildanceFinish);
    Peers().control->ChangeState(BattleState::StartFightDelay);
}

// One draw for each unit, the player's side first: every later draw depends on this order.
void Level::FightStart() {
    HOT_PATCH(Level, FightStart);
    for (Unit* unit : UnitList(Peers().units->GetUnitList(1))) {
        if (!unit->isAlive || unit->controller == nullptr) continue;
        // Replaces the march order before the unit shows up for the fight.
        unit->controller->SetOrder(ControllerOrder::Null, 0, 1);
        // A summon has made its entrance, but the end of the last fight stopped its skills.
        if (unit->isSummon) {
            unit->controller->ShowUpEnd();
        } else {
            unit->controller->ShowUp();
        }
        StaggerFirstAttack(*unit->controller);
    }
    for (Unit* unit : UnitList(Peers().units->GetUnitList(2))) {
        if (unit->controller == nullptr) continue;
        // There is no march order to replace here, since `LineUp` and `MoveTo` order the player's
        // side alone.
        unit->controller->ShowUp();
        StaggerFirstAttack(*unit->controller);
    }
    CreateGoingGuildance();
}

void Level::CreateGoingGuildance() {
    HOT_PATCH(Level, CreateGoingGuildance);
    // Comes first, so that the cards are drawn and the start of battle is broadcast before any
    // guidance appears. That guidance has no callback, and the fight doesn't wait for it.
    InitBattle();
    if (IsGuided()) PlayGuidance(CurrentWave().goingGuildanceList, nullptr);
}

void Level::InitBattle() {
    HOT_PATCH(Level, InitBattle);
    BattleControlManager& control = *Peers().control;
    EventManager& events = *Peers().events;
    const std::int32_t wave = Peers().levels->currentEnemyWave();
    // Wave 1 brings the starting cost and hand. Wave 2 draws cards and broadcasts
    // `BattleStatus_FirstAdjust`, and later waves just draw. The events follow the draws, so
    // listeners find the new hand.
    if (wave == 1) {
        control.AddStartCost();
        control.DrawCardToStartNum();
        events.Broadcast(Events::BattleStatus_FirstBattleStart);
    } else {
        control.DrawCardAfterBattle();
        if (wave == 2) events.Broadcast(Events::BattleStatus_FirstAdjust);
    }
    events.Broadcast(Events::BattleStatus_BattleStart);
}

// Gives the order and nothing more. Ending the battle takes a call to `GameOver`, which
// `PlotLevel::LineUp` makes itself.
void Level::Victory() {
    HOT_PATCH(Level, Victory);
    Peers().control->SetTeamOrder(homeTeamNO, ControllerOrder::Victory, 10000, 1);
}

}  // namespace rail::battle
