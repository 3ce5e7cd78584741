/*
 * Stores a unit's attributes and skill parameters as fixed-point numbers. Changes to attributes go
 * through Add and TakeBack, which share Change to keep the percentage of hit points, while
 * SetAttributeBase writes a value directly. When a change that will be taken back has a configured
 * limit, a LimitedLayer records it and those after it, and the attribute is computed from that
 * record when one ends. Writes raise `_isChanged`, which handleSnapshot passes on and clears.
 * Skill parameters are loaded from a skill's record once, at the latest when they are first asked
 * for.
 */
#include "battle/units/property.h"

#include <algorithm>
#include <cstdlib>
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

// For these a change to the number layer multiplies the value instead of adding to it.
constexpr AttributeName multipliers[] = {
    Own::MakeDamageMultiplier,  Own::GetDamageMultiplier,  Own::MakeHealMultiplier,    Own::GetHealMultiplier,
    Own::MakeRecoverMultiplier, Own::GetRecoverMultiplier, Own::MakeHitHealMultiplier, Own::GetHitHealMultiplier,
};

// Ties each parameter tag to its column in the skill record; LoadSkillParams walks through it.
constexpr Property::SkillRate skillRates[] = {
    {.tag = "T", .value_SN = &SkillParamFVO::skillRateT_SN}, {.tag = "L", .value_SN = &SkillParamFVO::skillRateL_SN},
    {.tag = "A", .value_SN = &SkillParamFVO::skillRateA_SN}, {.tag = "B", .value_SN = &SkillParamFVO::skillRateB_SN},
    {.tag = "C", .value_SN = &SkillParamFVO::skillRateC_SN}, {.tag = "D", .value_SN = &SkillParamFVO::skillRateD_SN},
    {.tag = "E", .value_SN = &SkillParamFVO::skillRateE_SN}, {.tag = "F", .value_SN = &SkillParamFVO::skillRateF_SN},
    {.tag = "G", .value_SN = &SkillParamFVO::skillRateG_SN}, {.tag = "H", .value_SN = &SkillParamFVO::skillRateH_SN},
    {.tag = "I", .value_SN = &SkillParamFVO::skillRateI_SN}, {.tag = "J", .value_SN = &SkillParamFVO::skillRateJ_SN},
};

// The number 1.0 in fixed-point form.
constexpr std::int64_t one = SafeMath::safeNumberTime;

using NumType = PropertyUnit::NumType;

// Only base attributes have all layers.
NumType LayerOf(AttributeName type, NumType numType) {
    // For other attributes every layer except the multiplier falls back to the plain number.
    return Property::IsBaseAttribute(type) || numType == NumType::Multiplier ? numType : NumType::Number;
}

}  // namespace

Property::Property(const BattleConfigCA* battleConfig) : _battleConfig(battleConfig) {}

Property::~Property() = default;

// Goes further than InitParams in dropping the change flag, the energy buff and the snapshot's
// contents, but doesn't create the multipliers.
void Property::Reset(const BattleConfigCA* battleConfig) {
    _battleConfig = battleConfig;
    _propertyDic.Clear();
    SetSkillLv(1, 1, 1);
    ClearAllSkillParam();
    _isChanged = false;
    // Must be cleared along with the attributes, or a later TakeBack would write back a value from
    // before the reset.
    _limitedLayers.clear();
    energyBuff = nullptr;
    if (_snapshot != nullptr) _snapshot->InitParams();
}

void Property::InitParams() {
    _propertyDic.Clear();
    _limitedLayers.clear();
    for (AttributeName multiplier : multipliers) _propertyDic.Set(PropertyUnit(multiplier, true));
    SetSkillLv(1, 1, 1);
    ClearAllSkillParam();
}

void Property::Clone(const Property& iProperty) {
    _propertyDic = iProperty._propertyDic;
    // The copy takes the values as they stand, without the record of limited changes behind them.
    // Skill parameters are copied separately by CloneSkillParams.
    _limitedLayers.clear();
    std::ranges::copy(iProperty._skillLvs, _skillLvs);
}

// Creates the attribute on first use, so writers never have to check for it.
PropertyUnit& Property::Take(AttributeName type) {
    if (PropertyUnit* found = _propertyDic.Find(type)) return *found;
    PropertyUnit& made = _propertyDic.Set(PropertyUnit(type));
    if (type == Team::HandCardMax && _battleConfig != nullptr) {
        made.maxValue_SN = SafeMath::IntToSafeNumber(_battleConfig->handCardNumMaxFinal);
    }
    return made;
}

void Property::SetAttributeBase(std::int64_t numSN, AttributeName type, NumType numType) {
    const NumType layer = LayerOf(type, numType);
    // The record must learn of the new value too, or the next TakeBack would compute the attribute
    // without it.
    if (LimitedLayer* limited = FindLimited(type, layer)) limited->Set(numSN);
    if (Take(type).SetValue(numSN, layer)) _isChanged = true;
}

void Property::AddAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isUseAttrCtrl) {
    Add({.amount_SN = numSN, .type = type, .numType = numType, .isLimited = isUseAttrCtrl}, nullptr);
}

void Property::ChangeAttribute(const AttributeChange& change, std::int32_t times, const Object& by) {
    const bool isFactor = IsFactor(change.type, change.numType);
    const std::int32_t count = std::abs(times);
    AttributeChange step = change;
    // Sums are applied in one step, so three levels of +5 become +15. Factors are repeated one by
    // one, because each is recorded or counted singly and must be found again when its level ends.
    if (!isFactor) step.amount_SN *= count;
    for (std::int32_t left = isFactor ? count : 1; left > 0; --left) times < 0 ? TakeBack(step, by) : Add(step, &by);
}

void Property::Add(const AttributeChange& change, const Object* by) {
    const std::int64_t amount_SN = change.amount_SN;
    const AttributeName type = change.type;
    const NumType layer = LayerOf(type, change.numType);
    const LimitedLayer::Bounds bounds = change.isLimited ? BoundsOf(type, layer) : LimitedLayer::Bounds();
    Change(type, [&](PropertyUnit& unit) {
        // Multiplying by zero can't be undone by a division, so zeros are counted apart from the
        // value and TakeBack lowers the count.
        if (IsFactor(type, change.numType) && amount_SN == 0 && !bounds.HasAny()) return unit.AddZeroFactors(1);
        if (IsMultiplier(type) && layer == NumType::Number) {
            // A factor of 1.2 on a value of 1.5 gives 1.8. A factor of 1 changes nothing and
            // leaves the flag alone.
            if (amount_SN != one) unit.SetValue(SafeMath::Multiplication(amount_SN, unit.baseNumber_SN()), layer);
            return amount_SN != one;
        }
        LimitedLayer* limited = FindLimited(type, layer);
        // Created before the value changes, because the layer copies the attribute as its starting
        // point; afterwards the change would count twice. A change without a source opens no layer
        // but joins an existing one.
        if (limited == nullptr && by != nullptr && bounds.HasAny()) limited = &_limitedLayers.emplace_back(unit, layer);
        if (limited != nullptr) limited->Add({.amount_SN = amount_SN, .by = by, .bounds = bounds});
        // The attribute gets the same change with the same bounds as the record, so both hold the
        // same value.
        return unit.AddValue(amount_SN, layer, bounds.max, bounds.min);
    });
}

void Property::TakeBack(const AttributeChange& change, const Object& by) {
    // The names bind by position and must follow the order of the fields in AttributeChange.
    const auto [amount_SN, type, numType, isLimited] = change;
    const NumType layer = LayerOf(type, numType);
    LimitedLayer* limited = FindLimited(type, layer);
    const bool isFactor = IsFactor(type, numType);
    // The counterpart of the counted zeros in Add. A limited zero with a layer was recorded there
    // instead.
    if (isFactor && amount_SN == 0 && !(isLimited && limited != nullptr)) {
        return Change(type, [](PropertyUnit& unit) { return unit.AddZeroFactors(-1); });
    }
    if (limited == nullptr) {
        // Without a record the opposite change is enough: +30 is undone by -30, and a factor of
        // 1.25 by 0.8.
        const std::int64_t inverse_SN = isFactor ? SafeMath::Division(one, amount_SN) : -amount_SN;
        return AddAttributeBase(inverse_SN, type, numType);
    }
    limited->TakeBack(amount_SN, by);
    // Change adds no limited layers, so the pointer stays valid up to the next line.
    Change(type, [&](PropertyUnit& unit) { return unit.SetValue(limited->ValueSN(), layer); });
    // Only after the attribute has received the computed value can the record go. The pointer is
    // turned into an index for the erasure and must not be used afterwards.
    if (!limited->IsLimited()) _limitedLayers.erase(_limitedLayers.begin() + (limited - _limitedLayers.data()));
}

// `change` returns whether the attribute has changed.
template <class Function>
void Property::Change(AttributeName type, const Function& change) {
    // Read before the change, while both hit point values still belong together: 600 of 1000 is
    // 0.6, so a new maximum of 1500 gives 900.
    const std::int64_t hpPercentSN = type == Own::HpMax ? GetHpPercentSN() : 0;
    if (change(Take(type))) _isChanged = true;

    // Changing the maximum hit points keeps the current percentage.
    if (type == Own::HpMax && _isChanged) {
        // SetAttributeBase doesn't come back through Change, so this can't recurse.
        SetAttributeBase(SafeMath::Multiplication(GetValueSN(Own::HpMax), hpPercentSN), Own::CurrentHp,
                         NumType::Number);
    }
}

void Property::SetPropertyMaxValueSN(std::int64_t val, AttributeName type) {
    PropertyUnit* unit = _propertyDic.Find(type);
    // An attribute that was never used isn't created here, and the bound is dropped. It has to
    // exist before its bounds are set.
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
    // Fills the hit points up to the scaled maximum, whatever they were before; a rate of 1 leaves
    // them as they are.
    if (hpRateSN != one) SetAttributeBase(GetValueSN(Own::HpMax), Own::CurrentHp, NumType::Number);
    scale(Own::Def, defRateSN);
    scale(Own::Atk, atkRateSN);
    scale(Own::OriginalAtk, atkRateSN);
}

std::int64_t Property::GetHpPercentSN() const {
    const std::int64_t current_SN = GetValueSN(Own::CurrentHp);
    // Less than one hit point counts as none. This also keeps a property without hit points from
    // dividing by a maximum of zero.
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

// The attribute extends a base of 100, so 20 gives a maximum of 120, and an energy of 60 is then
// 0.5.
std::int64_t Property::GetMaxEnergySN() const { return GetValueSN(Own::ExMaxEnergy) + 100 * one; }

std::int64_t Property::GetEnergyPercentSN() const {
    return SafeMath::Division(GetValueSN(Own::Energy), GetMaxEnergySN());
}

bool Property::IsSkillLoaded(std::int32_t skillId) const {
    return std::ranges::find(_skillParamsLoadList, skillId) != _skillParamsLoadList.end();
}

void Property::LoadSkillParams(const SkillBaseCA& ca, std::int32_t skillLv, StoreParam store) {
    if (IsSkillLoaded(ca.id)) return;
    // Marked before the level is checked, so a level outside the table counts as loaded without
    // values, and GetSkillParam won't fall back to level 1 for it.
    _skillParamsLoadList.push_back(ca.id);
    if (skillLv < 1 || skillLv > std::ssize(ca.skillParamList)) return;

    const SkillParamFVO& row = ca.skillParamList[static_cast<std::size_t>(skillLv - 1)];
    for (const SkillRate& rate : skillRates) {
        // Columns of zero or less are left out, so a value already stored for that tag stays.
        // `store` decides whether the column replaces or adds.
        if (row.*rate.value_SN > 0) (this->*store)(ca.id, rate.tag, row.*rate.value_SN);
    }
}

void Property::SetSkillParamSN(const SkillBaseCA& ca, std::int32_t skillLv) {
    // The first load decides the level; a later call for the same skill does nothing until
    // ClearAllSkillParam.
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
        // A skill nobody has loaded is read at level 1, so those with a higher level must be
        // loaded earlier. Adding keeps offsets that were stored for the skill before its record
        // was read.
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
    // Without the list of loaded skills, the copy would add the record's values a second time on
    // the next read.
    _skillParamsLoadList = iProperty._skillParamsLoadList;
}

void Property::ClearAllSkillParam() {
    _skillParamDic.Clear();
    _skillParamsLoadList.clear();
}

std::int32_t Property::GetSkillLv(std::int32_t skillIndex) const {
    // Skill indexes count from 1; one outside the three slots gives level 1.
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

// Hands over the flag and lowers it at once, so the next call reports only newer changes.
void Property::handleSnapshot() { snapshot().SetParams(_propertyDic, std::exchange(_isChanged, false)); }

std::span<const Property::SkillRate> Property::SkillRates() { return skillRates; }

LimitedLayer::Bounds Property::BoundsOf(AttributeName type, NumType layer) const {
    // Base attributes can be limited in every layer, others only in their number, and the
    // multipliers not at all.
    const bool canBeLimited = IsBaseAttribute(type) || (layer == NumType::Number && !IsMultiplier(type));
    if (_battleConfig == nullptr || !canBeLimited) return {};
    const BattleConfigAttCtrlFVO* last = nullptr;  // a later row replaces an earlier one
    for (const BattleConfigAttCtrlFVO& row : _battleConfig->attCtrlList) {
        if (AttributeName(row.name) == type) last = &row;
    }
    LimitedLayer::Bounds bounds;
    // The layer is compared after the last row is chosen, so a later row for another layer also
    // cancels an earlier one that would match.
    if (last == nullptr || last->type != layer) return bounds;
    // A side that isn't used stays open, and with both open HasAny is false.
    if (last->isUseMin) bounds.min = last->numMin;
    if (last->isUseMax) bounds.max = last->numMax;
    return bounds;
}

LimitedLayer* Property::FindLimited(AttributeName type, NumType layer) {
    const auto found =
        std::ranges::find_if(_limitedLayers, [&](const LimitedLayer& limited) { return limited.Is(type, layer); });
    // Points into the vector, so it holds only until a layer is added or erased.
    return found == _limitedLayers.end() ? nullptr : &*found;
}

bool Property::IsBaseAttribute(AttributeName type) {
    return std::ranges::find(baseAttributes, type) != std::end(baseAttributes);
}

bool Property::IsMultiplier(AttributeName type) {
    return std::ranges::find(multipliers, type) != std::end(multipliers);
}

}  // namespace rail
