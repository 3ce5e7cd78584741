/*
 * Keeps a list of living units and a list of departed ones for each side, and moves units between
 * them as they enter, fall or return. Creation goes from the factory through side, place and hit
 * rectangle to registration, then to controller and passive skills. Registering and unregistering
 * change the lists first and broadcast afterwards, so listeners find them up to date. The check
 * for the end of a fight reads the living lists, and a flag shared with registration keeps one
 * wiped-out enemy side from being reported twice. Lookups return the first match in the order of
 * registration.
 */
#include "battle/units/unit_manager.h"

#include <algorithm>
#include <bit>

#include "base/text/format.h"
#include "battle/cards/compare_tool.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/home_team.h"
#include "battle/units/player.h"
#include "battle/view/unit_view_base.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/log/log.h"
#include "records/unit_ca.h"
#include "records/unit_tag_fvo.h"

namespace rail::battle {

namespace {

constexpr std::int32_t playerMask = static_cast<std::int32_t>(Enum_Unit::SelfMask::Team1);
constexpr std::int32_t enemyMask = static_cast<std::int32_t>(Enum_Unit::SelfMask::Team2);

// Accepts exactly one side's bit. Combined masks such as 3, and 0, are refused, so SideIndex stays
// within the three lists.
constexpr bool IsSideMask(std::int32_t mask) { return mask == 1 || mask == 2 || mask == 4; }
// Masks 1, 2 and 4 give 0, 1 and 2. Mask 0 would give 32, far past the arrays, so callers test
// IsSideMask first.
constexpr std::size_t SideIndex(std::int32_t mask) { return std::countr_zero(static_cast<std::uint32_t>(mask)); }

template <class Matches>
Unit* FirstUnit(const UnitList& list, Matches matches) {
    const auto found = std::ranges::find_if(list, matches);
    return found == list.end() ? nullptr : *found;
}

// Prefers one that still lies on the field, as only that one can be revived.
template <class Matches>
Unit* FirstFallen(const UnitList& list, Matches matches) {
    Unit* lying = FirstUnit(list, [&](const Unit* unit) { return !unit->isRecycled && matches(unit); });
    // The fallback may return a recycled unit, so a result other than null doesn't promise that
    // the unit can be revived.
    return lying != nullptr ? lying : FirstUnit(list, matches);
}

// The id is captured by value because the returned lambda outlives this call.
auto HasRecord(std::int32_t id) {
    return [id](const Unit* unit) { return unit->ca().id == id; };
}

auto HasAnyTag(TagList list) {
    return [list](const Unit* unit) { return unit->TagFilter(list, Enum_Buff::CheckTagType::Or); };
}

// Units on the ground keep the given height. Flying ones ignore it and start at their record's
// height, plus a random share of the record's offset.
std::int64_t StartHeight(const UnitCA& record, std::int64_t given_SN) {
    if (!record.isFly) return given_SN;
    // Returns before the draw, so a record without an offset takes no number from the battle's
    // random sequence.
    if (record.randomOffsetFlyYSN < 1) return record.originFlyYSN;
    const std::int64_t draw = SafeMath::RandomSN(SRandom::RandomType::battle);
    return record.originFlyYSN + SafeMath::Multiplication(draw, record.randomOffsetFlyYSN);
}

}  // namespace

// Forgets the units without releasing them. With the counter back at 0, the next birth number is
// 1.
void UnitManager::Clear() {
    HOT_PATCH(UnitManager, Clear);
    ManagerBase::Clear();
    for (UnitList& list : _living) list.clear();
    for (UnitList& list : _departed) list.clear();
    _selectList.clear();
    _tempTargetList.clear();
    _isLastTeam2Null = false;
    _birthCount = 0;
}

void UnitManager::Destroy() {
    HOT_PATCH(UnitManager, Destroy);
    Clear();
    ManagerBase::Destroy();
}

Unit& UnitManager::CreateUnit(std::int32_t id, const UnitSpawn& spawn) {
    HOT_PATCH(UnitManager, CreateUnit, id, spawn);
    if (Peers().units == nullptr) throw InvalidOperationException(Format("Unit {0} can only be made in a battle", id));
    Unit* unit = Peers().unitFactory->Produce<Unit>(id);
    if (unit == nullptr) throw MissingKeyException(Format("UnitFactory has no unit {0}", id));

    // The side comes first, as the facing and the list that RegUnit picks depend on it. A neutral
    // record overrides the side that the caller asked for.
    unit->SetSide(unit->ca().isNeutral ? Enum_Unit::Side::Team3 : spawn.side);
    const PointSN& at = spawn.position;
    const Direction facing = unit->Side() == Enum_Unit::Side::Team2 ? Direction::left : Direction::right;
    // Needs the facing worked out above. The hit rectangle is derived from this place and facing,
    // so it is updated only afterwards.
    unit->SetCoordinate(at.x_SN, StartHeight(unit->ca(), at.y_SN), at.z_SN + Peers().setting->roleOffsetZ_SN, facing);
    unit->UpdateHitRect();
    // Broadcasts the new count at once, so listeners may meet the unit before it has its spawn
    // controller, its passive skills or anything that CreatePlayer sets.
    RegUnit(*unit);
    if (spawn.controllerId > 0) unit->SetController(spawn.controllerId);
    unit->AddPassiveSkill();
    return *unit;
}

// CreateUnit does the common part, so the unit is already registered and has its passive skills
// when level, slot, skin and rates arrive. Only a Player also goes through AddRole and InitPlayer.
// Other units can be made this way too.
Unit& UnitManager::CreatePlayer(const UnitInfo& unitInfo, const UnitSpawn& spawn, const PowerRates& rates,
                                bool isAddToTeam) {
    HOT_PATCH(UnitManager, CreatePlayer, unitInfo, spawn, rates, isAddToTeam);
    Unit& unit = CreateUnit(unitInfo.id, spawn);
    unit.fromUnitInfo = unitInfo;
    if (Peers().setting->logSwitch_battle) {
        engine::Log::Info(Format("Created unit {0} {1}: level {2}, Vorantine level {3}", unitInfo.id, unit.ca().name,
                                 unitInfo.lv, unitInfo.vorantineLv));
    }
    if (unitInfo.unitViewId > 0) unit.SetSkin(unitInfo.unitViewId);
    unit.lv = unitInfo.lv;
    unit.roleIndex = unitInfo.roleIndex;
    if (Player* player = unit.AsPlayer()) {
        if (isAddToTeam) Peers().control->AddRole(*player, static_cast<std::int32_t>(spawn.side));
        player->InitPlayer(unitInfo);
    }
    unit.SetPowerRate(rates.atkRateSN, rates.defRateSN, rates.hpRateSN);
    return unit;
}

void UnitManager::RegUnit(Unit& unit) {
    HOT_PATCH(UnitManager, RegUnit, unit);
    if (!IsSideMask(unit.selfMask) || unit.isRecycled) return;
    // Doesn't look for an earlier entry, so a unit must be registered once per life, or it would
    // be listed twice.
    _living[SideIndex(unit.selfMask)].push_back(&unit);
    // A new enemy rearms the report, so that the next time the enemy list runs empty the fight can
    // end again.
    if (unit.Side() == Enum_Unit::Side::Team2) _isLastTeam2Null = false;
    // A pooled unit may have fallen on another side in its last use.
    for (UnitList& list : _departed) std::erase(list, &unit);
    Peers().events->Broadcast(Events::OnChangeUnitCount);
}

void UnitManager::UnregUnit(Unit& unit) {
    HOT_PATCH(UnitManager, UnregUnit, unit);
    if (!IsSideMask(unit.selfMask) || !_cbus) return;
    // A summon may have changed sides since it was registered.
    for (UnitList& list : _living) std::erase(list, &unit);
    UnitList& departed = _departed[SideIndex(unit.selfMask)];
    // A unit can be unregistered more than once, as when it dies and is later recycled. It is
    // still listed once.
    if (std::ranges::find(departed, &unit) == departed.end()) departed.push_back(&unit);
    // During clearing and after the game is over the lists are still kept right, but nobody is
    // told.
    if (_cbus->IsClearing || Peers().levels->IsGameOver()) return;
    Peers().events->Broadcast(Events::OnChangeUnitCount);
    Peers().events->Broadcast(Events::UnregUnit, &unit);
}

void UnitManager::CheckIsGameOver() {
    HOT_PATCH(UnitManager, CheckIsGameOver);
    if (Peers().levels == nullptr || CBus::Instance().IsClearing || Peers().levels->IsGameOver()) return;
    if (Peers().control->currentState == BattleControlManager::State::Victory) return;  // who falls now changes nothing
    const auto canFightOn = [](const Unit* unit) { return unit->isAlive && !unit->isSummon; };
    // A wave of neutral units registers no enemy, so what was reported is the end of the fight before it.
    const bool isReported = _isLastTeam2Null && Peers().control->currentState != BattleControlManager::State::Fight;
    // An empty list counts as beaten too, and so does a side with only summons left. As this is
    // tested first, the level ends instead of going to FightEnd when both sides are gone.
    if (std::ranges::none_of(GetUnitList(playerMask), canFightOn)) {
        Peers().levels->GameOver(IsPlayersWin(false));
    } else if (GetUnitList(enemyMask).empty() && !isReported) {
        // Set before the state changes, so a check that runs once the state has left Fight doesn't
        // report the same end again. Unlike the player's, the enemy's summons keep the fight
        // going, because their list must be empty.
        _isLastTeam2Null = true;
        Peers().control->ChangeState(BattleControlManager::State::FightEnd);
    }
}

const UnitList& UnitManager::ListOf(const ListsBySide& lists, std::int32_t selfMask) {
    static const UnitList none;
    // The shared empty list lets callers loop over the result without testing the mask.
    return IsSideMask(selfMask) ? lists[SideIndex(selfMask)] : none;
}

const UnitList& UnitManager::GetUnitList(std::int32_t selfMask) const { return ListOf(_living, selfMask); }

std::span<const UnitList* const> UnitManager::GetUnitListByHitMask(std::int32_t hitMask) const {
    constexpr std::size_t starts[] = {0, 0, 1, 0, 2, 3, 1, 0};
    const auto sides = static_cast<std::uint32_t>(hitMask) & 7u;
    // The table gives where the run starts and the number of set bits gives its length. Mask 5
    // starts at 3 and takes 2 entries, the player's and the neutral list; mask 6 starts at 1 and
    // takes the enemy's and the neutral one. Mask 0 gives an empty span, and bits above 4 are
    // dropped.
    return std::span(_sideRuns).subspan(starts[sides], static_cast<std::size_t>(std::popcount(sides)));
}

Unit* UnitManager::GetSpecifiedUnit(std::int32_t id) const { return GetUnit(playerMask, id); }

Unit* UnitManager::GetUnit(std::int32_t selfMask, std::int32_t id) const {
    return FirstUnit(GetUnitList(selfMask), HasRecord(id));
}

Unit* UnitManager::GetUnitNotSummon(std::int32_t selfMask, std::int32_t id) const {
    return FirstUnit(GetUnitList(selfMask), [id](const Unit* unit) { return !unit->isSummon && unit->ca().id == id; });
}

Unit* UnitManager::GetUnitByTag(std::int32_t selfMask, TagList list) const {
    return FirstUnit(GetUnitList(selfMask), HasAnyTag(list));
}

Unit* UnitManager::GetDeadUnit(std::int32_t selfMask, std::int32_t id) const {
    return FirstFallen(ListOf(_departed, selfMask), HasRecord(id));
}

Unit* UnitManager::GetDeadUnitbyTag(std::int32_t selfMask, TagList list) const {
    // Death empties a unit's list of tags, so its record's count too.
    return FirstFallen(ListOf(_departed, selfMask), [list](const Unit* unit) {
        return HasAnyTag(list)(unit) || std::ranges::any_of(list, [unit](const UnitTagFVO& tag) {
                   return CompareTool::HasTag(unit->ca().tagList, tag.tagId.id);
               });
    });
}

void UnitManager::SetUnitSelected(Unit& unit, ViewStatus viewStatus) {
    HOT_PATCH(UnitManager, SetUnitSelected, unit, viewStatus);
    // A unit selected twice is stored twice, which only sets it back to Normal twice.
    _selectList.push_back(&unit);
    unit.ChangeViewStatus(viewStatus);
}

void UnitManager::ClearUnitSelected() {
    HOT_PATCH(UnitManager, ClearUnitSelected);
    for (Unit* unit : _selectList) unit->ChangeViewStatus(ViewStatus::Normal);
    _selectList.clear();
}

// Reaches the living alone; the views of departed units keep their rotation.
void UnitManager::SetUnitViewRotation(float x, float y, float z) {
    HOT_PATCH(UnitManager, SetUnitViewRotation, x, y, z);
    for (const UnitList& list : _living) {
        for (const Unit* unit : list) {
            if (unit->view != nullptr) unit->view->SetRotation(x, y, z);
        }
    }
}

}  // namespace rail::battle
