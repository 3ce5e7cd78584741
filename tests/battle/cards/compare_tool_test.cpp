/*
 * Checks the matching rules that CompareTool applies to hand positions, card tags and unit tags.
 * The tag tests run tables of inputs through the matchers, so a rule shows in the contrast between
 * rows. The tests share no state, just small local types that offer the members the matchers read.
 */
#include "battle/cards/compare_tool.h"

#include <gtest/gtest.h>

namespace rail::battle {
namespace {

// The nesting gives the path tagId.id. Brace elision lets {1} stand for a tag with id 1, so {{1},
// {2}} is a list of two.
struct Tag {
    struct {
        int id;
    } tagId;
};
using Tags = std::vector<Tag>;
using TagCheck = CompareTool::CheckTagType;
struct TaggedCard {
    const Tags& TagList() const { return tags; }
    Tags tags;
};

TEST(CompareTool, MatchesHandPositionsFromBothEnds) {
    const auto places = [](auto... target) {  // the matching positions in a hand of 5
        std::vector<int> found;
        for (int i = 0; i < 5; ++i) {
            if (CompareTool::CardHandIndexCompare(i, 5, target...)) found.push_back(i);
        }
        return found;
    };
    using Places = std::vector<int>;
    EXPECT_EQ(places(0), Places{0});
    EXPECT_EQ(places(-1), Places{4});
    // With a second argument the first counts from one, and a negative one counts leftwards from
    // the right end: 2, 2 gives indexes 1 and 2, while -2, 2 gives 3 and 2. From -5 just index 0
    // is left, and 0 names no start.
    EXPECT_EQ(places(2, 2), (Places{1, 2}));
    EXPECT_EQ(places(-2, 2), (Places{2, 3}));
    EXPECT_EQ(places(-5, 3), Places{0});
    EXPECT_EQ(places(2, 0), Places{});
    EXPECT_EQ(places(0, 2), Places{});
}

TEST(CompareTool, MatchesCardTags) {
    struct Case {
        TagCheck type;
        Tags card, wanted;
        bool holds, holdsInReverse;
    };
    // And needs as many hits as wanted tags, so one tag 1 doesn't satisfy {1, 1}. An empty card
    // fails a non-empty And in both directions.
    const Case cases[] = {
        {.type = TagCheck::And, .card = {}, .wanted = {}, .holds = true, .holdsInReverse = true},
        {.type = TagCheck::And, .card = {}, .wanted = {{1}}, .holds = false, .holdsInReverse = false},
        {.type = TagCheck::And, .card = {{1}}, .wanted = {{1}, {2}}, .holds = false, .holdsInReverse = false},
        {.type = TagCheck::And, .card = {{1}}, .wanted = {{3}, {4}}, .holds = false, .holdsInReverse = true},
        {.type = TagCheck::And, .card = {{1}}, .wanted = {{1}, {1}}, .holds = false, .holdsInReverse = false},
        {.type = TagCheck::And, .card = {{1}, {2}, {3}}, .wanted = {{3}, {1}}, .holds = true, .holdsInReverse = false},
        {.type = TagCheck::Or, .card = {{1}}, .wanted = {{1}, {2}}, .holds = true, .holdsInReverse = true},
        {.type = TagCheck(9), .card = {{1}}, .wanted = {{2}}, .holds = false, .holdsInReverse = true},
        {.type = TagCheck::Wrong, .card = {{1}}, .wanted = {{2}}, .holds = true, .holdsInReverse = true},
        {.type = TagCheck::Wrong, .card = {{1}}, .wanted = {{2}, {1}}, .holds = false, .holdsInReverse = false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(CompareTool::CardTagCompare(c.card, c.wanted, c.type), c.holds);
        // Counting the missing tags turns And into "has none of them": {1} against {3, 4} holds,
        // {1} against {1, 2} doesn't. Wrong gives the same answer either way.
        EXPECT_EQ(
            CompareTool::CardTagCompare(TaggedCard{.tags = c.card}, c.wanted, c.type, CompareTool::Counted::Missing),
            c.holdsInReverse);
    }
}

TEST(CompareTool, MatchesUnitTags) {
    struct Case {
        TagCheck type;
        // The wanted list comes first here but second in CardTagCompare. Both are Tags, so swapped
        // arguments would still compile.
        Tags wanted, unit;
        bool holds;
    };
    const Case cases[] = {
        {.type = TagCheck::And, .wanted = {}, .unit = {}, .holds = true},
        {.type = TagCheck::Wrong, .wanted = {{1}}, .unit = {}, .holds = true},
        {.type = TagCheck::Or, .wanted = {{1}}, .unit = {}, .holds = false},
        {.type = TagCheck::And, .wanted = {{1}}, .unit = {}, .holds = false},
        {.type = TagCheck::Or, .wanted = {{1}, {2}}, .unit = {{2}}, .holds = true},
        {.type = TagCheck::And, .wanted = {{1}, {2}}, .unit = {{2}}, .holds = false},
        {.type = TagCheck::And, .wanted = {{1}, {2}}, .unit = {{2}, {1}}, .holds = true},
        {.type = TagCheck::Wrong, .wanted = {{1}, {2}}, .unit = {{2}}, .holds = false},
        {.type = TagCheck(9), .wanted = {{1}}, .unit = {{1}}, .holds = false},
    };
    for (const Case& c : cases) EXPECT_EQ(CompareTool::CheckUnitTag(c.wanted, c.unit, c.type), c.holds) << &c - cases;
}

}  // namespace
}  // namespace rail::battle
