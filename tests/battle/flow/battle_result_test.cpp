/*
 * Checks what a battle leaves behind: the JSON given to scripts, the tallies with the choice of
 * the best role, and the layout of each played card's cost. Two tests play battles through the
 * fixture and read the result that the team's battle data holds. The one between them fills a
 * BattleResult by hand, which allows exact fractions and ties.
 */
#include "battle/flow/battle_result.h"

#include <gmock/gmock.h>

#include "battle/flow/battle_data.h"
#include "battle/teams/team_data.h"
#include "records/mvp_type.h"
#include "tests/battle/battle_fixture.h"

namespace rail::battle {
namespace {

TEST(BattleResult, TellsTheScriptsHowTheBattleWent) {
    BattleFixture battle;
    const std::int32_t knight =
        battle.Hero("name=Ada atk_SN=100 controllerId={0}", battle.AttacksWith(battle.Damage()));
    const std::int32_t level = battle.Level({battle.Wave({battle.Enemy("hp_SN=300")})});
    battle.Start(level, {battle.Hero("name=Bo"), knight});
    battle.RunTo(BattleControlManager::State::Fight);
    // Ally(0) is Bo, the first in the list. His death gives one survivor and one entry in
    // deadRoleList, and leaves all the damage to Ada.
    battle.Kill(battle.Ally(0));
    // The callback must be registered before the battle ends. It keeps the JSON as a script sees
    // it at that moment, to be compared with what RunToEnd returns.
    battle.RunLua(R"(
        local bus = Game.CBus.Instance
        bus:GetManager("ReplayManager"):RegBattleFinishCallback(function(isPrologue)
            assert(not isPrologue)
            json = bus:GetManager("BattleControlManager").currentPlayerTeamData.battleData.BattleResult:GetJson()
        end))");
    std::string json = battle.RunToEnd().GetJson();
    // Lua's [[ ]] takes quotes and line breaks as they are, so the JSON needs no escaping as long
    // as it contains no ]] itself.
    battle.RunLua(Format("assert(json == [[{0}]])", json));

    // Makes the comparison independent of the layout. It would also strip spaces inside strings,
    // but the names used here have none.
    std::erase_if(json, [](char letter) { return letter == ' ' || letter == '\n'; });
    // Format turns doubled braces into single ones. The duration is in whole seconds: frames
    // divided by 60, with the rest dropped.
    EXPECT_THAT(
        json,
        testing::StartsWith(Format(
            R"({{"isWin":true,"duration":{0},"survivor":1,"deadRoleList":[10000004],"mvpId":{1},"mvpIdTeam2":0,"getHitTotal":0,)"
            R"("healTotal":0,"cores":"0","enemy_ids":"21100001","enemy_level_min":0,"enemy_level":0,"weather_id":-1,)"
            R"("second_weather_id":-1,"bgId":20000001,"level_progress":1,"cardOrder":[],"battleSkillInfoDic":{{}},)"
            R"("roleInfoList":{{"10000004":{{"name":"Bo","damage":0,)",
            battle.control().GetBattleFrame() / 60, knight)));
    EXPECT_THAT(json, testing::HasSubstr(R"({"name":"Ada","damage":300,"getHit":0,"heal":0,"getHeal":0,"dieacts":0,)"
                                         R"("energyCost":0,"cardOrder":[],"coreBuffCount":{}}},"roleInfoListTeam2":{},)"
                                         R"("damageTotal":300,"GetRoleInfos":[{"name":"Bo",)"));
}

TEST(BattleResult, CountsWholeUnitsOfKnownRolesAndPrefersTheFirstOfEqualOnes) {
    BattleResult result;
    // The order of insertion matters, because it decides ties further down.
    for (const int id : {7, 5, 6}) result.roleInfoList[id] = {};
    // Each amount is cut to whole units before it is added: 29999 counts as 2, 20000 as 2 and 9999
    // as 0, which makes 4. Cutting only the sum, 59998, would give 5.
    result.AddData(5, DataType::Damage, 29999, 1);
    result.AddData(6, DataType::Damage, 20000, 1);
    result.AddData(6, DataType::Damage, 9999, 1);
    // Role 8 is not in the list and is left out of the total. So is the next line, which books
    // role 6 for team 2.
    result.AddData(8, DataType::Damage, 90000, 1);
    result.AddData(6, DataType::Damage, 90000, 2);
    // This count is replaced rather than added to: 3 and then 2 leaves 2.
    result.AddData(6, DataType::Dieacts, 30000, 1);
    result.AddData(6, DataType::Dieacts, 20000, 1);
    result.AddCoreBuffCount(6, 104, 1);
    EXPECT_EQ(result.damageTotal, 4);
    EXPECT_EQ(result.roleInfoList.Get(6).dieacts, 2);

    // Roles 5 and 6 both have 2, so the earlier entry wins. By cores, role 6 is the only one with
    // a count.
    result.CountMVP(MVPType::TotalDamage);
    EXPECT_EQ(result.mvpId, 5);
    result.CountMVP(MVPType::CoreCount);
    EXPECT_EQ(result.mvpId, 6);
    // Clear resets the tallies but keeps the roles, so all three are equal and the first one
    // inserted, 7, wins.
    result.Clear();
    result.CountMVP(MVPType::TotalDamage);
    EXPECT_EQ(result.mvpId, 7);
}

TEST(BattleResult, LaysOutTheCostOfEachPlayedCard) {
    BattleFixture battle;
    std::string digits;
    // The costs 7 and 12 need no other digits.
    for (const int digit : {1, 2, 7}) {
        digits += Format("num{0}Id={1} ", digit,
                         battle.Row("BattleTextBase", "resStr=d{0} width=10 height=15 scale=2", digit));
    }
    battle.Config("cardCostNormalID={0} maxCost=30", battle.Row("BattleInfoNumberCA", "{0} interval=4", digits));
    const std::int32_t hero =
        battle.Hero("skillList=[{0}; {1}]", battle.CardSkill(battle.Damage(), "name=Jab cost_SN=7"),
                    battle.CardSkill(battle.Damage(), "name=Jab cost_SN=12"));
    battle.StartFight({hero}, {battle.Enemy()});
    // The two cards cost 19 together, which the maximum of 30 covers.
    battle.team().MaxCost();
    for (int i = 0; i < 2; ++i) {
        battle.team().AddOperation(0, 0, 0, "", false, -1);
        battle.Step();
    }

    const BattleResult& result = battle.team().battleData().result();
    std::vector<std::string> played;
    for (const RecordCardInfo& card : result.roleInfoList.Get(hero).cardOrder) {
        played.push_back(Format("{0}: [{1}] {2}x{3} at {4}, [{5}] {6}x{7} at {8}", card.cost, card.cost1Path,
                                card.width1, card.height1, card.x1, card.cost2Path, card.width2, card.height2,
                                card.x2));
        EXPECT_EQ(result.battleSkillInfoDic.Get(card.cardId).name, "Jab");
        EXPECT_EQ(result.battleSkillInfoDic.Get(card.cardId).use, 1);
    }
    // A digit of 10 by 15 at scale 2 measures 20 by 30. Two digits sit 4 apart around the centre,
    // at -2 and 2; a single digit uses the second slot at 0 and leaves the first one empty. The
    // order of play is not fixed, hence the unordered match.
    EXPECT_THAT(played, testing::UnorderedElementsAre("7: [] 0x0 at 0, [d7] 20x30 at 0",
                                                      "12: [d1] 20x30 at -2, [d2] 20x30 at 2"));
}

}  // namespace
}  // namespace rail::battle
