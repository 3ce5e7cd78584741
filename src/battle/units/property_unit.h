#pragma once

#include <cstdint>
#include <limits>

#include "battle/units/attribute_name.h"

namespace rail {

// One attribute in four layers, which buffs, cards and equipment add to and take back from:
// (number + percent) - percentDown, times multiplier. Its value is worked out when someone asks.
class PropertyUnit {
public:
    using NumType = Enum_Unit::AttributeNumType;
    static constexpr std::int64_t highest = std::numeric_limits<std::int64_t>::max();
    static constexpr std::int64_t lowest = std::numeric_limits<std::int64_t>::min();

    // A multiplier starts at 1, everything else at 0, even where that is out of the attribute's bounds.
    PropertyUnit(AttributeName attribute, bool isMultiplier);

    // These change one layer within the bounds and answer whether the attribute has changed since
    // `GetValueSN` was last called, be it by this call or an earlier one.
    bool AddValue(std::int64_t numSN, NumType numType, std::int64_t max = highest, std::int64_t min = lowest);
    bool SetValue(std::int64_t numSN, NumType numType, std::int64_t max = highest, std::int64_t min = lowest);
    void SetMaxValueSN(std::int64_t val);
    void SetMinValueSN(std::int64_t val);

    std::int64_t GetValueSN() {
        _isChanged = false;
        return ReadValueSN();
    }
    // The same, but the attribute goes on to count as changed.
    std::int64_t ReadValueSN() const {
        if (_isStale) Evaluate();
        return _value_SN;
    }

    std::int64_t baseNumber_SN() const { return _baseNumber_SN; }
    std::int64_t basePercent_SN() const { return _basePercent_SN; }
    std::int64_t basePercentDown_SN() const { return _basePercentDown_SN; }
    std::int64_t baseMultiplier_SN() const { return _baseMultiplier_SN; }

    // The bounds that an attribute has by its name alone.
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
    std::int64_t _baseNumber_SN;
    std::int64_t _basePercent_SN = 0;
    std::int64_t _basePercentDown_SN = 0;
    std::int64_t _baseMultiplier_SN = 10000;
    mutable std::int64_t _value_SN;
};

}  // namespace rail
