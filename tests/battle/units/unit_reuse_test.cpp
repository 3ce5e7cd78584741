#include "battle/actions/unit_action.h"
#include "battle/bullets/bullet_base.h"
#include "battle/control/card_controller.h"
#include "data/framework/factory_base.h"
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
    EXPECT_EQ(Lost([&] { Step(3); }), 10);
}

TEST_F(ReusedUnit, IsMissedByABulletForTheFormerOneThatStillFliesToItsPlace) {
    const int shot =
        Row("FrameEventCreateBullet", "bulletId={0} buffId={1}", Row("BulletWithTarget", "speedX_SN=0.5"), damage);
    Play(Skill(Format("totalFrame=50 frameEventList=[{0} triggerFrame=5]", shot)));
    Step(2);
    foe->Recycle();
    Step(6);
    const auto& bullets = Peers().bulletFactory->productList();
    ASSERT_NE(bullets.first, nullptr);
    const auto& bullet = static_cast<const BulletBase&>(*bullets.first->item);
    EXPECT_EQ(bullet.Target(), foe);

    ReplaceFoe(9);
    EXPECT_EQ(Lost([&] { Step(5); }), 0);
    EXPECT_FALSE(bullet.isRecycled);
    EXPECT_EQ(Lost([&] { Step(20); }), 0);
    EXPECT_TRUE(bullet.isRecycled);
}

TEST_F(ReusedUnit, DoesNotDrawABlinkThatWasMeantForTheFormerOne) {
    Snapshot& snapshot = NewSnapshot();
    snapshot.SetTarget(Metres(-1, 0).x_SN, 0, 0, foe, {}, 0);
    const int blink = Row("BuffBlink");
    const auto landing = [&] {
        Peers().buffFactory->Apply(blink, {.owner = hero, .snapshot = &snapshot}, hero);
        return hero->x_SN;
    };
    foe->Recycle();
    Step();
    EXPECT_EQ(landing(), 5'0000) << "where it was last";
    ReplaceFoe(9);
    EXPECT_EQ(landing(), -1'0000) << "where the snapshot aims";
}

// Its entrance is aimed while the unit is still being set up.
TEST_F(ReusedUnit, FindsItselfInTheEntranceThatItPlaysInARunningFight) {
    const int roar = Skill(
        Format("totalFrame=9 frameEventList=[{0} triggerFrame=2]", Row("FrameEventAddBuff", "buffId={0}", damage)),
        "targetType=Self isUseTargetFilter=true condition=All");
    const int boss = Enemy("hp_SN=1000 controllerId={0}", Row("AIController", "showupSkillList=[{0}]", roar));
    for (int use = 0; use < 2; ++use) {
        Unit& unit = Spawn(boss, 2, 9);
        Step(9);
        EXPECT_EQ(Hp(unit), 990);
        unit.Recycle();
        Step();
    }
}

}  // namespace
}  // namespace rail::battle
