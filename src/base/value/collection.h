#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "base/value/value.h"

namespace rail {

// A list or a map whose element types are known only at run time: a script's array, object or
// table, a list that left a typed member, the arguments of a rest parameter.
class Collection : public Object {
public:
    using Visit = std::function<void(const Value& key, const Value& value)>;

    virtual bool IsMap() const { return false; }  // read by key; all others by position too

    virtual std::size_t Count() const = 0;           // of a map's entries, else of the positions
    virtual Value At(std::size_t index) const = 0;   // by position from 0; null beyond the end and in maps
    virtual Value Find(const Value& key) const = 0;  // null when missing, undefined in a script's own containers
    virtual Value FindMember(std::string_view name) const { return Find(Value(name)); }
    virtual bool HasKey(const Value& key) const { return !Find(key).IsNull(); }
    virtual void Each(const Visit& visit) const = 0;
    virtual void EachItem(const std::function<void(const Value& item)>& visit) const;  // of the list part, in order

    // What only shows something refuses these.
    virtual void Set(const Value& key, const Value& value);
    virtual void SetCount(std::int32_t count);  // lists that can't grow by themselves are only cut

protected:
    Collection() : Object(Nature::Collection) {}
};

// The plain one: what the program hands out when a typed container leaves it.
class ValueList final : public Collection {
public:
    ValueList() = default;
    explicit ValueList(std::vector<Value> given) : items(std::move(given)) {}

    std::size_t Count() const override { return items.size(); }
    Value At(std::size_t index) const override { return index < items.size() ? items[index] : Value(); }
    Value Find(const Value& key) const override;  // by index from 0
    void Each(const Visit& visit) const override;
    void Set(const Value& key, const Value& value) override;
    void SetCount(std::int32_t count) override;

    std::vector<Value> items;
};

class ValueMap final : public Collection {
public:
    bool IsMap() const override { return true; }
    std::size_t Count() const override { return items.size(); }
    Value At(std::size_t) const override { return {}; }
    Value Find(const Value& key) const override;
    bool HasKey(const Value& key) const override;
    void Each(const Visit& visit) const override;
    void Set(const Value& key, const Value& value) override;

    std::vector<std::pair<Value, Value>> items;  // in the order of the container that it was made from
};

}  // namespace rail
