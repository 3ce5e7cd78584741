// What scripts see of units, their manager and the formulas.

#include "battle/units/unit_classes.h"

#include "base/registry/class_builder.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_system.h"
#include "battle/cards/card.h"
#include "battle/control/ai_controller.h"
#include "battle/teams/team_data.h"
#include "battle/units/formula.h"
#include "battle/units/player.h"
#include "battle/units/snapshot.h"
#include "battle/units/summon.h"
#include "battle/units/sys_unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_infos.h"
#include "battle/view/unit_view_base.h"
#include "data/framework/product_rows.h"
#include "data/framework/record_list.h"
#include "records/skill_passive_ca.h"

namespace rail::battle {

namespace {

using std::int32_t;
using std::int64_t;
using ScriptTags = RecordList<UnitTagFVO>;

void DescribeUnitState(ClassBuilder<Unit>& unit) {
    unit.ReadOnlyField("sid", &Unit::sid)
        .Property("uniqueId", &Unit::uniqueId)
        .Property("Side", &Unit::Side)
        .ReadOnlyField("selfMask", &Unit::selfMask)
        .ReadOnlyField("hitMask", &Unit::hitMask)
        .ReadOnlyField("teamData", &Unit::teamData)
        .ReadOnlyField("fromUnitInfo", &Unit::fromUnitInfo)
        .Field("lv", &Unit::lv)
        .Field("roleIndex", &Unit::roleIndex)
        .ReadOnlyField("levelAtkRateSN", &Unit::levelAtkRateSN)
        .ReadOnlyField("levelDefRateSN", &Unit::levelDefRateSN)
        .ReadOnlyField("levelHpRateSN", &Unit::levelHpRateSN)
        .ReadOnlyField("isAlive", &Unit::isAlive)
        .Property("isReady2Recycle", &Unit::isReady2Recycle)
        .Field("isSummon", &Unit::isSummon)
        .ReadOnlyField("summonList", &Unit::summonList)
        .Field("isInvisible", &Unit::isInvisible)
        .Field("isCantBeHit", &Unit::isCantBeHit)
        .Field("isImmuneAlly", &Unit::isImmuneAlly)
        .Field("isImmuneEnemy", &Unit::isImmuneEnemy)
        .Property(
            "property", +[](const Unit& self) { return &const_cast<Unit&>(self).property(); })
        .Property(
            "buffSystem", +[](const Unit& self) { return &const_cast<Unit&>(self).buffSystem(); })
        .ReadOnlyField("hitRect", &Unit::hitRect)
        .ReadOnlyField("controller", &Unit::controller)
        .ReadOnlyField("currentAction", &Unit::currentAction)
        .ReadOnlyField("lastActionId", &Unit::lastActionId)
        .Field("x_SN", &Unit::x_SN)
        .Field("y_SN", &Unit::y_SN)
        .Field("z_SN", &Unit::z_SN)
        .Field("flyY_SN", &Unit::flyY_SN)
        .Property("xOffset_SN", &Unit::xOffset_SN)
        .Property("yOffset_SN", &Unit::yOffset_SN)
        .Property("hitPointCA", &Unit::hitPointCA)
        .Property("direction", &Unit::direction, &Unit::SetDirection)
        .Property("isKnockUp", &Unit::isKnockUp)
        .ReadOnlyField("rotation", &Unit::rotation)
        .ReadOnlyField("view", &Unit::view)
        .ReadOnlyField("viewStatus", &Unit::viewStatus)
        .ReadOnlyField("skinId", &Unit::skinId);
}

void DescribeUnitOperations(ClassBuilder<Unit>& unit) {
    unit.Method("GetTeamNO", &Unit::GetTeamNO)
        .Method("SetController", static_cast<void (Unit::*)(AIController&)>(&Unit::SetController))
        .Method("SetPowerRate", &Unit::SetPowerRate)
        .Method("Dead", &Unit::Dead)
        .Method("Revive", &Unit::Revive)
        .Method("ChangeEnergy", &Unit::ChangeEnergy)
        .Method("IsFreezed", &Unit::IsFreezed)
        .Method("IsStun", &Unit::IsStun)
        .Method("Block", &Unit::Block)
        .Method("CountShield", static_cast<int64_t (Unit::*)() const>(&Unit::CountShield))
        .Method("CountShieldPercent", &Unit::CountShieldPercent)
        .Method("AddBuff", static_cast<void (Unit::*)(int32_t)>(&Unit::AddBuff))
        .Method("AddBuff", &IBuffSystem::AddBuff)
        .Method("AddPassiveSkill", static_cast<void (Unit::*)()>(&Unit::AddPassiveSkill))
        .Method("AddPassiveSkill",
                static_cast<BuffBase* (Unit::*)(const SkillPassiveCA&, int32_t, const String&, int64_t)>(
                    &Unit::AddPassiveSkill))
        .Method("DispelAll", &Unit::DispelAll)
        .Method("Dispel", static_cast<int32_t (IBuffSystem::*)()>(&Unit::Dispel))
        .Method("Dispel", static_cast<int32_t (IBuffSystem::*)(int32_t, int32_t, bool)>(&Unit::Dispel))
        .Method("Dispel", static_cast<int32_t (IBuffSystem::*)(SpecialEffect, int32_t)>(&Unit::Dispel))
        .Method("DispelByBuffType", &Unit::DispelByBuffType)
        .Method("DispelByBaseEffect", &Unit::DispelByBaseEffect)
        .Method("DispelBuffFightEnd", &Unit::DispelBuffFightEnd)
        .Method("GetCostOffsetSN", &Unit::GetCostOffsetSN)
        .Method("GetAction", static_cast<UnitAction& (Unit::*)(int32_t)>(&Unit::GetAction))
        .Method("ChangeAction", static_cast<bool (Unit::*)(BaseAction, bool)>(&Unit::ChangeAction))
        .Method("ChangeAction", static_cast<bool (Unit::*)(UnitAction&, bool)>(&Unit::ChangeAction))
        .Method("SetCoordinate", &Unit::SetCoordinate)
        .Method("Blink", &Unit::Blink)
        .Method("CoordinateMove", &Unit::CoordinateMove)
        .Method("KnockUp", &Unit::KnockUp)
        .Method("KnockUpToFixPos", &Unit::KnockUpToFixPos)
        // Scripts show the battle; their questions must not fill its caches.
        .Method("GetUnitOffsetPosition", &Unit::PeekOffsetPosition)
        .Method("GetHitPoint", &Unit::PeekHitPoint)
        .Method("HitTest", &Unit::HitTest)
        .Method(
            "SetExtraTagList",
            +[](Unit& self, const ScriptTags& tags, bool isAdd) { self.SetExtraTagList(tags, isAdd); })
        .Method(
            "TagFilter", +[](Unit& self, const ScriptTags& tags,
                             Enum_Buff::CheckTagType mode) { return self.TagFilter(tags, mode); })
        .Method("ChangeView", &Unit::ChangeView)
        .Method("SetSkin", &Unit::SetSkin)
        .Method("ChangeViewStatus", &Unit::ChangeViewStatus)
        .Method("AddBindEffect", static_cast<void (Unit::*)(int32_t)>(&Unit::AddBindEffect))
        .Method("AddEffectDuration", &Unit::AddEffectDuration)
        .Method("GetEffectDuration", &Unit::GetEffectDuration)
        .Method("GetRoleShakeOffSet", &Unit::GetRoleShakeOffSet)
        .Method("GetBattleSound", &Unit::GetBattleSound)
        .Method("GetViewId", &Unit::GetViewId)
        .Method("GetViewExchangeEffect", &Unit::GetViewExchangeEffect)
        .Method("GetViewExchangeBullet", &Unit::GetViewExchangeBullet)
        .Method("GetViewExchangeSound", &Unit::GetViewExchangeSound)
        .Method("GetEnergyBarColorStr", &Unit::GetEnergyBarColorStr)
        .Method("IsVisible", &Unit::IsVisible);
}

void DescribeUnitKinds(ClassRegistry& classes) {
    ClassBuilder<Unit> unit = classes.Add<Unit, Product>("Unit");
    DescribeUnitState(unit);
    DescribeUnitOperations(unit);
    classes.Add<Player, Unit>("Player")
        .Field("card1Num", &Player::card1Num)
        .Field("card2Num", &Player::card2Num)
        .Field("card3Num", &Player::card3Num)
        .Method("InitPlayer", &Player::InitPlayer)
        .Method("AddEquipmentSkill", &Player::AddEquipmentSkill)
        .Method("HandleTalentParamChange", &Player::HandleTalentParamChange)
        .Method("AddTagGrowth", &Player::AddTagGrowth)
        .Method("SetTagGrowth", &Player::SetTagGrowth)
        .Method("SetAttrGrowth", &Player::SetAttrGrowth);
    classes.Add<Summon, Unit>("Summon")
        .Property("Owner", &Summon::Owner)
        .Field("summonCardId", &Summon::summonCardId)
        .Field("summonActionDataUniqueId", &Summon::summonActionDataUniqueId)
        .Method("SetOwner", &Summon::SetOwner)
        .Method("FightEnd", &Summon::FightEnd)
        .Method("HandleBuff", &Summon::HandleBuff);
    AddProducts<SysUnit>(classes);
}

Unit* CreateUnitFromScript(UnitManager& units, int32_t id, Enum_Unit::Side side, int64_t x_SN, int64_t y_SN,
                           int64_t z_SN, int32_t controllerId) {
    return &units.CreateUnit(id, {.side = side, .position = {x_SN, y_SN, z_SN}, .controllerId = controllerId});
}

Unit* CreatePlayerFromScript(UnitManager& units, const UnitInfo& unitInfo, Enum_Unit::Side side, int64_t x_SN,
                             int64_t y_SN, int64_t z_SN, int64_t atkRateSN, int64_t defRateSN, int64_t hpRateSN,
                             int32_t controllerId, bool isAddToTeam) {
    return &units.CreatePlayer(unitInfo, {.side = side, .position = {x_SN, y_SN, z_SN}, .controllerId = controllerId},
                               {.atkRateSN = atkRateSN, .defRateSN = defRateSN, .hpRateSN = hpRateSN}, isAddToTeam);
}

std::vector<UnitList> CopyListsByHitMask(UnitManager& units, int32_t hitMask) {
    std::vector<UnitList> lists;
    for (const UnitList* list : units.GetUnitListByHitMask(hitMask)) lists.push_back(*list);
    return lists;
}

void DescribeUnitManager(ClassRegistry& classes) {
    classes.Add<UnitManager, ManagerBase>("UnitManager")
        .Method("CreateUnit", CreateUnitFromScript, {-1})
        .Method("CreatePlayer", CreatePlayerFromScript)
        .Method("CheckIsGameOver", &UnitManager::CheckIsGameOver)
        .Method("GetUnitList", &UnitManager::GetUnitList)
        .Method("GetUnitListByHitMask", CopyListsByHitMask)
        .Method("GetSpecifiedUnit", &UnitManager::GetSpecifiedUnit)
        .Method("GetUnit", &UnitManager::GetUnit)
        .Method("GetUnitNotSummon", &UnitManager::GetUnitNotSummon)
        .Method("GetDeadUnit", &UnitManager::GetDeadUnit)
        .Method(
            "GetUnitByTag",
            +[](UnitManager& self, int32_t mask, const ScriptTags& tags) { return self.GetUnitByTag(mask, tags); })
        .Method(
            "GetDeadUnitbyTag",
            +[](UnitManager& self, int32_t mask, const ScriptTags& tags) { return self.GetDeadUnitbyTag(mask, tags); })
        .Method("SetUnitSelected", &UnitManager::SetUnitSelected)
        .Method("ClearUnitSelected", &UnitManager::ClearUnitSelected)
        .Method("SetUnitViewRotation", &UnitManager::SetUnitViewRotation);
}

}  // namespace

void DescribeBattleUnits(ClassRegistry& classes) {
    classes.Include(DescribeAttributes);
    DescribeUnitKinds(classes);
    DescribeUnitManager(classes);
    classes.Add<Formula>("Battle.Formula")
        .Static("TimeToFrame", Formula::TimeToFrame)
        .Static("FrameToTime", Formula::FrameToTime)
        .Static("IsCrit", Formula::IsCrit)
        .Static("CountShield", Formula::CountShield)
        .Static("CountDefPercent", Formula::CountDefPercent)
        .Static("CountAtkSpeedInterval", Formula::CountAtkSpeedInterval);
    AddProducts<UnitViewBase, FloatingInfo>(classes);
    classes.Add<BattleInfos, ManagerBase>("BattleInfos");
}

}  // namespace rail::battle
