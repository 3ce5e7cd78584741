/*
 * Steps small simulated fights and checks in which step each action starts, whom a controller
 * targets and what state survives recycling. Table rows are written first, because a controller's
 * columns name its skills by the ids that those rows return. A start event then reaches
 * WatchedDuel, which adds "name@step" to a text that Run hands over and clears, so the step
 * numbers in an expectation count from the start of that Run. Within a test the battle goes on
 * from one Run to the next.
 */
#include <gmock/gmock.h>

#include "battle/buffs/buff_system.h"
#include "battle/control/card_controller.h"
#include "battle/control/chain_point.h"
#include "battle/events.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "data/framework/factory_base.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/duel.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A duel that writes down in which step which of the named actions starts.
class WatchedDuel : public Duel, public Object {
public:
    WatchedDuel() {
        Peers().events->AddListener(Events::GuidanceCondition_SwitchActionById, *this, &WatchedDuel::OnStart);
    }

    std::int32_t Named(std::string name, int frames, const std::string& columns = "") {
        const std::int32_t id = Skill(Format("totalFrame={0}", frames), columns);
        _names[id] = std::move(name);
        return id;
    }
    // The columns go in as an argument of "{0}" and not as the format itself. Each call puts a new
    // controller on the hero, so a test may call it again to begin afresh.
    AIController& Drive(const std::string& columns, std::string_view kind = "AIController") {
        hero->SetController(*Peers().controllerFactory->Produce<AIController>(Row(kind, "{0}", columns)));
        return *hero->controller;
    }
    std::string Run(int steps) {
        // The counter is a member so that OnStart can read the step in progress. It stays at steps
        // + 1 after the loop, until the next Run.
        for (_step = 1; _step <= steps; ++_step) Step();
        return std::exchange(_starts, {});
    }

private:
    void OnStart(std::int32_t id) {
        // The check comes first because operator[] would add an empty name for each unnamed action
        // that starts.
        if (_names.contains(id)) _starts += Format("{0}@{1} ", _names[id], _step);
    }

    std::map<std::int32_t, std::string> _names;
    std::string _starts;
    int _step = 0;
};

TEST(Controller, WalksIntoReachAndAttacksAtItsInterval) {
    Duel duel;
    Unit& fighter = duel.Spawn(duel.Enemy("controllerId={0}", duel.AttacksWith(duel.damage)), 1, 1);
    // The foe's edge is at 4.5 and the reach 2: after 16 steps of 0.1 the gap is below it. The attack starts in step
    // 17 and shows its frame 10 ten steps later.
    EXPECT_THAT(duel.HitSteps(*duel.foe, 150), ElementsAre(27, 87, 147));
    // That is 1 + 16 * 0.1 = 2.6 in ten-thousandths. After 15 steps the gap is 4.5 - 2.5 = 2.0,
    // which equals the reach and does not yet count as within it, so one more step is walked.
    EXPECT_EQ(fighter.x_SN, 26000);

    duel.Mark(fighter, SpecialEffect::BanNormalAttack);
    // 100 steps are longer than the interval of 60, so without the ban a hit would fall due.
    EXPECT_THAT(duel.HitSteps(*duel.foe, 100), IsEmpty());
    duel.Mark(fighter, SpecialEffect::BanMove);
    duel.Place(*duel.foe, 20, Direction::left);
    duel.Step(30);
    EXPECT_EQ(fighter.x_SN, 26000);
}

TEST(Controller, DrawsItsNormalAttackAndAimsItWhereABuffSays) {
    WatchedDuel duel;
    const auto attack = [&](const char* name) { return duel.Named(name, 5, "actionLevel=NormalAttack"); };
    AIController& controller = duel.Drive(Format("actionList=[{0}; {1}; {2}; {3}; {4}]", attack("a"), attack("b"),
                                                 attack("c"), attack("d"), attack("e")));
    EXPECT_EQ(duel.Run(5), "");  // out of reach
    controller.AimGround(123, true);
    // Seeded right before the step, since a draw in between would shift the choice. If the five
    // attacks share the 10000 evenly, each has 2000, and 2345 falls to the second, "b".
    SRandom::Init(0);  // 2345 of 10000
    EXPECT_EQ(duel.Run(1), "b@1 ");
    EXPECT_EQ(duel.hero->currentAction->Target(), nullptr);
    EXPECT_EQ(duel.hero->currentAction->TargetX_SN(), 123);
    EXPECT_EQ(duel.Run(100), "");  // the command held for one think
}

TEST(Controller, PrefersTauntersThenItsEnemyThenLineThenDistance) {
    Duel duel;
    AIController& controller = *duel.hero->controller;
    const auto found = [&] {
        controller.FindNearestTarget();
        return controller.Target();
    };
    const auto add = [&](int side, double x, int line) -> Unit& {
        Unit& unit = duel.AddUnit(side, x);
        // The line is written into the unit's row, so the expected order relies on these units not
        // sharing one.
        unit.ca().line = line;
        return unit;
    };
    duel.foe->ca().line = 2;
    Unit& near = add(2, 3, 2);
    add(2, -3, 2);
    // These three stand at 1, closer than `near` at 3, and each is ruled out by a single trait:
    // hidden, immune or too far off in z.
    add(2, 1, 2).isInvisible = true;
    add(2, 1, 2).isImmuneEnemy = true;
    add(2, 1, 2).z_SN = -60000;
    EXPECT_EQ(found(), &near);
    Unit& front = add(2, 9, 1);
    EXPECT_EQ(found(), &front);

    controller.SetNormalAttackDis(85001);
    Unit& neutral = add(3, 30, 3);
    EXPECT_EQ(found(), &front);
    controller.SetNormalAttackDis(85000);  // exactly the gap
    EXPECT_EQ(found(), &neutral);

    // A taunt outweighs the preference for `neutral`. `near` is both the first to taunt and the
    // closer one, so this does not tell which of the two decides. Once it is dead its taunt no
    // longer counts.
    duel.Mark(*duel.hero, SpecialEffect::Taunt, &near);
    duel.Mark(*duel.hero, SpecialEffect::Taunt, duel.foe);
    EXPECT_EQ(found(), &near);
    duel.Kill(near);
    EXPECT_EQ(found(), duel.foe);
}

TEST(Controller, IsPuzzledForAWhileWhenItsTargetVanishes) {
    WatchedDuel duel;
    Unit& other = duel.AddUnit(2, 9);
    AIController& controller =
        duel.Drive(Format("targetInvisibleEffectId={0} effectOffsetX=0.5 effectOffsetY=0.25", duel.Effect("?")));
    // One step lets the controller take the foe as its target, so that there is a target to lose.
    duel.Step();
    duel.foe->isInvisible = true;
    EXPECT_EQ(duel.RunUntil([&] { return controller.Target() == &other; }), 120);
    EXPECT_EQ(duel.TakeShown(), "? at 0.5 2.25 -3 owned\n");
    other.isInvisible = true;
    duel.Step();
    EXPECT_EQ(duel.TakeShown(), "");  // still in the same action
}

TEST(Controller, MakesNoActionWhileItsUnitKeepsWalkingOrStanding) {
    Duel duel;
    const std::int32_t stride = duel.Row("UnitState", "actionLevel=Move totalFrame=999 speed_SN=0.1");
    const std::int32_t walk = duel.Row("UnitAction", "actionLevel=Move stateIdList=[{0}]", stride);
    const Unit& walker = duel.AddUnit(1, 0, Format("actionMoveID={0}", walk));
    duel.Step(2);
    // Read after two steps, so that the action made when the walk began is already counted and any
    // later rise means a new product.
    const std::int32_t made = CBus::Instance().produceIndex;
    duel.foe->Blink(-50000, -30000);
    duel.Step(5);
    EXPECT_EQ(walker.direction(), Direction::left);  // its walk is aimed anew all the same
    EXPECT_EQ(CBus::Instance().produceIndex, made);
}

TEST(Controller, CarriesOutOrders) {
    Duel duel;
    Unit& unit = duel.Spawn(duel.Enemy(), 1, 0);
    AIController& controller = *unit.controller;
    controller.SetOrder(ControllerOrder::MoveTo, -5500, 0);
    EXPECT_FALSE(controller.isArriveOrderDest);
    // At 0.1 a step the way of 0.55 takes five full steps and a shortened sixth, which ends on the
    // destination and not beyond it.
    EXPECT_EQ(duel.RunUntil([&] { return controller.currentOrder == ControllerOrder::Null; }), 6);
    EXPECT_EQ(unit.x_SN, -5500);

    // The last argument makes the unit face right again after its walk to the left. In 30 steps it
    // could have walked 3 units towards the foe.
    controller.SetOrder(ControllerOrder::Stay, unit.x_SN, 1);
    duel.Step(30);
    EXPECT_EQ(unit.x_SN, -5500);
    EXPECT_EQ(unit.direction(), Direction::right);
    duel.Set(unit.ca().id, "actionVictoryID={0}", duel.Skill("totalFrame=9"));
    controller.SetOrder(ControllerOrder::Victory);
    duel.Step();
    EXPECT_EQ(unit.currentAction->ca().id, unit.ca().actionVictoryID.id);

    duel.Kill(unit);
    controller.SetOrder(ControllerOrder::MoveTo, 99999, 0);
    EXPECT_EQ(controller.currentOrder, ControllerOrder::Null);
}

TEST(AIController, LoopsThroughItsSkillsByFrame) {
    WatchedDuel duel;
    const std::int32_t a = duel.Named("a", 1);
    const std::int32_t b = duel.Named("b", 1);
    // A skill at frame F is set in think F + 1 and starts in the next.
    const std::pair<std::string, const char*> cases[] = {
        {Format("skillList=[{1} activeFrame=9; {0} activeFrame=3]", a, b), "a@5 b@11 a@16 b@22 "},
        {Format("skillList=[{0} activeFrame=9] skillLoopDelayFrame=0", a), "a@11 a@21 "},
        {Format("skillList=[{0} activeFrame=3 rangeSN=4.5; {1} activeFrame=9 rangeSN=4.6]", a, b), "b@11 b@22 "},
        {Format("skillList=[{0} activeFrame=3] isSkillDelay=true minDelay=6 maxDelay=6", a), "a@11 a@22 "},
        {Format("showupSkillList=[{0}; {1}] skillList=[{0} activeFrame=9]", a, b), "a@1 b@3 a@15 "},
    };
    // With frames 3 and 9 the first round starts at 5 and 11, and the next one 11 steps later. A
    // loop delay of 0 shortens that to 10. A range of 4.5 only equals the gap to the foe, so `a`
    // is left out, while 4.6 suffices. A delay of 6 moves frame 3 to 9, hence 11. Two entrance
    // skills take 4 steps, and frame 9 then starts at 4 + 11 = 15.
    for (const auto& [columns, starts] : cases) {
        duel.Drive(columns);
        EXPECT_EQ(duel.Run(24), starts) << columns;
    }
}

TEST(AIController, CastsEnergySkillsInTurnOnceTheTargetIsInReach) {
    WatchedDuel duel;
    duel.Drive(Format("isUseEnergy=true energyRestorePerFrameSN=10 energySkillList=[{0} rangeSN=3; {1}]",
                      duel.Named("a", 1), duel.Named("b", 1)));
    // The foe's edge at 4.5 is beyond the range of 3. `b` has no range of its own here, yet it
    // does not overtake `a`, whose turn it is.
    EXPECT_EQ(duel.Run(20), "");
    duel.foe->Blink(20000, -30000);  // its rectangle follows after the hero's next think
    // The first think still sees the old rectangle, the second sets `a`, and it starts in step 3.
    // The long wait earns no second cast in advance, as `b` comes 11 steps later.
    EXPECT_EQ(duel.Run(15), "a@3 b@14 ");
    EXPECT_TRUE(duel.hero->currentAction->GetIsSkill());
}

TEST(AIController, ReplaysItsEntranceForEachFightAndObeysCommands) {
    WatchedDuel duel;
    const std::int32_t id =
        duel.Row("BossController", "isInvisibleBeforeShowUp=true showupSkillList=[{0}] commandList=[{1}]",
                 duel.Named("enter", 1), duel.Named("roar", 5));
    auto& controller = *Peers().controllerFactory->Produce<AIController>(id);
    EXPECT_FALSE(controller.isVisible);
    duel.hero->SetController(controller);
    EXPECT_TRUE(duel.hero->IsVisible());
    EXPECT_EQ(duel.Run(9), "enter@1 ");

    // The list has one command, so -1 and 1 lie outside it and must do nothing. Only 0 gives a
    // start.
    for (const int index : {-1, 1, 0}) controller.ExcuteCommand(index);
    EXPECT_EQ(duel.Run(2), "roar@1 ");
    controller.ExcuteCommand(0);  // it is playing already
    EXPECT_EQ(duel.Run(20), "");

    duel.Mark(*duel.hero, SpecialEffect::BanMove);
    controller.FightEnd();
    EXPECT_FALSE(controller.ShowUp());
    EXPECT_EQ(duel.Run(9), "enter@1 ");
    EXPECT_FALSE(duel.hero->buffSystem().Has(SpecialEffect::BanMove));
}

TEST(AIController, ShiftsShapeAtEachThresholdAndCannotBeHurtMeanwhile) {
    WatchedDuel duel;
    const std::int32_t second = duel.Row("AIController", "showupSkillList=[{0}] skillList=[{1} activeFrame=5]",
                                         duel.Named("grow", 4), duel.Named("stomp", 1));
    const std::int32_t third =
        duel.Row("AIController", "skillList=[{0} activeFrame=2] skillLoopDelayFrame=99", duel.Named("rage", 1));
    AIController& boss = duel.Drive(
        Format("shapeShiftList=[{0} hpPercentSN=0.7; 10399999 hpPercentSN=0.5; {1} hpPercentSN=0.2]", second, third));
    const std::int32_t blow = duel.Damage("skillRateFactorSN=40");
    const auto strike = [&] {
        duel.Cast(blow, *duel.foe, *duel.hero);
        return duel.Hp(*duel.hero);
    };
    // The same blow takes 300, 200, 300 and 200, because health stops at each threshold on the
    // way: 700, 500 and 200 of 1000. Past the last threshold nothing holds it, and it falls to 0.
    EXPECT_EQ(strike(), 700);
    EXPECT_EQ(duel.Run(3), "grow@2 ");
    EXPECT_EQ(strike(), 700);
    EXPECT_EQ(duel.Run(12), "stomp@10 ");

    EXPECT_EQ(strike(), 500);  // the next controller is missing
    duel.Run(1);
    EXPECT_EQ(boss.shapeShiftState, AIController::ShapeShiftState::end);
    EXPECT_THAT(duel.errors, HasSubstr("shapeShiftList"));

    const auto live = [] { return Peers().controllerFactory->productList().count; };
    const auto before = live();
    EXPECT_EQ(strike(), 200);
    // The loop delay of 99 is longer than these 20 steps, so exactly one start is expected, in
    // whichever step it comes.
    EXPECT_THAT(duel.Run(20), testing::MatchesRegex("rage@[0-9]+ "));
    EXPECT_EQ(live(), before);  // the replaced shape was recycled
    EXPECT_EQ(strike(), 0);
}

TEST(AIController, AReusedOneStartsLikeANewOne) {
    WatchedDuel duel;
    const std::int32_t id = duel.Row(
        "CardController", "actionList=[{0}] showupSkillList=[{1}] skillList=[{2} activeFrame=4; {2} activeFrame=11]",
        duel.Named("hit", 2, "actionLevel=NormalAttack distance_SN=9"), duel.Named("enter", 1), duel.Named("cast", 1));
    const std::int32_t unitId = duel.Enemy("controllerId={0}", id);
    std::vector<std::string> lives;
    std::vector<AIController*> controllers;
    for (int life = 0; life < 2; ++life) {
        Unit& unit = duel.Spawn(unitId, 1, 0);
        controllers.push_back(unit.controller);
        lives.push_back(duel.Run(12));
        // Each of these calls leaves something behind that would change the next life if it were
        // kept: no reach, a march to the left, and a request that is already due.
        unit.controller->SetNormalAttackDis(0);
        unit.controller->SetOrder(ControllerOrder::MoveTo, -90000, 0);
        CardController::Of(unit)->SetAction(
            {.action = &unit.GetAction(duel.Named("late", 1, "cdFrame=50")), .excuteFrame = 0});
        unit.Recycle();
        duel.Run(1);
    }
    // If the pool handed out another object, equal lives would prove nothing about reuse.
    ASSERT_EQ(controllers[0], controllers[1]);
    // The entrance takes 2 steps, so the skill at frame 4 starts at 2 + 4 + 2 = 8. The one at
    // frame 11 would start at 15, after the 12 steps, so each life ends in the middle of the skill
    // loop.
    EXPECT_EQ(lives[0], "enter@1 hit@3 cast@8 ");
    EXPECT_EQ(lives[1], lives[0]);
}

TEST(AIController, ForgetsAPendingActionThatAScriptHasRecycled) {
    WatchedDuel duel;
    AIController& controller = *duel.hero->controller;
    controller.SetAction(duel.Named("lost", 1), nullptr, 0, 0, 0);
    UnitAction& recycled = *controller.setAction();
    recycled.Recycle();
    EXPECT_EQ(controller.setAction(), nullptr);
    EXPECT_FALSE(duel.hero->ChangeAction(recycled, true));
    EXPECT_EQ(duel.Run(3), "");
}

TEST(AIController, AMissingNormalAttackNamesTheColumn) {
    WatchedDuel duel;
    EXPECT_THAT(Thrown([&] { duel.Drive("actionList=[10199999]"); }), HasSubstr("actionList"));
}

TEST(CardController, PlaysRequestsByFrameAndInTheBackSwing) {
    WatchedDuel duel;
    CardController& cards = *CardController::Of(*duel.hero);
    const auto queue = [&](std::int32_t id, int inFrames) {
        cards.SetAction(
            {.action = &duel.hero->GetAction(id), .excuteFrame = duel.control().GetBattleFrame() + inFrames});
    };
    queue(duel.Named("late", 1), 20);
    queue(duel.Named("first", 1), 3);
    queue(duel.Named("newer", 1, "cdFrame=30"), 3);
    // A request due in 3 frames starts in step 4. Of two for the same later frame the newer goes
    // first, and the other follows when its single frame is over.
    EXPECT_EQ(duel.Run(25), "newer@4 first@6 late@21 ");
    // 30 - 25 = 5, so the cooldown runs from the request and not from the start in step 4.
    EXPECT_EQ(cards.CardCDFrame(), 5);
    EXPECT_EQ(cards.CardCDFrameTotal(), 30);

    const std::int32_t swing = duel.Named("swing", 10, "backShakeFrame=4");
    queue(swing, 0);
    queue(duel.Named("same", 1), 0);
    // The last 4 of the 10 frames may be cut short by an action of the same level, which starts at
    // 1 + 6 + 1 = 8. A normal attack has to wait for the whole swing, until 1 + 10 + 1 = 12.
    EXPECT_EQ(duel.Run(15), "swing@1 same@8 ");
    queue(swing, 0);
    queue(duel.Named("lower", 1, "actionLevel=NormalAttack"), 0);
    EXPECT_EQ(duel.Run(15), "swing@1 lower@12 ");

    // The reference outlives the request, because recycling marks the action and does not destroy
    // it.
    UnitAction& dropped = duel.hero->GetAction(swing);
    cards.SetAction({.action = &dropped, .excuteFrame = duel.control().GetBattleFrame() + 2});
    cards.FightEnd();
    EXPECT_TRUE(dropped.isRecycled);
    EXPECT_EQ(duel.Run(9), "");
}

TEST(ChainPoint, QueuesItsSkillForALivingCardPlayer) {
    WatchedDuel duel;
    const std::int32_t again = duel.Named("again", 5);
    ChainPoint{.skillLv = 3, .actionId = again, .owner = duel.hero}.Excute();
    EXPECT_EQ(duel.Run(2), "again@1 ");
    EXPECT_EQ(duel.hero->currentAction->skillLv(), 3);

    // The foe has no card controller to take the request, so an error names the column and nothing
    // is queued.
    const ChainPoint ofEnemy{.actionId = again, .owner = duel.foe};
    ofEnemy.Excute();
    EXPECT_THAT(duel.errors, HasSubstr("controllerId"));
    duel.Kill(*duel.foe);
    ofEnemy.Excute();
    EXPECT_EQ(duel.Run(2), "");
}

}  // namespace
}  // namespace rail::battle
