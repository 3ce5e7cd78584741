/*
 * Checks how hovering bullets take places around a unit, when they launch and what ends them.
 * Hover fires a bullet whose frame event creates a laser, and the laser shows an effect at its
 * origin, so Shots can read back as text where a launch came from. Shots first takes a step, and
 * taking the text clears it, so a check sees what happened since the last one. Bullets are pooled,
 * not freed, which is why isRecycled can be read after they end.
 */
#include <gmock/gmock.h>

#include "battle/bullets/bullet_controller.h"
#include "battle/bullets/bullet_suspend.h"
#include "data/framework/factory_base.h"
#include "records/unit_ca.h"
#include "tests/battle/duel.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A duel whose hero is a unit at x = 1 with one formation. A launched bullet fires a laser, which marks its origin.
class FormationDuel : public Duel {
public:
    FormationDuel(std::string_view kind, std::string_view columns) {
        hero = &AddUnit(1, 1, Format("bulletControllerList=[{0}]", Row(kind, "radius=2 offsetY_SN=3 {0}", columns)));
        formation = hero->bulletControllerList.at(0);
        // Rows are built from the end of the chain backwards, since the launch needs the id of the
        // laser.
        const std::int32_t shot =
            Row("BulletLaser", "totalFrame=0 hitFrameList=[0] disappearEffectList=[{0}]", Effect("shot"));
        launch = Row("FrameEventCreateBullet", "bulletId={0} buffId={1}", shot, damage);
        Play(Skill("totalFrame=9999"));
    }

    BulletSuspend& Hover(std::string_view columns = "isForever=true") {
        return static_cast<BulletSuspend&>(
            Fire(Row("BulletSuspend", "frameEvent={0} {1}", launch, columns), Metres(0, 0), nullptr));
    }
    std::string Shots() {
        Step();
        return TakeShown();
    }

    BulletControllerBase* formation = nullptr;
    std::int32_t launch = 0;
};

MATCHER_P(HoversAt, point, "") {
    const PointSN off = arg->GetPointSN() - point;
    *result_listener << testing::PrintToString(arg->GetPointSN());
    // 10000 units make a metre, so the tolerance is just under a millimetre, enough for rounded
    // figures such as 2.732.
    return std::abs(off.x_SN) + std::abs(off.y_SN) + std::abs(off.z_SN) < 10;
}

TEST(FixedFormation, FillsItsPlacesAndLaunchesThemInOrder) {
    FormationDuel duel("BulletControllerFixed", "maxCount=4 isActiveExtraBullet=true");
    const std::vector<BulletSuspend*> held{&duel.Hover(), &duel.Hover(), &duel.Hover(), &duel.Hover()};
    // Places lie a quarter turn apart, 2 metres from x = 1 and depth -3: x = 1 + 2, depth -3 + 2,
    // x = 1 - 2, depth -3 - 2.
    EXPECT_THAT(held, ElementsAre(HoversAt(Metres(3, 3)), HoversAt(Metres(1, 3, -1)), HoversAt(Metres(-1, 3)),
                                  HoversAt(Metres(1, 3, -5))));
    // A full formation turns the fifth bullet away, yet a shot leaves the first place. That place
    // stays occupied, as it fires again below.
    EXPECT_TRUE(duel.Hover().isRecycled);
    EXPECT_EQ(duel.Shots(), "shot at 3 3 -3\n");

    duel.formation->ActiveNumberOfBullet(0);
    duel.formation->RemoveBullet(*held[1], false);
    EXPECT_EQ(duel.Shots(), "");
    // The second place was emptied without a shot, so the first and third launch. That frees them,
    // and the next bullet takes the first.
    duel.formation->ActiveNumberOfBullet(2);
    EXPECT_EQ(duel.Shots(), "shot at 3 3 -3\nshot at -1 3 -3\n");
    EXPECT_THAT(&duel.Hover(), HoversAt(Metres(3, 3)));
    duel.formation->ActiveNumberOfBullet(9);
    EXPECT_EQ(duel.Shots(), "shot at 3 3 -3\nshot at 1 3 -5\n");
    EXPECT_EQ(duel.Hp(*duel.foe), 950);
    // Still 4 with the last bullets launched, whereas the rotating formation's count drops.
    EXPECT_EQ(duel.formation->GetCurrentBullentCount(), 4);
}

TEST(FixedFormation, TakesNoBulletTwice) {
    FormationDuel duel("BulletControllerFixed", "maxCount=4");
    BulletSuspend& bullet = duel.Hover();
    const auto addAgain = [&] { duel.formation->AddBullet(bullet); };
    EXPECT_THAT(Thrown(addAgain), HasSubstr("in a formation before"));
    bullet.Recycle();
    EXPECT_THAT(Thrown(addAgain), HasSubstr("in a formation before"));
}

TEST(FixedFormation, IsTiltedAndTurnsWithItsOwner) {
    FormationDuel duel("BulletControllerFixed", "offsetX_SN=0.5 angleZ=90");
    const BulletSuspend* bullet =
        &duel.Hover(Format("isForever=true showSoundId=4 appearEffectList=[{0}]", duel.Effect("pop")));
    // The centre is x = 1 + 0.5 at height 3. The tilt lifts the first place from beside it to 2
    // above, height 5.
    EXPECT_EQ(duel.TakeShown(), "sound 4\npop at 1.5 5 -3\n");
    duel.Place(*duel.hero, 8, Direction::left);
    EXPECT_THAT(bullet, HoversAt(Metres(7.5, 5)));
}

TEST(RotatingFormation, TurnsAndKeepsItsBulletsEvenlySpread) {
    FormationDuel duel("BulletControllerRotate", "maxCount=3 speed=3.14159265");  // a quarter turn a second
    const std::vector<BulletSuspend*> held{&duel.Hover(), &duel.Hover(), &duel.Hover()};
    EXPECT_TRUE(duel.Hover().isRecycled);
    duel.Step(60);
    // The first bullet went from 0 to 270 degrees, so the others are at 30 and 150: x = 1 ± 1.732,
    // depth -3 + 1.
    EXPECT_THAT(
        held, ElementsAre(HoversAt(Metres(1, 3, -5)), HoversAt(Metres(2.732, 3, -2)), HoversAt(Metres(-0.732, 3, -2))));

    // The two left move half a turn apart: the first goes on to 180 degrees, the other to 0.
    held[1]->Recycle();
    duel.Step(60);
    EXPECT_THAT(held[0], HoversAt(Metres(-1, 3)));
    EXPECT_THAT(held[2], HoversAt(Metres(3, 3)));
    duel.formation->RemoveBullet(true);
    EXPECT_EQ(duel.Shots(), "shot at -1 3 -3\n");
    EXPECT_EQ(duel.formation->GetCurrentBullentCount(), 1);
}

TEST(BulletSuspend, EndsWhenItsTimeIsUpOrItsOwnerDies) {
    FormationDuel duel("BulletControllerRotate", "maxCount=9");
    EXPECT_TRUE(duel.Hover("controllerIndex=2").isRecycled);
    EXPECT_TRUE(duel.Hover("controllerIndex=0").isRecycled);
    const BulletSuspend& fizzling = duel.Hover("durationFrame=1");
    duel.Hover("durationFrame=3 isActive=true");
    const BulletSuspend& lasting = duel.Hover();
    // The bullet with isActive fires when its 3 frames are over; the one without it just ends.
    EXPECT_THAT(duel.HitSteps(*duel.foe, 9), ElementsAre(4));
    EXPECT_TRUE(fizzling.isRecycled);
    EXPECT_FALSE(lasting.isRecycled);

    const std::int32_t unitId = duel.hero->ca().id;
    duel.Kill(*duel.hero);
    EXPECT_THAT(duel.HitSteps(*duel.foe, 2), ElementsAre());
    EXPECT_TRUE(lasting.isRecycled);

    duel.hero->Recycle();
    duel.Step();
    duel.hero = &duel.Spawn(unitId, 1, -6);
    duel.hero->z_SN = -30000;
    // The next check is about state left in a reused formation, so it has to be the same object.
    ASSERT_EQ(duel.hero->bulletControllerList.at(0), duel.formation);
    EXPECT_THAT(&duel.Hover(), HoversAt(Metres(-4, 3)));
}

TEST(Formation, MovesToTheUnitThatAScriptGivesItTo) {
    FormationDuel duel("BulletControllerFixed", "maxCount=4");
    const BulletSuspend* bullet = &duel.Hover();
    Unit& heir = duel.AddUnit(1, -6);
    duel.formation->SetOwner(&heir);
    EXPECT_THAT(duel.hero->bulletControllerList, IsEmpty());
    EXPECT_THAT(heir.bulletControllerList, ElementsAre(duel.formation));
    // The formation now follows the heir, -6 + 2 = -4, and the former owner's end must not touch
    // it.
    duel.hero->Recycle();
    duel.Step();
    EXPECT_THAT(bullet, HoversAt(Metres(-4, 3)));

    heir.Recycle();
    EXPECT_TRUE(bullet->isRecycled && duel.formation->isRecycled);
    duel.formation->SetOwner(duel.foe);
    EXPECT_THAT(duel.foe->bulletControllerList, IsEmpty()) << "it belongs to its next user";
}

TEST(Formation, SurvivesMistakesInItsTables) {
    FormationDuel duel("BulletControllerRotate", "radius=0 isActiveExtraBullet=true");
    EXPECT_THAT(duel.errors, HasSubstr("radius"));
    const BulletSuspend* bullet = &duel.Hover();
    duel.Step(3);
    EXPECT_THAT(bullet, HoversAt(Metres(1, 3)));

    // A loop of rows can only be closed afterwards, when both ids exist.
    duel.Set(duel.launch, "bulletId={0}", duel.Row("BulletSuspend", "frameEvent={0}", duel.launch));
    duel.Hover();
    EXPECT_THAT(duel.errors, HasSubstr("frameEvent: launching it fires it again"));
}

}  // namespace
}  // namespace rail::battle
