#pragma once

#include <cstddef>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "base/value/value.h"

namespace rail {

// A list or a map whose element types are known only at run time: a script table, a list that
// left a typed member, the arguments of a rest parameter.
class Collection : public Object {
public:
    Collection() : Object(Nature::Collection) {}

    virtual std::size_t Count() const = 0;               // of the list part
    virtual Value At(std::size_t index) const = 0;       // from 0; null beyond the end
    virtual Value Find(const Value& key) const = 0;      // null when missing
    virtual Value FindMember(std::string_view name) const { return Find(Value(name)); }
    virtual void Each(const std::function<void(const Value& key, const Value& value)>& visit) const = 0;
    virtual void Store(const Value& key, const Value& value) = 0;  // keys are those that `Each` gives
    virtual void Clear() = 0;
};

// The plain one: what the program hands out when a typed container leaves it.
class ValueList final : public Collection {
public:
    ValueList() = default;
    explicit ValueList(std::vector<Value> given) : items(std::move(given)) {}

    std::size_t Count() const override { return items.size(); }
    Value At(std::size_t index) const override { return index < items.size() ? items[index] : Value(); }
    Value Find(const Value& key) const override;  // by index from 0
    void Each(const std::function<void(const Value& key, const Value& value)>& visit) const override;
    void Store(const Value& key, const Value& value) override;  // one place beyond the end appends
    void Clear() override { items.clear(); }

    std::vector<Value> items;
};

class ValueMap final : public Collection {
public:
    std::size_t Count() const override { return 0; }
    Value At(std::size_t) const override { return {}; }
    Value Find(const Value& key) const override;
    void Each(const std::function<void(const Value& key, const Value& value)>& visit) const override;
    void Store(const Value& key, const Value& value) override;
    void Clear() override { items.clear(); }

    std::vector<std::pair<Value, Value>> items;  // in the order of the container that it was made from
};

}  // namespace rail
