#include "framework/utils/utils_array.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

using Texts = std::vector<String>;

TEST(UtilsArray, DiffFindsWhatChanged) {
    struct Case {
        Texts current, other;
        bool strict, others;
    };
    const Case cases[] = {
        {{"a", "b"}, {"B", "A"}, true, true},
        {{"a", "b"}, {"B", "A"}, false, true},
        {{"a", "b"}, {"b", "a"}, false, false},
        {{"a", "b"}, {"b", "a"}, true, true},
        {{"a"}, {"A"}, true, true},  // case matters in strict mode
        {{nullptr}, {""}, true, false},
        {{}, {}, true, false},
    };
    for (const Case& c : cases) EXPECT_EQ(UtilsArray::Diff(c.current, c.other, c.strict), c.others);
    EXPECT_FALSE(UtilsString::Diff(String(), ""));
    EXPECT_TRUE(UtilsString::Diff("abc", "ABC"));
}

TEST(UtilsArray, CopyTakesWhatFits) {
    const std::vector<int> source{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    std::vector<int> target(4, -1);
    EXPECT_EQ(UtilsArray::Copy<int>(target, source, 2), 2);
    EXPECT_EQ(target, (std::vector{-1, -1, 0, 1}));
    EXPECT_EQ(UtilsArray::Copy<int>(target, source, 0, 3, 8), 2);
    EXPECT_EQ(UtilsArray::Copy<int>(target, source, 99, 5, 99), 1);  // last item to last item
    EXPECT_EQ(target, (std::vector{8, 9, 0, 9}));
    EXPECT_EQ(UtilsArray::Copy<int>(target, source, 0, -1), 0);
    EXPECT_EQ(UtilsArray::Copy<int>({}, source, 0), -1);
}

TEST(UtilsString, SortsInDictionaryOrder) {
    Texts names{"b", "B", "a", "C", "A"};
    std::ranges::stable_sort(names, UtilsString::Less);
    EXPECT_EQ(names, (Texts{"a", "A", "b", "B", "C"}));
}

}  // namespace
}  // namespace rail
