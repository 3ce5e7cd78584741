#pragma once

#include <cstdint>
#include <limits>
#include <string>

#include "base/containers/slot_dictionary.h"
#include "base/value/collection.h"
#include "script/dynamic/script_context.h"

namespace rail::as3r {

// What a script's object and dictionary share, which is all but how they take a key. A key that is
// missing reads as the undefined value, and to set that value removes the key.
template <class Key>
class DynamicMap : public Collection, public Holder {
public:
    using Entries = SlotDictionary<typename Key::Stored, Value>;

    DynamicMap() = default;
    ~DynamicMap() override;

    void Set(const Value& key, const Value& value) override;
    void Add(const Key& key, Value value);  // stores the undefined value too
    bool Remove(const Key& key);            // false if it wasn't there
    void Clear();

    const Value& operator[](const Key& key) const;
    bool ContainsKey(const Key& key) const { return _entries.Contains(key.Sought()); }
    bool TryGetValue(const Key& key, Value& value) const;
    std::size_t Count() const override { return _entries.Size(); }
    Shared<ValueList> Keys() const;
    Shared<ValueList> Values() const;
    const Entries& All() const { return _entries; }

    // What is stored, or the second argument when nothing is.
    Value getObject(const Key& key, const Value& defaultValueOnNull = {}) const;
    String getString(const Key& key, const String& defaultValueOnNull = {}) const;
    // Converted as `ConvertTo` does; what is missing or no number counts as 0, for a double as NaN.
    bool getBoolean(const Key& key) const;
    std::int32_t getInt(const Key& key) const;
    std::uint32_t getUint(const Key& key) const;
    double getDouble(const Key& key) const;
    // Null unless an object of that type is stored.
    template <class T>
    T* getElement(const Key& key) const {
        const Value* stored = _entries.Find(key.Sought());
        return stored == nullptr ? nullptr : dynamic_cast<T*>(stored->GetObject());
    }

    std::string ToText() const override;  // "(a, 1) | (b, null)"

    bool IsMap() const override { return true; }
    Value At(std::size_t) const override { return {}; }
    Value Find(const Value& key) const override { return (*this)[Key(key)]; }
    bool HasKey(const Value& key) const override { return ContainsKey(Key(key)); }
    void Each(const Visit& visit) const override;
    void EachHeld(const std::function<void(const Value&)>& visit) const override;
    void LetGo() override { Clear(); }

    // Whether the same keys and the same values occur in both, whichever belong together.
    static bool Comparer(const DynamicMap& one, const DynamicMap& two);
    static void Copy(const DynamicMap& sou, DynamicMap& des);  // `des` loses what it had

private:
    Entries _entries;
};

}  // namespace rail::as3r
