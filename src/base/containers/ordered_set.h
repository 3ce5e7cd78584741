/*
 * Keeps distinct items in the order they were added by making them the keys of an OrderedMap with
 * an empty value type. Hashing, duplicate detection and iteration during changes come from the
 * map, and the class narrows its interface to items alone.
 */
#pragma once

#include "base/containers/ordered_map.h"

namespace rail {

// A set that iterates in insertion order. Like `OrderedMap`, it may be modified during iteration.
template <class K>
class OrderedSet {
    struct Nothing {};
    using Items = OrderedMap<K, Nothing>;

public:
    class const_iterator {
    public:
        using value_type = K;
        using difference_type = std::ptrdiff_t;

        const_iterator() = default;
        explicit const_iterator(typename Items::const_iterator at) : _at(at) {}
        // Items come out const because they are the map's keys, and changing one would break its
        // lookup.
        const K& operator*() const { return _at->Key(); }
        const_iterator& operator++() {
            ++_at;
            return *this;
        }
        const_iterator operator++(int) { return const_iterator(_at++); }
        friend bool operator==(const const_iterator&, const const_iterator&) = default;
        // Asks the map's iterator, which checks the current size, so items added during a loop are
        // still visited.
        friend bool operator==(const const_iterator& a, std::default_sentinel_t end) { return a._at == end; }

    private:
        typename Items::const_iterator _at;
    };

    std::size_t Size() const { return _items.Size(); }
    bool IsEmpty() const { return _items.IsEmpty(); }
    void Reserve(std::size_t count) { _items.Reserve(count); }
    bool Contains(containers::LookupKey<K> item) const { return _items.Contains(item); }

    bool Add(K item) {  // returns false if already present
        const std::size_t before = Size();
        // Inserts a missing item and leaves an existing one alone; the size tells which happened.
        // A compaction on the way doesn't disturb this, since Size counts live entries.
        _items[item];
        return Size() != before;
    }
    bool Erase(containers::LookupKey<K> item) { return _items.Erase(item); }
    void Clear() { _items.Clear(); }

    const_iterator begin() const { return const_iterator(_items.begin()); }
    std::default_sentinel_t end() const { return {}; }

private:
    Items _items;
};

}  // namespace rail
