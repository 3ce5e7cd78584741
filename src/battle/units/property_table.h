#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/registry/convert.h"
#include "battle/units/property_unit.h"

namespace rail {

// Attributes in insertion order, indexed by name number. Cheap to copy, because every attack copies its attacker's
// table.
class PropertyTable {
public:
    PropertyUnit* Find(AttributeName name) {
        const std::size_t number = name.Number();
        const std::uint16_t place = number < _places.size() ? _places[number] : std::uint16_t{0};
        return place == 0 ? nullptr : &_units[place - 1u];
    }
    const PropertyUnit* Find(AttributeName name) const { return const_cast<PropertyTable*>(this)->Find(name); }

    // Replaces any attribute with the same name.
    PropertyUnit& Set(const PropertyUnit& unit) {
        if (PropertyUnit* found = Find(unit.type)) return *found = unit;
        if (unit.type.Number() >= _places.size()) _places.resize(unit.type.Number() + 1);
        _units.push_back(unit);
        _places[unit.type.Number()] = static_cast<std::uint16_t>(_units.size());
        return _units.back();
    }

    void Remove(AttributeName name) {
        const PropertyUnit* found = Find(name);
        if (found == nullptr) return;
        _places[name.Number()] = 0;
        const auto following = _units.erase(_units.begin() + (found - _units.data()));
        for (auto unit = following; unit != _units.end(); ++unit) --_places[unit->type.Number()];
    }

    void Clear() {  // keeps the capacity
        _units.clear();
        _places.clear();
    }

    std::size_t Size() const { return _units.size(); }
    auto begin() const { return _units.begin(); }
    auto end() const { return _units.end(); }

private:
    std::vector<PropertyUnit> _units;
    std::vector<std::uint16_t> _places;  // name number to index + 1; 0 if absent
};

// Scripts see a table as a map from names to copies of the attributes.
template <>
struct Convert<PropertyTable> {
    static constexpr ValueKind kind = ValueKind::Object;
    static Value Box(const PropertyTable& table);
    static PropertyTable Unbox(const Value& value);
    static Fit Matches(const Value& value) { return convert::CollectionFit(value); }
};

}  // namespace rail
