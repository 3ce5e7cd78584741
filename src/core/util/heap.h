#pragma once

#include <concepts>
#include <string>
#include <utility>
#include <vector>

#include "base/error/exception.h"

namespace rail {

// What a heap holds: it keeps its own slot, and `CompareTo` answers above 0 when it goes first.
template <class T>
concept HeapItem = requires(T& item, const T& other) {
    item.HeapIndex = 0;
    { other.CompareTo(other) } -> std::convertible_to<int>;
};

// The greatest item is on top. Since items know their slots, one whose priority has risen is moved
// up in place. The heap lends its items and never grows.
template <HeapItem T>
class Heap {
public:
    explicit Heap(int maxHeapSize) : _items(static_cast<std::size_t>(maxHeapSize)) {}

    void Add(T& item) {
        if (_count == static_cast<int>(_items.size())) {
            throw OutOfRangeException("The heap is full: it was made for " + std::to_string(_count) + " items");
        }
        Put(item, _count++);
        SortUp(item);
    }

    T& RemoveFirst() {
        if (_count == 0) throw OutOfRangeException("The heap is empty");
        T& first = *_items[0];
        --_count;
        Put(*_items[static_cast<std::size_t>(_count)], 0);
        SortDown(*_items[0]);
        return first;
    }

    // After the item's priority rose; one that fell is not moved down.
    void UpdateItem(T& item) { SortUp(item); }

    int Count() const { return _count; }
    bool Contains(const T& item) const {
        return item.HeapIndex >= 0 && item.HeapIndex < _count && At(item.HeapIndex) == &item;
    }
    const std::vector<T*>& ToArray() const { return _items; }  // all slots; from `Count` on they hold left-overs

private:
    T* At(int slot) const { return _items[static_cast<std::size_t>(slot)]; }
    void Put(T& item, int slot) {
        _items[static_cast<std::size_t>(slot)] = &item;
        item.HeapIndex = slot;
    }
    void Swap(T& a, T& b) {
        const int slotOfA = a.HeapIndex;
        Put(a, b.HeapIndex);
        Put(b, slotOfA);
    }

    void SortUp(T& item) {
        while (item.HeapIndex > 0) {
            T& parent = *At((item.HeapIndex - 1) / 2);
            if (item.CompareTo(parent) <= 0) return;
            Swap(item, parent);
        }
    }
    void SortDown(T& item) {
        for (int left = 1; left < _count; left = item.HeapIndex * 2 + 1) {
            const int right = left + 1;
            T& child = *At(right < _count && At(left)->CompareTo(*At(right)) < 0 ? right : left);
            if (item.CompareTo(child) >= 0) return;
            Swap(item, child);
        }
    }

    std::vector<T*> _items;
    int _count = 0;
};

}  // namespace rail
