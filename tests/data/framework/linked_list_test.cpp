/*
 * Checks a doubly linked list that can keep removed nodes in a pool and reuse them. The tests
 * insert by position, move a node from one list to another, fill the pool and watch the callbacks
 * given with the items. Most of them compare the contents through Shown, which also checks the
 * links.
 */
#include "data/framework/linked_list.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace rail::R {
namespace {

// Walks the list forwards by iterator and backwards by the pre links. Putting each earlier item in
// front gives the same text both ways unless a link is wrong.
std::string Shown(const LinkHead<int>& list) {
    std::string text;
    for (const int item : list) text += std::to_string(item) + " ";
    std::string backwards;
    for (auto* node = list.last; node != nullptr; node = node->pre)
        backwards = std::to_string(node->item) + " " + backwards;
    EXPECT_EQ(text, backwards);
    return text;
}

TEST(LinkedList, InsertsByPosition) {
    struct Case {
        int index;
        const char* expected;
    };
    // An index past the end appends: with four items, 7 gives the same list as 4.
    constexpr Case cases[] = {
        {.index = 0, .expected = "9 1 2 3 4 "}, {.index = 1, .expected = "1 9 2 3 4 "},
        {.index = 3, .expected = "1 2 3 9 4 "}, {.index = 4, .expected = "1 2 3 4 9 "},
        {.index = 7, .expected = "1 2 3 4 9 "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.index);
        LinkHead<int> list;
        for (const int item : {1, 2, 3, 4}) list.Add(item);
        list.AddByIndex(9, {}, c.index);
        EXPECT_EQ(Shown(list), c.expected);
    }
}

TEST(LinkedList, NodesMoveBetweenListsAndOutliveThem) {
    NodeHandle<int> card;
    LinkHead<int> hand;
    {
        LinkHead<int> deck;
        deck.memoryPoolMax = 0;
        card = deck.AddLast(5);
        deck.Add(6);
        // With false the node doesn't go to the pool of the deck, so it is free to join the hand.
        deck.Remove(card.Get(), false);
        hand.AddFirst(card.Get());
        EXPECT_EQ(Shown(deck), "6 ");
    }
    // The deck is gone by now, but the node belongs to the other list and its handle.
    EXPECT_EQ(Shown(hand), "5 ");
    hand.Clear(false);
    EXPECT_EQ(card->item, 5);
}

TEST(LinkedList, ReusesRemovedNodesUpToItsLimit) {
    LinkHead<int> list;
    list.memoryPoolMax = 1;
    auto* first = list.AddLast(1);
    auto* second = list.AddLast(2);
    list.Remove(first, true);
    // The pool has room for one node and already holds the first, so the next item gets the first
    // one's memory.
    list.Remove(second, true);
    EXPECT_EQ(list.AddLast(3), first);
    EXPECT_EQ(list.count, 1);
}

TEST(LinkedList, CallsBackOnlyForDestroyedNodes) {
    std::vector<int> recycled;
    LinkHead<int> list;
    for (int i = 0; i < 6; ++i) list.AddLast(i, [&recycled, i] { recycled.push_back(i); });
    // This way of removing doesn't call back, so 0 is missing from the result. The next line
    // removes 1 as destroyed, which does.
    list.Remove(list.first, true);
    list.first->Remove({.isDestroyed = true, .isPooled = true});
    // The list is now 2 3 4 5, so the middle is 3. Clearing before it ends 2, and clearing after
    // it ends 4 and 5.
    auto* middle = list.first->next;
    middle->RemoveAllNodesBefore();
    middle->RemoveAllNodesAfter();
    EXPECT_EQ(recycled, (std::vector<int>{1, 2, 4, 5}));
    EXPECT_EQ(Shown(list), "3 ");
    list.Clear();
    EXPECT_EQ(recycled.back(), 3);
}

TEST(LinkedList, AddsFromARecycleCallback) {
    LinkHead<int> list;
    // The callback changes the list while its only node is being removed, so the links have to be
    // in order by then.
    list.AddLast(1, [&list] { list.AddFirst(2); });
    list.first->Remove({.isDestroyed = true, .isPooled = true});
    EXPECT_EQ(Shown(list), "2 ");
}

}  // namespace
}  // namespace rail::R
