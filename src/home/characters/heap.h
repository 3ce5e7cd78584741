#pragma once

#include <concepts>
#include <string>
#include <vector>

#include "base/error/exception.h"

namespace rail::home {

// A heap item stores its own index. `CompareTo` returns >0 if it has the higher priority.
template <class T>
concept HeapItem = requires(T& item, const T& other) {
    item.HeapIndex = 0;
    { other.CompareTo(other) } -> std::convertible_to<int>;
};

// A fixed-capacity max-heap of non-owning pointers. Items know their index, so a priority can be raised in place.
template <HeapItem T>
class Heap {
public:
    explicit Heap(int maxHeapSize) : _items(static_cast<std::size_t>(maxHeapSize)) {}

    void Add(T& item) {
        if (_count == static_cast<int>(_items.size())) {
            throw OutOfRangeException("The heap is full: its capacity is " + std::to_string(_count) + " items");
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

    // Call after raising an item's priority. Lowering one is not supported.
    void UpdateItem(T& item) { SortUp(item); }

    void Clear() { _count = 0; }

    int Count() const { return _count; }
    bool Contains(const T& item) const {
        return item.HeapIndex >= 0 && item.HeapIndex < _count && At(item.HeapIndex) == &item;
    }
    const std::vector<T*>& ToArray() const { return _items; }  // the whole array; entries from `Count` on are stale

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

}  // namespace rail::home
