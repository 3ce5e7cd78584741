#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "battle/units/property_unit.h"

namespace rail {

// Attributes by name, in the order in which they were added. Found by the name's number alone, and
// copied as one piece of memory: each attack takes a copy of its attacker's.
class PropertyTable {
public:
    PropertyUnit* Find(AttributeName name) {
        const std::size_t number = name.Number();
        const std::uint16_t place = number < _places.size() ? _places[number] : std::uint16_t{0};
        return place == 0 ? nullptr : &_units[place - 1u];
    }
    const PropertyUnit* Find(AttributeName name) const { return const_cast<PropertyTable*>(this)->Find(name); }

    // Takes the place of the one with the same name, if there is one.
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

    void Clear() {  // the memory stays for the next use
        _units.clear();
        _places.clear();
    }

    std::size_t Size() const { return _units.size(); }
    auto begin() const { return _units.begin(); }
    auto end() const { return _units.end(); }

private:
    std::vector<PropertyUnit> _units;
    std::vector<std::uint16_t> _places;  // by the name's number, from 1; 0 for none
};

}  // namespace rail
