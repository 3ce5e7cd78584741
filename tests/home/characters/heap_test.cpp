/*
 * Fills a heap to its capacity, changes a priority and empties it, checking the order and the
 * index stored in the items before each removal.
 */
#include "home/characters/heap.h"

#include <gtest/gtest.h>

#include <array>

namespace rail::home {
namespace {

struct Tile {
    int priority = 0;
    int HeapIndex = 0;
    int CompareTo(const Tile& other) const { return priority - other.priority; }
};

TEST(Heap, PopsTheGreatestFirst) {
    std::array<Tile, 7> tiles{{{3}, {1}, {4}, {1}, {5}, {9}, {2}}};
    Heap<Tile> heap(7);
    for (Tile& tile : tiles) heap.Add(tile);
    EXPECT_THROW(heap.Add(tiles[0]), OutOfRangeException);

    // The heap doesn't notice a changed priority by itself: UpdateItem must follow, and 6 then
    // comes out right after 9.
    tiles[3].priority = 6;
    heap.UpdateItem(tiles[3]);
    for (int expected : {9, 6, 5, 4, 3, 2, 1}) {
        for (int slot = 0; slot < heap.Count(); ++slot) {
            ASSERT_EQ(heap.ToArray()[static_cast<std::size_t>(slot)]->HeapIndex, slot);
        }
        const Tile& first = heap.RemoveFirst();
        EXPECT_EQ(first.priority, expected);
        EXPECT_FALSE(heap.Contains(first));
    }
    EXPECT_THROW(heap.RemoveFirst(), OutOfRangeException);
}

}  // namespace
}  // namespace rail::home
