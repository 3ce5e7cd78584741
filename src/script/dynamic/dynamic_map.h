#pragma once

#include <cstdint>
#include <limits>
#include <string>

#include "base/containers/slot_dictionary.h"
#include "base/value/collection.h"
#include "script/dynamic/script_context.h"

namespace rail::as3r {

// The base of the script's object and dictionary, which differ only in their key type. A missing key reads as
// undefined, and assigning undefined removes the key.
template <class Key>
class DynamicMap : public Collection, public Holder {
public:
    using Entries = SlotDictionary<typename Key::Stored, Value>;

    DynamicMap() = default;
    ~DynamicMap() override;

    void Set(const Value& key, const Value& value) override;
    void Add(const Key& key, Value value);  // also stores undefined
    bool Remove(const Key& key);            // false if the key was missing
    void Clear();

    const Value& operator[](const Key& key) const;
    bool ContainsKey(const Key& key) const { return _entries.Contains(key.LookupKey()); }
    bool TryGetValue(const Key& key, Value& value) const;
    std::size_t Count() const override { return _entries.Size(); }
    Shared<ValueList> Keys() const;
    Shared<ValueList> Values() const;
    const Entries& All() const { return _entries; }

    // Return the stored value, or the second argument if there is none.
    Value getObject(const Key& key, const Value& defaultValueOnNull = {}) const;
    String getString(const Key& key, const String& defaultValueOnNull = {}) const;
    // Convert like `ConvertTo`. A missing or non-numeric value gives 0, or NaN for a double.
    bool getBoolean(const Key& key) const;
    std::int32_t getInt(const Key& key) const;
    std::uint32_t getUint(const Key& key) const;
    double getDouble(const Key& key) const;
    // Returns null unless the value is an object of that type.
    template <class T>
    T* getElement(const Key& key) const {
        const Value* stored = _entries.Find(key.LookupKey());
        return stored == nullptr ? nullptr : dynamic_cast<T*>(stored->GetObject());
    }

    std::string ToText() const override;  // "(a, 1) | (b, null)"

    bool IsMap() const override { return true; }
    Value At(std::size_t) const override { return {}; }
    Value Find(const Value& key) const override { return (*this)[Key(key)]; }
    bool HasKey(const Value& key) const override { return ContainsKey(Key(key)); }
    void Each(const Visit& visit) const override;
    void ForEachHeld(const std::function<void(const Value&)>& visit) const override;
    void ReleaseHeld() override { Clear(); }

    // Whether both have the same set of keys and the same set of values, ignoring how they are paired.
    static bool Comparer(const DynamicMap& one, const DynamicMap& two);
    static void Copy(const DynamicMap& sou, DynamicMap& des);  // replaces the contents of `des`

    Value undefinedValue = Value::Undefined();  // what a missing key reads as

private:
    Entries _entries;
};

}  // namespace rail::as3r
