/*
 * Recycles a unit, lets the pool hand out the same object as a new enemy, and checks that a buff,
 * an action, a controller and a bullet that knew the former one treat it as a stranger. Comparing
 * pointers can't tell the two apart, since both have one address.
 */
#include "battle/actions/unit_action.h"
#include "battle/bullets/bullet_base.h"
#include "battle/control/card_controller.h"
#include "records/unit_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

// What has aimed at a unit must not reach the one that the pool makes of it later.
class ReusedUnit : public BuffDuel {
protected:
    void ReplaceFoe(double x = 5) {
        Unit* const left = foe;
        left->Recycle();
        Step();
        foe = &Spawn(left->ca().id, 2, x);
        // With a different object the checks for a lost target would prove nothing.
        ASSERT_EQ(foe, left);
        foe->z_SN = -30000;
    }
};

TEST_F(ReusedUnit, IsNoTargetOfAnOlderBuff) {
    const int strike =
        Row("BuffWithFrameEvent", "frameEventList=[{0}]", Row("FrameEventAddBuff", "buffId={0}", damage));
    Snapshot& snapshot = NewSnapshot();
    snapshot.targetList = {foe};
    const auto startsLater = [&] {
        Peers().buffFactory->Apply(Row("BuffSustain", "durationFrame=5 timeUpEffectList=[{0}]", strike),
                                   {.owner = hero, .snapshot = &snapshot}, hero);
    };
    // Shows first that the delayed strike reaches its target, so that the 0 below is due to the
    // replacement.
    EXPECT_EQ(Lost([&] { startsLater(), Step(9); }), 10);
    startsLater();
    ReplaceFoe();
    EXPECT_EQ(Lost([&] { Step(9); }), 0);
}

TEST_F(ReusedUnit, IsNoTargetOfAWaitingAction) {
    CardController& controller = *CardController::Of(*hero);
    UnitAction& action = hero->GetAction(Skill("totalFrame=9"));
    controller.SetAction(
        {.action = &action, .target = foe, .targetPoint = Metres(2, 0), .excuteFrame = control().GetBattleFrame() + 5});
    ReplaceFoe(9);
    RunUntil([&] { return hero->currentAction == &action; }, 20);
    EXPECT_EQ(action.Target(), nullptr);
    // The target is dropped but its place is kept: 2 metres, not the 9 where the new foe stands.
    EXPECT_EQ(action.TargetX_SN(), 2'0000);
}

TEST_F(ReusedUnit, IsNoTargetOfAUnitThatWasStunned) {
    hero->controller->AimTarget(foe, true);
    Take(Lasting("BuffStun"));
    ReplaceFoe();
    EXPECT_EQ(hero->controller->Target(), nullptr);
}

TEST_F(ReusedUnit, IsHitByAWaveThatHasPassedTheFormerOne) {
    Play(Skill("totalFrame=999"));
    Fire(Row("BulletWave", "speedX_SN=0.01 xlSN=-1 xrSN=1 durationFrame=99"), Metres(5, 0), nullptr);
    EXPECT_EQ(Lost([&] { Step(3); }), 10);
    ReplaceFoe();
    // The wave hit the former unit once, though it lay over it for three steps. It has moved by
    // less than 0.1 metres since then and still covers the place.
    EXPECT_EQ(Lost([&] { Step(3); }), 10);
}

}  // namespace
}  // namespace rail::battle
