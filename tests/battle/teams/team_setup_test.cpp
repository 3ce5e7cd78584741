/*
 * Checks how a team is put together from its characters: the cards that their skills add, their
 * places, the leader, and the tags that passive skills give to cards. The tests write rows for
 * heroes and skills, start a battle from them, and read the team and its piles. Some also count
 * the random draws, because a replay follows the same random stream and would drift apart if the
 * number changed.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>

#include "battle/control/ai_controller.h"
#include "battle/units/player.h"
#include "records/player_ca.h"
#include "records/skill_base_ca.h"
#include "tests/battle/card_table.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

// Each card of all three piles as "name level owner", with its count.
std::map<std::string, int> CardsInPlay(const std::map<const Unit*, std::string>& owners) {
    // Looking up an owner that the test hasn't named throws, so a card given to an unexpected unit
    // doesn't go unnoticed.
    std::map<std::string, int> counts;
    for (const CardPile* pile : {&CardTable::cards().deck, &CardTable::cards().hand}) {
        for (const CardProperty* card : *pile) {
            ++counts[Format("{0}{1} {2}{3}", card->GetCardName(), card->GetCardLv(), owners.at(card->card()->owner),
                            card->card()->isLeaderCard ? " leader" : "")];
        }
    }
    return counts;
}

TEST(TeamSetup, SkillsBecomeTheDeckAndTheFirstCharactersLeaderCard) {
    CardTable table;
    // The 1.9 counts as one more copy of a character's first skill: 3 + 1 = 4 of a, and 2 + 1 = 3
    // of c. The 5 for the third skill doesn't multiply the leader card.
    const std::int32_t moreCopies =
        table.Row("SkillPassive", "buffId={0}",
                  table.Lasting("CardBuffChangeNum", "numSkill_SN1=1.9 numSkill_SN2=0 numSkill_SN3=5"));
    const std::int32_t first =
        table.Hero("line=3 noUpgradeSkillList=[{0}] skillList=[{1} num=3; {2} num=9; {3}]", moreCopies,
                   table.NamedSkill("a"), table.NamedSkill("b"), table.NamedSkill("L"));
    const std::int32_t replaced = table.NamedSkill("c"), replacing = table.NamedSkill("r");
    const std::int32_t second =
        table.Hero("skillList=[{0} num=2; {1}; {2}]", replaced, moreCopies, table.NamedSkill("M"));
    const std::int32_t extra = table.NamedSkill("x");
    table.beforeLoading = [&] {
        // Each entry is a skill, a level and possibly an owner. An owner that isn't in the team
        // leaves the card to the team. Entries without a level, with a bad id, with nothing in
        // them or with a passive skill add no card.
        table.replays().SetExtraCards(
            Format("{0},5|{0},6,{1}|{0},7,nobody|{0}|bad,1||{2},1", extra, second, moreCopies));
    };
    table.setup.levelId = table.Level({table.Wave({table.Enemy()})});
    // The character's own card2Num of 1 replaces the 9 in its row, so there is a single b.
    table.Start(table.setup, {{.id = first, .skill1Lv = 2, .skill3Lv = 4, .card2Num = 1}, {.id = second}});

    TeamData& team = table.team();
    Player &front = *team.roleList()[0], &back = *team.roleList()[1];
    const std::map<const Unit*, std::string> owners = {{&back, "first"}, {&front, "second"}, {team.sysUnit(), "team"}};
    const std::map<std::string, int> expected = {{"a2 first", 4},         {"b1 first", 1}, {"c1 second", 3},
                                                 {"M1 second leader", 1}, {"x5 team", 1},  {"x6 second", 1},
                                                 {"x7 team", 1}};
    EXPECT_EQ(CardsInPlay(owners), expected);
    EXPECT_EQ(table.cards().FindLeader(), &back);
    // An index past the hand leads to the leader card, whose level comes from skill3Lv.
    EXPECT_EQ(table.cards().GetCardPropertyByHandIndex(99)->GetCardLv(), 4);

    // Without this the cards of the first setup would be counted again.
    table.cards().Clear();
    table.replays().SetExtraCards("");
    front.cardSkillChangeDic.Set(replaced, replacing);
    // Each passive now counts twice: 4 + 5 + 1 cards, all but the first at a random place. The shuffle adds a leader
    // skill.
    EXPECT_EQ(table.DrawsIn([&] { team.InitUnitSkill(); }), 9 + 11);
    // The two copies of c's row and one for each of the two counts of the passive make 4, all
    // under the skill that replaces c.
    EXPECT_EQ(CardsInPlay(owners)["r1 second"], 4);
}

TEST(TeamSetup, LinesUpByLineSubLineAndId) {
    BattleFixture battle;
    const BattleRows::Ids ids = {battle.Hero("line=3 atk_SN=30"), battle.Hero("line=1"),
                                 battle.Hero("line=0"),           battle.Hero("line=2 subLine=1"),
                                 battle.Hero("line=2"),           battle.Hero("line=2 atk_SN=20")};
    // Given in reverse, so that the sorting has work to do. Heroes 4 and 5 have the same line and
    // subline, so the id decides between them.
    battle.Start(battle.Level({battle.Wave({battle.Enemy()})}), {ids[5], ids[4], ids[3], ids[2], ids[1], ids[0]});
    TeamData& team = battle.team();
    team.SortRole();
    team.SetTeamPosition(-150000);
    std::string lineUp;
    for (const Player* role : team.roleList()) {
        lineUp += Format("{0}: {1} {2} {3} {4}\n", std::ranges::find(ids, role->ca().id) - ids.begin(), role->x_SN,
                         role->z_SN, role->controller->normalAttackDistance_SN, role->controller->teamDis_SN);
    }
    // Each x is the team's position less the role's team distance, the last number: -150000 -
    // 30000 = -180000 for hero 2.
    EXPECT_EQ(lineUp,
              "2: -180000 -58001 30000 30000\n"
              "1: -190000 -25001 15000 40000\n"
              "4: -213000 -69501 63000 63000\n"
              "5: -205000 -41001 55000 55000\n"
              "3: -195000 -20001 45000 45000\n"
              "0: -236000 -40001 86000 86000\n");
    EXPECT_EQ(team.sysUnit()->property().GetValueSN(Attribute::Atk), 150000);
    EXPECT_EQ(battle.team(2).GetTeamAtkAvg(), 0);

    const std::int32_t hero = battle.Hero();
    // Six heroes of one row all share a line, unlike the six above, and the error must name the
    // list of distances.
    EXPECT_THAT(Thrown([&] { battle.Start(battle.setup.levelId, BattleRows::Ids(6, hero)); }),
                HasSubstr("roleDistanceSNList"));
    battle.Config("sysUnit=-1");
    EXPECT_THAT(Thrown([&] { battle.Start(battle.setup.levelId, {hero}); }), HasSubstr("sysUnit"));
}

TEST(TeamRoles, RevivingTheLeaderRebuildsItsConditionsWhereverItStands) {
    CardTable table;
    const std::int32_t leaderSkill = table.NamedSkill("L");
    table.Set(leaderSkill, "leaderCardConditionList=[{0}]", table.Row("LeaderCardConditionWaitSecond"));
    // The two -1 entries keep the first skill places empty, so that L comes third, where the
    // leader skill belongs.
    table.StartFight({table.Hero("line=3 skillList=[-1; -1; {0}]", leaderSkill), table.Hero(), table.Hero()},
                     {table.Enemy()});
    TeamData& team = table.team();
    Unit &front = *team.GetRoleByIndex(-1), &survivor = *team.GetRoleByIndex(1), &leader = *team.GetRoleByIndex(9);
    table.Kill(front);
    table.Kill(leader);
    table.Step(2);
    // A single survivor still costs one random draw, while a team without one draws nothing and
    // returns null.
    EXPECT_EQ(table.DrawsIn([&] { EXPECT_EQ(team.GetSurvivorRole(), &survivor); }), 1);
    EXPECT_EQ(table.DrawsIn([&] { EXPECT_EQ(table.team(2).GetSurvivorRole(), nullptr); }), 0);

    // Someone alive can't be revived. Without a given unit the first of the fallen comes back,
    // which is the one in front.
    EXPECT_EQ(team.Revive(&survivor), nullptr);
    EXPECT_EQ(team.Revive(nullptr), &front);
    // The leader is still dead, so its waiting condition makes no progress in all these steps.
    // After its revival the same number of steps is enough to enable the card.
    table.Step(100);
    EXPECT_FALSE(table.cards().isLeaderCardEnable());
    EXPECT_EQ(table.cards().GetLeaderCardProgressPercent(), 0);
    EXPECT_EQ(team.Revive(&leader), &leader);
    table.Step(100);
    EXPECT_TRUE(table.cards().isLeaderCardEnable());
}

TEST(TeamRoles, CardTagTextListsThePassivesThatConcernTheCardAndAreNotSuperseded) {
    CardTable table;
    const std::int32_t fire = table.Row("Tag"), weak = table.Row("Tag"), strong = table.Row("Tag"),
                       any = table.Row("Tag");
    const Card& plain = *table.Put(CardTable::Where::Hand, "a").card();
    const Card& fiery = *table.Put(CardTable::Where::Hand, "b", Format("tagList=[{0}]", fire)).card();
    EXPECT_EQ(table.team().GetCardTag(fiery), "");
    // Adds four passives in turn: one with the weak tag, one without a tag, one with a tag for any
    // card, and one with the strong tag, which removes the weak one and asks for the fire tag on
    // the card.
    for (const std::string& columns :
         {Format("tagId={0}", weak), std::string(), Format("tagId={0}", any),
          Format("tagId={0} tagRemoveList=[{1}] tagFilterList=[{2}]", strong, weak, fire)}) {
        table.team().AddPassiveSkillCA(*FactoryOrder(table.Row("SkillPassive", "{0}", columns)).GetCA<SkillBaseCA>(),
                                       *table.hero);
    }
    EXPECT_EQ(table.team().GetCardTag(fiery), Format("{0}|{1}#{0}|{2}", table.hero->ca().id, any, strong));
    // The strong tag doesn't concern a card without fire, yet it still removes the weak one, so a
    // single tag is left.
    EXPECT_EQ(table.team().GetCardTag(plain), Format("{0}|{1}", table.hero->ca().id, any));
}

}  // namespace
}  // namespace rail::battle
