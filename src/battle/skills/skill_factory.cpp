/*
 * Builds the texts that describe a skill from its record, whose numbers are integers in units of
 * 1/10000. The descriptions all go through `FillPlaceholders` and differ in the template and in
 * the function that looks up a parameter's value. `GetSkillAttribute` instead writes labelled
 * lines from the row of one level, and `GetSkillLvupDetail` chooses between the two kinds.
 */
#include "battle/skills/skill_factory.h"

#include "base/text/format.h"
#include "battle/units/property.h"
#include "core/hotpatch/hot_patch.h"
#include "core/util/string_tool.h"
#include "records/skill_base_ca.h"
#include "records/skill_base_fvo.h"
#include "records/skill_param_fvo.h"
#include "records/skill_unit_attribute_fvo.h"

namespace rail {

namespace {

// `isAlwaysPercent` overrides the number type that the skill's record gives.
struct AttributeLabel {
    Enum_Unit::AttributeType attribute;
    const char* label;
    bool isAlwaysPercent;
};

constexpr AttributeLabel attributeLabels[] = {
    {Enum_Unit::AttributeType::Atk, "攻击+", false},
    {Enum_Unit::AttributeType::Def, "防御+", false},
    {Enum_Unit::AttributeType::HpMax, "最大生命值+", false},
    {Enum_Unit::AttributeType::Accelerate, "急速+", false},
    {Enum_Unit::AttributeType::Cri, "暴击+", true},
    {Enum_Unit::AttributeType::CriDamage, "暴击伤害+", true},
    {Enum_Unit::AttributeType::Block, "招架值+", true},
    {Enum_Unit::AttributeType::BlockRate, "招架几率+", true},
    {Enum_Unit::AttributeType::Luck, "幸运值+", true},
    {Enum_Unit::AttributeType::SummonAtkUp, "召唤物攻击力+", true},
    {Enum_Unit::AttributeType::SummonFinalDamageUp, "召唤物最终伤害+", true},
};

// An attribute without a label yields the bare number. Integer division drops the fraction: 25000
// as a number gives "2", 1250 as a percentage gives "12%".
std::string AttributeGainText(Enum_Unit::AttributeType attribute, Property::NumType numType, std::int64_t value_SN) {
    std::string text;
    for (const AttributeLabel& row : attributeLabels) {
        if (row.attribute != attribute) continue;
        text = row.label;
        if (row.isAlwaysPercent) numType = Property::NumType::Percent;
    }
    if (numType == Property::NumType::Number) text += std::to_string(value_SN / 10000);
    if (numType == Property::NumType::Percent) text += std::to_string(value_SN / 100) + '%';
    return text;
}

template <class Row>
const Row* RowOfSkillLevel(const RecordList<Row>& rows, std::int32_t skillLv) {
    // Level 1 is row 0. Level 0 gives -1, which becomes a huge unsigned index, so the single
    // comparison below rejects levels that are too low as well as too high.
    const auto index = static_cast<std::size_t>(skillLv - 1);
    return index < rows.size() ? &rows[index] : nullptr;
}

// Calls `valueSN` once per entry, in the order of the list. `GetSkillDetailDes` depends on that
// order, because its function remembers the last value.
template <class ValueOfParam>
std::string FillPlaceholders(const SkillBaseCA& skill, const String& text, ValueOfParam valueSN) {
    std::vector<String> numbers;
    for (const SkillBaseFVO& entry : skill.desParamList) {
        numbers.emplace_back(SkillFactory::SN_ToString(valueSN(entry.param.View()), entry.isPercent));
    }
    return StringTool::Repleace(text.View(), numbers);
}

}  // namespace

std::string SkillFactory::GetSkillDes(std::int32_t skillId) {
    HOT_PATCH(SkillFactory, GetSkillDes, skillId);
    return GetSkillDes(skillId, Property::SkillParams());
}

std::string SkillFactory::GetSkillDes(std::int32_t skillId, Property& property) {
    HOT_PATCH(SkillFactory, GetSkillDes, skillId, property);
    const auto& skill = GetCA<SkillBaseCA>(skillId);
    return FillPlaceholders(skill, skill.description, [&](std::string_view param) {
        // What is stored under the general id comes on top of the skill's own value: 2000 there
        // and 15000 here show as "1.7".
        return property.GetSkillParam(Property::generalSkillId, param) + property.GetSkillParam(skillId, param);
    });
}

std::string SkillFactory::GetSkillDes(std::int32_t skillId, const Property::SkillParams& paramDic) {
    HOT_PATCH(SkillFactory, GetSkillDes, skillId, paramDic);
    const auto& skill = GetCA<SkillBaseCA>(skillId);
    return FillPlaceholders(skill, skill.description, [&](std::string_view param) {
        const std::int64_t* value = paramDic.Find(param);
        return value == nullptr ? 0 : *value;
    });
}

std::string SkillFactory::GetSkillDetailDes(std::int32_t skillId, std::int32_t skillLv) {
    HOT_PATCH(SkillFactory, GetSkillDetailDes, skillId, skillLv);
    const auto& skill = GetCA<SkillBaseCA>(skillId);
    if (skill.desParamList.empty()) return "未配置技能参数";
    const SkillParamFVO* rates = RowOfSkillLevel(skill.skillParamList, skillLv);
    if (rates == nullptr) return Format("未配置{0}级的技能系数", skillLv);
    std::int64_t value_SN = 0;  // a placeholder without a letter repeats the one before it
    return FillPlaceholders(skill, skill.detailDescription, [&](std::string_view param) {
        for (const Property::SkillRate& rate : Property::SkillRates()) {
            // `rate.value_SN` is a pointer to a member, so the matching tag selects a column in
            // this level's row. Until a tag has matched, the value is 0.
            if (param == rate.tag) value_SN = rates->*rate.value_SN;
        }
        return value_SN;
    });
}

std::string SkillFactory::GetSkillAttribute(std::int32_t skillId, std::int32_t skillLv) {
    HOT_PATCH(SkillFactory, GetSkillAttribute, skillId, skillLv);
    const auto& skill = GetCA<SkillBaseCA>(skillId);
    if (skill.attributeList.empty()) return "";
    const SkillUnitAttributeFVO* row = RowOfSkillLevel(skill.attributeList, skillLv);
    if (row == nullptr) return Format("未配置{0}级的属性", skillLv);
    // The values count in order: the first that isn't positive ends the text, even if a later one
    // is set.
    if (row->value_SN <= 0) return "";
    std::string text = AttributeGainText(row->attributeType, row->numberType, row->value_SN);
    if (row->value2_SN <= 0) return text;
    text += '\n' + AttributeGainText(row->attributeType2, row->numberType2, row->value2_SN);
    if (row->value3_SN <= 0) return text;
    return text + '\n' + AttributeGainText(row->attributeType3, row->numberType3, row->value3_SN);
}

std::string SkillFactory::GetSkillLvupDetail(std::int32_t skillId, std::int32_t skillLv) {
    HOT_PATCH(SkillFactory, GetSkillLvupDetail, skillId, skillLv);
    // Decided by the whole list, not by the level. A skill with attributes that lacks this level
    // gets the message about missing attributes, not the detail text.
    const bool hasAttributes = !GetCA<SkillBaseCA>(skillId).attributeList.empty();
    return hasAttributes ? GetSkillAttribute(skillId, skillLv) : GetSkillDetailDes(skillId, skillLv);
}

std::string SkillFactory::SN_ToString(std::int64_t param_SN, bool isPercent) {
    // 15000 becomes "1.50" and then "1.5"; 2000 as a percentage becomes "20.00" and then "20%".
    float value = static_cast<float>(param_SN) / 10000;
    if (isPercent) value *= 100;
    std::string text = Format("{0:0.00}", value);
    if (text.ends_with("00")) {
        // Three characters, since the decimal point goes with the two zeros. Two decimals are
        // always there, so zeros of the whole part, as in "100.00", stay.
        text.resize(text.size() - 3);
    } else if (text.ends_with('0')) {
        text.pop_back();
    }
    if (isPercent) text += '%';
    return text;
}

}  // namespace rail
