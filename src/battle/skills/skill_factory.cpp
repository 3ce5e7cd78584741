#include "battle/skills/skill_factory.h"

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/util/string_tool.h"
#include "records/skill_base_ca.h"
#include "records/skill_base_fvo.h"

namespace rail {

namespace {

constexpr std::int32_t allSkills = -1;  // the id for parameters that apply to all of a unit's skills

}  // namespace

std::string SkillFactory::GetSkillDes(std::int32_t skillId) {
    HOT_PATCH(SkillFactory, GetSkillDes, skillId);
    return GetSkillDes(skillId, Property::SkillParams());
}

std::string SkillFactory::GetSkillDes(std::int32_t skillId, Property& property) {
    HOT_PATCH(SkillFactory, GetSkillDes, skillId, property);
    return Describe(skillId, [&](std::string_view param) {
        return property.GetSkillParam(allSkills, param) + property.GetSkillParam(skillId, param);
    });
}

std::string SkillFactory::GetSkillDes(std::int32_t skillId, const Property::SkillParams& paramDic) {
    HOT_PATCH(SkillFactory, GetSkillDes, skillId, paramDic);
    return Describe(skillId, [&](std::string_view param) {
        const std::int64_t* value = paramDic.Find(param);
        return value == nullptr ? 0 : *value;
    });
}

std::string SkillFactory::Describe(std::int32_t skillId,
                                   const std::function<std::int64_t(std::string_view param)>& valueSN) {
    const auto& skill = GetCA<SkillBaseCA>(skillId);
    std::vector<String> numbers;
    for (const SkillBaseFVO& entry : skill.desParamList) {
        numbers.emplace_back(SN_ToString(valueSN(entry.param.View()), entry.isPercent));
    }
    return StringTool::Repleace(skill.description.View(), numbers);
}

std::string SkillFactory::SN_ToString(std::int64_t param_SN, bool isPercent) {
    float value = static_cast<float>(param_SN) / 10000;
    if (isPercent) value *= 100;
    std::string text = Format("{0:0.00}", value);
    if (text.ends_with("00")) {
        text.resize(text.size() - 3);
    } else if (text.ends_with('0')) {
        text.pop_back();
    }
    if (isPercent) text += '%';
    return text;
}

}  // namespace rail
