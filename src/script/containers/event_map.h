#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/containers/slot_dictionary.h"
#include "script/containers/event.h"
#include "script/containers/seq.h"

namespace rail::containers {

[[noreturn]] void ThrowNullKey();
[[noreturn]] void ThrowModifiedDuringIteration();

template <class Function>
bool IsMissing(const Function& function) {
    if constexpr (std::is_null_pointer_v<Function>) return true;
    if constexpr (std::is_constructible_v<bool, const Function&>) return !static_cast<bool>(function);
    return false;
}

// A dictionary that notifies listeners after every change and can also track key insertion order. It iterates in
// `SlotDictionary` order.
//
// `Rules` selects the matching sequence type; see seq_items.h.
template <class Rules, class K, class V>
class EventMap : public Collection {
    using LookupKey = containers::LookupKey<K>;

public:
    using Map = typename Rules::template Map<K, V>;
    using Keys = typename Rules::template Seq<K>;
    using Values = typename Rules::template Seq<V>;

    EventMap() = default;
    explicit EventMap(bool cacheKeySeq) : _cacheKeySeq(cacheKeySeq) {}
    EventMap(std::int32_t capacity, bool cacheKeySeq) : _cacheKeySeq(cacheKeySeq) {
        _entries.Reserve(std::max(capacity, 0));
    }
    template <class Dictionary>
        requires requires(const Dictionary& origin) { origin.begin(); }
    EventMap(const Dictionary& origin, bool cacheKeySeq) : _cacheKeySeq(cacheKeySeq) {
        for (const auto& [key, value] : origin) Insert(key, value);
    }

    Event<K> OnChange;  // fired first, for any single-key change
    Event<K, V> OnAdd;
    Event<K, V> OnSet;  // with the new value
    Event<K> OnDel;     // fired even if the key was missing
    Event<> OnClear;
    void ClearEvents() {
        OnChange.Clear();
        OnAdd.Clear();
        OnSet.Clear();
        OnDel.Clear();
        OnClear.Clear();
    }

    bool CacheKeySeq() const { return _cacheKeySeq; }
    std::int32_t GetCount() const { return static_cast<std::int32_t>(_entries.Size()); }
    bool ContainsKey(LookupKey key) const { return FindValue(key) != nullptr; }
    const V& operator[](LookupKey key) const { return _entries.Get(Checked(key)); }  // throws if missing
    V GetIfExist(LookupKey key, const V& defaultValue) const {
        const V* found = FindValue(key);
        return found == nullptr ? defaultValue : *found;
    }
    // Returns null if missing. Modifying the value in place fires no event.
    V* FindValue(LookupKey key) { return _entries.Find(Checked(key)); }
    const V* FindValue(LookupKey key) const { return _entries.Find(Checked(key)); }

    void Add(K key, V value) {  // throws, changing nothing, if the key exists
        const V& added = Insert(key, std::move(value));
        Announce(OnAdd, key, added);
    }
    void SetItem(K key, V value) {
        V* found = FindValue(key);
        if (found == nullptr) return Add(std::move(key), std::move(value));
        *found = std::move(value);
        ++_changes;
        Announce(OnSet, key, *found);
    }
    bool Remove(LookupKey key) {
        const K gone(Checked(key));  // a copy, since `key` may refer to the entry
        const bool wasThere = _entries.Erase(gone);
        if (wasThere) {
            ++_changes;
            if (_cacheKeySeq) _keySeq.RemoveItem(gone);
        }
        OnChange.Raise(gone);
        OnDel.Raise(gone);
        return wasThere;
    }
    bool SafeRemove(LookupKey key) { return ContainsKey(key) && Remove(key); }
    void Clear() {
        _entries.Clear();
        ++_changes;
        _keySeq.Clear();
        OnClear.Raise();
    }

    // Returns the value, inserting a default first if the key is missing.
    V& Ensure(LookupKey key) { return EnsureDefault(key, V()); }
    V& EnsureDefault(LookupKey key, const V& defaultValue) {
        if (!ContainsKey(key)) Add(K(key), defaultValue);
        return _entries.Get(key);
    }
    // Stores `appendFunc(old, value)`, or just `value` if there is no function or no old value.
    template <class AppendFunc = std::nullptr_t>
    Map& AppendValue(const K& key, const V& value, AppendFunc appendFunc = nullptr) {
        return AppendValue(key, value, value, appendFunc);
    }
    template <class Appended, class AppendFunc>
    Map& AppendValue(const K& key, const Appended& appendValue, const V& init, AppendFunc appendFunc) {
        const V* old = IsMissing(appendFunc) ? nullptr : FindValue(key);
        if constexpr (std::is_null_pointer_v<AppendFunc>) {
            SetItem(key, init);
        } else {
            SetItem(key, old == nullptr ? init : V(appendFunc(*old, appendValue)));
        }
        OnChange.Raise(key);
        return Me();
    }

    // The callbacks below must not modify the map.
    template <class Predicate>
    Map& RemoveAll(Predicate PredForPair) {
        if (IsMissing(PredForPair)) return Me();
        std::vector<K> gone;
        Walk([&](const K& key, const V& value) {
            if (PredForPair(key, value)) gone.push_back(key);
            return true;
        });
        for (const K& key : gone) Remove(key);
        return Me();
    }
    template <class Predicate>
    bool Exists(Predicate PredForPair) const {
        return !IsMissing(PredForPair) && !Walk([&](const K& key, const V& value) { return !PredForPair(key, value); });
    }
    template <class Predicate>
    bool HasAny(Predicate predFn) const {
        return Exists(predFn);
    }
    template <class Predicate>
    bool HasNone(Predicate predFn) const {
        return IsMissing(predFn) ? _entries.IsEmpty() : !Exists(predFn);
    }
    template <class Predicate>
    bool HasEvery(Predicate predFn) const {
        if (IsMissing(predFn)) return _entries.IsEmpty();
        return Walk([&](const K& key, const V& value) { return static_cast<bool>(predFn(key, value)); });
    }

    Keys KeySeq() const {  // in insertion order if tracked, else in slot order
        if (_cacheKeySeq) return _keySeq;
        Keys keys;
        for (const auto& [key, value] : _entries) keys.Add(key);
        return keys;
    }
    Values ValueSeq() const {
        Values values;
        for (const auto& [key, value] : _entries) values.Add(value);
        return values;
    }
    Map Clone() const {  // without listeners or key order
        Map copy;
        ForEachPairs([&](const K& key, const V& value) { copy.SetItem(key, value); });
        return copy;
    }
    // Iterates in tracked key order. The callback may modify the map, and entries it adds are visited.
    template <class Function>
    void ForEachPairs(Function Func) const {
        if (IsMissing(Func)) return;
        for (std::int32_t i = 0; i < _keySeq.GetCount(); ++i) {
            const K key = _keySeq[i];
            const V value = (*this)[key];
            Func(key, value);
        }
        if (_cacheKeySeq) return;
        Walk([&](const K& key, const V& value) {
            Func(key, value);
            return true;
        });
    }

    std::string ToString() const {  // [["Map"], {"key" : "value"}]
        std::string text = R"([["Map"])";
        for (const K& key : KeySeq()) {
            text += R"(, {")";
            AppendItem(text, key);
            text += R"(" : ")";
            AppendItem(text, (*this)[key]);
            text += R"("})";
        }
        return text + ']';
    }
    std::string ToText() const override { return ToString(); }

    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }

    bool IsMap() const override { return true; }
    std::size_t Count() const override { return _entries.Size(); }
    Value At(std::size_t) const override { return {}; }
    Value Find(const Value& key) const override {
        const V* found = FindValue(Convert<K>::Unbox(key));
        return found == nullptr ? Value() : ToValue(*found);
    }
    void Each(const Visit& visit) const override {
        for (const auto& [key, value] : _entries) visit(ToValue(key), ToValue(value));
    }

private:
    static LookupKey Checked(LookupKey key) {
        if constexpr (std::is_same_v<LookupKey, std::string_view>) {
            if (key.data() == nullptr) ThrowNullKey();
        } else {
            if (IsAbsent(key)) ThrowNullKey();
        }
        return key;
    }

    Map& Me() { return static_cast<Map&>(*this); }
    const V& Insert(const K& key, V value) {
        const V& added = _entries.Add(K(Checked(key)), std::move(value));
        ++_changes;
        if (_cacheKeySeq) _keySeq.Add(key);
        return added;
    }
    void Announce(const Event<K, V>& event, const K& key, const V& value) const {
        if (OnChange.IsEmpty() && event.IsEmpty()) return;
        const V told = value;  // a copy, since listeners may move the entries
        OnChange.Raise(key);
        event.Raise(key, told);
    }
    // Stops when the visitor returns false. Returns true if it never did.
    template <class Visitor>
    bool Walk(Visitor visitor) const {
        const std::uint32_t changes = _changes;
        for (const auto& [key, value] : _entries) {
            if (!visitor(key, value)) return false;
            if (_changes != changes) ThrowModifiedDuringIteration();
        }
        return true;
    }

    SlotDictionary<K, V> _entries;
    Keys _keySeq;  // empty unless key order is tracked
    std::uint32_t _changes = 0;
    bool _cacheKeySeq = false;
};

}  // namespace rail::containers

namespace rail::as3r {

template <class K, class V>
class Map : public containers::EventMap<SeqRules, K, V> {
    using Base = containers::EventMap<SeqRules, K, V>;

public:
    using Base::Base;
};

}  // namespace rail::as3r

namespace rail::vj {

template <class K, class V>
class Map : public containers::EventMap<SeqRules, K, V> {
    using Base = containers::EventMap<SeqRules, K, V>;

public:
    using Base::Base;
};

}  // namespace rail::vj
