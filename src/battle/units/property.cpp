#include "battle/units/property.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "battle/buffs/units/shields.h"
#include "battle/flow/safe_math.h"
#include "battle/units/snapshot.h"
#include "records/battle_config_att_ctrl_fvo.h"
#include "records/battle_config_ca.h"
#include "records/skill_base_ca.h"
#include "records/skill_param_fvo.h"

namespace rail {

namespace {

using Own = Enum_Unit::AttributeType;
using Team = Enum_Unit::TeamAttritebuteType;

constexpr AttributeName baseAttributes[] = {Own::HpMax, Own::CurrentHp, Own::Def, Own::Atk, Own::Luck, Own::Accelerate};

constexpr AttributeName multipliers[] = {
    Own::MakeDamageMultiplier,  Own::GetDamageMultiplier,  Own::MakeHealMultiplier,    Own::GetHealMultiplier,
    Own::MakeRecoverMultiplier, Own::GetRecoverMultiplier, Own::MakeHitHealMultiplier, Own::GetHitHealMultiplier,
};

constexpr Property::SkillRate skillRates[] = {
    {.tag = "T", .value_SN = &SkillParamFVO::skillRateT_SN}, {.tag = "L", .value_SN = &SkillParamFVO::skillRateL_SN},
    {.tag = "A", .value_SN = &SkillParamFVO::skillRateA_SN}, {.tag = "B", .value_SN = &SkillParamFVO::skillRateB_SN},
    {.tag = "C", .value_SN = &SkillParamFVO::skillRateC_SN}, {.tag = "D", .value_SN = &SkillParamFVO::skillRateD_SN},
    {.tag = "E", .value_SN = &SkillParamFVO::skillRateE_SN}, {.tag = "F", .value_SN = &SkillParamFVO::skillRateF_SN},
    {.tag = "G", .value_SN = &SkillParamFVO::skillRateG_SN}, {.tag = "H", .value_SN = &SkillParamFVO::skillRateH_SN},
    {.tag = "I", .value_SN = &SkillParamFVO::skillRateI_SN}, {.tag = "J", .value_SN = &SkillParamFVO::skillRateJ_SN},
};

constexpr std::int64_t one = SafeMath::safeNumberTime;

struct Limits {
    std::int64_t max = PropertyUnit::highest;
    std::int64_t min = PropertyUnit::lowest;
};

// The configured limits for that layer of the attribute.
Limits FindLimits(const BattleConfigCA* config, AttributeName type, PropertyUnit::NumType numType) {
    const BattleConfigAttCtrlFVO* row = config == nullptr ? nullptr : Property::FindAttCtrl(*config, type);
    Limits limits;
    if (row == nullptr || row->type != numType) return limits;
    if (row->isUseMax) limits.max = row->numMax;
    if (row->isUseMin) limits.min = row->numMin;
    return limits;
}

}  // namespace

Property::Property(const BattleConfigCA* battleConfig) : _battleConfig(battleConfig) {}

Property::~Property() = default;

void Property::Reset(const BattleConfigCA* battleConfig) {
    _battleConfig = battleConfig;
    _propertyDic.Clear();
    SetSkillLv(1, 1, 1);
    ClearAllSkillParam();
    _isChanged = false;
    energyBuff = nullptr;
    if (_snapshot != nullptr) _snapshot->InitParams();
}

void Property::InitParams() {
    _propertyDic.Clear();
    for (AttributeName multiplier : multipliers) _propertyDic.Set(PropertyUnit(multiplier, true));
    SetSkillLv(1, 1, 1);
    ClearAllSkillParam();
}

void Property::Clone(const Property& iProperty) {
    _propertyDic = iProperty._propertyDic;
    std::ranges::copy(iProperty._skillLvs, _skillLvs);
}

PropertyUnit& Property::Take(AttributeName type) {
    if (PropertyUnit* found = _propertyDic.Find(type)) return *found;
    PropertyUnit& made = _propertyDic.Set(PropertyUnit(type));
    if (type == Team::HandCardMax && _battleConfig != nullptr) {
        made.maxValue_SN = SafeMath::IntToSafeNumber(_battleConfig->handCardNumMaxFinal);
    }
    return made;
}

void Property::SetAttributeBase(std::int64_t numSN, AttributeName type, NumType numType) {
    if (!IsBaseAttribute(type) && numType != NumType::Multiplier) numType = NumType::Number;
    if (Take(type).SetValue(numSN, numType)) _isChanged = true;
}

void Property::AddAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isUseAttrCtrl) {
    const BattleConfigCA* config = isUseAttrCtrl ? _battleConfig : nullptr;
    const std::int64_t hpPercentSN = type == Own::HpMax ? GetHpPercentSN() : 0;
    PropertyUnit& unit = Take(type);
    bool isChanged = false;
    if (IsBaseAttribute(type)) {
        const Limits limits = FindLimits(config, type, numType);
        isChanged = unit.AddValue(numSN, numType, limits.max, limits.min);
    } else if (numType == NumType::Multiplier) {
        isChanged = unit.AddValue(numSN, numType);
    } else if (IsMultiplier(type)) {
        isChanged = numSN != one;
        if (isChanged) unit.SetValue(SafeMath::Multiplication(numSN, unit.GetValueSN()), numType);
    } else {
        const Limits limits = FindLimits(config, type, NumType::Number);
        isChanged = unit.AddValue(numSN, NumType::Number, limits.max, limits.min);
    }
    if (isChanged) _isChanged = true;

    // Changing the maximum hit points keeps the current percentage.
    if (type == Own::HpMax && _isChanged) {
        SetAttributeBase(SafeMath::Multiplication(GetValueSN(Own::HpMax), hpPercentSN), Own::CurrentHp,
                         NumType::Number);
    }
}

void Property::SetPropertyMaxValueSN(std::int64_t val, AttributeName type) {
    PropertyUnit* unit = _propertyDic.Find(type);
    if (unit == nullptr) return;
    unit->SetMaxValueSN(val);
    _isChanged = true;
}

void Property::SetPropertyMinValueSN(std::int64_t val, AttributeName type) {
    PropertyUnit* unit = _propertyDic.Find(type);
    if (unit == nullptr) return;
    unit->SetMinValueSN(val);
    _isChanged = true;
}

void Property::SetPowerRate(std::int64_t atkRateSN, std::int64_t defRateSN, std::int64_t hpRateSN) {
    const auto scale = [this](AttributeName type, std::int64_t rateSN) {
        if (rateSN != one) SetAttributeBase(SafeMath::Multiplication(GetValueSN(type), rateSN), type, NumType::Number);
    };
    scale(Own::HpMax, hpRateSN);
    if (hpRateSN != one) SetAttributeBase(GetValueSN(Own::HpMax), Own::CurrentHp, NumType::Number);
    scale(Own::Def, defRateSN);
    scale(Own::Atk, atkRateSN);
    scale(Own::OriginalAtk, atkRateSN);
}

std::int64_t Property::GetHpPercentSN() const {
    const std::int64_t current_SN = GetValueSN(Own::CurrentHp);
    return current_SN < one ? 0 : SafeMath::Division(current_SN, GetValueSN(Own::HpMax));
}

std::int64_t Property::GetBanHealPercentSN() const {
    const PropertyUnit* unit = _propertyDic.Find(Own::HpMax);
    return unit == nullptr ? 0 : unit->basePercentDown_SN();
}

std::int64_t Property::GetLoseHP() const { return GetValueSN(Own::HpMax) - GetValueSN(Own::CurrentHp); }

std::int64_t Property::GetSteakBarPercentSN() const {
    return energyBuff == nullptr ? 0 : energyBuff->GetSEValuePercentSN();
}

std::int64_t Property::GetMaxEnergySN() const { return GetValueSN(Own::ExMaxEnergy) + 100 * one; }

std::int64_t Property::GetEnergyPercentSN() const {
    return SafeMath::Division(GetValueSN(Own::Energy), GetMaxEnergySN());
}

bool Property::IsSkillLoaded(std::int32_t skillId) const {
    return std::ranges::find(_skillParamsLoadList, skillId) != _skillParamsLoadList.end();
}

void Property::LoadSkillParams(const SkillBaseCA& ca, std::int32_t skillLv, StoreParam store) {
    if (IsSkillLoaded(ca.id)) return;
    _skillParamsLoadList.push_back(ca.id);
    if (skillLv < 1 || skillLv > std::ssize(ca.skillParamList)) return;

    const SkillParamFVO& row = ca.skillParamList[static_cast<std::size_t>(skillLv - 1)];
    for (const SkillRate& rate : skillRates) {
        if (row.*rate.value_SN > 0) (this->*store)(ca.id, rate.tag, row.*rate.value_SN);
    }
}

void Property::SetSkillParamSN(const SkillBaseCA& ca, std::int32_t skillLv) {
    LoadSkillParams(ca, skillLv, &Property::SetSkillParamSN);
}

void Property::AddSkillParamSN(const SkillBaseCA& ca, std::int32_t skillLv) {
    LoadSkillParams(ca, skillLv, &Property::AddSkillParamSN);
}

void Property::SetSkillParamSN(std::int32_t skillId, const String& tag, std::int64_t valueSN) {
    _skillParamDic[skillId].Set(tag, valueSN);
}

void Property::AddSkillParamSN(std::int32_t skillId, const String& tag, std::int64_t valueSN) {
    _skillParamDic[skillId][tag] += valueSN;
}

const Property::SkillParams* Property::GetSkillParam(std::int32_t skillId) {
    if (skillId > 0 && !IsSkillLoaded(skillId)) {
        if (const auto* ca = FactoryOrder(skillId).GetCA<SkillBaseCA>()) AddSkillParamSN(*ca, 1);
    }
    return _skillParamDic.Find(skillId);
}

std::int64_t Property::GetSkillParam(std::int32_t skillId, std::string_view tag) {
    const SkillParams* params = GetSkillParam(skillId);
    const std::int64_t* value = params == nullptr ? nullptr : params->Find(tag);
    return value == nullptr ? 0 : *value;
}

void Property::CloneSkillParams(const Property& iProperty) {
    _skillParamDic = iProperty._skillParamDic;
    _skillParamsLoadList = iProperty._skillParamsLoadList;
}

void Property::ClearAllSkillParam() {
    _skillParamDic.Clear();
    _skillParamsLoadList.clear();
}

std::int32_t Property::GetSkillLv(std::int32_t skillIndex) const {
    return skillIndex >= 1 && skillIndex <= std::ssize(_skillLvs) ? _skillLvs[skillIndex - 1] : 1;
}

void Property::SetSkillLv(std::int32_t skill1Lv, std::int32_t skill2Lv, std::int32_t skill3Lv) {
    _skillLvs[0] = skill1Lv;
    _skillLvs[1] = skill2Lv;
    _skillLvs[2] = skill3Lv;
}

battle::Snapshot& Property::snapshot() {
    if (_snapshot == nullptr) _snapshot = battle::Snapshot::CreateStanding();
    return *_snapshot;
}

void Property::handleSnapshot() { snapshot().SetParams(_propertyDic, std::exchange(_isChanged, false)); }

std::span<const Property::SkillRate> Property::SkillRates() { return skillRates; }

const BattleConfigAttCtrlFVO* Property::FindAttCtrl(const BattleConfigCA& config, AttributeName type) {
    const BattleConfigAttCtrlFVO* last = nullptr;  // a later row replaces an earlier one
    for (const BattleConfigAttCtrlFVO& row : config.attCtrlList) {
        if (AttributeName(row.name) == type) last = &row;
    }
    return last;
}

bool Property::IsBaseAttribute(AttributeName type) {
    return std::ranges::find(baseAttributes, type) != std::end(baseAttributes);
}

bool Property::IsMultiplier(AttributeName type) {
    return std::ranges::find(multipliers, type) != std::end(multipliers);
}

std::int64_t Property::InverseSN(std::int64_t numSN, AttributeName type, NumType numType) {
    return IsFactor(type, numType) ? SafeMath::Division(one, numSN) : -numSN;
}

}  // namespace rail
