/*
 * Keeps values in insertion order and finds them by index, building a lookup table only once
 * indices stop matching positions. Until then a value's position is its index. Afterwards
 * `indices` runs parallel to `_values`, and `places` leads from an index's hash to its position,
 * so whatever adds or removes a value in that form must keep all three in step.
 */
#include "script/dynamic/element_map.h"

#include <utility>

#include "base/containers/hash_index.h"

namespace rail::as3r {

struct ElementMap::Sparse {
    std::vector<std::int32_t> indices;
    HashIndex places;

    static std::uint32_t Hash(std::int32_t index) { return HashIndex::Mix(static_cast<std::uint32_t>(index)); }

    std::uint32_t Find(std::int32_t index) const {
        return places.Find(Hash(index), [&](std::uint32_t place) { return indices[place] == index; });
    }
    void Add(std::int32_t index) {
        places.Add(Hash(index), static_cast<std::uint32_t>(indices.size()));
        indices.push_back(index);
    }
};

ElementMap::ElementMap() = default;
ElementMap::~ElementMap() = default;
ElementMap::ElementMap(ElementMap&& other) noexcept = default;

ElementMap::ElementMap(const ElementMap& other)
    : _values(other._values), _sparse(other.IsList() ? nullptr : std::make_unique<Sparse>(*other._sparse)) {}

ElementMap& ElementMap::operator=(ElementMap other) noexcept {
    std::swap(_values, other._values);
    std::swap(_sparse, other._sparse);
    return *this;
}

const Value* ElementMap::FindSparse(std::int32_t index) const {
    const std::uint32_t place = _sparse->Find(index);
    return place == HashIndex::none ? nullptr : &_values[place];
}

void ElementMap::Set(std::int32_t index, Value value) {
    if (Value* stored = Find(index)) {
        *stored = std::move(value);
        return;
    }
    // The first gap ends the dense form. With values at 0 and 1, setting 5 first enters 0 and 1 in
    // the table, then adds 5 at position 2.
    if (IsList() && static_cast<std::size_t>(index) != _values.size()) {
        _sparse = std::make_unique<Sparse>();
        for (std::size_t i = 0; i < _values.size(); ++i) _sparse->Add(static_cast<std::int32_t>(i));
    }
    if (!IsList()) _sparse->Add(index);
    if (_values.empty()) _values.reserve(4);
    _values.push_back(std::move(value));
}

void ElementMap::Clear() { *this = {}; }

std::int32_t ElementMap::IndexAt(std::size_t position) const {
    return IsList() ? static_cast<std::int32_t>(position) : _sparse->indices[position];
}

}  // namespace rail::as3r
