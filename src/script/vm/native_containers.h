#pragma once

#include <cstdint>
#include <vector>

#include "base/value/collection.h"
#include "script/dynamic/script_context.h"
#include "script/vm/cpu.h"

// Containers with checked element types, which scripts build to pass them to host methods. A null type takes anything.
namespace rail::gs {

class NativeList final : public Collection, public as3r::Holder {
public:
    explicit NativeList(const Class* elementType = nullptr, std::size_t length = 0);
    ~NativeList() override;

    void Add(const Value& item);
    void RemoveAt(std::int32_t index);
    void Clear() { _items.clear(); }
    std::int32_t IndexOf(const Value& item) const;  // -1 if it is missing
    bool Contains(const Value& item) const { return IndexOf(item) >= 0; }

    std::size_t Count() const override { return _items.size(); }
    Value At(std::size_t index) const override { return index < _items.size() ? _items[index] : Value(); }
    Value Find(const Value& key) const override { return _items[CheckedIndex(key)]; }
    void Each(const Visit& visit) const override;
    void Set(const Value& key, const Value& value) override;
    void SetCount(std::int32_t count) override;  // only cuts
    void ForEachHeld(const std::function<void(const Value&)>& visit) const override;
    void ReleaseHeld() override { Clear(); }

private:
    std::size_t CheckedIndex(const Value& key) const;

    const Class* _elementType;
    std::vector<Value> _items;
};

class NativeDictionary final : public Collection, public as3r::Holder {
public:
    explicit NativeDictionary(const Class* keyType = nullptr, const Class* valueType = nullptr)
        : _keyType(keyType), _valueType(valueType) {}
    ~NativeDictionary() override;

    void Add(const Value& key, const Value& value);  // throws DuplicateKeyException
    bool Remove(const Value& key);
    void Clear() { _entries.items.clear(); }

    bool IsMap() const override { return true; }
    std::size_t Count() const override { return _entries.Count(); }
    Value At(std::size_t) const override { return {}; }
    Value Find(const Value& key) const override { return _entries.Find(key); }
    bool HasKey(const Value& key) const override { return _entries.HasKey(key); }
    void Each(const Visit& visit) const override { _entries.Each(visit); }
    void Set(const Value& key, const Value& value) override;
    void ForEachHeld(const std::function<void(const Value&)>& visit) const override;
    void ReleaseHeld() override { Clear(); }

private:
    const Class* _keyType;
    const Class* _valueType;
    ValueMap _entries;
};

// Host commands
Value CreateNativeArray(const Value& reg, Arguments args);       // element type, length, elements...
Value CreateNativeList(const Value& reg, Arguments args);        // element type, capacity, elements...
Value CreateNativeDictionary(const Value& reg, Arguments args);  // key type, value type, key, value...

}  // namespace rail::gs
