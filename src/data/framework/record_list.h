#pragma once

#include <cstddef>
#include <vector>

#include "base/object/shared.h"
#include "base/registry/convert.h"
#include "base/value/collection.h"
#include "data/framework/record_class.h"

namespace rail {

// Contiguous storage for the items of a record's list, shared by all copies of the list.
class RecordArray final : public Collection {
public:
    RecordArray(const RecordClass& itemClass, std::size_t count);
    RecordArray(const RecordArray& other);  // deep copy
    ~RecordArray() override;

    const RecordClass& ItemClass() const { return _itemClass; }
    Object* Item(std::size_t index) const {
        return reinterpret_cast<Object*>(const_cast<std::byte*>(_memory.data()) + index * _itemClass.size);
    }

    std::size_t Count() const override { return _count; }
    Value At(std::size_t index) const override;
    Value Find(const Value& key) const override;  // the key is a zero-based index
    void Each(const std::function<void(const Value& key, const Value& value)>& visit) const override;

    // Moves item `order[i]` to index i. Only for records that are still being read.
    void Arrange(const std::vector<std::size_t>& order);
    // A stable sort.
    void Sort(const std::function<bool(const Object& a, const Object& b)>& isBefore);

private:
    const RecordClass& _itemClass;
    std::size_t _count = 0;
    std::vector<std::byte> _memory;
};

[[noreturn]] void ThrowNoRecordItem(const RecordArray* list, std::size_t index);  // `list` may be null

// A nullable list of `T`. Null is distinct from empty.
template <class T>
class RecordList {
public:
    RecordList() = default;
    explicit RecordList(Shared<RecordArray> items) : _items(std::move(items)) {}

    bool IsNull() const { return _items == nullptr; }
    std::size_t size() const { return _items == nullptr ? 0 : _items->Count(); }
    bool empty() const { return size() == 0; }
    const T* begin() const { return empty() ? nullptr : static_cast<const T*>(_items->Item(0)); }
    const T* end() const { return begin() + size(); }
    const T& operator[](std::size_t index) const {  // throws OutOfRangeException
        if (index >= size()) [[unlikely]]
            ThrowNoRecordItem(_items.Get(), index);
        return *static_cast<const T*>(_items->Item(index));
    }

    const Shared<RecordArray>& Items() const { return _items; }

    template <class Key>
    void SortBy(Key T::*key) {  // ascending and stable
        if (_items == nullptr) return;
        _items->Sort([key](const Object& a, const Object& b) {
            return static_cast<const T&>(a).*key < static_cast<const T&>(b).*key;
        });
    }

private:
    Shared<RecordArray> _items;
};

namespace convert {

// Returns null for a null value. Throws InvalidCastException if the value isn't a list of that class.
Shared<RecordArray> RecordArrayOf(const RecordClass& itemClass, const Value& value);
Fit RecordArrayFit(const RecordClass& itemClass, const Value& value);

}  // namespace convert

extern const RecordClass valueMapClass;  // the item class of lists that declare none

template <class T>
constexpr const RecordClass& ItemClassOf() {
    if constexpr (std::is_same_v<T, ValueMap>) {
        return valueMapClass;
    } else {
        return T::recordClass;
    }
}

template <class T>
struct Convert<RecordList<T>> {
    static constexpr ValueKind kind = ValueKind::Object;
    static Value Box(const RecordList<T>& list) { return list.Items(); }
    static RecordList<T> Unbox(const Value& value) {
        return RecordList<T>(convert::RecordArrayOf(ItemClassOf<T>(), value));
    }
    static Fit Matches(const Value& value) { return convert::RecordArrayFit(ItemClassOf<T>(), value); }
};

}  // namespace rail
