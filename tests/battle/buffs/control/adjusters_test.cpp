/*
 * Checks the buffs that act on other buffs, by shifting or refreshing their remaining time or by
 * replacing what an action produces. CurrentFrame counts down what remains, while lastingFrame
 * keeps the full length.
 */
#include "battle/buffs/control/adjusters.h"

#include "battle/actions/action_data.h"
#include "records/buff_refresh_time_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

using BuffAdjusters = BuffDuel;

// The value under customTag is used instead of frame: 200000 stands for 20, so soft goes from 100
// to 120. With isAddTime=false the 500 frames are taken off, and the buff ends at the next step.
TEST_F(BuffAdjusters, AShiftMovesOnlyTheRemainingTimeOfDispellableBuffsOfItsType) {
    const int type = Row("BuffTypeCoexist");
    const int soft = Lasting("BuffSustain", "buffTypeFO={0}", type), other = Lasting("BuffSustain");
    const int firm = Lasting("BuffSustain", "buffTypeFO={0} cantBeDispelled=true", type);
    for (const int id : {soft, other, firm}) Give(id);
    Give(Row("BuffAdjustSustainTimeByBuffType", "buffType={0} frame=5 customTag=A", type), NewSnapshot("A", 200000));
    EXPECT_EQ((Ids{Held(soft)->CurrentFrame, Held(other)->CurrentFrame, Held(firm)->CurrentFrame}),
              (Ids{120, 100, 100}));
    EXPECT_EQ(Held(soft)->lastingFrame, 100);
    Give(Row("BuffAdjustSustainTimeByBuffType", "buffType={0} frame=500 isAddTime=false", type));
    Step();
    EXPECT_TRUE(Held(soft)->IsEnd());
}

TEST_F(BuffAdjusters, ARefreshResetsOrLengthensTheRemainingTime) {
    const int id = Lasting("BuffSustain", "cantBeDispelled=true");
    Give(id);
    Step(40);
    // The rules build on each other: 60 stays 60, becomes 67 with the 7 added, then returns to the
    // full 100.
    for (const auto& [rule, frames] : {std::pair("NotChange", 60), {"Add", 67}, {"Reset", 100}}) {
        const int refresh = Row("BuffRefreshTime", "overlayTimeType={0} frame=7", rule);
        Peers().buffFactory->GetCA<BuffRefreshTimeCA>(refresh).targetBuffId.id = id;  // a field without a column
        Give(refresh);
        EXPECT_EQ(Held(id)->CurrentFrame, frames) << rule;
    }
}

TEST_F(BuffAdjusters, TheOlderExchangeReplacesWhatItsCarriersActionsProduce) {
    for (const int points : {30, 50}) {
        Take(Lasting("BuffExchangeInvalidBuff", "aimBuffId={0} changeBuffId={1}", damage, Points(points)));
    }
    // Only one exchange applies to the hit, so the loss is 30 and not 50 or 80.
    EXPECT_EQ(Lost([&] { Play(Skill("totalFrame=9 frameEventList=[" + HitAt(1) + "]")), Step(5); }), 30);
}

}  // namespace
}  // namespace rail::battle
