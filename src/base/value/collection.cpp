#include "base/value/collection.h"

#include <algorithm>

namespace rail {

Value ValueList::Find(const Value& key) const {
    return key.IsInteger() && key.Integer() >= 0 ? At(static_cast<std::size_t>(key.Integer())) : Value();
}

void ValueList::Each(const std::function<void(const Value& key, const Value& value)>& visit) const {
    for (std::size_t i = 0; i < items.size(); ++i) visit(static_cast<std::int64_t>(i), items[i]);
}

Value ValueMap::Find(const Value& key) const {
    const auto found = std::ranges::find(items, key, &std::pair<Value, Value>::first);
    return found == items.end() ? Value() : found->second;
}

void ValueMap::Each(const std::function<void(const Value& key, const Value& value)>& visit) const {
    for (const auto& [key, value] : items) visit(key, value);
}

}  // namespace rail
