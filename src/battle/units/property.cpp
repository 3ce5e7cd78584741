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

using NumType = PropertyUnit::NumType;

// Only base attributes have all layers.
NumType LayerOf(AttributeName type, NumType numType) {
    return Property::IsBaseAttribute(type) || numType == NumType::Multiplier ? numType : NumType::Number;
}

std::int64_t NoChange(NumType layer) { return layer == NumType::Multiplier ? one : 0; }

std::int64_t Combined(NumType layer, std::int64_t one_SN, std::int64_t other_SN) {
    return layer == NumType::Multiplier ? SafeMath::Multiplication(one_SN, other_SN) : one_SN + other_SN;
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
    _excesses.clear();
    energyBuff = nullptr;
    if (_snapshot != nullptr) _snapshot->InitParams();
}

void Property::InitParams() {
    _propertyDic.Clear();
    _excesses.clear();
    for (AttributeName multiplier : multipliers) _propertyDic.Set(PropertyUnit(multiplier, true));
    SetSkillLv(1, 1, 1);
    ClearAllSkillParam();
}

void Property::Clone(const Property& iProperty) {
    _propertyDic = iProperty._propertyDic;
    _excesses.clear();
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
    if (Take(type).SetValue(numSN, LayerOf(type, numType))) _isChanged = true;
}

void Property::AddAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isUseAttrCtrl) {
    const NumType layer = LayerOf(type, numType);
    Change(type, [&](PropertyUnit& unit) {
        if (IsFactor(type, numType) && numSN == 0) return unit.AddZeroFactors(1);
        if (IsMultiplier(type) && layer == NumType::Number) {
            if (numSN != one) unit.SetValue(SafeMath::Multiplication(numSN, unit.baseNumber_SN()), layer);
            return numSN != one;
        }
        const BattleConfigAttCtrlFVO* limit = isUseAttrCtrl ? FindLimit(type, layer) : nullptr;
        return limit == nullptr ? unit.AddValue(numSN, layer) : AddWithin(*limit, unit, numSN);
    });
}

void Property::TakeBackAttribute(std::int64_t numSN, AttributeName type, NumType numType, bool isUseAttrCtrl) {
    const bool isFactor = IsFactor(type, numType);
    if (isFactor && numSN == 0) return Change(type, [](PropertyUnit& unit) { return unit.AddZeroFactors(-1); });
    const std::int64_t change_SN = isFactor ? SafeMath::Division(one, numSN) : -numSN;
    AddAttributeBase(WithoutExcess(change_SN, type, LayerOf(type, numType)), type, numType, isUseAttrCtrl);
}

// `change` returns whether the attribute has changed.
template <class Function>
void Property::Change(AttributeName type, const Function& change) {
    const std::int64_t hpPercentSN = type == Own::HpMax ? GetHpPercentSN() : 0;
    if (change(Take(type))) _isChanged = true;

    // Changing the maximum hit points keeps the current percentage.
    if (type == Own::HpMax && _isChanged) {
        SetAttributeBase(SafeMath::Multiplication(GetValueSN(Own::HpMax), hpPercentSN), Own::CurrentHp,
                         NumType::Number);
    }
}

bool Property::AddWithin(const BattleConfigAttCtrlFVO& limit, PropertyUnit& unit, std::int64_t numSN) {
    const NumType layer = limit.type;
    const std::int64_t wanted_SN = Combined(layer, unit.LayerSN(layer), numSN);
    const bool isChanged = unit.AddValue(numSN, layer, limit.isUseMax ? limit.numMax : PropertyUnit::highest,
                                         limit.isUseMin ? limit.numMin : PropertyUnit::lowest);
    const std::int64_t given_SN = unit.LayerSN(layer);
    if (given_SN == wanted_SN) return isChanged;

    const bool isFactor = layer == NumType::Multiplier;
    const std::int64_t cutOff_SN = isFactor ? SafeMath::Division(wanted_SN, given_SN) : wanted_SN - given_SN;
    Excess* excess = FindExcess(unit.type, layer);
    if (excess == nullptr) excess = &_excesses.emplace_back(Excess{unit.type, layer, NoChange(layer)});
    excess->amount_SN = Combined(layer, excess->amount_SN, cutOff_SN);
    return isChanged;
}

// A change back first uses up what the limit has kept from the attribute. Returns the rest of it.
std::int64_t Property::WithoutExcess(std::int64_t change_SN, AttributeName type, NumType layer) {
    const std::int64_t none = NoChange(layer);
    Excess* excess = FindExcess(type, layer);
    if (excess == nullptr || (excess->amount_SN < none) == (change_SN < none)) return change_SN;
    const std::int64_t rest_SN = Combined(layer, change_SN, excess->amount_SN);
    const bool isCovered = (rest_SN < none) == (excess->amount_SN < none);
    excess->amount_SN = isCovered ? rest_SN : none;
    return isCovered ? none : rest_SN;
}

Property::Excess* Property::FindExcess(AttributeName type, NumType layer) {
    const auto found = std::ranges::find_if(
        _excesses, [&](const Excess& excess) { return excess.type == type && excess.layer == layer; });
    return found == _excesses.end() ? nullptr : &*found;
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

const BattleConfigAttCtrlFVO* Property::FindLimit(AttributeName type, NumType layer) const {
    if (_battleConfig == nullptr || (layer == NumType::Multiplier && !IsBaseAttribute(type))) return nullptr;
    const BattleConfigAttCtrlFVO* last = nullptr;  // a later row replaces an earlier one
    for (const BattleConfigAttCtrlFVO& row : _battleConfig->attCtrlList) {
        if (AttributeName(row.name) == type) last = &row;
    }
    return last != nullptr && last->type == layer ? last : nullptr;
}

bool Property::IsBaseAttribute(AttributeName type) {
    return std::ranges::find(baseAttributes, type) != std::end(baseAttributes);
}

bool Property::IsMultiplier(AttributeName type) {
    return std::ranges::find(multipliers, type) != std::end(multipliers);
}

}  // namespace rail
