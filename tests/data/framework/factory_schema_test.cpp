/*
 * Checks how a factory builds the list of columns of its kinds. The first test reads the finished
 * buff table; the others register kinds and columns on an empty factory. A kind has to be
 * registered before a column names it, and the order of registration matters, since a list column
 * takes in the columns that follow it up to "end".
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

using testing::ElementsAre;

// Keeps the order of registration and repeated names, as both are part of what the tests compare.
std::vector<std::string> NamesOf(const ModVO& mod) {
    std::vector<std::string> names;
    for (const ModPropertyVO* property : mod.propertyList) names.push_back(property->name.Str());
    return names;
}

TEST(FactorySchema, AllKindsBeginWithTheSharedColumns) {
    const Table buffs(tables::BuffFactory);
    for (const String& kind : buffs.ModNames()) {
        const std::vector<std::string> names = NamesOf(*buffs.GetMod(kind.View()));
        // Each kind goes on with columns of its own, so only the first 12 are compared. "tagId"
        // and "end" come twice because each of the two lists is followed by its item's column and
        // its end.
        EXPECT_THAT(std::vector(names.begin(), names.begin() + 12),
                    ElementsAre("idCN", "id", "mod", "isInformalData", "battleTagIdList", "tagId", "end", "typeTagList",
                                "tagId", "end", "baseEffect", "isNotChangePos"))
            << kind.View();
    }
}

TEST(FactorySchema, SplitsDescriptionsAndKindNames) {
    struct Case {
        const char *description, *caption, *tooltip, *rest;
    };
    // The parts are caption, tooltip and rest. A missing tooltip is replaced by a default text,
    // and a fourth part such as "lost" is dropped.
    constexpr Case cases[] = {
        {"damage", "damage", "程序员很懒，没有写注释", ""},
        {"damage|per hit", "damage", "per hit", ""},
        {"damage|per hit|in points|lost", "damage", "per hit", "in points"},
    };
    FactoryBase table;
    for (const char* kind : {"sword", "bow", "staff"}) table.RegModOutside(kind);
    for (const Case& c : cases) {
        // The full-width comma separates two kinds. Registering "damage" again adds a column and
        // doesn't replace the earlier one, so three cases leave three columns in each of the two
        // kinds.
        const ModPropertyVO* property = table.RegProperty("sword，staff", "damage", PropertyType::Int, c.description);
        EXPECT_EQ(property->des, c.caption);
        EXPECT_EQ(property->memo, c.tooltip);
        EXPECT_EQ(property->etc, c.rest);
    }
    EXPECT_EQ(table.GetMod("sword")->propertyList.size(), 3u);
    EXPECT_EQ(table.GetMod("staff")->propertyList.size(), 3u);
    EXPECT_TRUE(table.GetMod("bow")->propertyList.empty());
    EXPECT_EQ(table.GetPropertyKeyByDes("damage", "sword"), "damage");
    // A caption that no column has is returned unchanged.
    EXPECT_EQ(table.GetPropertyKeyByDes("speed", "sword"), "speed");
    EXPECT_THROW(table.RegProperty("sword,axe", "weight", PropertyType::Int, ""), MissingKeyException);
}

TEST(FactorySchema, ColumnsOfItemsFollowTheirListAndItsKinds) {
    FactoryBase table;
    table.RegModOutside("sword");
    table.RegModOutside("bow");
    // Opens a list in "bow". Until "end", the columns belong to this list whatever kind they name,
    // so "tip" lands in "bow" although it names "sword".
    const ModPropertyVO* list = table.RegPropertyOutside("bow", "arrows", "Array", "");
    const ModPropertyVO* item = table.RegPropertyOutside("sword", "tip", "Int", "");
    table.RegPropertyOutside("", "end", "String", "");
    // The list is closed, so an empty kind now means a column for both kinds.
    const ModPropertyVO* next = table.RegPropertyOutside("", "price", "Int", "");

    EXPECT_THAT(NamesOf(*table.GetMod("bow")), ElementsAre("arrows", "tip", "end", "price"));
    EXPECT_THAT(NamesOf(*table.GetMod("sword")), ElementsAre("price"));
    EXPECT_TRUE(list->isPrimary && next->isPrimary && !item->isPrimary);
    // The two are "tip" and "end": the closing column counts as a child too.
    EXPECT_EQ(list->childVODic.size(), 2u);
    EXPECT_THROW(table.RegPropertyOutside("", "colour", "Colour", ""), ArgumentException);
}

}  // namespace
}  // namespace rail
