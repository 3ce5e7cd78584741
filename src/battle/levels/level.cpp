/*
 * Sets up a level for battle and answers questions about its waves, fight areas and time limit.
 * InitParams turns the record into wave ids and area centres and, if a battle exists, subscribes
 * to buff triggers and, for a timed level, to updates. InitLevel then creates the player's roles,
 * adds the weapon skills of the train and opens the panels for the kind of level. During the
 * fight, Update ends the battle when the time is up, while ListenerCallback keeps the buff counts
 * that GetCoreBuffStr adds up.
 */
#include "battle/levels/level.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/value/conversion.h"
#include "battle/buffs/buff_base.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/summon.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_screen.h"
#include "battle/view/observers.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/log/log.h"
#include "records/enemy_wave_ca.h"
#include "records/fight_area_center_fvo.h"
#include "records/level_buff_fvo.h"
#include "records/level_enemy_wave_fvo.h"
#include "records/skill_passive_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// For an entry "id:level" of the train's weapons; null when it names no passive skill.
const SkillPassiveCA* FindWeaponSkill(std::span<const std::string_view> entry) {
    // "12:3" is looked up as skill 12. An entry without a level, or with an id that isn't a
    // number, is looked up as id 0.
    const std::int32_t id = entry.size() < 2 ? 0 : TryParse<std::int32_t>(entry[0]).value_or(0);
    return FindCA<SkillPassiveCA>(*Peers().skillFactory, id);
}

}  // namespace

// Menus produce levels too, to apply them, so this must work without a battle.
void Level::InitParams() {
    HOT_PATCH(Level, InitParams);
    Product::InitParams();
    _guidance = _cbus->Find<IGuidance>();
    _isFinished = _isBattleStart = isStartGuildanceFinish = debug_skipBeforeBattleEffect = false;
    _buffCountDic.Clear();
    // The zero entries also define which buffs are counted, since ListenerCallback ignores an id
    // that isn't in the map.
    for (const LevelBuffFVO& counted : ca().levelBuffList) _buffCountDic[counted.buffId.id] = 0;

    enemyWaveIdList.clear();
    CreateWaves();
    fightAreaCenterList.clear();
    if (ca().isExtraFightCenter) {
        for (const FightAreaCenterFVO& center : ca().FightAreaCenterList) fightAreaCenterList.push_back(center.pos);
    } else {
        CreateFightAreaCenter();
    }

    if (Peers().control == nullptr) return;
    Peers().events->AddListener(Events::OnBuffTrigger, *this, &Level::ListenerCallback);
    // Registered for timed levels alone, so Update can compare the countdown without asking
    // whether there is a limit.
    if (HasTimeLimit()) OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
}

void Level::RecyclePrivate() {
    HOT_PATCH(Level, RecyclePrivate);
    MenuEntry::RecyclePrivate();
    // A level made for a menu may have been set up without an event manager.
    if (Peers().events != nullptr)
        Peers().events->RemoveListener(Events::OnBuffTrigger, *this, &Level::ListenerCallback);
}

// The argument continues the object as it stands, and leaves a quoted value open: `,"from":"map`.
std::string Level::PanelParameter(const Value& args) const {
    const std::string json =
        Format(R"({{"levelId":{0},"Current":"Chapter", "squadIndex":1,"hasOpenThreeView":"false")", ca().id);
    return args.IsNull() ? json + '}' : Format("{0}{1}\"}}", json, TextOf(args));
}

void Level::CreateWaves() {
    for (const LevelEnemyWaveFVO& wave : ca().enemyWaveList) enemyWaveIdList.push_back(wave.enemyWaveId.id);
}

// Three areas, 340000 apart. GetFightAreaCenter reuses the last one for any further wave.
void Level::CreateFightAreaCenter() { fightAreaCenterList = {0, 340000, 680000}; }

void Level::Check() const {
    if (fightAreaCenterList.empty()) {
        throw InvalidOperationException(Format("Level {0}: FightAreaCenterList is empty", ca().DebugName()));
    }
    // The returned waves are ignored; the calls are made so that a wave that can't be resolved
    // throws here, before the fight, and not when it is due to appear.
    for (std::size_t index = 0; index < enemyWaveIdList.size(); ++index) WaveAt(index);
}

void Level::InitLevel() {
    HOT_PATCH(Level, InitLevel);
    CreatePlayerRole();
    AddTrainWeaponSkill();
    BattleScreen& screen = *Peers().screen;
    if (ca().saleLevelType == "Core") {
        screen.OpenPanel("UI/Battle/Target", nullptr);
        screen.InitCoreBuffView();
    }
    if (ca().saleLevelType == "Infinite") screen.OpenPanel("UI/Battle/GoldLevel", nullptr);
}

void Level::CreatePlayerRole() {
    HOT_PATCH(Level, CreatePlayerRole);
    const ReplayManager& replays = *Peers().replays;
    const std::vector<UnitInfo>& roles = replays.replay.unitInfoListTeam1;
    // With a teamRoleNum of 4, up to five roles are created, and further entries of the replay are
    // ignored.
    const std::int32_t roleMax = Peers().setting->teamRoleNum + 1;  // a level may lend a guest
    for (std::int32_t i = 0; i < roleMax && i < std::ssize(roles); ++i) AddRole(roles[static_cast<std::size_t>(i)], 1);

    BattleControlManager& control = *Peers().control;
    // These calls work on whole teams, so they have to follow the loop that adds the roles. The
    // card view is set up after the broadcast that the cards are ready.
    control.InitUnitSkill();
    control.SortRole();
    control.InitTeamAttribute();
    Peers().events->Broadcast(Events::CombineCard_InitCardsOver);
    Peers().screen->InitCardView();
    Peers().screen->OpenPanel("UI/Battle/TestLevel",
                              replays.isBattleTest ? R"({"isHide":false})" : R"({"isHide":true})");
}

void Level::AddRole(const UnitInfo& unitInfo, std::int32_t teamNO) {
    HOT_PATCH(Level, AddRole, unitInfo, teamNO);
    Peers().units->CreatePlayer(unitInfo, {.side = static_cast<Enum_Unit::Side>(teamNO)}, {}, true);
}

void Level::AddTrainWeaponSkill() {
    HOT_PATCH(Level, AddTrainWeaponSkill);
    const String weapons = Peers().replays->replay.trainWeaponSkills;
    if (weapons.IsNullOrEmpty()) return;
    // The text "12:3,15:1" adds skill 12 at level 3 and skill 15 at level 1. The entries are views
    // into weapons, so that variable has to outlive the loop. A bad entry is logged and skipped
    // without stopping the others.
    for (const std::string_view entry : Split(weapons, ",")) {
        const std::vector<std::string_view> idAndLevel = Split(entry, ":");
        const SkillPassiveCA* skill = FindWeaponSkill(idAndLevel);
        if (skill == nullptr) {
            engine::Log::Warning(
                Format("trainWeaponSkills: skipping \"{0}\", expected the id of a passive skill and a level", entry));
            continue;
        }
        GetHomeTeam().sysUnit()->AddPassiveSkill(*skill, TryParse<std::int32_t>(idAndLevel[1]).value_or(0));
    }
}

void Level::Update() {
    HOT_PATCH(Level, Update);
    // The last frame of the limit still belongs to the fight: with a limit of 300, frame 300
    // leaves 0 and continues, and frame 301 leaves -1 and ends it. The second test keeps the end
    // from being declared twice.
    if (GetCountdownFrame() >= 0 || Peers().levels->IsGameOver()) return;
    if (Peers().control->IsStepSkipped()) return;  // the weather has yet to take its last step
    // A battle that has already reached the Victory state counts as won, whatever IsWonAtTimeLimit
    // says.
    const bool isDecided = Peers().control->currentState == BattleControlManager::State::Victory;
    Peers().levels->GameOver(IsPlayersWin(isDecided || IsWonAtTimeLimit()));
}

// By default the time limit is survived only if team 2 has no units left.
bool Level::IsWonAtTimeLimit() const { return Peers().units->GetUnitList(2).empty(); }

// Tells whether the wave with this number, counted from 1, exists: with three waves, 3 gives true
// and 4 gives false. To ask about the following wave, callers pass the current number plus one.
bool Level::IsHaveNextWave(std::int32_t currentEnemyWave) const { return currentEnemyWave - 1 < GetLevelWaveNum(); }

const EnemyWaveCA& Level::GetEnemyWaveCA(std::int32_t waveIndex) const {
    // With three waves, index 5 yields the wave at index 2. In a level without waves the index
    // becomes -1, which WaveAt rejects.
    return WaveAt(static_cast<std::size_t>(std::min(waveIndex, GetLevelWaveNum() - 1)));
}

const EnemyWaveCA& Level::WaveAt(std::size_t index) const try {
    if (index >= enemyWaveIdList.size()) {
        // The signed cast makes an index that was negative before its conversion readable again,
        // as -1 and not as a huge number.
        throw OutOfRangeException(Format("no wave has the index {0}", static_cast<std::ptrdiff_t>(index)));
    }
    return _cbus->GetFactory("EnemyWaveFactory")->GetCA<EnemyWaveCA>(enemyWaveIdList[index]);
} catch (Exception& error) {
    error.AddPlace(Format("Level {0}", ca().DebugName()));
    throw;
}

// Indexes outside the list are pulled to its nearest end: with the default centres, -1 gives 0 and
// 5 gives 680000. An empty list gives 0.
std::int64_t Level::GetFightAreaCenter(std::int32_t waveIndex) const {
    if (fightAreaCenterList.empty()) return 0;
    return fightAreaCenterList[std::min<std::size_t>(std::max(waveIndex, 0), fightAreaCenterList.size() - 1)];
}

std::string Level::GetWaveIdStr() const {
    std::string ids;
    for (const std::int32_t id : enemyWaveIdList) ids += (ids.empty() ? "" : ",") + rail::ToText(id);
    return ids;
}

// Outside a battle no frames have passed, so the whole limit is returned. With a limit of 0 the
// result is never above 0 during a battle, so it means something only if HasTimeLimit is true.
std::int32_t Level::GetCountdownFrame() const {
    return ca().timeLimit - (Peers().control == nullptr ? 0 : Peers().control->GetBattleFrame());
}

bool Level::IsForbidStopTime() const {
    const Value* isForbidden = ca().extraXml.Find("isForbidStopTimeLua");  // a column that the scripts may add
    // An absent column and a null value both mean that stopping time is allowed; testing for null
    // first keeps Unbox from seeing one.
    return isForbidden != nullptr && !isForbidden->IsNull() && Convert<bool>::Unbox(*isForbidden);
}

void Level::ListenerCallback(BuffBase* buff) {
    std::int32_t* count = _buffCountDic.Find(buff->ca().id);
    Unit* owner = buff->owner();
    if (count == nullptr || owner == nullptr || owner->GetTeamNO() != Peers().replays->playerTeamNO) return;
    ++*count;
    // A trigger on a summon is credited to the unit that owns it. A unit that is neither player
    // nor summon, or a summon without an owner, is booked under -1.
    const Unit* earner = owner->AsPlayer() != nullptr   ? owner
                         : owner->AsSummon() != nullptr ? owner->AsSummon()->Owner()
                                                        : nullptr;
    PlayerTeam().battleData().AddCoreBuffCount(earner == nullptr ? -1 : earner->ca().id, buff->ca().id);
    // Refreshed last, after both counts have been raised.
    Peers().screen->RefreshCoreBuffCount();
}

std::string Level::GetCoreBuffStr() const {
    std::int32_t sum = 0;
    for (const auto& [buffId, count] : _buffCountDic) sum += count;
    return rail::ToText(sum);
}

// Returns a reference because counting can't go on without the team; a player number that matches
// no team throws and names that number.
TeamData& Level::PlayerTeam() {
    const std::int32_t teamNO = Peers().replays->playerTeamNO;
    TeamData* team = Peers().control->GetTeamData(teamNO);
    if (team == nullptr)
        throw InvalidOperationException(Format("playerTeamNO {0} is not a team of the battle", teamNO));
    return *team;
}

}  // namespace rail::battle
