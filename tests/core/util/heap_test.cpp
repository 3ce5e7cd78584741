/*
 * Checks a heap of fixed capacity that tracks each item's position, and the merging of trees by
 * node name. The heap stores pointers to the test's own tiles and writes their positions into
 * them, so the tiles must outlive it.
 */
#include "core/util/heap.h"

#include <gtest/gtest.h>

#include <array>

#include "core/util/tree_node.h"

namespace rail {
namespace {

struct Tile {
    int priority = 0;
    int HeapIndex = 0;
    // A positive result places this tile before the other.
    int CompareTo(const Tile& other) const { return priority - other.priority; }
};

TEST(Heap, PopsTheGreatestFirst) {
    std::array<Tile, 7> tiles{{{3}, {1}, {4}, {1}, {5}, {9}, {2}}};
    Heap<Tile> heap(7);
    for (Tile& tile : tiles) heap.Add(tile);
    // The heap was made for seven items and is full, so an eighth is refused.
    EXPECT_THROW(heap.Add(tiles[0]), OutOfRangeException);

    tiles[3].priority = 6;
    // The heap does not notice a changed priority by itself. Here a 1 becomes 6, so it must move
    // up to come out second.
    heap.UpdateItem(tiles[3]);
    for (int expected : {9, 6, 5, 4, 3, 2, 1}) {
        for (int slot = 0; slot < heap.Count(); ++slot) {
            // UpdateItem depends on these positions, so they must be right after every removal.
            ASSERT_EQ(heap.ToArray()[static_cast<std::size_t>(slot)]->HeapIndex, slot);
        }
        const Tile& first = heap.RemoveFirst();
        EXPECT_EQ(first.priority, expected);
        EXPECT_FALSE(heap.Contains(first));
    }
    EXPECT_THROW(heap.RemoveFirst(), OutOfRangeException);
}

struct LabelledItem : Object {
    explicit LabelledItem(std::string text) : name(std::move(text)) {}
    std::string name;
};

TEST(TreeNode, MergesNodesWithTheSameNameAndAddsTheRest) {
    LabelledItem here("here"), there("there"), a("A"), otherA("A"), b("B"), c("C");
    const auto node = [](LabelledItem& data) { return std::make_shared<TreeNode<LabelledItem>>(data); };
    const auto source = node(there);
    source->AddChild(node(otherA));
    source->Children[0]->AddChild(node(c));
    source->AddChild(node(b));

    const auto merge = [&](bool intoNamesakes) {
        // Merging changes the target, so each run needs a fresh one.
        const auto target = node(here);
        target->AddChild(node(a));
        std::string told;
        target->Merge(
            *source, [&](LabelledItem&) { return intoNamesakes; },
            [&](LabelledItem& parent, LabelledItem& added) { told += parent.name + "+" + added.name + " "; });
        return told;
    };
    // Merged into its namesake, the source's A adds just its child C to the existing A. Otherwise
    // it is added next to that A, and C comes along without a report of its own.
    EXPECT_EQ(merge(true), "A+C here+B ");
    EXPECT_EQ(merge(false), "here+A here+B ");
}

}  // namespace
}  // namespace rail
