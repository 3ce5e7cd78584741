/*
 * Builds the linked rows of a fight from the inside out, since a row names its parts by id: a
 * state comes before its action, a frame event before its state, a controller before its figure.
 * Reset must run first, because it empties the tables and then fills _poses and _background, which
 * Figure and Level paste into their rows. Columns from the caller stand last in the text of a row,
 * so they win over the defaults before them.
 */
#include "tests/battle/battle_rows.h"

#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"

namespace rail::battle {

void BattleRows::Reset() {
    // Columns that the game's scripts add.
    FactoryBase& levels = *CBus::Instance().GetFactory("LevelFactory");
    levels.RegPropertyOutside("", "saleLevelType", "String", "");
    levels.RegPropertyOutside("", "isForbidStopTimeLua", "Bool", "");

    BattleTables::Reset();
    const std::int32_t stand = Pose("Stand", "isLoop=true");
    const std::int32_t move = Pose("Move", "isLoop=true speed_SN=0.1 speedY_SN=0.05");
    const std::int32_t hit = Pose("Hit", "");
    const std::int32_t stun = Pose("Hit", "isLoop=true");
    const std::int32_t dead = Pose("System", "");
    // The hit pose serves both attacked columns, and its looping twin serves both knock-up and
    // stun.
    _poses = Format(
        "actionStandID={0} actionMoveID={1} actionAttackedID={2} actionAttackedBackID={2} actionKnockUpID={3} "
        "actionStunID={3} actionDeadID={4} actionVictoryID={0}",
        stand, move, hit, stun, dead);
    _background = Row("Background");
    // Figure pastes _poses into its row, so this has to follow the line that fills it.
    Config("sysUnit={0} gravitySN=0.01 frictionSN=0.01", Figure("SysUnit", "CardController", ""));
}

std::int32_t BattleRows::Pose(std::string_view level, const std::string& stateColumns) {
    // A totalFrame in stateColumns would replace the 10, as it comes later in the text.
    const std::int32_t state = Row("UnitState", "actionLevel={0} totalFrame=10 {1}", level, stateColumns);
    return Row("UnitAction", "actionLevel={0} stateIdList=[{1}]", level, state);
}

std::int32_t BattleRows::Figure(std::string_view kind, std::string_view controllerKind, const std::string& columns) {
    // Every figure gets a new controller row of its own. A controllerId in the columns comes later
    // and replaces it, which is how a unit gets the controller from AttacksWith.
    return Row(kind,
               "controllerId={0} {1} hitPointY_SN=1 hitAreaY_SN=1 hitAreaHalfWidth_SN=0.5 hitAreaHalfHeight_SN=1 {2}",
               Row(controllerKind), _poses, columns);
}

std::int32_t BattleRows::Damage(const std::string& columns) {
    return Row("BuffDamage", "type=Real source=Atk {0}", columns);
}

std::int32_t BattleRows::Action(std::int32_t frameEventId, const std::string& columns) {
    const std::int32_t state = Row("UnitState",
                                   "actionLevel=NormalAttack totalFrame=30 frameEventList=[{0} triggerFrame=10 "
                                   "x_SN=1.5 y_SN=1 wHalf_SN=1.5 hHalf_SN=1]",
                                   frameEventId);
    return Row("UnitAction", "targetType=Enemy stateIdList=[{0}] {1}", state, columns);
}

std::int32_t BattleRows::Strike(std::int32_t buffId, const std::string& columns) {
    return Action(Row("FrameEventAttack", "buffId={0}", buffId), columns);
}

std::int32_t BattleRows::AttacksWith(std::int32_t buffId, const std::string& columns) {
    return Row("CardController", "actionList=[{0}] {1}", Strike(buffId), columns);
}

std::int32_t BattleRows::CardSkill(std::int32_t buffId, const std::string& columns) {
    // These columns go to the action, while the caller's go to the card below.
    const std::int32_t action = Strike(buffId, "actionLevel=NormalSkill isSkill=true radius_SN=1.5");
    return Row("SkillActive", "cardID={0} skillParamList=[skillRateA_SN=1]",
               Row("Card", "actionId={0} {1}", action, columns));
}

std::int32_t BattleRows::Wave(const Ids& enemies, const std::string& columns) {
    std::string items;
    // Two enemies 7 and 8 give "7 x_SN=5 z_SN=-3;8 x_SN=7 z_SN=-3;". The closing semicolon is
    // harmless, and no enemies make an empty list.
    for (std::size_t i = 0; i < enemies.size(); ++i) items += Format("{0} x_SN={1} z_SN=-3;", enemies[i], 5 + 2 * i);
    return Row("EnemyWave", "enemyList=[{0}] {1}", items, columns);
}

std::int32_t BattleRows::Level(const Ids& waves, const std::string& columns, std::string_view kind) {
    // List brings its own brackets, so enemyWaveList has none here.
    return Row(kind, "bgIdList=[{0}] enemyWaveList={1} {2}", _background, List(waves), columns);
}

}  // namespace rail::battle
