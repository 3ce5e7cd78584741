/*
 * Runs one battle twice, first played by the card AI and then from its serialized replay, and
 * compares a text record of both. The follow lambda steps to the end of the battle and writes down
 * the random seed, cost, hand, deck and leader card state, while a start buff adds the number of
 * aimed targets. Both runs write to the same string, so follow clears it first and returns a copy.
 */
#include <gtest/gtest.h>

#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

// Aiming happens only live. Cards that draw their action, or whose start buff reads the aimed units, would drift
// apart in the playback if aiming left anything behind.
TEST(AutomaticBattle, PlaysBackStepForStepThoughOnlyTheLiveBattleAims) {
    CardTable table;
    std::string course;
    // The buff runs when a card's skill starts, so its line lands in the record between the lines
    // of two steps.
    const std::int32_t noteTargets = table.Calls(
        [&](BuffBase& started) { course += Format("targets {0}\n", started.snapshot().targetList.size()); });
    const auto strike = [&](int times) {
        return table.Strike(table.Damage(Format("skillRateFactorSN={0}", times)),
                            "actionLevel=NormalSkill isSkill=true radius_SN=3");
    };
    // Drawing one of two strikes moves the battle's random stream, and their damage differs
    // fivefold, so a different draw would soon show in the record.
    const std::int32_t gamble =
        table.NamedSkill("gamble",
                         Format("cost_SN=1 atkAreaType=TargetArea randomActionList=[{0}; {1}] startBuffId={2}",
                                strike(1), strike(5), noteTargets),
                         "CardRandomAction");
    const std::int32_t aimed =
        table.CardSkill(table.Damage(), Format("cost_SN=2 atkAreaType=Single startBuffId={0}", noteTargets));
    const std::int32_t leader = table.CardSkill(table.Damage(), "atkAreaType=Direction");
    table.Set(leader, "leaderCardConditionList=[{0}]", table.Row("LeaderCardConditionUseCard", "progressMax=3"));
    table.Config(
        "startCost=3 autoDrawCardInterval=40 discardBtnCooldownFrame=300 playerCardAICoreId={0} "
        "defaultUseCardActionId={1}",
        table.Row("CardAICore", "commonActionList=[actionId={0}]", table.Row("CardAIActionDiscardBtn")),
        table.Row("CardAIActionUseCard"));
    const std::int32_t hero = table.Hero(
        "controllerId={0} isUseCustomCostRestore=true costRestorePerFrame_SN=0.03 skillList=[{1} num=4; {2} num=3; "
        "{3}]",
        table.AttacksWith(table.Damage()), gamble, aimed, leader);
    const std::int32_t wave = table.Wave({table.Enemy("hp_SN=300"), table.Enemy("hp_SN=300")});
    const auto follow = [&] {
        course.clear();
        table.RunUntil([&] {
            const CardSystem& cards = table.cards();
            // The seed reveals one draw too many at the step where it happens, even if cards and
            // cost still agree.
            course += Format("{0} {1} {2} {3} {4}\n", SRandom::GetRandSeed(SRandom::RandomType::battle),
                             table.team().Cost_SN(), table.Names(cards.hand), table.Names(cards.deck),
                             cards.isLeaderCardEnable());
            return Peers().levels->IsGameOver();
        });
        return course;
    };

    table.Start(table.Level({wave, wave}), {hero});
    table.control().SetCardAIActive(true);
    const std::string live = follow();
    const std::vector<OperationLog> operations = table.replays().replay.operationLogList;
    // Index 99 is the leader card. These checks make sure that the live battle used it and the
    // discard button repeatedly; otherwise equal records would prove little.
    EXPECT_GT(std::ranges::count(operations, 99, [](const OperationLog& entry) { return entry.team1.cardIndex; }), 1);
    EXPECT_GT(std::ranges::count_if(operations, [](const OperationLog& entry) { return entry.team1.isRefreshCard; }),
              1);
    // At least one start buff must have seen both enemies of a wave as targets.
    EXPECT_NE(live.find("targets 2"), std::string::npos);

    // The card AI is not switched on here: the operations come from the log.
    table.StartPlayback(table.replays().replay.Serialize());
    EXPECT_TRUE(follow() == live);
}

}  // namespace
}  // namespace rail::battle
