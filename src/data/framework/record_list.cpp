#include "data/framework/record_list.h"

#include <algorithm>
#include <numeric>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"

namespace rail {

namespace {

const RecordArray* AsRecordArray(const Value& value) { return dynamic_cast<const RecordArray*>(value.GetObject()); }

}  // namespace

RecordArray::RecordArray(const RecordClass& itemClass, std::size_t count)
    : _itemClass(itemClass), _memory(itemClass.size * count) {
    for (; _count < count; ++_count) itemClass.make(Item(_count), nullptr);
}

RecordArray::RecordArray(const RecordArray& other) : _itemClass(other._itemClass), _memory(other._memory.size()) {
    for (; _count < other._count; ++_count) _itemClass.make(Item(_count), other.Item(_count));
}

RecordArray::~RecordArray() {
    for (std::size_t i = 0; i < _count; ++i) Item(i)->~Object();
}

Value RecordArray::At(std::size_t index) const { return index < _count ? Value(Item(index)) : Value(); }

Value RecordArray::Find(const Value& key) const {
    return key.IsInteger() && key.Integer() >= 0 ? At(static_cast<std::size_t>(key.Integer())) : Value();
}

void RecordArray::Each(const std::function<void(const Value& key, const Value& value)>& visit) const {
    for (std::size_t i = 0; i < _count; ++i) visit(static_cast<std::int32_t>(i), At(i));
}

void RecordArray::Arrange(const std::vector<std::size_t>& order) {
    RecordArray arranged(_itemClass, 0);
    arranged._memory.resize(_memory.size());
    for (const std::size_t from : order) {
        _itemClass.make(arranged.Item(arranged._count), Item(from));
        ++arranged._count;
    }
    std::swap(_memory, arranged._memory);
}

void RecordArray::Sort(const std::function<bool(const Object& a, const Object& b)>& isBefore) {
    std::vector<std::size_t> order(_count);
    std::iota(order.begin(), order.end(), std::size_t{0});
    std::stable_sort(order.begin(), order.end(),
                     [&](std::size_t a, std::size_t b) { return isBefore(*Item(a), *Item(b)); });
    Arrange(order);
}

void ThrowNoRecordItem(const RecordArray* list, std::size_t index) {
    const auto asked = static_cast<std::int64_t>(index);  // shows a negative index as such
    if (list == nullptr) throw OutOfRangeException(Format("there is no item {0}: the record has no such list", asked));
    throw OutOfRangeException(
        Format("there is no item {0} in a list of {1} {2}", asked, list->Count(), list->ItemClass().name));
}

constinit const RecordClass valueMapClass{
    .name = "ValueMap",
    .base = nullptr,
    .size = sizeof(ValueMap),
    .make = MakeAt<ValueMap>,
    .type = &typeid(ValueMap),
    .slot = &slotOf<ValueMap>,
};

namespace convert {

Shared<RecordArray> RecordArrayOf(const RecordClass& itemClass, const Value& value) {
    if (value.IsNull()) return nullptr;
    const RecordArray* list = AsRecordArray(value);
    if (list == nullptr || !list->ItemClass().IsA(itemClass)) {
        throw InvalidCastException("expected a list of " + std::string(itemClass.name) + ", got " + Describe(value));
    }
    return Shared<RecordArray>(const_cast<RecordArray*>(list));
}

Fit RecordArrayFit(const RecordClass& itemClass, const Value& value) {
    if (value.IsNull()) return Fit::Converted;
    const RecordArray* list = AsRecordArray(value);
    return list != nullptr && list->ItemClass().IsA(itemClass) ? Fit::Exact : Fit::None;
}

}  // namespace convert

}  // namespace rail
