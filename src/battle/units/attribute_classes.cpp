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

void DescribeProperty(ClassRegistry& classes) {
    using OfRecord = void (Property::*)(const SkillBaseCA&, std::int32_t);
    using OfTag = void (Property::*)(std::int32_t, const String&, std::int64_t);
    using ParamOfTag = std::int64_t (Property::*)(std::int32_t, std::string_view);
    classes.Add<Property>("Property")
        .Constructor(+[] {
            const auto* data = CBus::Instance().Find<DataManager>("DataManager");
            const bool hasLimits = data != nullptr && data->battleConfig != nullptr;
            return MakeShared<Property>(hasLimits ? &data->battleConfig->ca() : nullptr);
        })
        .Property(
            "snapshot", +[](const Property& self) { return &const_cast<Property&>(self).snapshot(); })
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
        .Method("GetSkillParam", static_cast<ParamOfTag>(&Property::GetSkillParam))
        .Method("ClearAllSkillParam", &Property::ClearAllSkillParam)
        .Method("GetSkillLv", &Property::GetSkillLv)
        .Method("SetSkillLv", &Property::SetSkillLv)
        .Field("debugInfo", &Property::debugInfo);
}

void DescribeSnapshot(ClassRegistry& classes) {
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
        .ReadOnlyField("action", &Snapshot::action)
        .Property("actionData", &Snapshot::actionData)
        .Property("targetCard", &Snapshot::targetCard)
        .Property("skillId", &Snapshot::skillId)
        .Property("skillLv", &Snapshot::skillLv)
        .Method("Clone", &Snapshot::Clone)
        .Method("CloneFrom", &Snapshot::CloneFrom)
        .Method("GetValueSN", &Snapshot::GetValueSN, {false})
        .Method("GetSkillParamSN", &Snapshot::GetSkillParamSN)
        .Method("AddAttributeBase", &Snapshot::AddAttributeBase)
        .Method("SetAttributeBase", &Snapshot::SetAttributeBase)
        .Method("SetSkillRateSN", &Snapshot::SetSkillRateSN)
        .Method("AddAdditionalBuffID", &Snapshot::AddAdditionalBuffID)
        .Method("RemoveAdditionalBuffID", &Snapshot::RemoveAdditionalBuffID)
        .Method("RemoveDeadTarget", &Snapshot::RemoveDeadTarget)
        .Method("GetCreateBulletIndex", &Snapshot::GetCreateBulletIndex)
        .Method("SetTargetCard", &Snapshot::SetTargetCard, {-1})
        .Method("IsSourceCard", &Snapshot::IsSourceCard);
    classes.Add<SnapshotFactory, FactoryBase>("SnapshotFactory")
        .ReadOnlyField("factoryID", &SnapshotFactory::factoryID);
}

}  // namespace

void DescribeAttributes(ClassRegistry& classes) {
    classes.Include(DescribeData);
    DescribeProperty(classes);
    DescribeSnapshot(classes);
}

}  // namespace rail::battle
