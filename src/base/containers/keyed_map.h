#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iterator>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/containers/hash_index.h"
#include "base/text/format.h"

// What `OrderedMap` and `SlotDictionary` share; include their headers.
namespace rail {

// What becomes of the places of erased entries.
enum class Gaps : std::uint8_t { Close, Refill };

template <class K, class V, Gaps gaps>
class KeyedMap;

// A key with its value; `for (auto& [key, value] : map)` takes it apart.
template <class K, class V>
class MapEntry {
public:
    MapEntry(K key, V given, std::uint32_t mark) : value(std::move(given)), _key(std::move(key)), _mark(mark) {}

    const K& Key() const { return _key; }
    template <std::size_t I>
    auto& get() {
        if constexpr (I == 0) {
            return std::as_const(_key);
        } else {
            return value;
        }
    }
    template <std::size_t I>
    const auto& get() const {
        if constexpr (I == 0) {
            return _key;
        } else {
            return value;
        }
    }

    [[no_unique_address]] V value;

private:
    template <class, class, Gaps>
    friend class KeyedMap;

    static constexpr std::uint32_t gone = 0x8000'0000;

    K _key;
    std::uint32_t _mark;  // `gone`, and below it: how many entries were added before, or the next gap to refill
};

namespace containers {

// Any text finds a text key, without a copy; null counts as "".
template <class K>
using Sought = std::conditional_t<std::is_convertible_v<const K&, std::string_view>, std::string_view, const K&>;

[[noreturn]] void ThrowMissing(const FormatArgument& key);
[[noreturn]] void ThrowDuplicate(const FormatArgument& key);

template <class K>
FormatArgument Named(const K& key) {
    if constexpr (std::is_convertible_v<const K&, FormatArgument>) return key;
    return "that was asked for";
}

}  // namespace containers

template <class K, class V, Gaps gaps>
class KeyedMap {
    using Sought = containers::Sought<K>;

public:
    using Entry = MapEntry<K, V>;
    using key_type = K;
    using mapped_type = V;

    template <class Map, class Item>
    class Walker;
    using iterator = Walker<KeyedMap, Entry>;
    using const_iterator = Walker<const KeyedMap, const Entry>;

    std::size_t Size() const { return _count; }
    bool IsEmpty() const { return _count == 0; }
    void Reserve(std::size_t count) {
        _entries.reserve(count);
        if (count > unindexed) _index.Reserve(count);
    }

    // Null when there is none.
    V* Find(Sought key) {
        const std::uint32_t at = Locate(key);
        return at == HashIndex::none ? nullptr : &_entries[at].value;
    }
    const V* Find(Sought key) const { return const_cast<KeyedMap*>(this)->Find(key); }
    bool Contains(Sought key) const { return Locate(key) != HashIndex::none; }
    V& Get(Sought key) {
        V* found = Find(key);
        if (found == nullptr) containers::ThrowMissing(containers::Named(key));
        return *found;
    }
    const V& Get(Sought key) const { return const_cast<KeyedMap*>(this)->Get(key); }

    // For callers that cache where a key was. A place is only a hint: check the key of the entry found there.
    std::uint32_t PlaceOf(Sought key) const { return Locate(key); }  // `HashIndex::none` if missing
    const Entry* EntryAt(std::uint32_t place) const {                // null if out of range or erased
        return place < _entries.size() && !IsGone(_entries[place]) ? &_entries[place] : nullptr;
    }

    // Throws DuplicateKeyException and changes nothing if the key is there.
    V& Add(K key, V value) {
        if (Contains(key)) containers::ThrowDuplicate(containers::Named(key));
        return Append(std::move(key), std::move(value));
    }
    // A key that is there keeps its place.
    V& Set(K key, V value) {
        if (V* found = Find(key)) return *found = std::move(value);
        return Append(std::move(key), std::move(value));
    }
    V& operator[](Sought key) {
        if (V* found = Find(key)) return *found;
        return Append(K(key), V());
    }

    bool Erase(Sought key) {
        const std::uint32_t at = Locate(key);
        if (at == HashIndex::none) return false;
        Entry& entry = _entries[at];
        if (IsIndexed()) _index.Remove(Hash(key), at);
        if constexpr (gaps == Gaps::Refill) entry._mark = std::exchange(_firstGap, at);
        entry._mark |= Entry::gone;
        --_count;
        // They go last: what they own may use this map as it ends.
        [[maybe_unused]] const std::pair<K, V> old(std::exchange(entry._key, K()), std::exchange(entry.value, V()));
        return true;
    }
    void Clear() {
        std::vector<Entry> old;
        old.swap(_entries);
        _index.Clear();
        _count = 0;
        _firstGap = noGap;
        ++_closings;
        old.clear();
        if (_entries.empty()) old.swap(_entries);  // for its room
    }

    iterator begin() { return iterator(*this); }
    const_iterator begin() const { return const_iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    static constexpr std::uint32_t noGap = Entry::gone - 1;
    static constexpr std::size_t unindexed = 8;  // so few entries are found faster one by one

    static std::uint32_t Hash(Sought key) { return HashIndex::Mix(std::hash<std::remove_cvref_t<Sought>>()(key)); }
    static bool IsGone(const Entry& entry) { return (entry._mark & Entry::gone) != 0; }
    bool IsIndexed() const { return _entries.size() > unindexed; }

    std::uint32_t Locate(Sought key) const {
        const auto matches = [&](std::size_t at) { return static_cast<Sought>(_entries[at]._key) == key; };
        if (IsIndexed()) return _index.Find(Hash(key), matches);
        for (std::size_t at = 0; at < _entries.size(); ++at) {
            if (!IsGone(_entries[at]) && matches(at)) return static_cast<std::uint32_t>(at);
        }
        return HashIndex::none;
    }

    V& Append(K key, V value) {
        std::size_t at = _entries.size();
        if constexpr (gaps == Gaps::Refill) {
            if (_firstGap != noGap) {
                at = _firstGap;
                _firstGap = _entries[at]._mark & ~Entry::gone;
                _entries[at] = Entry(std::move(key), std::move(value), 0);
            }
        } else if (_entries.size() > 2 * _count + 16 || _additions == noGap) {
            CloseGaps();
            at = _entries.size();
        }
        if (at == _entries.size()) _entries.emplace_back(std::move(key), std::move(value), _additions++);
        ++_count;
        Index(at);
        return _entries[at].value;
    }
    void Index(std::size_t at) {
        if (!IsIndexed()) return;
        const bool isFirst = _entries.size() == unindexed + 1 && _index.IsEmpty();
        for (std::size_t i = isFirst ? 0 : at; i <= at; ++i) {
            if (!IsGone(_entries[i])) _index.Add(Hash(_entries[i]._key), static_cast<std::uint32_t>(i));
        }
    }
    void CloseGaps() {
        std::erase_if(_entries, IsGone);
        _index.Clear();
        ++_closings;
        if (_additions == noGap) {
            _additions = 0;
            for (Entry& entry : _entries) entry._mark = _additions++;
        }
        if (!IsIndexed()) return;
        for (std::size_t i = 0; i < _entries.size(); ++i)
            _index.Add(Hash(_entries[i]._key), static_cast<std::uint32_t>(i));
    }

    std::vector<Entry> _entries;  // erased ones are marked and empty
    HashIndex _index;
    std::size_t _count = 0;
    std::uint32_t _firstGap = noGap;
    std::uint32_t _additions = 0;
    std::uint32_t _closings = 0;  // so that walkers notice that entries have moved up
};

template <class K, class V, Gaps gaps>
template <class Map, class Item>
class KeyedMap<K, V, gaps>::Walker {
public:
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;

    Walker() = default;
    explicit Walker(Map& map) : _map(&map), _closings(map._closings) { Settle(); }

    Item& operator*() const { return _map->_entries[_at]; }
    Item* operator->() const { return &**this; }
    Walker& operator++() {
        if (_closings != _map->_closings) Return();
        ++_at;
        Settle();
        return *this;
    }
    Walker operator++(int) {
        Walker before = *this;
        ++*this;
        return before;
    }
    bool operator==(const Walker& other) const { return _at == other._at; }
    bool operator==(std::default_sentinel_t) const { return _at >= _map->_entries.size(); }

private:
    void Settle() {
        while (_at < _map->_entries.size() && IsGone(_map->_entries[_at])) ++_at;
        if (_at < _map->_entries.size()) _addition = _map->_entries[_at]._mark;
    }
    // To the place before the first entry that was added later than the last one seen.
    void Return() {
        _closings = _map->_closings;
        const auto& entries = _map->_entries;
        const auto isSeen = [&](const Entry& entry) { return (entry._mark & ~Entry::gone) <= _addition; };
        const std::size_t seen =
            gaps == Gaps::Refill ? 0 : std::ranges::partition_point(entries, isSeen) - entries.begin();
        _at = seen - 1;
    }

    Map* _map = nullptr;
    std::size_t _at = 0;
    std::uint32_t _addition = 0;
    std::uint32_t _closings = 0;
};

}  // namespace rail

template <class K, class V>
struct std::tuple_size<rail::MapEntry<K, V>> : std::integral_constant<std::size_t, 2> {};
template <class K, class V>
struct std::tuple_element<0, rail::MapEntry<K, V>> {
    using type = const K;
};
template <class K, class V>
struct std::tuple_element<1, rail::MapEntry<K, V>> {
    using type = V;
};
