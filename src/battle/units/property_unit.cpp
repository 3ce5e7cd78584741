/*
 * Keeps one attribute as four separate layers and works out its value from them on demand. Adding
 * to or setting a layer only marks the cached value stale, and the next read evaluates it and
 * applies the attribute's own bounds. The bounds passed to AddValue and SetValue limit a single
 * layer, while minValue_SN and maxValue_SN limit the final value and leave the layers alone.
 */
#include "battle/units/property_unit.h"

#include <algorithm>
#include <iterator>

#include "battle/flow/safe_math.h"

namespace rail {

namespace {

using Unit = Enum_Unit::AttributeType;

struct Bounds {
    AttributeName attribute;
    std::int64_t min = PropertyUnit::lowest;
    std::int64_t max = PropertyUnit::highest;
};

constexpr Bounds defaultBounds[] = {
    {.attribute = Unit::HpMax, .min = 10000},
    {.attribute = Unit::Atk, .min = 10000},
    {.attribute = Unit::BodyScale, .min = 5000, .max = 15000},
    {.attribute = Enum_Unit::TeamAttritebuteType::MaxCost, .min = 0, .max = 990000},
    {.attribute = Unit::Def, .min = 0},
    {.attribute = Unit::Energy, .min = 0},
    {.attribute = Unit::Accelerate, .min = 0},
    {.attribute = Unit::Block, .min = 0},
    {.attribute = Unit::BlockRate, .min = 0},
    {.attribute = Unit::CriDamage, .min = 0},
    {.attribute = Enum_Cards::CardPropertyType::SkillLv, .min = 0},
    {.attribute = Unit::SummonAtkUp, .min = 0},
    {.attribute = Unit::SummonFinalDamageUp, .min = 0},
    {.attribute = Unit::GetHitDmgRecord, .min = 0},
};

const Bounds* FindBounds(AttributeName attribute) {
    const auto* found = std::ranges::find(defaultBounds, attribute, &Bounds::attribute);
    return found == std::end(defaultBounds) ? nullptr : found;
}

}  // namespace

// The cached value isn't stale yet, so until the first change a new HpMax reads 0 and not its
// minimum of 10000.
PropertyUnit::PropertyUnit(AttributeName attribute, bool isMultiplier)
    : type(attribute),
      minValue_SN(GetDefaultMinValueSN(attribute)),
      maxValue_SN(GetDefaultMaxValueSN(attribute)),
      _baseNumber_SN(isMultiplier ? SafeMath::safeNumberTime : 0),
      _value_SN(_baseNumber_SN) {}

std::int64_t PropertyUnit::GetDefaultMinValueSN(AttributeName attribute) {
    const Bounds* bounds = FindBounds(attribute);
    return bounds == nullptr ? lowest : bounds->min;
}

std::int64_t PropertyUnit::GetDefaultMaxValueSN(AttributeName attribute) {
    const Bounds* bounds = FindBounds(attribute);
    return bounds == nullptr ? highest : bounds->max;
}

std::int64_t* PropertyUnit::FindLayer(NumType numType) {
    switch (numType) {
        case NumType::Number: return &_baseNumber_SN;
        case NumType::Percent: return &_basePercent_SN;
        case NumType::PercentDown: return &_basePercentDown_SN;
        case NumType::Multiplier: return &_baseMultiplier_SN;
    }
    return nullptr;  // a table may name a layer that doesn't exist
}

bool PropertyUnit::AddValue(std::int64_t numSN, NumType numType, std::int64_t max, std::int64_t min) {
    const bool isFactor = numType == NumType::Multiplier;
    std::int64_t* layer = FindLayer(numType);
    // Adding nothing, or multiplying by 1, skips the clamping too, so it can't move a layer that
    // is already outside the bounds.
    if (layer == nullptr || numSN == (isFactor ? SafeMath::safeNumberTime : 0)) return _isChanged;

    const std::int64_t sum = isFactor ? SafeMath::Multiplication(*layer, numSN) : *layer + numSN;
    // The lower bound is applied last and wins if the two bounds cross.
    const std::int64_t bounded = std::max(std::min(sum, max), min);
    if (bounded != *layer) MarkChanged();
    *layer = bounded;
    return _isChanged;
}

bool PropertyUnit::SetValue(std::int64_t numSN, NumType numType, std::int64_t max, std::int64_t min) {
    std::int64_t* layer = FindLayer(numType);
    const std::int64_t bounded = std::max(std::min(numSN, max), min);
    if (layer == nullptr || *layer == numSN || *layer == bounded) return _isChanged;
    *layer = bounded;
    MarkChanged();
    return _isChanged;
}

// A negative count takes zeros back. The stored multiplier isn't touched: 15000 with one zero
// factor reads as 0, and as 15000 again once the count returns to 0.
bool PropertyUnit::AddZeroFactors(std::int32_t count) {
    _zeroFactors += count;
    MarkChanged();
    return true;
}

void PropertyUnit::SetMaxValueSN(std::int64_t val) {
    maxValue_SN = val;
    MarkChanged();
}

void PropertyUnit::SetMinValueSN(std::int64_t val) {
    minValue_SN = val;
    MarkChanged();
}

// Worked example: number 1000000, percent 2000, percentDown 1000 and multiplier 15000 give 100 *
// 1.2 = 120, then * 0.9 = 108, then * 1.5 = 162, stored as 1620000.
void PropertyUnit::Evaluate() const {
    constexpr std::int64_t one = SafeMath::safeNumberTime;
    const std::int64_t raised = SafeMath::Multiplication(_baseNumber_SN, one + _basePercent_SN);
    // Reductions of more than 100% stop at 0 here, as a negative factor would flip the sign of the
    // value.
    const std::int64_t lowered = SafeMath::Multiplication(raised, std::max<std::int64_t>(0, one - _basePercentDown_SN));
    const std::int64_t value = SafeMath::Multiplication(lowered, baseMultiplier_SN());
    _value_SN = value < minValue_SN ? minValue_SN : std::min(value, maxValue_SN);
    _isStale = false;
}

}  // namespace rail
