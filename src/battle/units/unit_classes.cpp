#include "battle/units/unit_classes.h"

#include "base/registry/class_builder.h"
#include "battle/units/property.h"
#include "core/bus/cbus.h"
#include "data/manager/data_manager.h"
#include "data/manager/battle_config.h"
#include "records/skill_base_ca.h"

namespace rail {

void DescribeBattleUnits(ClassRegistry& classes) {
    using NumType = Property::NumType;
    using OfRecord = void (Property::*)(const SkillBaseCA&, std::int32_t);
    using OfTag = void (Property::*)(std::int32_t, const String&, std::int64_t);
    using ParamOfTag = std::int64_t (Property::*)(std::int32_t, std::string_view);
    classes.Add<Property>("Property")
        .Constructor(+[] {
            const auto* data = CBus::Instance().Find<DataManager>("DataManager");
            const bool hasLimits = data != nullptr && data->battleConfig != nullptr;
            return MakeShared<Property>(hasLimits ? &data->battleConfig->ca() : nullptr);
        })
        .Method("InitParams", &Property::InitParams)
        .Method("Clone", &Property::Clone)
        .Method(
            "SetAttributeBase", +[](Property& self, std::int64_t numSN, const String& type,
                                    NumType numType) { self.SetAttributeBase(numSN, type, numType); })
        .Method(
            "AddAttributeBase", +[](Property& self, std::int64_t numSN, const String& type, NumType numType,
                                    bool isUseAttrCtrl) { self.AddAttributeBase(numSN, type, numType, isUseAttrCtrl); })
        .Method(
            "GetValueSN", +[](Property& self, const String& type) { return self.GetValueSN(type); })
        .Method(
            "ContainValueType", +[](Property& self, const String& type) { return self.ContainValueType(type); })
        .Method("GetHpPercentSN", &Property::GetHpPercentSN)
        .Method("GetBanHealPercentSN", &Property::GetBanHealPercentSN)
        .Method("GetLoseHP", &Property::GetLoseHP)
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

}  // namespace rail
