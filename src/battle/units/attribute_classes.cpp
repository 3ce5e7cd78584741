// What scripts see of attribute tables and snapshots.

#include "base/registry/class_builder.h"
#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "battle/units/unit_classes.h"
#include "core/bus/cbus.h"
#include "data/describe_data.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "records/skill_base_ca.h"

namespace rail::battle {

namespace {

// What scripts call Enum_Unit has a function beside the enumerations.
struct UnitEnumerations {};

// The bounds and the type are plain read-only fields, so a script changes the bounds through
// SetMaxValueSN and SetMinValueSN. The four base values are registered with a getter alone and
// change through AddValue and SetValue.
void DescribePropertyUnit(ClassRegistry& classes) {
    // Stands in for the trailing arguments when a script calls AddValue or SetValue without
    // bounds. The order has to match the last two parameters of both methods, the highest value
    // before the lowest; both are integers here, so a swap would go unnoticed by the compiler.
    const std::initializer_list<Value> noBounds = {PropertyUnit::highest, PropertyUnit::lowest};
    classes.Add<PropertyUnit>("PropertyUnit")
        .Constructor<const String&, bool>()
        .ReadOnlyField("type", &PropertyUnit::type)
        .ReadOnlyField("minValue_SN", &PropertyUnit::minValue_SN)
        .ReadOnlyField("maxValue_SN", &PropertyUnit::maxValue_SN)
        .Property("baseNumber_SN", &PropertyUnit::baseNumber_SN)
        .Property("basePercent_SN", &PropertyUnit::basePercent_SN)
        .Property("basePercentDown_SN", &PropertyUnit::basePercentDown_SN)
        .Property("baseMultiplier_SN", &PropertyUnit::baseMultiplier_SN)
        .Method("AddValue", &PropertyUnit::AddValue, noBounds)
        .Method("SetValue", &PropertyUnit::SetValue, noBounds)
        .Method("SetMaxValueSN", &PropertyUnit::SetMaxValueSN)
        .Method("SetMinValueSN", &PropertyUnit::SetMinValueSN)
        .Method("GetValueSN", &PropertyUnit::GetValueSN);
}

// GetSkillParam returns a pointer that is null for a skill without parameters. Scripts get a copy
// instead, empty in that case, so they need no null check and cannot change the stored parameters
// through the result.
Property::SkillParams CopySkillParam(Property& property, std::int32_t skillId) {
    const Property::SkillParams* params = property.GetSkillParam(skillId);
    return params == nullptr ? Property::SkillParams() : *params;
}

// Several script names are registered twice because the C++ methods are overloaded, and the casts
// to the aliases pick the overload. OfRecord takes a skill record and a level, OfTag a skill id, a
// tag and a value. GetSkillParam gives the whole set for a skill id alone, or a single value when
// a tag is added. A new overload needs its own alias and entry. The snapshot getter casts const
// away because it hands scripts a snapshot that they can change.
void DescribeProperty(ClassRegistry& classes) {
    using OfRecord = void (Property::*)(const SkillBaseCA&, std::int32_t);
    using OfTag = void (Property::*)(std::int32_t, const String&, std::int64_t);
    using ParamOfTag = std::int64_t (Property::*)(std::int32_t, std::string_view);
    classes.Add<Property>("Property")
        .Constructor(+[] {
            // Find is used because a script may make a table when no DataManager is registered; a
            // null result is an accepted case here.
            const auto* data = CBus::Instance().Find<DataManager>();
            const bool hasLimits = data != nullptr && data->battleConfig != nullptr;
            // The limits come from the battle configuration. Without a manager or a loaded
            // configuration the table is made with a null pointer in their place, so both have to
            // be tested before the configuration is dereferenced.
            return MakeShared<Property>(hasLimits ? &data->battleConfig->ca() : nullptr);
        })
        .Property(
            "snapshot", +[](const Property& self) { return &const_cast<Property&>(self).snapshot(); })
        .Property("propertyDic", &Property::propertyDic)
        .Method("InitParams", &Property::InitParams)
        .Method("Clone", &Property::Clone)
        .Method("SetAttributeBase", &Property::SetAttributeBase)
        .Method("AddAttributeBase", &Property::AddAttributeBase)
        .Method("SetPropertyMaxValueSN", &Property::SetPropertyMaxValueSN)
        .Method("SetPropertyMinValueSN", &Property::SetPropertyMinValueSN)
        .Method("SetPowerRate", &Property::SetPowerRate)
        .Method("handleSnapshot", &Property::handleSnapshot)
        .Method("GetValueSN", &Property::GetValueSN)
        .Method("ContainValueType", &Property::ContainValueType)
        .Method("GetHpPercentSN", &Property::GetHpPercentSN)
        .Method("GetBanHealPercentSN", &Property::GetBanHealPercentSN)
        .Method("GetLoseHP", &Property::GetLoseHP)
        .Method("GetSteakBarPercentSN", &Property::GetSteakBarPercentSN)
        .Method("GetMaxEnergySN", &Property::GetMaxEnergySN)
        .Method("GetEnergyPercentSN", &Property::GetEnergyPercentSN)
        .Method("SetSkillParamSN", static_cast<OfRecord>(&Property::SetSkillParamSN))
        .Method("SetSkillParamSN", static_cast<OfTag>(&Property::SetSkillParamSN))
        .Method("AddSkillParamSN", static_cast<OfRecord>(&Property::AddSkillParamSN))
        .Method("AddSkillParamSN", static_cast<OfTag>(&Property::AddSkillParamSN))
        .Method("GetSkillParam", CopySkillParam)
        .Method("GetSkillParam", static_cast<ParamOfTag>(&Property::GetSkillParam))
        .Method("ClearAllSkillParam", &Property::ClearAllSkillParam)
        .Method("GetSkillLv", &Property::GetSkillLv)
        .Method("SetSkillLv", &Property::SetSkillLv)
        .Field("debugInfo", &Property::debugInfo);
}

// Adapts Snapshot::SetTarget to what scripts can pass, a plain list of unit pointers. The list is
// taken by value, so the clean-up below works on a copy and leaves the caller's list as it was.
void SetTargetForScripts(Snapshot& snapshot, std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN, Unit* target,
                         std::vector<Unit*> list, std::int32_t mask) {
    // Script lists can hold empty entries. They go before the conversion, so that no target in the
    // list is null. The single target is passed on unchanged and may still be null.
    std::erase(list, nullptr);
    // SetTarget wants ProductUse handles, and the range constructor makes one from each remaining
    // pointer in the same order.
    const std::vector<ProductUse<Unit>> targets(list.begin(), list.end());
    snapshot.SetTarget(x_SN, y_SN, z_SN, target, targets, mask);
}

// Registers the small value type for buffs with a skill first, then the snapshot itself and
// finally its factory.
void DescribeSnapshot(ClassRegistry& classes) {
    classes.Add<BuffWithSkillVO>("BuffWithSkillVO")
        .Field("id", &BuffWithSkillVO::id)
        .Field("skillId", &BuffWithSkillVO::skillId)
        .Field("skillLv", &BuffWithSkillVO::skillLv);
    // Plain flags and coordinates are open to scripts, but the target, the target list and the
    // additional buffs are read-only, so that changes go through SetTarget, RemoveDeadTarget and
    // the two buff methods. Of the properties, actionData alone has a setter, because assigning it
    // has to run SetActionData. The lists in braces hold the values for arguments that a script
    // leaves out: false for GetValueSN and -1 for SetTargetCard.
    classes.Add<Snapshot, Product>("Snapshot")
        .Field("isCrit", &Snapshot::isCrit)
        .Field("isLeaderCard", &Snapshot::isLeaderCard)
        .Field("isAdditionalAttack", &Snapshot::isAdditionalAttack)
        .Field("isDot", &Snapshot::isDot)
        .Field("isNotSaveValue", &Snapshot::isNotSaveValue)
        .Field("isRecordDamageAsCard", &Snapshot::isRecordDamageAsCard)
        .Field("isAdjustOnlyOne", &Snapshot::isAdjustOnlyOne)
        .Field("isUseActionHitEffect", &Snapshot::isUseActionHitEffect)
        .Field("direction", &Snapshot::direction)
        .Field("comboId", &Snapshot::comboId)
        .Field("targetX_SN", &Snapshot::targetX_SN)
        .Field("targetY_SN", &Snapshot::targetY_SN)
        .Field("targetZ_SN", &Snapshot::targetZ_SN)
        .Field("targetMask", &Snapshot::targetMask)
        .ReadOnlyField("target", &Snapshot::target)
        .ReadOnlyField("targetList", &Snapshot::targetList)
        .ReadOnlyField("createBulletIndex", &Snapshot::createBulletIndex)
        .ReadOnlyField("action", &Snapshot::action)
        .ReadOnlyField("propertyDic", &Snapshot::propertyDic)
        .ReadOnlyField("additionalBuffIDs", &Snapshot::additionalBuffIDs)
        .Property("actionData", &Snapshot::actionData, &Snapshot::SetActionData)
        .Property("targetCard", &Snapshot::targetCard)
        .Property("targetCardSetFrame", &Snapshot::targetCardSetFrame)
        .Property("skillId", &Snapshot::skillId)
        .Property("skillLv", &Snapshot::skillLv)
        .Method("Clone", &Snapshot::Clone)
        .Method("CloneFrom", &Snapshot::CloneFrom)
        .Method("ClonePropertyDic", &Snapshot::ClonePropertyDic)
        .Method("SetParams", &Snapshot::SetParams)
        .Method("GetValueSN", &Snapshot::GetValueSN, {false})
        .Method("GetSkillParamSN", &Snapshot::GetSkillParamSN)
        .Method("AddAttributeBase", &Snapshot::AddAttributeBase)
        .Method("SetAttributeBase", &Snapshot::SetAttributeBase)
        .Method("SetSkillRateSN", &Snapshot::SetSkillRateSN)
        .Method("AddAdditionalBuffID", &Snapshot::AddAdditionalBuffID)
        .Method("RemoveAdditionalBuffID", &Snapshot::RemoveAdditionalBuffID)
        .Method("SetTarget", SetTargetForScripts)
        .Method("RemoveDeadTarget", &Snapshot::RemoveDeadTarget)
        .Method("GetCreateBulletIndex", &Snapshot::GetCreateBulletIndex)
        .Method("SetTargetCard", &Snapshot::SetTargetCard, {-1})
        .Method("IsSourceCard", &Snapshot::IsSourceCard);
    // Scripts see the factory's id and nothing else that is declared here.
    classes.Add<SnapshotFactory, FactoryBase>("SnapshotFactory")
        .ReadOnlyField("factoryID", &SnapshotFactory::factoryID);
}

}  // namespace

// The one entry point of these descriptions; the helpers above are reached only through it, so a
// new class has to be added to one of them or called from here.
void DescribeAttributes(ClassRegistry& classes) {
    classes.Include(DescribeData);
    // The function needs no object, so an empty type is enough to carry it under the name that
    // scripts use.
    classes.Add<UnitEnumerations>("Enum_Unit").Static("IsBaseAttribute", Property::IsBaseAttribute);
    DescribePropertyUnit(classes);
    DescribeProperty(classes);
    DescribeSnapshot(classes);
}

}  // namespace rail::battle
