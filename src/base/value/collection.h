#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "base/value/value.h"

namespace rail {

// A dynamically typed list or map: a script array, object or table, a converted C++ container, or variadic arguments.
class Collection : public Object {
public:
    using Visit = std::function<void(const Value& key, const Value& value)>;

    virtual bool IsMap() const { return false; }  // maps have keys only; other collections also have indices

    virtual std::size_t Count() const = 0;           // entries of a map, else indexed items
    virtual Value At(std::size_t index) const = 0;   // zero-based; null if out of range, and always for maps
    virtual Value Find(const Value& key) const = 0;  // null if missing (undefined in script containers)
    virtual Value FindMember(std::string_view name) const { return Find(Value(name)); }
    virtual bool HasKey(const Value& key) const { return !Find(key).IsNull(); }
    virtual void Each(const Visit& visit) const = 0;
    virtual void EachItem(const std::function<void(const Value& item)>& visit) const;  // the indexed items, in order

    // Read-only collections throw.
    virtual void Set(const Value& key, const Value& value);
    virtual void SetCount(std::int32_t count);  // a list that can't grow is only truncated

protected:
    Collection() : Object(Category::Collection) {}
};

// The default list. C++ containers are converted to this.
class ValueList final : public Collection {
public:
    ValueList() = default;
    explicit ValueList(std::vector<Value> given) : items(std::move(given)) {}

    std::size_t Count() const override { return items.size(); }
    Value At(std::size_t index) const override { return index < items.size() ? items[index] : Value(); }
    Value Find(const Value& key) const override;  // the key is a zero-based index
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

    std::vector<std::pair<Value, Value>> items;  // in the source container's order
};

}  // namespace rail
