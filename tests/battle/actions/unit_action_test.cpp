/*
 * Plays single skills in a duel between one hero and one foe and reads off in which battle steps
 * the foe is hurt. Each test writes table rows, gets back their ids, turns an id into an action
 * through Play or through GetAction and ChangeAction, and then lets HitSteps advance the battle
 * and list the steps, counted from 1, that did damage. Settings on an action go between GetAction
 * and ChangeAction when they must count from its first frame. Fixed-point values in the C++ code
 * hold four decimals, so 10000 is 1.
 */
#include "battle/actions/unit_action.h"

#include <gmock/gmock.h>

#include "battle/actions/action_data.h"
#include "battle/actions/unit_state.h"
#include "battle/control/ai_controller.h"
#include "battle/units/snapshot.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "records/unit_action_ca.h"
#include "tests/battle/duel.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// At plain speed frame f shows in step f + 1, and the last frame gets a step of its own, so
// totalFrame=10 lasts eleven steps. An event whose frame is jumped over fires in the next step
// that has reached it, and one beyond the end fires in the last step rather than being lost.
TEST(UnitAction, FiresEachEventInTheStepThatShowsOrPassesItsFrame) {
    struct Case {
        const char* name;
        const char* state;
        std::vector<int> eventFrames;
        std::vector<int> hits;
        int steps;
        const char* action = "";
        std::int64_t attackSpeed_SN = 0;
        int frameMax = -1;
    };
    // At half speed step n shows frame (n - 1) / 2, so frame 1 comes in step 3, frame 3 in step 7,
    // and step 8 is still within the length. At double speed the frames are 0, 2, 4 and 6, so
    // events 1 and 2 share step 2. With NormalAttack at 1.5 times speed, 19 advances and the one
    // passed-over frame make 29.5; another advance would land on 31, so event 30 has to fire in
    // step 20.
    const Case cases[] = {
        {"frames 0 to 10 take eleven steps", "totalFrame=10", {10, 0, 4, 4}, {1, 5, 5, 11}, 11},
        {"an event past the end fires at the end", "totalFrame=10", {25}, {11}, 11},
        {"half speed", "totalFrame=3 scaleRateSN=0.5", {1, 3}, {3, 7}, 8},
        {"double speed", "totalFrame=6 scaleRateSN=2", {1, 2, 3}, {2, 2, 3}, 4},
        {"a normal attack passes over frame 1",
         "totalFrame=5",
         {0, 1, 2, 3},
         {1, 2, 2, 3},
         5,
         "actionLevel=NormalAttack"},
        {"a last frame that is jumped over", "totalFrame=30", {30}, {20}, 20, "actionLevel=NormalAttack", 15000},
        {"a frame cap", "totalFrame=30", {1, 20}, {2, 2}, 2, "", 0, 1},
        {"a cap of 0 is none", "totalFrame=4", {4}, {5}, 5, "", 0, 0},
    };
    Duel duel;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        std::string events;
        for (const int frame : c.eventFrames) events += duel.HitAt(frame);
        UnitAction& action = duel.Play(duel.Skill(Format("{0} frameEventList=[{1}]", c.state, events), c.action));
        action.SetFrameMax(c.frameMax);
        if (c.attackSpeed_SN != 0) action.speedUpFrameRateSN = c.attackSpeed_SN;

        // The run is split one step before the end, to see that the action is still current there
        // and is recycled exactly one step later. The second HitSteps call counts from 1 again, so
        // only its number of hits is used and c.steps is filled in as their step.
        std::vector<int> hits = duel.HitSteps(*duel.foe, c.steps - 1);
        EXPECT_EQ(duel.hero->currentAction, &action);
        hits.insert(hits.end(), duel.HitSteps(*duel.foe, 1).size(), c.steps);
        EXPECT_EQ(hits, c.hits);
        EXPECT_TRUE(action.isRecycled);
    }
}

// Frame 2 still fires once, in step 3, while the single event at frame 3 yields two hits in step
// 4. The flag belongs to the shared GameSetting instance and not to the duel, so it is put back
// for the tests that follow.
TEST(UnitAction, DoublePlayFiresTheLastFrameTwice) {
    Duel duel;
    GameSetting::Instance().bDoublePlay = true;
    duel.Play(duel.Skill(Format("totalFrame=3 frameEventList=[{0}{1}]", duel.HitAt(2), duel.HitAt(3))));
    EXPECT_THAT(duel.HitSteps(*duel.foe, 9), ElementsAre(3, 4, 4));
    GameSetting::Instance().bDoublePlay = false;
}

// Each state has its hit at frame 0 and lasts three steps, so the hits at 1, 4, 7 and 10 mark the
// starts of successive plays. A skipped state takes up no step: the state after it still hits in
// step 1.
TEST(UnitAction, PlaysRepeatsAndSkipsItsStatesInOrder) {
    Duel duel;
    const auto state = [&](std::string_view kind, const std::string& columns) {
        return duel.Row(kind, "actionLevel=NormalSkill totalFrame=2 frameEventList=[{0}] {1}", duel.HitAt(0), columns);
    };
    const std::int32_t plain = state("UnitState", "");
    const std::int32_t fall = duel.Skill("totalFrame=100");
    // The transition plays only when the action before it is one of previousActionList, here the
    // fall.
    const std::int32_t getUp = state("UnitStateTransition", Format("previousActionList=[{0}]", fall));
    struct Case {
        const char* name;
        std::string states;
        std::vector<int> hits;
        bool isAfterFall = false;
    };
    // A play count is cut to a whole number: 3.9 gives three plays and 0.9 gives none. With
    // timesSource=Atk the rate is multiplied by the hero's attack, 10 * 0.2 = 2 plays.
    const Case cases[] = {
        {"two states", Format("{0}; {0}", plain), {1, 4}},
        {"three plays", Format("{0} bPlayTimes=true timesRate_SN=3.9; {0}", plain), {1, 4, 7, 10}},
        {"no play", Format("{0} bPlayTimes=true timesRate_SN=0.9; {0}", plain), {1}},
        {"plays from the snapshot", Format("{0} bPlayTimes=true timesSource=Atk timesRate_SN=0.2", plain), {1, 4}},
        {"a transition after another action", Format("{0}; {1}", getUp, plain), {1}},
        {"a transition after its action", Format("{0}; {1}", getUp, plain), {1, 4}, true},
        {"only skipped states", Format("{0}", getUp), {}},
        {"no states", "", {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        if (c.isAfterFall) duel.Play(fall);
        duel.Play(duel.Skill("", Format("stateIdList=[{0}]", c.states)));
        // Fifteen steps outlast the longest case, four plays of three steps, so the hero must be
        // back in an action of level 0 afterwards, even when the skill had nothing to play.
        EXPECT_EQ(duel.HitSteps(*duel.foe, 15), c.hits);
        EXPECT_EQ(duel.hero->currentAction->actionLevel(), 0);
    }
}

TEST(UnitAction, TakesLengthAndHitCountFromCustomValues) {
    Duel duel;
    // The event sits at frame 50, far past either length, so the step in which it fires shows how
    // long the action really was.
    const std::int32_t id = duel.Skill(Format("totalFrame=7 customFrameTag=Len frameEventList=[{0}]",
                                              duel.HitAt(50, "timesSource=CustomData customDataTag=Hits")));
    const auto play = [&](std::int64_t length_SN, std::int64_t hits_SN) {
        UnitAction& action = duel.hero->GetAction(id);
        action.actionData->SetValueSN(length_SN, "Len", NumType::Number, true);
        action.actionData->SetValueSN(hits_SN, "Hits", NumType::Number, true);
        duel.hero->ChangeAction(action, true);
        return duel.HitSteps(*duel.foe, 10);
    };
    // A length of 2.5 is cut to 2 frames, which end in step 3, and the hit count of 3 gives three
    // hits there. A length of 0.9999 is cut to 0, which leaves totalFrame=7 in force with its
    // eighth step, and a hit count of 0 still means one hit.
    EXPECT_THAT(play(25000, 30000), ElementsAre(3, 3, 3));
    EXPECT_THAT(play(9999, 0), ElementsAre(8));
}

TEST(UnitAction, YieldsToItsOwnLevelOnlyInItsBackSwing) {
    Duel duel;
    UnitAction& action = duel.hero->GetAction(duel.Skill("totalFrame=30", "backShakeFrame=5"));
    EXPECT_FALSE(action.IsInBackShake());
    duel.hero->ChangeAction(action, false);
    // The back swing is the last 5 of the 30 frames, so it is reached after 25 steps. An action
    // that hasn't started isn't in it, and without backShakeFrame there is none: the second action
    // is still running after 30 of its 31 steps.
    EXPECT_EQ(duel.RunUntil([&] { return action.IsInBackShake(); }), 25);
    EXPECT_TRUE(duel.hero->ChangeAction(duel.hero->GetAction(duel.Skill("totalFrame=30")), false));
    duel.Step(30);
    EXPECT_FALSE(duel.hero->currentAction->IsInBackShake());
}

// The hero stands at 0 and the foe at 5, with the others at 2, 7, 6 and 4. The filter area is
// centred on the aimed-at foe and not on the hero, so a half width of 1.5 spans 3.5 to 6.5 and
// loses the weak unit at 7.
TEST(UnitAction, FiltersItsTargets) {
    Duel duel;
    Unit* const hero = duel.hero;
    Unit* const foe = duel.foe;
    Unit* const friendly = &duel.AddUnit(1, 2);
    Unit* const weak = &duel.AddUnit(2, 7, "hp_SN=50");
    Unit* const hidden = &duel.AddUnit(2, 6);
    Unit* const neutral = &duel.AddUnit(3, 4);
    hidden->isInvisible = friendly->isInvisible = true;
    // Being invisible hides a unit from the enemy filters only: the friendly unit still counts as
    // an ally. EnemyExceptSelf leaves out the foe that is aimed at, whereas AllyExceptSelf leaves
    // out the hero. Self finds the hero although the area lies around the foe.
    const std::pair<const char*, UnitList> cases[] = {
        {"isUseTargetFilter=false", {}},
        {"targetType=Enemy", {foe, weak, neutral}},
        {"targetType=Enemy halfWidth_SN=1.5", {foe, neutral}},
        {"targetType=OnlyTeam2 isIgnoreInvisibleEnemy=false", {foe, weak, hidden}},
        {"targetType=EnemyExceptSelf", {weak, neutral}},
        {"targetType=Ally", {hero, friendly}},
        {"targetType=AllyExceptSelf", {friendly}},
        {"targetType=ExceptSelf targetCount=2", {friendly, neutral}},
        {"targetType=Self halfWidth_SN=0", {hero}},
        {"targetType=Every condition=Min attributeType=CurrentHp numberType=Number targetCount=1", {weak}},
        {"targetType=Leader", {}},
    };
    const auto aimed = [&](std::string_view columns, bool isSingle) {
        // A column given twice takes its later value, so a case can override the defaults written
        // before {0}. The default half width of 10 reaches from -5 to 15 and takes in all the
        // units.
        UnitAction& action = hero->GetAction(
            duel.Skill("", Format("isUseTargetFilter=true halfWidth_SN=10 condition=All {0}", columns)));
        action.isUseSingleTarget = isSingle;
        action.SetTarget(foe, 0, 0, 0);
        return action.targetList();
    };
    for (const auto& [columns, targets] : cases) EXPECT_EQ(aimed(columns, false), targets) << columns;
    // The single-target switch wins over the filter, which would otherwise accept several units
    // for Every.
    EXPECT_THAT(aimed("targetType=Every", true), ElementsAre(foe));
}

// The foe is to the right, but the fixed direction keeps the hero facing left. An offset of -2
// lies in front and is kept as the aim; +2 would lie behind, so the aim is held at the hero's own
// position, 0.
TEST(UnitAction, AFixedFacingNeverAimsBehindItsOwner) {
    Duel duel;
    const std::int32_t id = duel.Skill("totalFrame=9");
    for (const auto& [offset_SN, aim_SN] : {std::pair(-20000, -20000), std::pair(20000, 0)}) {
        UnitAction& action = duel.hero->GetAction(id);
        action.SetTarget(duel.foe, 0, 0, 0);
        action.SetDirection(Direction::left, offset_SN);
        duel.hero->ChangeAction(action, true);
        duel.Step();
        EXPECT_EQ(action.snapshot->targetX_SN, aim_SN);
        EXPECT_EQ(duel.hero->direction(), Direction::left);
    }
}

// The card adds 20 to the hero's attack of 10. The one event then does three times the usual
// damage, which HitSteps reports as three entries for step 1.
TEST(UnitAction, CardAttributesCountForItsHitsOnly) {
    Duel duel;
    UnitAction& action = duel.hero->GetAction(duel.Skill(Format("frameEventList=[{0}]", duel.HitAt(0))));
    action.cardPropertyDic.Set(PropertyUnit(Attribute::Atk)).SetValue(200000, NumType::Number);
    action.cardPropertyDic.Set(PropertyUnit(Attribute::MakeHealMultiplier, true)).SetValue(15000, NumType::Number);
    duel.hero->ChangeAction(action, true);
    EXPECT_THAT(duel.HitSteps(*duel.foe, 3), ElementsAre(1, 1, 1));
    EXPECT_EQ(duel.hero->property().GetValueSN(Attribute::Atk), 100000);
    // The multiplier is taken out by multiplying with its reciprocal, cut to four decimals, so a
    // rounding loss of 0.0001 stays behind instead of an exact 10000.
    EXPECT_EQ(duel.hero->property().GetValueSN(Attribute::MakeHealMultiplier), 9999);  // 1.5 times 0.6666
}

// Everything that can be set on an action is given an unusual value, so that a leftover would show
// in the second use. The cap of 1 ends the first use after two steps, within the three that are
// run.
TEST(UnitAction, AReusedOneKeepsNothingOfItsLastUse) {
    Duel duel;
    const std::int32_t id = duel.Skill(Format("totalFrame=5 frameEventList=[{0}]", duel.HitAt(3)));
    UnitAction& first = duel.Play(id);
    first.SetIsSkill(true);
    first.SetFrameMax(1);
    first.SetDirection(Direction::left, -5);
    first.SetSkillLv(nullptr, 4);
    first.isLeaderCard = first.isClearEnergy = first.isUseSingleTarget = true;
    first.startBuffs.push_back({duel.damage, 1});
    first.AddHitBuffAfterDamage(duel.damage);
    duel.Step(3);

    // Counted before the action is taken again: an unchanged count at the end shows that the
    // second use made no new frame events.
    const std::size_t events = Peers().frameEventFactory->ProductCount();
    UnitAction& second = duel.hero->GetAction(id);
    // The checks below mean something only if this is the very same object, so the test stops here
    // otherwise.
    ASSERT_EQ(&second, &first);
    EXPECT_FALSE(second.GetIsSkill() || second.isUseFixedDirection() || second.isLeaderCard || second.isClearEnergy ||
                 second.isUseSingleTarget);
    EXPECT_EQ(second.skillLv(), 1);
    EXPECT_EQ(second.TargetX_SN(), 0);
    EXPECT_EQ(second.TargetUniqueId(), "");
    EXPECT_EQ(second.GetCurrentActionLevel(), -1);
    EXPECT_THAT(second.startBuffs, IsEmpty());
    duel.hero->ChangeAction(second, true);
    // A leftover cap would move the hit to step 2, and a leftover hit buff would add damage, so a
    // single 4 rules out both.
    EXPECT_THAT(duel.HitSteps(*duel.foe, 9), ElementsAre(4));
    EXPECT_EQ(Peers().frameEventFactory->ProductCount(), events);
}

// All 150 actions of a round are held at once before any goes back, so one round can't serve
// itself from its own returns. The state count after the first round is the reference, and three
// more rounds must not raise it.
TEST(UnitAction, MoreThanThePoolTakesReuseTheMemoryOfTheirStates) {
    Duel duel;
    const std::int32_t id = duel.Skill(Format("totalFrame=5 frameEventList=[{0}]", duel.HitAt(3)));
    std::vector<std::size_t> states;
    for (int round = 0; round < 4; ++round) {
        std::vector<UnitAction*> actions;
        for (int i = 0; i < 150; ++i) actions.push_back(&duel.hero->GetAction(id));
        for (UnitAction* action : actions) action->Recycle();
        duel.Step(2);
        states.push_back(Peers().stateFactory->ProductCount());
    }
    EXPECT_EQ(states.back(), states.front());

    std::vector<UnitAction*> actions;  // the last ones have states that were set up again
    for (int i = 0; i < 150; ++i) actions.push_back(&duel.hero->GetAction(id));
    duel.hero->ChangeAction(*actions.back(), true);
    EXPECT_THAT(duel.HitSteps(*duel.foe, 9), ElementsAre(4));
}

// The faulty rows can be written without an error; it comes only when a skill using them is made
// and played. The message has to lead a table author to the record and column at fault.
TEST(UnitAction, MistakesInTablesNameRecordAndColumn) {
    Duel duel;
    const std::int32_t lostEvent = duel.Row("UnitState", "actionLevel=Stand frameEventList=[10599999]");
    const std::int32_t noLevel = duel.Row("UnitState", "actionLevel=Leap");
    const std::pair<std::int32_t, std::string> cases[] = {{10299999, "stateIdList"},
                                                          {lostEvent, Format("({0})] frameEventList", lostEvent)},
                                                          {noLevel, "actionLevel: \"Leap\""}};
    for (const auto& [state, message] : cases) {
        const std::string columns = Format("stateIdList=[{0}]", state);
        EXPECT_THAT(Thrown([&] { duel.Play(duel.Skill("", columns)); }), HasSubstr(message));
    }
    const std::int32_t action = duel.Skill("");
    // The row still exists after the battle has ended, so it is the missing battle and not a
    // missing record that makes the factory throw.
    duel.End();
    BattlePeers::Unbind();
    EXPECT_THAT(Thrown([&] { CBus::Instance().GetFactory("UnitActionFactory")->Produce(action); }),
                HasSubstr("only be produced in a battle"));
}

// Between two key frames the result is the elapsed share of their difference. For y, frame 5 gives
// 50000 * 5 / 10 = 25000 and frame 15 gives (0 - 50000) * 5 / 10 = -25000. Past the last key frame
// its own value is returned, 7 for x. The calls depend on their order, as asking for y at a frame
// uses that frame up for x.
TEST(UnitState, MovesItsUnitAlongTheKeyFrames) {
    Duel duel;
    const auto stateWith = [&](std::string_view columns) -> UnitState& {
        return *duel.Play(duel.Skill(Format("totalFrame=30 {0}", columns))).currentState;
    };
    UnitState& jump = stateWith("keyFrameList=[0; 10 x_SN=30000 y_SN=50000; 20 x_SN=7]");
    EXPECT_EQ(jump.GetZeroYOffset(5), 25000);
    EXPECT_EQ(jump.GetZeroXOffset(5), 0);  // the axes share the cached frame
    EXPECT_EQ(jump.GetZeroYOffset(15), -25000);
    EXPECT_EQ(jump.GetZeroXOffset(25), 7);
    duel.hero->SetDirection(Direction::left);
    // Facing left mirrors x: 30000 * 2 / 10 becomes -6000. The frame may also go back, here from
    // 25 to 2.
    EXPECT_EQ(jump.GetZeroXOffset(2), -6000);
    // The division cuts off, 10000 * 2 / 3 = 6666. Two key frames on the same frame leave no
    // length to divide by, and the later one's value is taken.
    EXPECT_EQ(stateWith("keyFrameList=[0; 3 y_SN=10000]").GetZeroYOffset(2), 6666);
    EXPECT_EQ(stateWith("keyFrameList=[2; 2 y_SN=9]").GetZeroYOffset(2), 9);

    // These offsets jump at their frames and hold until the next entry, with 0 before the first.
    // Their column is in whole units, so 1 reads back as 10000, while the key frames above take
    // the fixed-point number itself.
    UnitState& steps = stateWith("isYChange=true offsetYList=[3 offsetY_SN=1; 6 offsetY_SN=2]");
    EXPECT_THAT((std::vector{steps.GetOffsetYSN(2), steps.GetOffsetYSN(3), steps.GetOffsetYSN(9)}),
                ElementsAre(0, 10000, 20000));
}

// The foe is placed on the left, so the hero turns and the effect's x offset of 1 comes out as -1.
// A play lasts three steps: the first two show frames 0 and 1 with sound 8, the third shows frame
// 2 with sound 7 and the effect. The second round must match, as triggers start afresh with each
// play.
TEST(UnitState, ShowsEffectsAndSoundsAtTheirFramesOnEachPlay) {
    Duel duel;
    const std::int32_t state = duel.Row("UnitState",
                                        "actionLevel=NormalSkill totalFrame=2 effectList=[{0} triggerFrame=2 offsetX=1 "
                                        "offsetY=0.5] soundList=[7 triggerFrame=2; 8 triggerFrame=0]",
                                        duel.Effect("spark"));
    duel.Place(*duel.foe, -5, Direction::right);
    duel.Play(duel.Skill("", Format("stateIdList=[{0} bPlayTimes=true timesRate_SN=2]", state)));
    for (int play = 0; play < 2; ++play) {
        duel.Step(2);
        EXPECT_EQ(duel.TakeShown(), "sound 8\n");
        duel.Step();
        EXPECT_EQ(duel.TakeShown(), "sound 7\nspark at -1 0.5 -3 left owned\n");
    }
}

TEST(UnitState, ACriticalUseAddsOrReplacesEvents) {
    Duel duel;
    // This state is never played; it only lends its parsed event list to the records below.
    const std::int32_t critical = duel.Row("UnitState", "actionLevel=Stand frameEventList=[{0}]", duel.HitAt(1));
    const auto hits = [&](bool isCrit, bool isOnlyCrit) {
        const std::int32_t state =
            duel.Row("UnitState", "actionLevel=NormalSkill totalFrame=5 frameEventList=[{0}]", duel.HitAt(3));
        CABase& record = *Peers().stateFactory->GetCA(state);  // only scripts give these fields a column
        record.SetValue("frameCritEventList", Peers().stateFactory->GetCA(critical)->GetValue("frameEventList"));
        record.SetValue("isOnlyCritEvent", isOnlyCrit);
        // The critical chance is either 1 or 0, so nothing is left to luck. A critical damage of 0
        // keeps such a hit as strong as a plain one, so that HitSteps counts it once.
        duel.hero->property().SetAttributeBase(isCrit ? 10000 : 0, Attribute::Cri, NumType::Number);
        duel.hero->property().SetAttributeBase(0, Attribute::CriDamage, NumType::Number);
        duel.Play(duel.Skill("", Format("stateIdList=[{0}]", state)));
        return duel.HitSteps(*duel.foe, 8);
    };
    EXPECT_THAT(hits(false, false), ElementsAre(4));
    EXPECT_THAT(hits(true, false), ElementsAre(2, 4));
    EXPECT_THAT(hits(true, true), ElementsAre(2));
    // With isOnlyCritEvent the normal list is dropped even when the use isn't critical, so nothing
    // fires at all.
    EXPECT_THAT(hits(false, true), IsEmpty());
}

// The script moves the wave by hand from 4 to 5 and hits before any step runs, so its 10 points
// are already gone when HitSteps starts. The bullet starts at 3 and reaches the foe at 5 in step
// 2. The action is only queued on the controller, so its event at frame 4 lands in step 6, one
// later than after a direct Play.
TEST(UnitAction, ScriptsAimQueueAndInspectActions) {
    Duel duel;
    duel.RunLua(Format(R"(
        local bus = Game.CBus.Instance
        local hits = bus:GetManager("HitTestManager")
        local hero = hits:HitTestRectReturnAll(0, 10000, 0, 0, 7, 1, nil, false, false)[1]
        local foe = hero.controller.Target
        assert(not hits:IsAlly(hero, foe) and foe.hitRect.left_SN == 45000)

        local action = hero:GetAction({0})
        action.actionData:SetSkillParamSN({{A = 30000}})
        assert(action.actionData:GetValueSN("A", true) == 30000)
        hero.controller:SetAction(action, nil, 3, foe, 0, 0, 0, "", false, -1)
        assert(hero.controller.setAction == action and action.skillLv == 3 and action.TargetX_SN == 50000)

        local bullet = bus:GetFactory("BulletFactory"):Produce({1})
        bullet:SetOwner(hero)
        bullet:SetPositionSN(30000, 10000, -30000)
        bullet:SetSnapshot(hero.currentAction.snapshot)
        bullet:SetTarget(foe, 0, 0, 0, 6)
        bullet:SetBuffId({2})
        assert(bullet.x_SN == 30000 and bullet.Owner == hero)

        local wave = bus:GetFactory("BulletFactory"):Produce({3})
        wave:SetOwner(hero)
        wave:SetPositionSN(40000, 10000, -30000)
        wave:SetSnapshot(hero.currentAction.snapshot)
        wave:SetTarget(nil, 0, 0, 0, 6)
        wave:SetBuffId({2})
        wave:Move()
        wave:HitTest()
        wave:HandleHitTarget()
        assert(wave.x_SN == 50000 and foe.property:GetValueSN("CurrentHp") == 9900000)
        wave:Recycle())",
                       duel.Skill(Format("totalFrame=9 frameEventList=[{0}]", duel.HitAt(4))),
                       duel.Row("BulletWithTarget", "speedX_SN=1"), duel.damage,
                       duel.Row("BulletWave", "speedX_SN=1 durationFrame=9")));
    EXPECT_THAT(duel.HitSteps(*duel.foe, 9), ElementsAre(2, 6));
    // An action straight from the factory has no owner yet, and calling into it from a script must
    // give a readable error that names the class.
    EXPECT_THAT(
        Thrown([&] {
            duel.RunLua(Format("Game.CBus.Instance:GetFactory('UnitActionFactory'):Produce({0}):HandleSnapShot(false)",
                               duel.Skill("")));
        }),
        AllOf(HasSubstr("UnitAction"), HasSubstr("has no owner")));
}

}  // namespace
}  // namespace rail::battle
