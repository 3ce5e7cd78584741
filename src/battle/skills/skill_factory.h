#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "battle/units/property.h"
#include "data/framework/factory_base.h"

namespace rail {

// Skills, and their descriptions with the numbers filled in.
class SkillFactory : public FactoryBase {
public:
    using FactoryBase::FactoryBase;

    std::string GetSkillDes(std::int32_t skillId);  // shows 0 for each number
    std::string GetSkillDes(std::int32_t skillId, Property& property);
    std::string GetSkillDes(std::int32_t skillId, const Property::SkillParams& paramDic);

    static std::string SN_ToString(std::int64_t param_SN, bool isPercent);  // "1.5", "20%"

private:
    std::string Describe(std::int32_t skillId, const std::function<std::int64_t(std::string_view param)>& valueSN);
};

}  // namespace rail
