/*
 * Tests the services around cards rather than the playing of them: the editor callbacks that the
 * factory attaches to card columns, the comparison of cards, the JSON that scripts read and the
 * waiting pile of team cards. Each test builds its own table, adds rows to it and then checks what
 * these services return.
 */
#include "battle/cards/card_factory.h"

#include <gtest/gtest.h>

#include "records/card_charge_ca.h"
#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

using enum Enum_Cards::CardPositionType;

// The button follows chargeSkillId from the pressed row, numbers the cards from 0 and gives them
// all the highest number as their total. The 9 set on the last row is thus overwritten with 2.
TEST(CardFactory, ChargeButtonNumbersTheChainAndStopsAtACycle) {
    CardTable table;
    CardFactory& factory = *Peers().cardFactory;
    const std::int32_t last = table.NamedSkill("c", "chargeTotal=9", "CardCharge");
    const std::int32_t middle = table.NamedSkill("b", Format("chargeSkillId={0}", last), "CardCharge");
    const std::int32_t first = table.NamedSkill("a", Format("chargeSkillId={0}", middle), "CardCharge");
    const auto row = [&](std::int32_t skill) {
        return factory.GetFactoryData()->dataDic.Get(table.CardOf(skill)).element;
    };
    const auto press = [&](std::int32_t skill) {
        const auto& columns = factory.GetMod("充能牌")->propertyList;
        (*std::ranges::find(columns, PropertyType::SysButton, &ModPropertyVO::type))->onEdit(row(skill));
        std::string numbers;
        for (const std::int32_t each : {first, middle, last}) {
            numbers +=
                row(each).Child("currentCharge").InnerText() + "/" + row(each).Child("chargeTotal").InnerText() + " ";
        }
        return numbers;
    };
    EXPECT_EQ(press(first), "0/2 1/2 2/2 ");
    // Now c leads back to b. Pressed on c, the walk numbers c 0 and b 1 and stops where it would
    // meet c again; a can't be reached from c and keeps 0/2.
    table.Set(table.CardOf(last), "chargeSkillId={0}", middle);
    EXPECT_EQ(press(last), "0/2 1/1 0/1 ");
}

TEST(CardFactory, ListItemsAreSummedUpForTheEditor) {
    CardTable table;
    const ModVO& kind = *Peers().cardFactory->GetMod("随机动作卡牌");
    const auto summary = [&](const char* column, const std::string& cells) {
        return kind.GetPrimaryPropertyVO(column)->showArrayCallBack(XmlDocument("<i>" + cells + "</i>", "item").Root());
    };
    EXPECT_EQ(summary("randomActionList", Format("<actionId>{0}</actionId><weight_SN>3</weight_SN>", table.Skill(""))),
              "动作：UnitAction - 权重：3");
    // An item without an action reads as not configured, whereas an empty tagList item gives an
    // empty text.
    EXPECT_EQ(summary("randomActionList", "<actionId/>"), "未配置");
    EXPECT_EQ(summary("tagList", Format("<tagId>{0}</tagId>", table.Row("Tag"))), "Tag");
    EXPECT_EQ(summary("tagList", ""), "");
}

TEST(CardSystem, SameCardMeansTheSameIdOrTheSameGroup) {
    CardTable table;
    const std::string group = Format("sameCardGroupId={0}", table.Row("Tag"));
    const std::int32_t a = table.Row("Card", "{0}", group), b = table.Row("Card", "{0}", group);
    EXPECT_TRUE(CardSystem::IsSameCard(0, 0));
    EXPECT_TRUE(CardSystem::IsSameCard(a, b));
    EXPECT_FALSE(CardSystem::IsSameCard(table.Row("Card"), table.Row("Card")));
    EXPECT_FALSE(CardSystem::IsSameCard(a, 10699999));
    EXPECT_FALSE(CardSystem::IsSameCard(-1, a));
}

TEST(CardSystem, ScriptsReadPilesAsJsonWithEqualCardsCounted) {
    CardTable table;
    const std::int32_t skill = table.NamedSkill("a");
    for (const int level : {1, 2, 1}) table.Put(Deck, skill).SetCardLv(level);
    const std::string line =
        Format(R"("cardId":{0},"skillId":{1},"roleId":{2})", table.CardOf(skill), skill, table.hero->ca().id);
    // The first and third card are equal in level too, so they share one entry although another
    // lies between them.
    EXPECT_EQ(table.cards().GetDeck(), "[{" + line + R"(,"skillLv":1,"isLeaderCard":false,"num":2},{)" + line +
                                           R"(,"skillLv":2,"isLeaderCard":false,"num":1}])");
    EXPECT_EQ(table.cards().GetGraveYard(), "[]");
}

TEST(CardSystem, TeamCardsWaitOutsideTheDeckAndGoWithTheirOwner) {
    CardTable table;
    CardSystem& cards = table.cards();
    Unit& other = table.AddUnit(1, -3);
    CardProperty& lost = table.New(table.NamedSkill("a"), &other);
    cards.AddTeamCard(lost);
    for (const char* name : {"b", "c"}) cards.AddTeamCard(table.New(table.NamedSkill(name)));
    cards.ChoseTeamCard(2);
    // Positions count from 0, so the first call takes c out of a, b, c. Position 2 is then gone,
    // and the second call does nothing.
    cards.ChoseTeamCard(2);
    EXPECT_EQ(table.TakeNotes(), "InDeck:c [TeamCardToDeck c 2]");
    cards.RemoveCardsByOwner(other);
    EXPECT_TRUE(lost.isRecycled);
    EXPECT_EQ(table.Names(cards.teamCardLink), "b");
}

}  // namespace
}  // namespace rail::battle
