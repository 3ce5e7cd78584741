/*
 * Supplies the fallbacks that collections inherit, and the two built-in containers. A list is
 * addressed by position. A map is a vector of pairs searched from the front, so a lookup takes
 * time in proportion to its size. Reading a missing key gives null, while writing outside a list
 * throws.
 */
#include "base/value/collection.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/value/conversion.h"

namespace rail {

void Collection::EachItem(const std::function<void(const Value& item)>& visit) const {
    for (std::size_t i = 0; i < Count(); ++i) visit(At(i));
}

void Collection::Set(const Value& key, const Value&) {
    throw NotSupportedException(ToText() + " can't be changed, so " + Describe(key) + " can't be set");
}

void Collection::SetCount(std::int32_t) {
    throw NotSupportedException("the length of " + ToText() + " can't be changed");
}

// Only integer kinds serve as an index: 1.0 and "1" find nothing.
Value ValueList::Find(const Value& key) const {
    return key.IsInteger() && key.Integer() >= 0 ? At(static_cast<std::size_t>(key.Integer())) : Value();
}

void ValueList::Each(const Visit& visit) const {
    for (std::size_t i = 0; i < items.size(); ++i) visit(static_cast<std::int64_t>(i), items[i]);
}

void ValueList::Set(const Value& key, const Value& value) {
    // Unlike `Find`, this also takes bools and reals, so 1.5 is rounded to element 2.
    const auto index = ToNumber<std::int64_t>(key);
    if (index < 0 || static_cast<std::size_t>(index) >= items.size()) {
        throw OutOfRangeException("no element " + std::to_string(index) + " in a list of " +
                                  std::to_string(items.size()));
    }
    items[index] = value;
}

void ValueList::SetCount(std::int32_t count) {
    // A negative count must become 0 before the cast, which would turn -1 into a huge size and
    // truncate nothing.
    items.resize(std::min(items.size(), static_cast<std::size_t>(std::max(count, 0))));
}

Value ValueMap::Find(const Value& key) const {
    // Keys must match in kind too: an Int32 1 doesn't find an Int64 1.
    const auto found = std::ranges::find(items, key, &std::pair<Value, Value>::first);
    return found == items.end() ? Value() : found->second;
}

bool ValueMap::HasKey(const Value& key) const {
    // Also finds a key whose value is null, which the inherited test would miss.
    return std::ranges::find(items, key, &std::pair<Value, Value>::first) != items.end();
}

void ValueMap::Each(const Visit& visit) const {
    for (const auto& [key, value] : items) visit(key, value);
}

void ValueMap::Set(const Value& key, const Value& value) {
    const auto found = std::ranges::find(items, key, &std::pair<Value, Value>::first);
    if (found == items.end()) {
        items.emplace_back(key, value);
    } else {
        found->second = value;
    }
}

}  // namespace rail
