/*
 * Checks the data that an action carries: its tables of numbers, its copy of the card and the
 * buffs it hands out. A Duel sets up hero and foe, and the tests step the battle to see when hits
 * land. ActionData outlives its action while its bullets are in flight, and is recycled together
 * with the card copy when the last one has landed.
 */
#include "battle/actions/action_data.h"

#include <gmock/gmock.h>

#include "base/registry/class_registry.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/events.h"
#include "battle/flow/battle_data.h"
#include "battle/teams/team_data.h"
#include "core/events/event_manager.h"
#include "data/framework/product_rows.h"
#include "records/buff_exchange_invalid_buff_ca.h"
#include "tests/battle/duel.h"

namespace rail::battle {

// Has no code of its own: LastingBuff does the work for this record type and special effect. The
// buff factory finds it by its class name, which the test below enters as productName.
class ExchangingTestBuff final : public LastingBuff<BuffExchangeInvalidBuffCA, SpecialEffect::ExchangeInvalidBuff> {};

namespace {

TEST(ActionData, KeepsPlainAndCustomValuesApart) {
    Duel duel;
    ActionData& data = *duel.hero->currentAction->actionData;
    data.SetValueSN(30000, "SpendCost", NumType::Number, false);
    Property::SkillParams params;
    params["A"] = 10000;
    params["K"] = 20000;
    params["L"] = 5;
    data.SetSkillParamSN(&params);
    data.AddSkillParamSN(&params);
    // Set and Add give 20000 + 20000 = 40000 for K, and 5000 as a percentage is one half, which
    // makes 60000. This value stays when the skill parameters are cleared, while A and L go back
    // to 0.
    data.AddValueSN(5000, "K", NumType::Percent, true);
    EXPECT_EQ(data.GetValueSN("SpendCost", false), 30000);
    EXPECT_EQ(data.GetValueSN("SpendCost", true), 0);
    EXPECT_EQ(data.GetValueSN("A", true), 20000);

    data.ClearSkillParamSN();
    EXPECT_EQ(data.GetValueSN("A", true) + data.GetValueSN("L", true), 0);
    EXPECT_EQ(data.GetValueSN("K", true), 60000);
    data.AddPropertyType("K", true);
    EXPECT_EQ(data.GetValueSN("K", true), 0);
}

TEST(ActionData, LivesWithItsCardUntilTheLastBulletHasLanded) {
    struct Listener : Object {
        void OnOver(const String& id) { heard.push_back(id); }
        std::vector<String> heard;
    } listener;
    Duel duel;
    Peers().events->AddListener(Events::Record_CardDamageOver, listener, &Listener::OnOver);
    Unit& farther = duel.AddUnit(2, 9);
    // Makes one bullet for each target, so the farther unit is hit later than the foe and decides
    // when the data may go.
    const std::int32_t volley = duel.Row("FrameEventCreateBullet", "targetType=OneEach bulletId={0} buffId={1}",
                                         duel.Row("BulletWithTarget", "speedX_SN=1"), duel.damage);
    const std::int32_t actionId = duel.Skill(Format("frameEventList=[{0} triggerFrame=0]", volley),
                                             "isUseTargetFilter=true halfWidth_SN=9 condition=All");
    const std::int32_t cardId = duel.Row("Card", "actionId={0}", actionId);
    Card& card = Peers().cardFactory->ProduceCard(duel.Row("SkillActive", "cardID={0}", cardId), duel.hero);
    Peers().cardFactory->ProduceCardProperty(&card);

    UnitAction& action = duel.hero->GetAction(actionId);
    action.SetTarget(duel.foe, 0, 0, 0);
    action.SetCard(&card);
    ActionData& data = *action.actionData;
    data.SetCard(&card);
    // Copied now, because the data is recycled before the comparison.
    const String id = data.uniqueId();
    const Card& clone = *data.sourceCard();
    EXPECT_NE(&clone, &card);
    duel.hero->ChangeAction(action, true);

    duel.Step(8);
    // The action has finished or moved on to other data, but the farther bullet still needs this
    // one.
    EXPECT_TRUE(action.isRecycled || action.actionData != &data);
    EXPECT_THAT(listener.heard, testing::IsEmpty());
    EXPECT_THAT(duel.HitSteps(farther, 1), testing::ElementsAre(1));
    EXPECT_THAT(listener.heard, testing::ElementsAre(id));
    EXPECT_TRUE(data.isRecycled && clone.isRecycled);
    EXPECT_FALSE(card.isRecycled);

    const BattleSkillInfo& counted = duel.team().battleData().result().battleSkillInfoDic.Get(cardId);
    EXPECT_EQ(counted.findtimes, 1);
    EXPECT_EQ(counted.findtargets, 2);
}

TEST(ActionData, TheOlderOfTwoExchangesWins) {
    Duel duel;
    ClassRegistry::Get().Include([](ClassRegistry& classes) { AddProducts<ExchangingTestBuff>(classes); });
    Peers().buffFactory->GetMod("替换未生效buff")->productName = "ExchangingTestBuff";
    // Rate 2 is cast first and is thus the older exchange. The two entries for step 1 at the end
    // match twice the damage, not three times.
    for (const int rate : {2, 3}) {
        const std::int32_t stronger = duel.Damage(Format("skillRateFactorSN={0}", rate));
        duel.Cast(duel.Row("替换未生效buff", "bForever=true aimBuffId={0} changeBuffId={1}", duel.damage, stronger),
                  *duel.hero, *duel.hero);
    }
    duel.Play(duel.Skill(Format("frameEventList=[{0}]", duel.HitAt(0))));
    EXPECT_THAT(duel.HitSteps(*duel.foe, 3), testing::ElementsAre(1, 1));
}

}  // namespace
}  // namespace rail::battle
