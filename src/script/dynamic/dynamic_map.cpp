/*
 * Implements the keyed containers behind the script's objects and dictionaries, as one template
 * with a text key and an any-value key. A value used as a key is first normalised by the key's
 * constructor, and lookups then go through `LookupKey`. `Add` asks for the stored form of a key
 * only when it creates an entry. The getters differ in what they do with a missing key or a stored
 * null, so they aren't interchangeable.
 */
#include "script/dynamic/dynamic_map.h"

#include <algorithm>
#include <cmath>

#include "base/value/conversion.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

namespace {

// These overloads let the template turn either kind of stored key back into a script value.
Value ToValue(const String& key) { return key; }
Value ToValue(const AnyKey& key) { return key.Key(); }

template <class T>
T Number(const Value* stored, T otherwise) {
    return stored == nullptr || stored->IsNull() || !IsConvertible(*stored) ? otherwise : ConvertTo<T>(*stored);
}

}  // namespace

// Text is used in place, without a copy, so such a key must not outlive `value`. Other values are
// converted to text that the key holds itself, with null becoming "null".
TextKey::TextKey(const Value& value) {
    if (value.Kind() == ValueKind::Text) {
        _value = &value;
        _text = value.TextView();
        return;
    }
    _made = value.IsNull() ? String("null") : TextOf(value);
    _text = _made;
}

// Double keys 2.1 and 2.7 are both cut to 2 and so address the same entry.
AnyKey::AnyKey(const Value& key) : _value(key) {
    if (key.IsNull()) _value = "null";
    if (key.Kind() == ValueKind::Double) _value = WideCast::Truncate(key.Real());
}

// Keys that compare equal must hash alike. Text is hashed by content, since equal strings may be
// separate objects, and NaN counts as 0 because it has many bit patterns.
std::size_t AnyKey::Hash() const {
    if (_value.Kind() == ValueKind::Text) return std::hash<std::string_view>()(_value.TextView());
    if (_value.Kind() == ValueKind::Float) return std::hash<double>()(std::isnan(_value.Real()) ? 0 : _value.Real());
    return _value.IdentityHash();
}

bool operator==(const AnyKey& a, const AnyKey& b) {
    if (a._value.IsSameAs(b._value)) return true;
    // A null here is an expired object, which equals no other.
    return !a._value.IsNull() && IsConvertible(a._value) && a._value == b._value;
}

template <class Key>
DynamicMap<Key>::~DynamicMap() {
    for (auto& entry : _entries) Release(entry.value);
}

// Works with undefined as a removal, unlike `Add`, which would store it.
template <class Key>
void DynamicMap<Key>::Set(const Value& key, const Value& value) {
    if (value.IsUndefined()) {
        Remove(key);
    } else {
        Add(key, value);
    }
}

template <class Key>
void DynamicMap<Key>::Add(const Key& key, Value value) {
    // An existing entry is overwritten in place, so adding "a" twice leaves one entry with the
    // second value.
    if (Value* stored = _entries.Find(key.LookupKey())) {
        *stored = std::move(value);
    } else {
        if (_entries.IsEmpty()) _entries.Reserve(4);
        _entries.Add(key.ToStored(), std::move(value));
    }
}

template <class Key>
bool DynamicMap<Key>::Remove(const Key& key) {
    return _entries.Erase(key.LookupKey());
}

template <class Key>
void DynamicMap<Key>::Clear() {
    _entries.Clear();
}

template <class Key>
const Value& DynamicMap<Key>::operator[](const Key& key) const {
    // The result refers to the map's own data, so copy it before changing the map.
    const Value* stored = _entries.Find(key.LookupKey());
    return stored == nullptr ? undefinedValue : *stored;
}

template <class Key>
bool DynamicMap<Key>::TryGetValue(const Key& key, Value& value) const {
    const Value* stored = _entries.Find(key.LookupKey());
    if (stored != nullptr) value = *stored;
    return stored != nullptr;
}

template <class Key>
Shared<ValueList> DynamicMap<Key>::Keys() const {
    // Goes through the entries in the same order as `Values`, so the two lists match by index
    // while the map is unchanged.
    auto keys = MakeShared<ValueList>();
    for (const auto& entry : _entries) keys->items.push_back(ToValue(entry.Key()));
    return keys;
}

template <class Key>
Shared<ValueList> DynamicMap<Key>::Values() const {
    auto values = MakeShared<ValueList>();
    for (const auto& entry : _entries) values->items.push_back(entry.value);
    return values;
}

template <class Key>
Value DynamicMap<Key>::getObject(const Key& key, const Value& defaultValueOnNull) const {
    // A stored null is returned as null, and the default applies just to a missing key.
    // `getString` uses its default for both.
    const Value* stored = _entries.Find(key.LookupKey());
    return stored == nullptr ? defaultValueOnNull : *stored;
}

template <class Key>
String DynamicMap<Key>::getString(const Key& key, const String& defaultValueOnNull) const {
    const Value* stored = _entries.Find(key.LookupKey());
    return stored == nullptr || stored->IsNull() ? defaultValueOnNull : TextOf(*stored);
}

template <class Key>
bool DynamicMap<Key>::getBoolean(const Key& key) const {
    return WideCast::ToBoolean((*this)[key]);
}

template <class Key>
std::int32_t DynamicMap<Key>::getInt(const Key& key) const {
    return Number<std::int32_t>(_entries.Find(key.LookupKey()), 0);
}

template <class Key>
std::uint32_t DynamicMap<Key>::getUint(const Key& key) const {
    return Number<std::uint32_t>(_entries.Find(key.LookupKey()), 0);
}

template <class Key>
double DynamicMap<Key>::getDouble(const Key& key) const {
    return Number(_entries.Find(key.LookupKey()), std::nan(""));
}

template <class Key>
std::string DynamicMap<Key>::ToText() const {
    // If the writing is cut short, "..." replaces the whole map and no entry is visited.
    const Writing writing(*this);
    if (writing.IsCutShort()) return "...";
    std::string text;
    for (const auto& entry : _entries) {
        text += text.empty() ? "(" : " | (";
        AppendTextOf(text, ToValue(entry.Key()));
        text += ", ";
        if (entry.value.IsNull()) text += "null";
        AppendTextOf(text, entry.value);
        text += ')';
    }
    return text;
}

template <class Key>
void DynamicMap<Key>::Each(const Visit& visit) const {
    for (const auto& entry : _entries) visit(ToValue(entry.Key()), entry.value);
}

template <class Key>
void DynamicMap<Key>::ForEachHeld(const std::function<void(const Value&)>& visit) const {
    for (const auto& entry : _entries) {
        visit(entry.value);
        // Keys of this type can be objects, which the map then holds just as it holds its values.
        // Text keys can't, so they aren't reported.
        if constexpr (std::is_same_v<Key, AnyKey>) visit(entry.Key().Key());
    }
}

template <class Key>
bool DynamicMap<Key>::Comparer(const DynamicMap& one, const DynamicMap& two) {
    // With equal counts, finding each key of `one` in `two` is enough to show that the key sets
    // match.
    if (one.Count() != two.Count()) return false;
    return std::ranges::all_of(one._entries, [&](const auto& entry) {
        return two._entries.Contains(entry.Key()) &&
               std::ranges::any_of(two._entries, [&](const auto& other) { return other.value == entry.value; });
    });
}

template <class Key>
void DynamicMap<Key>::Copy(const DynamicMap& sou, DynamicMap& des) {
    // Copying a map to itself must stop here, or `Clear` would empty the source before it was
    // read.
    if (&sou == &des) return;
    des.Clear();
    for (const auto& entry : sou._entries) des._entries.Add(entry.Key(), entry.value);
}

// The template's methods are defined in this file, so a new key type must be instantiated here
// too, or its users won't link.
template class DynamicMap<TextKey>;
template class DynamicMap<AnyKey>;

}  // namespace rail::as3r
