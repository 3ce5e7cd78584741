/*
 * Advances a battle in steps, each of which takes in the operations of the current frame and then
 * moves the teams, the effect durations and the state machine. Init joins the frame driver,
 * InitParams creates the teams, and the first ChangeState lets steps count. ChangeState runs the
 * level's entry code for a state, while UpdateState counts frames and decides when a timed state
 * ends. Arrivals of a team lead from LineUp to Move and on to StartGuildance. Live operations and
 * replay logs enter by different routes but meet in the same teams, so both depend on the same
 * frame numbers.
 */
#include "battle/flow/battle_control_manager.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/actions/record_reference.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/card_ai/card_ai_logic_cpu.h"
#include "battle/cards/card_system.h"
#include "battle/control/chain_point.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/view/battle_scenery.h"
#include "battle/view/battle_screen.h"
#include "battle/view/observers.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "records/battle_config_ca.h"
#include "records/enemy_wave_ca.h"

namespace rail::battle {

BattleControlManager::BattleControlManager() : _cardAILogicCPU(MakeShared<CardAILogicCPU>()) {}

// The teams go first, while the peers are still bound. The peers are unbound only if they still
// point here, because a newer manager may already have taken the place.
BattleControlManager::~BattleControlManager() {
    _teams.clear();
    if (Peers().control == this) BattlePeers::Unbind();
}

void BattleControlManager::Init() {
    HOT_PATCH(BattleControlManager, Init);
    ManagerBase::Init();
    // Joins the frame driver before anything else of the battle, so that its step comes first.
    OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
    OEF::Instance().AddCantPauseLink(*this, {"UpdateCantPause", [this] { UpdateCantPause(); }});
}

void BattleControlManager::InitParams() {
    HOT_PATCH(BattleControlManager, InitParams);
    _simulator = _cbus->Find<ISimulatorBridge>();
    InitBulletTime();
    // A repeated call keeps the existing teams. The card AI is set up right after team 1, since it
    // uses the home team without a null check.
    if (_teams.empty()) {
        CreateTeam(1);
        InitCardAI();
        for (const std::int32_t teamNO : {2, 3, 99}) CreateTeam(teamNO);
    }
    StartOnlineClock();
}

void BattleControlManager::InitCardAI() {
    if (!Peers().setting->isUseCardAI) return;
    TeamData& team = *GetTeamData(homeTeamNO);
    const BattleConfigCA& config = *Peers().config;
    WithReference(config, "playerCardAICoreId", [&] { team.InitCardAICore(config.playerCardAICoreId.id, false); });
    playerCardAICore = team.cardAICore();
    // A replay gets its AI core as well, but the AI is never switched on there and the scripts are
    // not asked.
    if (Peers().replays->isReplay) return;

    const LuaManager& lua = *Peers().lua;
    lua.CardAILoadData.CallIfBound();
    lua.ApplyAICoreSet.CallIfBound();
    SetCardAIActive(lua.IsAutoBattleAvailable && lua.IsAutoBattleAvailable() && lua.IsAutoBattleOn());
}

void BattleControlManager::Clear() {
    HOT_PATCH(BattleControlManager, Clear);
    ManagerBase::Clear();
    // A second call stops here, so the teams are destroyed only once.
    if (_isCleared) return;
    for (const auto& team : _teams) team->Destroy();
    _isCleared = true;
    _isStarted = false;  // for the steps of what scripts still make until the next scene
    currentPlayerTeamData = nullptr;
    currentCore = playerCardAICore = nullptr;
    curGSBuff = nullptr;
    rtUnitList.clear();
    _cardAILogicCPU->destroy();
    ClearChain();
}

void BattleControlManager::Update() {
    HOT_PATCH(BattleControlManager, Update);
    // With a `processSpeed` above 1 the frame driver would do this only after several battle steps, and which pooled
    // product serves next would depend on the speed.
    OEF::Instance().RecycleProducts();
    if (Peers().levels->IsGameOver()) return;

    if (Peers().replays->isReplay) {
        FeedReplay();
    } else {
        Peers().lockStep->FeedOperations(_battleFrame);
    }
    // Operations are taken in even on a skipped step, but the teams, the durations and the frame
    // number stand still. Bullet time is handled last, so what it decides applies from the next
    // step.
    if (!IsStepSkipped()) {
        UpdateTeams();
        UpdateEffectDuration();
        UpdateState();
    } else {
        ++_skippedSteps;
    }
    BulletTimeHandler();
}

void BattleControlManager::FeedReplay() {
    ReplayManager& replays = *Peers().replays;
    // One frame can hold several logs. GetNextOL has to move past the one it returns, or this loop
    // would not end.
    while (replays.IsCurrentFrameHasOperation(_battleFrame)) {
        const OperationLog operations = replays.GetNextOL();
        FeedInput(1, operations.team1);
        // Index 0 is a valid choice; a negative one means that no team card was chosen in this
        // log.
        if (operations.team1.getTeamCardIndex >= 0) AfterChoseTeamCard();
        FeedInput(2, operations.team2);
    }
}

void BattleControlManager::UpdateTeams() {
    // The step that leaves `StartGuildance` has the same frame number as the next one, and the log can't tell them
    // apart. Operations of that frame therefore always wait for the second.
    const bool isFrameRepeated =
        currentState == State::StartGuildance && Peers().levels->currentLevel->isStartGuildanceFinish;
    // If the guidance is finished at frame 120, this step passes 119 to the teams. UpdateState
    // then leaves the counter at 120, and the next step passes 120.
    const std::int32_t dueFrame = isFrameRepeated ? _battleFrame - 1 : _battleFrame;
    for (const std::int32_t teamNO : {1, 2}) {
        if (TeamData* team = GetTeamData(teamNO)) team->Update(dueFrame);
    }
}

void BattleControlManager::UpdateState() {
    // Asked again because the teams have stepped since Update checked, and that may have ended the
    // battle.
    if (Peers().levels->IsGameOver()) return;
    switch (currentState) {
        case State::FirstGuildance:
        case State::TakeTeamCard: return;
        case State::StartGuildance: {
            Level& level = *Peers().levels->currentLevel;
            if (level.isStartGuildanceFinish) level.StartGuildanceFinish();
            return;
        }
        case State::FightEnd:
        case State::Fight: ++_battleFrame; return;
        case State::LineUp:
        case State::Move:
            ++_battleFrame;
            CheckAfterLosses();
            return;
        case State::StartFightDelay:
            ++_battleFrame;
            // The test comes after the decrement, so a delay of 3 goes through 2, 1 and 0 and
            // starts the fight on the fourth step.
            if (--_countdown < 0) ChangeState(State::Fight);
            return;
        case State::Victory:
            ++_battleFrame;
            if (--_countdown < 0) Peers().levels->GameOver(IsPlayersWin(true));
            return;
    }
}

// Enters a state at once, also from within another state's entry. Without a level it throws before
// anything is changed.
void BattleControlManager::ChangeState(State state) {
    HOT_PATCH(BattleControlManager, ChangeState, state);
    LevelManager& levels = *Peers().levels;
    if (levels.currentLevel == nullptr) {
        throw InvalidOperationException(Format("The battle can't enter the state {0} without a level", state));
    }
    Level& level = *levels.currentLevel;
    _isStarted = true;
    // Set before the level's code runs, so that a further change made in there is not overwritten
    // afterwards.
    currentState = state;
    switch (state) {
        case State::FirstGuildance: level.StartFirstGuildence(); break;
        case State::FightEnd:
            isFightJustEnd = true;
            level.FightEnd();
            if (levels.bg != nullptr) levels.bg->FrontFade(1);
            break;
        case State::StartGuildance: level.ExcuteStartGuildance(); break;
        case State::StartFightDelay:
            // The wave number is one ahead of the index: wave 1 reads entry 0.
            _countdown = level.GetEnemyWaveCA(levels.currentEnemyWave() - 1).delayFrame;
            // Without a delay the fight is entered inside this call, and the screen animation
            // follows after it.
            if (_countdown < 1) ChangeState(State::Fight);
            Peers().screen->PlayAnimation("BattleUI_IN");
            break;
        case State::Fight:
            // Comes before FightStart, so that an environment added there is not removed again.
            Peers().weather->RemoveAllEnv();
            level.FightStart();
            if (levels.bg != nullptr) levels.bg->FrontFade(0);
            isFightJustStart = true;
            break;
        case State::LineUp: level.LineUp(); break;
        case State::TakeTeamCard: GetTeamCard(Peers().replays->playerTeamNO); break;
        case State::Move: level.MoveStart(); break;
        case State::Victory:
            level.Victory();
            levels.CameraBattleWin();
            // Counted down in UpdateState, which ends the game once it falls below zero.
            _countdown = Peers().config->victoryDelay;
            Peers().screen->PlayAnimation("BattleUI_OUT");
            break;
    }
}

// The last one on its way may fall, or get a controller without orders, and so never report its arrival.
void BattleControlManager::CheckAfterLosses() {
    const TeamData* team = GetTeamData(homeTeamNO);
    // A team without survivors is left out, so that a lost team can't carry the battle into its
    // next state.
    if (team != nullptr && team->CountSurvivor() > 0) CheckArriveDest(homeTeamNO);
}

void BattleControlManager::CheckArriveDest(std::int32_t teamNO) {
    HOT_PATCH(BattleControlManager, CheckArriveDest, teamNO);
    TeamData* team = GetTeamData(teamNO);
    if (team == nullptr || !team->CheckArriveDest()) return;
    // One arrival moves the battle by one state at most, and in states other than these two it has
    // no effect.
    if (currentState == State::LineUp) {
        ChangeState(State::Move);
    } else if (currentState == State::Move) {
        ChangeState(State::StartGuildance);
    }
}

void BattleControlManager::GetTeamCard(std::int32_t teamNO) {
    HOT_PATCH(BattleControlManager, GetTeamCard, teamNO);
    // In a replay the choice comes from the log, and FeedReplay continues from there.
    if (Peers().replays->isReplay) return;
    TeamData* team = GetTeamData(teamNO);
    if (team == nullptr || team->cardSystem().teamCardLink.count() == 0) return AfterChoseTeamCard();
    isOpenCardChoosePanel = true;
    // The team is the holder of this pause, and AfterChoseTeamCard ends it under the same holder.
    PauseFor(*team, true);
}

void BattleControlManager::AfterChoseTeamCard() {
    HOT_PATCH(BattleControlManager, AfterChoseTeamCard);
    // Goes through all teams because the caller does not say which of them has chosen.
    for (const auto& team : _teams) PauseFor(*team, false);
}

void BattleControlManager::GameOver() {
    HOT_PATCH(BattleControlManager, GameOver);
    _pauses.Clear();
    OEF::Instance().pauses.Clear();  // nobody's pause outlasts the battle
    // Comes last, when no other holder is left to keep the battle paused.
    Pause(false);
}

// Hands the player's team to the AI or back. The card in hand is put back and bullet time ended
// before the AI takes over, and the choice is stored for both values.
void BattleControlManager::SetCardAIActive(bool isActive) {
    HOT_PATCH(BattleControlManager, SetCardAIActive, isActive);
    if (Peers().replays->isReplay) return;  // the log already holds what the AI played
    _isUseCardAI = isActive;
    if (isActive) {
        Peers().screen->RestoreChosenCard();
        SetBulletTimeActive(false);
    }
    if (TeamData* team = GetTeamData(homeTeamNO)) {
        team->isUseCardAI = isActive;
        if (!isActive && team->cardAICore() != nullptr) team->cardAICore()->OnInactive();
    }
    BattleScreen::StoreCardAIChoice(isActive);
}

bool BattleControlManager::PRDRandom(std::int64_t iPercent, std::int32_t buffId) {
    HOT_PATCH(BattleControlManager, PRDRandom, iPercent, buffId);
    return _prdRolls.Roll(iPercent, buffId);
}

void BattleControlManager::AddEffectDuration(std::int32_t effectId, std::int32_t frame) {
    HOT_PATCH(BattleControlManager, AddEffectDuration, effectId, frame);
    // The first request wins: with 10 frames left, a new request for 60 leaves 10.
    if (std::ranges::count(_effectDurations, effectId, &EffectDuration::effectId) > 0) return;
    _effectDurations.push_back({.effectId = effectId, .frames = frame});
}

std::int32_t BattleControlManager::GetEffectDuration(std::int32_t effectId) const {
    const auto found = std::ranges::find(_effectDurations, effectId, &EffectDuration::effectId);
    return found == _effectDurations.end() ? 0 : found->frames;
}

// Runs after the teams in the same step, so a duration of 2 added during their update is at 1 when
// the step ends and gone after the next counted step.
void BattleControlManager::UpdateEffectDuration() {
    for (EffectDuration& duration : _effectDurations) --duration.frames;
    std::erase_if(_effectDurations, [](const EffectDuration& duration) { return duration.frames < 1; });
}

}  // namespace rail::battle
