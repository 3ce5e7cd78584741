// What scripts see of units and the formulas.

#include "battle/units/unit_classes.h"

#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_roles.h"
#include "battle/buffs/carrier_members.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/bullets/bullet_controller.h"
#include "battle/cards/card.h"
#include "battle/control/ai_controller.h"
#include "battle/teams/team_data.h"
#include "battle/units/formula.h"
#include "battle/units/player.h"
#include "battle/units/snapshot.h"
#include "battle/units/summon.h"
#include "battle/units/sys_unit.h"
#include "battle/view/battle_infos.h"
#include "battle/view/effect_base.h"
#include "battle/view/unit_view_base.h"
#include "data/framework/product_rows.h"
#include "data/framework/record_list.h"
#include "records/buff_shield_fvo.h"
#include "records/skill_passive_ca.h"
#include "records/talent_param_change_fvo.h"

namespace rail::battle {

namespace {

using std::int32_t;
using std::int64_t;
using ScriptTags = RecordList<UnitTagFVO>;

// Binds the unit's data to the names scripts use. The strings are what scripts depend on, so a C++
// member can be renamed freely as long as its string stays the same.
void DescribeUnitState(ClassBuilder<Unit>& unit) {
    // Three kinds of entry are used. ReadOnlyField and Field name a data member, and a Property
    // goes through a getter and, if one is given, a setter. Side and direction have setters, so a
    // script's assignment runs SetSide or SetDirection. A Field such as x_SN is bound to the bare
    // member, so assigning it does not run SetCoordinate; a script that needs the effects of that
    // method must call it. Keep this difference in mind when turning a ReadOnlyField into a Field.
    unit.ReadOnlyField("sid", &Unit::sid)
        .Property("uniqueId", &Unit::uniqueId)
        .Property("Side", &Unit::Side, &Unit::SetSide)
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
        .ReadOnlyField("extraTagList", &Unit::extraTagList)
        .ReadOnlyField("bulletControllerList", &Unit::bulletControllerList)
        .Field("isInvisible", &Unit::isInvisible)
        .Field("isCantBeHit", &Unit::isCantBeHit)
        .Field("isImmuneAlly", &Unit::isImmuneAlly)
        .Field("isImmuneEnemy", &Unit::isImmuneEnemy)
        .ReadOnlyField("hitRect", &Unit::hitRect)
        .ReadOnlyField("controller", &Unit::controller)
        .ReadOnlyField("currentAction", &Unit::currentAction)
        .ReadOnlyField("lastActionId", &Unit::lastActionId)
        .Field("x_SN", &Unit::x_SN)
        .Field("y_SN", &Unit::y_SN)
        .Field("z_SN", &Unit::z_SN)
        .Field("flyY_SN", &Unit::flyY_SN)
        .ReadOnlyField("lastX_SN", &Unit::lastX_SN)
        .ReadOnlyField("lastY_SN", &Unit::lastY_SN)
        .ReadOnlyField("lastZ_SN", &Unit::lastZ_SN)
        .ReadOnlyField("btSpeedX_SN", &Unit::btSpeedX_SN)
        .ReadOnlyField("btSpeedY_SN", &Unit::btSpeedY_SN)
        .ReadOnlyField("btSpeedZ_SN", &Unit::btSpeedZ_SN)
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

// Lets scripts pass the parts of a hit as plain arguments. A negative damageSN heals. The buff is
// a reference because the damage code reads its record and its owner, so a script cannot deliver a
// hit without one.
HitResult HandleDamageForScripts(Unit& unit, DamageType dmgType, int64_t damageSN, bool isSkill, bool isCrit,
                                 bool isBlock, BuffDamage& iBuff, bool showDamage) {
    // The Hit is a temporary and the damage code keeps just a reference to it. That works because
    // the temporary lives until the whole return expression is evaluated, and by then the hit has
    // been fully handled. The designated initialisers have to follow the order in which Hit
    // declares its fields, or this no longer compiles.
    return unit.HandleDamage({.iBuff = iBuff,
                              .dmgType = dmgType,
                              .damageSN = damageSN,
                              .isSkill = isSkill,
                              .isCrit = isCrit,
                              .isBlock = isBlock,
                              .showDamage = showDamage});
}

// An effect that ends by itself removes itself only from its owner's lists, so the unit becomes its owner.
template <void (UnitBindings::*bind)(EffectBase&)>
void BindOwnEffect(Unit& unit, EffectBase& effect) {
    // A script may still hold an effect that has already ended. Binding it would put a recycled
    // object in the list, to be recycled once more when the list is cleared.
    if (effect.isRecycled) return;
    // The owner is set before the effect enters the list. The template argument picks the list:
    // the one that ends with the action or the one that lasts until the unit is recycled.
    effect.SetOwner(&unit);
    (unit.*bind)(effect);
}

void DescribeUnitStep(ClassBuilder<Unit>& unit) {
    // Scripts get the whole Update as well as single steps, and nothing here enforces an order
    // among them. The steps have real effects: each call of UpdateEffectDuration takes one frame
    // off all running cool-downs, so an additional call from a script makes them end a frame
    // sooner.
    unit.Method("Update", &Unit::Update)
        .Method("UpdateAction", &Unit::UpdateAction)
        .Method("UpdateAI", &Unit::UpdateAI)
        .Method("UpdateDirection", &Unit::UpdateDirection)
        .Method("UpdateCoordinate", &Unit::UpdateCoordinate)
        .Method("UpdateHitRect", &Unit::UpdateHitRect)
        .Method("UpdateViewStatus", &Unit::UpdateViewStatus)
        .Method("UpdateEffectDuration", &Unit::UpdateEffectDuration)
        .Method("DeadHandler", &Unit::DeadHandler);
}

// Binds the unit's actions. Several script names stand for more than one C++ overload, and some
// lead to a small adapter instead of the method itself.
void DescribeUnitOperations(ClassBuilder<Unit>& unit) {
    // The casts are needed because the address of an overloaded method is ambiguous without a
    // target type. The unary plus turns a lambda without captures into a plain function pointer.
    // Default arguments do not travel with a function pointer, which is why the braces after
    // HandleDamage and RemoveRoleShakeEffect supply them again: numbers are shown, and whichever
    // shake is playing is removed. CountShield without arguments and CountShield with an empty
    // list give the same total, since an empty list selects all live shields.
    unit.Method("AddRef", &Unit::AddRef)
        .Method("RemoveRef", &Unit::RemoveRef)
        .Method("SetController", static_cast<void (Unit::*)(AIController&)>(&Unit::SetController))
        .Method("SetPowerRate", &Unit::SetPowerRate)
        .Method("Dead", &Unit::Dead)
        .Method("Revive", &Unit::Revive)
        .Method("ChangeEnergy", &Unit::ChangeEnergy)
        .Method("IsFreezed", &Unit::IsFreezed)
        .Method("IsStun", &Unit::IsStun)
        .Method("HandleDamage", HandleDamageForScripts, {true})
        .Method("Block", &Unit::Block)
        .Method("CountShield", static_cast<int64_t (Unit::*)() const>(&Unit::CountShield))
        .Method(
            "CountShield",
            +[](Unit& self, const RecordList<BuffShieldFVO>& idList) { return self.CountShield(idList); })
        .Method("CountShieldPercent", &Unit::CountShieldPercent)
        .Method("AddBuff", static_cast<void (Unit::*)(int32_t)>(&Unit::AddBuff))
        .Method("AddPassiveSkill", static_cast<void (Unit::*)()>(&Unit::AddPassiveSkill))
        .Method("AddPassiveSkill",
                static_cast<BuffBase* (Unit::*)(const SkillPassiveCA&, int32_t, const String&, int64_t)>(
                    &Unit::AddPassiveSkill))
        .Method("DispelBuffFightEnd", &Unit::DispelBuffFightEnd)
        .Method("GetCostOffsetSN", &Unit::GetCostOffsetSN)
        // To scripts the members of an enumeration are numbers, too.
        .Method(
            "GetAction",
            +[](Unit& self, int32_t id) -> UnitAction& {
                // Victory has to remain the last member of BaseAction. One added after it would
                // fall on the other side of the test below and be looked up as an ordinary action
                // id.
                constexpr auto lastBase = static_cast<int32_t>(BaseAction::Victory);
                // The number of Victory itself still selects the BaseAction overload, while the
                // next higher number goes to the overload for ids. Zero and negative numbers also
                // take the BaseAction side.
                return id <= lastBase ? self.GetAction(static_cast<BaseAction>(id)) : self.GetAction(id);
            })
        .Method("GetAction", static_cast<UnitAction& (Unit::*)(BaseAction)>(&Unit::GetAction))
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
        .Method("Polymorph", &Unit::Polymorph)
        .Method("DispelPolymorph", &Unit::DispelPolymorph)
        .Method("AddBindEffect", static_cast<void (Unit::*)(int32_t)>(&Unit::AddBindEffect))
        .Method("AddBindEffect", BindOwnEffect<&UnitBindings::AddBindEffect>)
        .Method("AddBindUnitEffect", BindOwnEffect<&UnitBindings::AddBindUnitEffect>)
        .Method("RemoveBindEffect", &Unit::RemoveBindEffect)
        .Method("RemoveBindUnitEffect", &Unit::RemoveBindUnitEffect)
        .Method("RemoveAllBindEffect", &Unit::RemoveAllBindEffect)
        .Method("RemoveAllBindUnitEffect", &Unit::RemoveAllBindUnitEffect)
        .Method("RemoveAllBindSound", &Unit::RemoveAllBindSound)
        .Method("RemoveBulletLaser", &Unit::RemoveBulletLaser)
        .Method("AddRoleShakeEffect", &Unit::AddRoleShakeEffect)
        .Method("RemoveRoleShakeEffect", &Unit::RemoveRoleShakeEffect, {nullptr})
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

// The order of these parameters is the one scripts use, with the snapshot and the target in the
// middle. Changing it would break callers without a compile error here.
int64_t CountDamageForScripts(DamageType damageType, int64_t iAtkSN, int64_t skillRateFactorSN, bool isCrit,
                              const Snapshot& snapshot, Unit& target, int64_t iBlockSN, int64_t iLvConstant,
                              bool isStraightDamage, bool isIgnoreDamageReduce, bool isIgnoreDefence) {
    // Naming the fields guards against mix-ups: several neighbouring arguments share the type
    // int64_t or bool, and a swapped pair would convert silently.
    return Formula::CountDamageSN({.damageType = damageType,
                                   .iAtkSN = iAtkSN,
                                   .skillRateFactorSN = skillRateFactorSN,
                                   .isCrit = isCrit,
                                   .iBlockSN = iBlockSN,
                                   .iLvConstant = iLvConstant,
                                   .isStraightDamage = isStraightDamage,
                                   .isIgnoreDamageReduce = isIgnoreDamageReduce,
                                   .isIgnoreDefence = isIgnoreDefence},
                                  snapshot, target);
}

int64_t GetValueForScripts(AttributeName sourceType, int64_t sourceRate_SN, const Snapshot& snapshot, bool isCustomData,
                           Object* target, Unit* owner) {
    // Scripts may pass any object as the target. The cast gives null both for a null target and
    // for an object that is not a BuffCarrier, so the formula cannot tell these two cases apart.
    return Formula::GetValueSNBySource(sourceType, sourceRate_SN, snapshot, isCustomData,
                                       dynamic_cast<BuffCarrier*>(target), owner);
}

// Registers the result of a hit, then the unit, then the kinds derived from it. Player and Summon
// name Unit as their base, so they list just what they add to it.
void DescribeUnitKinds(ClassRegistry& classes) {
    using enum HitResult::Overflow;
    classes.AddEnumeration<HitResult::Overflow>("HitResult.Overflow",
                                                {{"Damage", Damage}, {"None", None}, {"Heal", Heal}});
    // The overflow fields belong together. A hit of 120 on a unit with 100 hit points gives Damage
    // with 20; a heal of 30 where 10 are missing gives Heal with 20. The value is scaled like the
    // other _SN amounts. An evaded hit returns with isEvade set and the rest at its defaults.
    classes.Add<HitResult>("HitResult")
        .Field("overflow", &HitResult::overflow)
        .Field("overflowValueSN", &HitResult::overflowValueSN)
        .Field("isImmune", &HitResult::isImmune)
        .Field("isEvade", &HitResult::isEvade);
    // The builder is kept in a variable because four functions add to this one class.
    ClassBuilder<Unit> unit = classes.Add<Unit, Product>("Unit");
    AddCarrierMembers(unit);
    DescribeUnitState(unit);
    DescribeUnitStep(unit);
    DescribeUnitOperations(unit);
    classes.Add<Player, Unit>("Player")
        .Field("card1Num", &Player::card1Num)
        .Field("card2Num", &Player::card2Num)
        .Field("card3Num", &Player::card3Num)
        .ReadOnlyField("cardSkillChangeDic", &Player::cardSkillChangeDic)
        .ReadOnlyField("skillParamsChangeList", &Player::skillParamsChangeList)
        .Method("InitPlayer", &Player::InitPlayer)
        .Method("AddEquipmentSkill", &Player::AddEquipmentSkill)
        .Method("HandleTalentParamChange", &Player::HandleTalentParamChange)
        .Method("AddTagGrowth", &Player::AddTagGrowth)
        .Method("SetTagGrowth", &Player::SetTagGrowth)
        .Method("SetAttrGrowth", &Player::SetAttrGrowth);
    // Owner has no setter here, so scripts change it through SetOwner.
    classes.Add<Summon, Unit>("Summon")
        .Property("Owner", &Summon::Owner)
        .Field("summonCardId", &Summon::summonCardId)
        .Field("summonActionDataUniqueId", &Summon::summonActionDataUniqueId)
        .Method("SetOwner", &Summon::SetOwner)
        .Method("AfterSummonerDead", &Summon::AfterSummonerDead)
        .Method("FightEnd", &Summon::FightEnd)
        .Method("HandleBuff", &Summon::HandleBuff);
    // No members of its own are bound for SysUnit at this place.
    AddProducts<SysUnit>(classes);
}

}  // namespace

// The entry point for everything scripts see of units. Attributes are included ahead of the units
// and the unit manager after them; both are described by functions defined elsewhere and declared
// in the header.
void DescribeBattleUnits(ClassRegistry& classes) {
    classes.Include(DescribeAttributes);
    DescribeUnitKinds(classes);
    classes.Include(DescribeUnitManager);
    // CountDamageSN and GetValueSNBySource lead to the adapters above, as their C++ forms take a
    // struct or a BuffCarrier. The other names are bound to the Formula functions directly, so a
    // change to one of those signatures changes what scripts must pass.
    classes.Add<Formula>("Battle.Formula")
        .Static("TimeToFrame", Formula::TimeToFrame)
        .Static("FrameToTime", Formula::FrameToTime)
        .Static("IsCrit", Formula::IsCrit)
        .Static("CountDamageSN", CountDamageForScripts)
        .Static("GetValueSNBySource", GetValueForScripts)
        .Static("CountShield", Formula::CountShield)
        .Static("CountDefPercent", Formula::CountDefPercent)
        .Static("CountAtkSpeedInterval", Formula::CountAtkSpeedInterval);
    AddProducts<UnitViewBase, FloatingInfo>(classes);
    classes.Add<BattleInfos, ManagerBase>("BattleInfos");
}

}  // namespace rail::battle
