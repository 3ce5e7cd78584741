/*
 * Tests the keyed containers: OrderedMap and OrderedSet, which iterate in the order of insertion,
 * and SlotDictionary, which fills freed slots first and iterates slot by slot. Besides the order,
 * the tests cover changes during an iteration, values whose destructors call back into their map,
 * and a long random comparison with std::map.
 */
#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <random>

#include "base/containers/ordered_map.h"
#include "base/containers/ordered_set.h"
#include "base/containers/slot_dictionary.h"
#include "base/error/exception.h"
#include "base/registry/convert.h"

namespace rail {

namespace {

// Writes a space after each key, the last one included, so the expected strings end with one.
template <class Map>
std::string Keys(const Map& map) {
    std::string keys;
    for (const auto& [key, value] : map) keys += Format("{0} ", key);
    return keys;
}

TEST(OrderedMap, KeepsInsertionOrder) {
    OrderedMap<String, int> map;
    map["b"] = 1;
    map.Add("a", 2);
    map.Set("c", 3);
    // Setting an existing key changes its value but not its place. Only erasing and adding it
    // again, as below, moves it to the end.
    map.Set("b", 4);
    EXPECT_EQ(Keys(map), "b a c ");
    EXPECT_EQ(map.Get("b"), 4);

    EXPECT_TRUE(map.Erase(std::string_view("b")));
    EXPECT_FALSE(map.Erase("b"));
    map.Add("b", 5);
    EXPECT_EQ(Keys(map), "a c b ");

    map.Clear();
    EXPECT_EQ(Keys(map), "");
    EXPECT_EQ(map.Find("a"), nullptr);
}

TEST(OrderedMap, KeepsItsOrderWhenConvertedToAValue) {
    using Map = OrderedMap<String, int>;
    Map map;
    // Inserted out of alphabetical order, so that a conversion which sorted the keys would be
    // noticed.
    for (const char* key : {"c", "a", "b"}) map[key] = 1;
    EXPECT_EQ(Keys(Convert<Map>::Unbox(Convert<Map>::Box(map))), "c a b ");
}

TEST(OrderedMap, ErrorsNameTheKey) {
    OrderedMap<int, int> map;
    map.Add(7, 1);
    try {
        map.Add(7, 2);
        FAIL();
    } catch (const DuplicateKeyException& error) {
        EXPECT_EQ(error.Message(), "there is already an entry for the key 7");
    }
    // The refused Add has left the first value in place.
    EXPECT_EQ(map.Get(7), 1);
    EXPECT_THROW(map.Get(8), MissingKeyException);
}

TEST(OrderedMap, MayBeModifiedDuringIteration) {
    // Each step erases the current and neighbouring entries and adds new ones, forcing many compactions during the
    // iteration.
    OrderedMap<int, int> map;
    for (int i = 0; i < 100; ++i) map[i] = i;
    std::vector<int> seen;
    int next = 100;
    for (const auto& [key, value] : map) {
        // The key is a reference into the entry about to be erased, so its value is copied first.
        const int at = key;
        seen.push_back(at);
        map.Erase(at);
        map.Erase(at + 1);
        // The first step visits 0, erases 0 and 1 and adds 100; the next visits 2. Each step
        // removes up to two entries and only one step in three adds one, so the map runs empty.
        // New keys are the highest so far and go to the end, which is why the keys seen keep
        // rising.
        if (at % 3 == 0 && next < 1000) map.Add(next++, 0);
    }
    EXPECT_TRUE(map.IsEmpty());
    EXPECT_EQ(seen.front(), 0);
    for (std::size_t i = 1; i < seen.size(); ++i) ASSERT_GT(seen[i], seen[i - 1]);
    EXPECT_GT(seen.back(), 100);

    seen.clear();
    map.Add(1, 0);
    for (const auto& [key, value] : map) {
        seen.push_back(key);
        if (seen.size() > 1) continue;
        // Clearing the map doesn't end the iteration: entries added afterwards are still visited.
        // The check above limits this to the first step.
        map.Clear();
        map.Add(2, 0);
        map.Add(3, 0);
    }
    EXPECT_EQ(seen, (std::vector{1, 2, 3}));
}

TEST(SlotDictionary, ReusesTheMostRecentlyFreedSlot) {
    SlotDictionary<int, int> dictionary;
    for (int i = 0; i < 12; ++i) dictionary[i] = i;
    dictionary.Erase(2);
    dictionary.Erase(10);
    dictionary.Erase(5);
    for (int i = 20; i < 24; ++i) dictionary[i] = i;
    // The slots were freed in the order 2, 10, 5 and are filled in reverse: 20 goes to slot 5, 21
    // to slot 10 and 22 to slot 2. No free slot is left for 23, so it goes to the end.
    EXPECT_EQ(Keys(dictionary), "0 1 22 3 4 20 6 7 8 9 21 11 23 ");

    dictionary.Clear();
    dictionary[1] = dictionary[2] = 0;
    EXPECT_EQ(dictionary.Size(), 2u);
}

// Compares with the standard map, at sizes below and above the indexing threshold.
template <class Map>
void CompareWithStandardMap() {
    // A fixed seed gives the same steps in each run, so a failure can be repeated.
    std::mt19937 random(1);
    // Adding and erasing are equally likely, so about half the keys are present at a time: some 3,
    // 6 or 150 entries.
    for (const int range : {6, 12, 300}) {
        Map map;
        std::map<int, int> expected;
        for (int step = 0; step < 20000; ++step) {
            const int key = static_cast<int>(random() % range) * 1000;
            if (random() % 2 == 0) {
                map[key] = expected[key] = step;
            } else {
                ASSERT_EQ(map.Erase(key), expected.erase(key) == 1);
            }
            ASSERT_EQ(map.Size(), expected.size());
            ASSERT_EQ(map.Contains(key), expected.contains(key));
        }
        // Copied into a standard map because the orders differ; only the content has to agree.
        std::map<int, int> content;
        for (const auto& [key, value] : map) content[key] = value;
        EXPECT_EQ(content, expected);
    }
}

TEST(KeyedMap, MatchesTheStandardMap) {
    CompareWithStandardMap<OrderedMap<int, int>>();
    CompareWithStandardMap<SlotDictionary<int, int>>();
}

TEST(KeyedMap, ValueDestructorsMayUseTheMap) {
    struct Product {
        OrderedMap<std::string, std::unique_ptr<Product>>& owner;
        ~Product() { owner.Erase("friend"); }
    };
    OrderedMap<std::string, std::unique_ptr<Product>> products;
    products["a"] = std::unique_ptr<Product>(new Product{products});
    products["friend"] = std::unique_ptr<Product>(new Product{products});
    // Destroying "a" erases "friend", whose own destructor asks for "friend" once more. The map
    // must therefore be in a consistent state whenever it destroys a value.
    products.Erase("a");
    EXPECT_TRUE(products.IsEmpty());
    products["a"] = std::unique_ptr<Product>(new Product{products});
    products.Clear();
}

TEST(OrderedSet, HoldsEachItemOnce) {
    OrderedSet<std::string> names;
    EXPECT_TRUE(names.Add("b"));
    EXPECT_TRUE(names.Add("a"));
    // A repeated Add changes nothing, not even the order: the result below is still "ba".
    EXPECT_FALSE(names.Add("b"));
    std::string all;
    for (const std::string& name : names) all += name;
    EXPECT_EQ(all, "ba");
    EXPECT_TRUE(names.Erase("b"));
    EXPECT_FALSE(names.Contains("b"));
}

}  // namespace

}  // namespace rail
