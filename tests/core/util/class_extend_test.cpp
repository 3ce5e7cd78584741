/*
 * Checks the container and geometry helpers on small inputs whose results can be worked out by
 * hand. Lookups, sorting and shuffling are tried on standard containers, scaling and turning on
 * the engine's plain value types.
 */
#include "core/util/class_extend.h"

#include <gtest/gtest.h>

#include <map>
#include <numeric>
#include <string>

namespace rail {
namespace {

TEST(ClassExtend, MissingKeysGiveDefaultValues) {
    const std::vector<int> list = {4, 5};
    EXPECT_EQ(ClassExtend::Get(list, 1), 5);
    // Indexes on either side of the list give a default value instead of an exception.
    EXPECT_EQ(ClassExtend::Get(list, -1), 0);
    EXPECT_EQ(ClassExtend::Get(list, 2), 0);

    std::map<int, std::vector<int>> map;
    EXPECT_TRUE(ClassExtend::Get(map, 3).empty());
    // Get must not insert the missing key, whereas GetNewIfNo does and returns a reference, so the
    // pushed 7 is found again.
    EXPECT_TRUE(map.empty());
    ClassExtend::GetNewIfNo(map, 3).push_back(7);
    EXPECT_EQ(ClassExtend::GetNewIfNo(map, 3), std::vector<int>{7});
}

TEST(ClassExtend, SortIsStable) {
    using Item = std::pair<int, char>;
    // The sign of the result gives the order, and 0 means equal. The letters show whether equal
    // numbers keep their first order.
    const auto byNumber = [](const Item& a, const Item& b) { return a.first - b.first; };
    std::vector<Item> items = {{3, 'a'}, {1, 'b'}, {0, 'c'}, {1, 'd'}, {3, 'e'}, {0, 'f'}, {2, 'g'}};
    const std::vector<Item> sorted = {{0, 'c'}, {0, 'f'}, {1, 'b'}, {1, 'd'}, {2, 'g'}, {3, 'a'}, {3, 'e'}};
    std::list<Item> linked(items.begin(), items.end());

    ClassExtend::SortEx(items, byNumber);
    ClassExtend::SortEx(linked, byNumber);
    EXPECT_EQ(items, sorted);
    EXPECT_EQ(linked, std::list<Item>(sorted.begin(), sorted.end()));
}

TEST(ClassExtend, ShuffleKeepsEveryItem) {
    std::vector<int> sorted(1000);
    std::iota(sorted.begin(), sorted.end(), 0);
    std::vector<int> list = sorted;
    ClassExtend::Shuffle(list);
    // Among 1000! orders, getting the sorted one by chance is practically impossible.
    EXPECT_NE(list, sorted);
    std::ranges::sort(list);
    EXPECT_EQ(list, sorted);
}

TEST(ClassExtend, ScalesAboutAPointAndTurnsOnTheGround) {
    EXPECT_EQ(ClassExtend::ScaleSizeBy({2, 2, 2, 2}, 2, {2, 2}), (engine::Rect{2, 2, 4, 4}));
    // Distances from the point are scaled: x = 4 + (2 - 4) * 0.5 = 3, y = 0 + 2 * 0.5 = 1, and the
    // size is halved.
    EXPECT_EQ(ClassExtend::ScaleSizeBy({2, 2, 2, 2}, 0.5f, {4, 0}), (engine::Rect{3, 1, 1, 1}));
    // The height of 5 is dropped, and the result has length 1.
    EXPECT_EQ(ClassExtend::HorizontalLeft({1, 5, 0}), (engine::Vector3{0, 0, 1}));
    EXPECT_EQ(ClassExtend::HorizontalRight({1, 5, 0}), (engine::Vector3{0, 0, -1}));
}

}  // namespace
}  // namespace rail
