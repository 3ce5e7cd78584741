#pragma once

#include <cstdint>
#include <string>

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

    // What a level gives; levels count from 1. For a level that the table lacks, the text says so.
    std::string GetSkillDetailDes(std::int32_t skillId, std::int32_t skillLv);
    std::string GetSkillAttribute(std::int32_t skillId, std::int32_t skillLv);
    std::string GetSkillLvupDetail(std::int32_t skillId, std::int32_t skillLv);  // the attributes, if it has any

    static std::string SN_ToString(std::int64_t param_SN, bool isPercent);  // "1.5", "20%"
};

}  // namespace rail
