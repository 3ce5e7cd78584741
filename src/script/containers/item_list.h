#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/value/collection.h"
#include "script/containers/item.h"

namespace rail::containers {

[[noreturn]] void ThrowOutOfRange(std::int64_t index, std::size_t count);
[[noreturn]] void ThrowEmptyForRandom();

// The common base of the script's and the game's `Seq`, so that they can be compared with each other and read as a
// `Collection`.
template <class T>
class ItemList : public Collection, public Ordered {
public:
    using value_type = T;
    using Reference = typename std::vector<T>::const_reference;

    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }

    // Shorter lists sort first; equal lengths are compared item by item. Returns "less" if `aim` isn't a list of this
    // type or the items aren't comparable.
    int CompareTo(const Object* aim) const override {
        const auto* other = dynamic_cast<const ItemList*>(aim);
        if (other == nullptr) return -1;
        if (_items.size() != other->_items.size()) {
            return static_cast<int>(_items.size()) - static_cast<int>(other->_items.size());
        }
        for (std::size_t i = 0; i < _items.size(); ++i) {
            if (!HasOrder(ToValue<T>(_items[i]))) return -1;
            if (const int difference = Compare<T>(_items[i], other->_items[i]); difference != 0) return difference;
        }
        return 0;
    }

    std::size_t Count() const override { return _items.size(); }
    Value At(std::size_t index) const override { return index < _items.size() ? ToValue<T>(_items[index]) : Value(); }
    Value Find(const Value& key) const override {
        return key.IsInteger() && key.Integer() >= 0 ? At(static_cast<std::size_t>(key.Integer())) : Value();
    }
    void Set(const Value& key, const Value& value) override {  // throws for a bad index or type
        const auto index = ToNumber<std::int32_t>(key);
        CheckIndex(index);
        _items[index] = Exactly<T>(value);
    }
    void Each(const Visit& visit) const override {
        for (std::size_t i = 0; i < _items.size(); ++i) visit(static_cast<std::int32_t>(i), ToValue<T>(_items[i]));
    }

protected:
    ItemList() = default;
    explicit ItemList(std::vector<T> items) : _items(std::move(items)) {}

    void CheckIndex(std::int64_t index) const {
        if (static_cast<std::uint64_t>(index) >= _items.size()) [[unlikely]]
            ThrowOutOfRange(index, _items.size());
    }

    std::vector<T> _items;
};

}  // namespace rail::containers
