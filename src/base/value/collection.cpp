#include "base/value/collection.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/value/conversion.h"

namespace rail {

Value ValueList::Find(const Value& key) const {
    return key.IsInteger() && key.Integer() >= 0 ? At(static_cast<std::size_t>(key.Integer())) : Value();
}

void ValueList::Each(const std::function<void(const Value& key, const Value& value)>& visit) const {
    for (std::size_t i = 0; i < items.size(); ++i) visit(static_cast<std::int64_t>(i), items[i]);
}

void ValueList::Store(const Value& key, const Value& value) {
    const auto index = static_cast<std::size_t>(key.Integer());
    if (!key.IsInteger() || index > items.size()) {
        throw OutOfRangeException("a list of " + std::to_string(items.size()) + " has no place for " + Describe(key));
    }
    if (index == items.size()) {
        items.push_back(value);
    } else {
        items[index] = value;
    }
}

Value ValueMap::Find(const Value& key) const {
    const auto found = std::ranges::find(items, key, &std::pair<Value, Value>::first);
    return found == items.end() ? Value() : found->second;
}

void ValueMap::Each(const std::function<void(const Value& key, const Value& value)>& visit) const {
    for (const auto& [key, value] : items) visit(key, value);
}

void ValueMap::Store(const Value& key, const Value& value) {
    const auto found = std::ranges::find(items, key, &std::pair<Value, Value>::first);
    if (found == items.end()) {
        items.emplace_back(key, value);
    } else {
        found->second = value;
    }
}

}  // namespace rail
