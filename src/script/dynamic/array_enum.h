#pragma once

#include <cstddef>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "script/dynamic/script_context.h"

namespace rail::as3r {

// An entry of a map, or an element with its index.
struct KeyValuePair {
    Value key;
    Value value;

    friend bool operator==(const KeyValuePair&, const KeyValuePair&) = default;
};

// An untyped enumerator over a snapshot of a collection: `while (items.MoveNext()) Use(items.Current());`.
class ArrayEnum final : public Object, public Holder {
public:
    explicit ArrayEnum(std::vector<Value> items) : _items(std::move(items)) {}

    bool MoveNext() {
        if (_place <= _items.size()) ++_place;
        return _place <= _items.size();
    }
    const Value& Current() const {
        if (_place == 0 || _place > _items.size()) {
            throw InvalidOperationException("the enumerator is before its first item or past its last");
        }
        return _items[_place - 1];
    }
    void Reset() { _place = 0; }

    void ForEachHeld(const std::function<void(const Value&)>& visit) const override {
        for (const Value& item : _items) visit(item);
    }
    void ReleaseHeld() override { _items.clear(); }

private:
    std::vector<Value> _items;
    std::size_t _place = 0;  // one-based; 0 is before the first item
};

}  // namespace rail::as3r
