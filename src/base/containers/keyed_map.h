/*
 * Stores entries in one vector and finds them by key, with a linear search while the vector is
 * short and through a HashIndex of positions once it is longer. Erasing resets an entry and marks
 * it gone, so the others keep their positions; depending on Gaps, such slots are squeezed out
 * later or chained into a free list for reuse. Lookups go through Locate and insertions through
 * Append, which keeps vector, index and counters in step. Iterators hold a position and use the
 * compaction counter to notice that entries have moved.
 */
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

// The implementation of `OrderedMap` and `SlotDictionary`. Include their headers instead.
namespace rail {

// Whether the slots of erased entries are compacted away or reused.
enum class Gaps : std::uint8_t { Close, Refill };

template <class K, class V, Gaps gaps>
class KeyedMap;

// Supports structured bindings: `for (auto& [key, value] : map)`.
template <class K, class V>
class MapEntry {
public:
    MapEntry(K key, V given, std::uint32_t mark) : value(std::move(given)), _key(std::move(key)), _mark(mark) {}

    const K& Key() const { return _key; }
    // The key is handed out as const even from a mutable entry, since a changed key would no
    // longer match its hash in the index.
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

    // An empty V may take no storage here, which keeps the entries of a set small.
    [[no_unique_address]] V value;

private:
    template <class, class, Gaps>
    friend class KeyedMap;

    static constexpr std::uint32_t gone = 0x8000'0000;

    K _key;
    std::uint32_t _mark;  // the `gone` bit, plus the insertion number or the next free slot
};

namespace containers {

// String keys are looked up by string_view, without a copy. A null string equals "".
template <class K>
using LookupKey = std::conditional_t<std::is_convertible_v<const K&, std::string_view>, std::string_view, const K&>;

[[noreturn]] void ThrowMissing(const FormatArgument& key);
[[noreturn]] void ThrowDuplicate(const FormatArgument& key);

// For key types that can't be formatted, answers words that complete the message: "there is no
// entry for the key that was asked for".
template <class K>
FormatArgument Named(const K& key) {
    if constexpr (std::is_convertible_v<const K&, FormatArgument>) return key;
    return "that was asked for";
}

}  // namespace containers

template <class K, class V, Gaps gaps>
class KeyedMap {
    using LookupKey = containers::LookupKey<K>;

public:
    using Entry = MapEntry<K, V>;
    using key_type = K;
    using mapped_type = V;

    template <class Map, class Item>
    class Iterator;
    using iterator = Iterator<KeyedMap, Entry>;
    using const_iterator = Iterator<const KeyedMap, const Entry>;

    std::size_t Size() const { return _count; }
    bool IsEmpty() const { return _count == 0; }
    void Reserve(std::size_t count) {
        _entries.reserve(count);
        if (count > unindexed) _index.Reserve(count);
    }

    // Returns null if the key is missing.
    V* Find(LookupKey key) {
        const std::uint32_t at = Locate(key);
        return at == HashIndex::none ? nullptr : &_entries[at].value;
    }
    const V* Find(LookupKey key) const { return const_cast<KeyedMap*>(this)->Find(key); }
    bool Contains(LookupKey key) const { return Locate(key) != HashIndex::none; }
    V& Get(LookupKey key) {
        V* found = Find(key);
        if (found == nullptr) containers::ThrowMissing(containers::Named(key));
        return *found;
    }
    const V& Get(LookupKey key) const { return const_cast<KeyedMap*>(this)->Get(key); }

    // For callers that cache where a key was. A place is only a hint: check the key of the entry found there.
    std::uint32_t PlaceOf(LookupKey key) const { return Locate(key); }  // `HashIndex::none` if missing
    const Entry* EntryAt(std::uint32_t place) const {                   // null if out of range or erased
        return place < _entries.size() && !IsErased(_entries[place]) ? &_entries[place] : nullptr;
    }

    // Throws DuplicateKeyException, leaving the map unchanged, if the key exists.
    V& Add(K key, V value) {
        if (Contains(key)) containers::ThrowDuplicate(containers::Named(key));
        return Append(std::move(key), std::move(value));
    }
    // An existing key keeps its position.
    V& Set(K key, V value) {
        if (V* found = Find(key)) return *found = std::move(value);
        return Append(std::move(key), std::move(value));
    }
    V& operator[](LookupKey key) {
        if (V* found = Find(key)) return *found;
        return Append(K(key), V());
    }

    bool Erase(LookupKey key) {
        const std::uint32_t at = Locate(key);
        if (at == HashIndex::none) return false;
        Entry& entry = _entries[at];
        // Must come before the entry is reset, because `key` may refer to the entry's own key.
        if (IsIndexed()) _index.Remove(Hash(key), at);
        // Pushes the slot onto the free list. Erasing 2 and then 5 makes _firstGap 5, whose mark
        // leads to 2, whose mark is noGap.
        if constexpr (gaps == Gaps::Refill) entry._mark = std::exchange(_firstGap, at);
        entry._mark |= Entry::gone;
        --_count;
        // Destroy key and value last: their destructors may use this map.
        [[maybe_unused]] const std::pair<K, V> old(std::exchange(entry._key, K()), std::exchange(entry.value, V()));
        return true;
    }
    void Clear() {
        std::vector<Entry> old;
        old.swap(_entries);
        _index.Clear();
        _count = 0;
        _firstGap = noGap;
        // Makes running iterators reposition. _insertions is not reset, so entries added from now
        // on have higher numbers than those already visited.
        ++_compactions;
        // The destructors run here, when the map is already empty and consistent. If they add
        // entries, the map keeps those and the old capacity is given up.
        old.clear();
        if (_entries.empty()) old.swap(_entries);  // reuse the capacity
    }

    iterator begin() { return iterator(*this); }
    const_iterator begin() const { return const_iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    // The largest number that fits beside the `gone` bit. It ends the free list, and under
    // Gaps::Close it is the point at which insertion numbers are renewed.
    static constexpr std::uint32_t noGap = Entry::gone - 1;
    static constexpr std::size_t unindexed = 8;  // up to this size a linear search is faster

    static std::uint32_t Hash(LookupKey key) {
        return HashIndex::Mix(std::hash<std::remove_cvref_t<LookupKey>>()(key));
    }
    static bool IsErased(const Entry& entry) { return (entry._mark & Entry::gone) != 0; }
    // Goes by the slots in the vector, erased ones included, not by _count.
    bool IsIndexed() const { return _entries.size() > unindexed; }

    // Answers a position in _entries, or HashIndex::none. The linear search has to skip erased
    // entries, whose reset key could equal the one sought; the index doesn't contain them.
    std::uint32_t Locate(LookupKey key) const {
        const auto matches = [&](std::size_t at) { return static_cast<LookupKey>(_entries[at]._key) == key; };
        if (IsIndexed()) return _index.Find(Hash(key), matches);
        for (std::size_t at = 0; at < _entries.size(); ++at) {
            if (!IsErased(_entries[at]) && matches(at)) return static_cast<std::uint32_t>(at);
        }
        return HashIndex::none;
    }

    V& Append(K key, V value) {
        std::size_t at = _entries.size();
        if constexpr (gaps == Gaps::Refill) {
            if (_firstGap != noGap) {
                at = _firstGap;
                // Pops the free list: without the `gone` bit, the mark is the next free slot. This
                // must be read before the new entry overwrites it.
                _firstGap = _entries[at]._mark & ~Entry::gone;
                _entries[at] = Entry(std::move(key), std::move(value), 0);
            }
        } else if (_entries.size() > 2 * _count + 16 || _insertions == noGap) {
            // Runs once erased slots clearly outnumber live entries, with 10 live ones at 37
            // slots, so its cost is spread over many erasures. Since it happens on insertion,
            // Erase leaves the positions of other entries alone.
            Compact();
            at = _entries.size();
        }
        if (at == _entries.size()) _entries.emplace_back(std::move(key), std::move(value), _insertions++);
        ++_count;
        Index(at);
        return _entries[at].value;
    }
    void Index(std::size_t at) {
        if (!IsIndexed()) return;
        // Growing from 8 to 9 slots indexes the earlier entries as well. The condition also holds
        // when a gap is refilled after all 9 entries were erased; the loop then passes over those
        // still erased.
        const bool isFirst = _entries.size() == unindexed + 1 && _index.IsEmpty();
        for (std::size_t i = isFirst ? 0 : at; i <= at; ++i) {
            if (!IsErased(_entries[i])) _index.Add(Hash(_entries[i]._key), static_cast<std::uint32_t>(i));
        }
    }
    void Compact() {
        // Keeps the order of the remaining entries, so their insertion numbers still ascend, as
        // Reposition's binary search requires. Positions change, so the index is rebuilt below.
        std::erase_if(_entries, IsErased);
        _index.Clear();
        ++_compactions;
        if (_insertions == noGap) {
            _insertions = 0;
            // The numbers have run out, so the remaining entries are numbered afresh from 0 in
            // their present order.
            for (Entry& entry : _entries) entry._mark = _insertions++;
        }
        if (!IsIndexed()) return;
        for (std::size_t i = 0; i < _entries.size(); ++i)
            _index.Add(Hash(_entries[i]._key), static_cast<std::uint32_t>(i));
    }

    std::vector<Entry> _entries;  // erased entries are marked and reset
    HashIndex _index;
    // Live entries, whereas _entries.size() includes erased ones.
    std::size_t _count = 0;
    std::uint32_t _firstGap = noGap;
    std::uint32_t _insertions = 0;
    std::uint32_t _compactions = 0;  // lets iterators detect a compaction
};

// Refers to an entry by position, so it survives reallocation of the vector. The comparison with
// the sentinel reads the current size, which is how entries added during a loop are reached.
template <class K, class V, Gaps gaps>
template <class Map, class Item>
class KeyedMap<K, V, gaps>::Iterator {
public:
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;

    Iterator() = default;
    explicit Iterator(Map& map) : _map(&map), _compactions(map._compactions) { SkipErased(); }

    Item& operator*() const { return _map->_entries[_at]; }
    Item* operator->() const { return &**this; }
    Iterator& operator++() {
        if (_compactions != _map->_compactions) Reposition();
        ++_at;
        SkipErased();
        return *this;
    }
    Iterator operator++(int) {
        Iterator before = *this;
        ++*this;
        return before;
    }
    bool operator==(const Iterator& other) const { return _at == other._at; }
    bool operator==(std::default_sentinel_t) const { return _at >= _map->_entries.size(); }

private:
    void SkipErased() {
        while (_at < _map->_entries.size() && IsErased(_map->_entries[_at])) ++_at;
        // Remembers the number of the entry being visited, so that Reposition can find the place
        // even if that entry has been erased and compacted away.
        if (_at < _map->_entries.size()) _insertion = _map->_entries[_at]._mark;
    }
    // After a compaction, repositions just before the first entry inserted later than the last one visited.
    void Reposition() {
        _compactions = _map->_compactions;
        const auto& entries = _map->_entries;
        const auto isSeen = [&](const Entry& entry) { return (entry._mark & ~Entry::gone) <= _insertion; };
        // Under Refill the counter changes only in Clear, so what is there now was added
        // afterwards and the iteration starts over at 0.
        const std::size_t seen =
            gaps == Gaps::Refill ? 0 : std::ranges::partition_point(entries, isSeen) - entries.begin();
        // If `seen` is 0 this wraps to the largest value, and the ++_at that follows brings it
        // back to 0.
        _at = seen - 1;
    }

    Map* _map = nullptr;
    std::size_t _at = 0;
    std::uint32_t _insertion = 0;
    std::uint32_t _compactions = 0;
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
