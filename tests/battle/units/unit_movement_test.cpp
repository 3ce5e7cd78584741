/*
 * Moves units of a duel step by step and compares their positions, hit areas and knock-up states
 * with exact numbers. An _SN value is the quantity times 10000, so 20000 is two metres, and a unit
 * here moves 1000, or 0.1 metres, a step. A walk begins with an order to the controller and lasts
 * until the controller drops it; a knock-up flies, lands and slides until the unit reports that it
 * has stopped. The loops over a sign check both directions with the same figures.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/buffs/buff_system.h"
#include "battle/control/ai_controller.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/units/stand_in_buffs.h"

namespace rail::battle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Gravity and friction are 0.01 metres a step.
class UnitMovement : public testing::Test {
protected:
    Unit& Walker(const std::string& columns = "") { return duel.Spawn(duel.Enemy("{0}", columns), 1, 0); }

    // The position after each step, until the order is carried out.
    std::vector<PointSN> Path(Unit& unit, double x, double y) {
        unit.controller->SetOrder(ControllerOrder::MoveTo, Metres(x, y).x_SN, Metres(x, y).y_SN);
        std::vector<PointSN> path;
        // Ends the loop also for a unit that doesn't arrive; the list is then too long to match.
        while (unit.controller->currentOrder == ControllerOrder::MoveTo && path.size() < 20) {
            duel.Step();
            path.push_back({unit.x_SN, unit.y_SN, 0});
        }
        return path;
    }
    int StepsToRest(Unit& unit) {
        return duel.RunUntil([&] { return unit.isKnockUp() == KnockUpState::stop; }, 500);
    }

    UnitDuel duel;
    Unit& hero = *duel.hero;
};

TEST_F(UnitMovement, StopsExactlyAtItsDestinationAndEndsTheMoveCommand) {
    Unit& walker = Walker();
    BuffSustain& command = duel.Give(walker, SpecialEffect::MoveCommand);
    EXPECT_THAT(Path(walker, -0.25, 0), ElementsAre(Metres(-0.1, 0, 0), Metres(-0.2, 0, 0), Metres(-0.25, 0, 0)));
    EXPECT_EQ(walker.direction(), Direction::left);
    EXPECT_TRUE(command.IsEnd());
}

TEST_F(UnitMovement, AFlyerArrivesWhenItHasReachedTheHeightToo) {
    // Height and distance each change by up to 0.1 a step, and the one that is finished first
    // waits for the other. With flyOnStraight the climb of 0.15 is spread over the three steps of
    // the way, 0.05 each.
    EXPECT_THAT(Path(Walker("isFly=true originFlyYSN=2"), 0.3, 2.15),
                ElementsAre(Metres(0.1, 2.1, 0), Metres(0.2, 2.15, 0), Metres(0.3, 2.15, 0)));
    EXPECT_THAT(Path(Walker("isFly=true originFlyYSN=2"), 0.1, 1.75),
                ElementsAre(Metres(0.1, 1.9, 0), Metres(0.1, 1.8, 0), Metres(0.1, 1.75, 0)));
    EXPECT_THAT(Path(Walker("isFly=true originFlyYSN=2 flyOnStraight=true"), 0.3, 2.15),
                ElementsAre(Metres(0.1, 2.05, 0), Metres(0.2, 2.1, 0), Metres(0.3, 2.15, 0)));
}

TEST_F(UnitMovement, TheHitRectangleFollowsTheFacingButTheHitPointDoesNot) {
    Unit& unit = duel.AddUnit(2, 4, "hitAreaX_SN=0.3 hitPointX_SN=0.2");
    // It faces left, so the 0.3 metres are taken off: 40000 - 3000. After the turn to the right
    // they are added: 90000 + 3000.
    EXPECT_EQ(unit.hitRect.x_SN, 37000);
    EXPECT_EQ(unit.GetHitPoint(), Metres(4.2, 1));

    unit.Blink(90000, -30000);
    EXPECT_EQ(unit.GetHitPoint(), Metres(4.2, 1));  // for the rest of the step
    EXPECT_EQ(unit.PeekHitPoint(), Metres(9.2, 1));
    duel.Give(unit, SpecialEffect::BanTurn);
    unit.SetDirection(Direction::right);
    duel.Step();
    EXPECT_EQ(unit.GetHitPoint(), Metres(9.2, 1));
    EXPECT_EQ(unit.hitRect.x_SN, 93000);
}

TEST_F(UnitMovement, FrictionEndsASlide) {
    duel.Config("frictionSN=0.0002");
    for (const int sign : {1, -1}) {
        duel.Place(hero, 0, Direction::right);
        // The unit moves before friction takes 2 from its speed: by 3, then by 1, which makes 4.
        // What is left of the speed stops at 0 instead of changing its sign.
        hero.KnockUp(0, 3 * sign, Direction::right);
        EXPECT_EQ(StepsToRest(hero), 2);
        EXPECT_EQ(hero.x_SN, 4 * sign);
        EXPECT_EQ(hero.rotation, 0);
    }
}

TEST_F(UnitMovement, AKnockUpSpinsLandsAndSlidesOut) {
    hero.KnockUp(3000, 200, Direction::right);  // one second in the air
    duel.Step(30);
    // Gravity is taken off before each move: 30 * 3000 - 100 * (1 + ... + 30) = 43500. The same
    // sum is 0 after 59 steps, which is when it lands.
    EXPECT_EQ(hero.y_SN, 43500);
    EXPECT_FLOAT_EQ(hero.rotation, -180);
    EXPECT_EQ(hero.currentAction->ca().id, hero.ca().actionKnockUpID.id);
    duel.Step(29);
    EXPECT_EQ(hero.isKnockUp(), KnockUpState::onGround);
    EXPECT_EQ(hero.y_SN, 0);
    EXPECT_EQ(hero.rotation, 0);
    EXPECT_EQ(StepsToRest(hero), 2);
    EXPECT_EQ(hero.x_SN, 59 * 200 + 300);
}

TEST_F(UnitMovement, AFlyerLandsAtItsCruisingHeight) {
    Unit& flyer = duel.AddUnit(2, 9, "isFly=true originFlyYSN=2");
    flyer.KnockUp(1000, 0, Direction::left);
    // Rise and fall cancel out after 19 steps; one more finds no speed to slide with.
    EXPECT_EQ(StepsToRest(flyer), 20);
    EXPECT_EQ(flyer.y_SN, 20000);
}

TEST_F(UnitMovement, AnAimedKnockUpComesToRestNearItsGoal) {
    for (const int sign : {1, -1}) {
        duel.Place(hero, 0, Direction::right);
        hero.KnockUpToFixPos(2000, 50000 * sign);
        duel.Step();
        EXPECT_EQ(hero.x_SN, 1099 * sign);
        StepsToRest(hero);
        // 39 steps in the air at 1099 and a slide of 1099 + 999 + ... + 99 make 42861 + 6589 =
        // 49450.
        EXPECT_NEAR(hero.x_SN, 50000 * sign, 1000);
    }
}

TEST_F(UnitMovement, AKnockUpWithoutGravityOrFrictionIsReportedAndEnds) {
    for (const char* column : {"gravitySN", "frictionSN"}) {
        duel.Config("gravitySN=0.01 frictionSN=0.01 {0}=0", column);
        hero.KnockUpToFixPos(2000, 10000);
        EXPECT_LT(StepsToRest(hero), 50);
        EXPECT_THAT(std::exchange(duel.errors, {}), HasSubstr(column));
    }
}

TEST_F(UnitMovement, ASlideStopsAtTheEdgeOfTheScreen) {
    for (const int sign : {1, -1}) {
        // The second pass starts at the right edge, so the slide must be able to cross the whole
        // screen, about 24 metres. At the edge the speed goes on falling by 100 a step, hence the
        // 100 steps.
        hero.KnockUp(0, 10000 * sign, Direction::right);  // enough for 50 metres
        EXPECT_EQ(StepsToRest(hero), 100);
        EXPECT_THAT(hero.x_SN * sign, testing::AllOf(testing::Gt(119000), testing::Lt(120000)));
    }
}

TEST_F(UnitMovement, InBulletTimeItMovesInLogicalStepsAndTellsItsViewHowFast) {
    Unit& flyer = Walker("isFly=true originFlyYSN=2");
    flyer.controller->SetOrder(ControllerOrder::MoveTo, -90000, 0);
    duel.control().SetCardAIActive(false);
    duel.control().SetBulletTimeActive(true);
    duel.Step(13);  // units move in the first, the seventh and the thirteenth
    EXPECT_EQ(flyer.x_SN, -3000);
    EXPECT_EQ(flyer.lastX_SN, -2000);
    // A sixth of the 1000 that it moves at a time, cut off toward zero.
    EXPECT_EQ(flyer.btSpeedX_SN, -166);
    EXPECT_EQ(flyer.btSpeedY_SN, -166);
}

}  // namespace
}  // namespace rail::battle
