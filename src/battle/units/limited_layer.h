#pragma once

#include <cstdint>
#include <vector>

#include "battle/units/property_unit.h"

namespace rail {

class Object;

// One layer of an attribute, for as long as changes last that a configured limit holds for. What the limit cuts off a
// change depends on those before it, so the layer remembers them all and is computed anew when one of them ends.
class LimitedLayer {
public:
    using NumType = PropertyUnit::NumType;

    struct Bounds {
        std::int64_t min = PropertyUnit::lowest;
        std::int64_t max = PropertyUnit::highest;

        bool HasAny() const { return min != PropertyUnit::lowest || max != PropertyUnit::highest; }
    };
    struct Change {
        std::int64_t amount_SN;
        const Object* by = nullptr;  // who takes it back; null if it stays
        Bounds bounds = {};
    };

    // `own` is the attribute without those changes.
    LimitedLayer(const PropertyUnit& own, NumType layer) : _own(own), _layer(layer) {}

    void Add(const Change& change);
    void Set(std::int64_t value_SN);  // the changes can still be taken back from it
    void TakeBack(std::int64_t amount_SN, const Object& by);

    bool Is(AttributeName attribute, NumType layer) const { return attribute == _own.type && layer == _layer; }
    std::int64_t ValueSN() const;
    bool IsLimited() const;  // false once the last of the changes has ended

private:
    bool IsFactor() const { return _layer == NumType::Multiplier; }
    void TakeBackFactor(std::int64_t factor_SN, const Object& by);
    void TakeBackSum(std::int64_t amount_SN, const Object& by);

    PropertyUnit _own;
    NumType _layer;
    std::vector<Change> _changes;
};

}  // namespace rail
