#pragma once

#include <cstdint>
#include <limits>

#include "battle/units/attribute_name.h"

namespace rail {

// One attribute, in four layers that buffs, cards and equipment modify: ((number + percent) - percentDown) *
// multiplier. The value is computed lazily.
class PropertyUnit {
public:
    using NumType = Enum_Unit::AttributeNumType;
    static constexpr std::int64_t highest = std::numeric_limits<std::int64_t>::max();
    static constexpr std::int64_t lowest = std::numeric_limits<std::int64_t>::min();

    // A multiplier starts at 1 and everything else at 0, even if that is outside the attribute's bounds.
    explicit PropertyUnit(AttributeName attribute, bool isMultiplier = false);

    // Change one layer, clamped to the bounds. Return whether the attribute has changed since the last `GetValueSN`, by
    // this or an earlier call.
    bool AddValue(std::int64_t numSN, NumType numType, std::int64_t max = highest, std::int64_t min = lowest);
    bool SetValue(std::int64_t numSN, NumType numType, std::int64_t max = highest, std::int64_t min = lowest);
    // Factors of 0 are counted, because no division would take them back. Returns true, as the attribute has changed.
    bool AddZeroFactors(std::int32_t count);
    void SetMaxValueSN(std::int64_t val);
    void SetMinValueSN(std::int64_t val);

    std::int64_t GetValueSN() {
        _isChanged = false;
        return ReadValueSN();
    }
    // Like `GetValueSN`, but doesn't clear the changed flag.
    std::int64_t ReadValueSN() const {
        if (_isStale) Evaluate();
        return _value_SN;
    }

    std::int64_t LayerSN(NumType numType) const {
        const std::int64_t* layer = const_cast<PropertyUnit*>(this)->FindLayer(numType);
        return layer == nullptr ? 0 : *layer;
    }
    std::int64_t baseNumber_SN() const { return _baseNumber_SN; }
    std::int64_t basePercent_SN() const { return _basePercent_SN; }
    std::int64_t basePercentDown_SN() const { return _basePercentDown_SN; }
    std::int64_t baseMultiplier_SN() const { return _zeroFactors > 0 ? 0 : _baseMultiplier_SN; }

    // An attribute's built-in bounds.
    static std::int64_t GetDefaultMinValueSN(AttributeName attribute);
    static std::int64_t GetDefaultMaxValueSN(AttributeName attribute);

    AttributeName type;
    std::int64_t minValue_SN;
    std::int64_t maxValue_SN;

private:
    std::int64_t* FindLayer(NumType numType);
    void Evaluate() const;
    void MarkChanged() { _isChanged = _isStale = true; }

    bool _isChanged = false;
    mutable bool _isStale = false;
    std::int32_t _zeroFactors = 0;
    std::int64_t _baseNumber_SN;
    std::int64_t _basePercent_SN = 0;
    std::int64_t _basePercentDown_SN = 0;
    std::int64_t _baseMultiplier_SN = 10000;
    mutable std::int64_t _value_SN;
};

}  // namespace rail
