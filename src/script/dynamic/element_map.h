#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "base/value/value.h"

namespace rail::as3r {

// Values by index, in insertion order. While the indices are 0, 1, 2 … it is a plain vector without lookups.
class ElementMap {
public:
    ElementMap();
    ElementMap(const ElementMap& other);
    ElementMap(ElementMap&& other) noexcept;
    ElementMap& operator=(ElementMap other) noexcept;
    ~ElementMap();

    std::size_t Size() const { return _values.size(); }
    bool IsList() const { return _sparse == nullptr; }

    const Value* Find(std::int32_t index) const {  // null for a hole
        if (_sparse != nullptr) return FindSparse(index);
        return static_cast<std::uint32_t>(index) < _values.size() ? &_values[index] : nullptr;
    }
    Value* Find(std::int32_t index) { return const_cast<Value*>(std::as_const(*this).Find(index)); }
    void Set(std::int32_t index, Value value);
    void Clear();

    // The stored values in insertion order, and the index of each.
    std::vector<Value>& Values() { return _values; }
    const std::vector<Value>& Values() const { return _values; }
    std::int32_t IndexAt(std::size_t position) const;

private:
    struct Sparse;

    const Value* FindSparse(std::int32_t index) const;

    std::vector<Value> _values;
    std::unique_ptr<Sparse> _sparse;  // index to position; created when the indices stop being dense
};

}  // namespace rail::as3r
