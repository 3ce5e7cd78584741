/*
 * Looks up the summary function for a type of list item by factory and type name, applies it to a
 * small XML item and compares the text. Several cases leave out a value, to show which fallback
 * text the type then gives.
 */
#include "data/framework/item_summary.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

TEST(ItemSummary, SummarizesAnItem) {
    struct Case {
        const char *factory, *name, *item, *summary;
    };
    // A missing part replaces the whole summary: a score without a rank isn't shown alone. Numbers
    // of type Percent are fractions, so 2 becomes 200%.
    const Case cases[] = {
        {"ConfigFactory", "ScoreRankDetail", "<score>3</score><rank>S</rank>", "score:3/rank:S"},
        {"ConfigFactory", "ScoreRankDetail", "<score>3</score>", "未配置"},
        {"ConfigFactory", "ExpDetail", "<levelUpExp>9</levelUpExp><EnergyMax>50</EnergyMax>",
         "升到下级经验9,体力上限50"},
        {"ConfigFactory", "ExpDetail", "<EnergyMax>50</EnergyMax>", "未配置！"},
        {"ConfigFactory", "UIBgmDetail", "<soundId></soundId>", "PrefabUrl,"},
        {"ConfigFactory", "SquadDetail", "<defaultSquadName/>", "未配置"},
        {"ConfigFactory", "DailySigninDetail", "", "配上了"},
        {"ItemFactory", "ExchangeShowDetail", "<num>2</num>", "未配置。"},
        {"ItemFactory", "EquipmentAttributeShowDetail",
         "<attributeType>Atk</attributeType><num>2</num><numType>Percent</numType>", "Atk:200%"},
    };
    for (const Case& row : cases) {
        const XmlDocument item("<i>" + std::string(row.item) + "</i>", "test");
        EXPECT_EQ(FindItemSummary(row.factory, row.name)(item.Root()), row.summary) << row.name << row.item;
    }
    // The factory is part of the key: this type has a summary in ItemFactory only.
    EXPECT_FALSE(FindItemSummary("ConfigFactory", "ExchangeShowDetail"));
}

}  // namespace
}  // namespace rail
