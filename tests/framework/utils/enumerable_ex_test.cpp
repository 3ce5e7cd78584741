#include "framework/utils/enumerable_ex.h"

#include <gtest/gtest.h>

#include <string>

namespace rail {
namespace {

TEST(EnumerableEx, SortsByMultipleKeys) {
    struct Card {
        int cost;
        std::string name;
        char id;
    };
    const std::vector<Card> deck = {
        {2, "coal", 'a'}, {1, "Milk", 'b'}, {2, "apple", 'c'}, {1, "milk", 'd'}, {2, "coal", 'e'}};
    const auto ids = [](const EnumerableEx::Ordered<Card>& cards) {
        std::string text;
        for (const Card& card : cards.items) text += card.id;
        return text;
    };
    const auto byCost = EnumerableEx::Order(deck, &Card::cost, false);
    EXPECT_EQ(ids(byCost), "acebd");
    EXPECT_EQ(ids(EnumerableEx::ThenBy(byCost, &Card::name, true)), "caedb");
    EXPECT_EQ(ids(EnumerableEx::ThenBy(byCost, &Card::name, false)), "aecbd") << "equal ones stay as they were";
}

}  // namespace
}  // namespace rail
