/*
 * Checks what the frame events of an action do when they fire, and which units a rectangle
 * overlaps. A typical test makes a row for an event, lets FireEventOnce play a skill with it, and
 * then calls Step, because the event takes effect in the step and not in the play. Results are
 * read from health, buff levels, flying bullets or HitSteps, which lists the steps in which a unit
 * was hit.
 */
#include <gmock/gmock.h>

#include "base/text/number_text.h"
#include "battle/actions/hit_test_manager.h"
#include "battle/buffs/buff_system.h"
#include "battle/bullets/bullet_base.h"
#include "battle/events.h"
#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "data/framework/factory_base.h"
#include "tests/battle/duel.h"
#include "tests/battle/thrown.h"
#include "ui/media/video_manager.h"

namespace rail::battle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The hero plays a skill that targets all enemies, with the event at frame 0.
void FireEventOnce(Duel& duel, std::int32_t eventId, std::string_view entry = "", std::string_view action = "") {
    // The 99 frames keep the action running after the event. The caller's action columns come
    // last, so that isUseTargetFilter=false there overrides the true before it.
    duel.Play(duel.Skill(Format("totalFrame=99 frameEventList=[{0} triggerFrame=0 {1}]", eventId, entry),
                         Format("isUseTargetFilter=true halfWidth_SN=20 condition=All {0}", action)));
}

std::vector<BulletBase*> FlyingBullets() {
    std::vector<BulletBase*> bullets;  // oldest first
    for (Product* product : Peers().bulletFactory->productList()) {
        // productList has the newest in front and still contains recycled products, so these are
        // skipped and the rest is turned round.
        if (!product->isRecycled) bullets.insert(bullets.begin(), static_cast<BulletBase*>(product));
    }
    return bullets;
}

TEST(HitTestManager, FindsWhatOverlapsBySideAndVisibility) {
    Duel duel;
    Unit* const foe = duel.foe;
    Unit* const hidden = &duel.AddUnit(2, 8);
    Unit* const ghost = &duel.AddUnit(2, 9);
    Unit* const neutral = &duel.AddUnit(3, -4);
    duel.Kill(duel.AddUnit(2, 10));
    hidden->isInvisible = true;
    ghost->isCantBeHit = true;
    // This is 99 metres away in depth, and yet the wide queries below expect the unit: depth plays
    // no part in the overlap.
    neutral->z_SN = 990000;
    const UnitList ignored{foe};
    constexpr std::int64_t wide = 200000;
    // The fifth number is a set of teams: 1, 2 and 4 stand for teams 1, 2 and 3, so 5 finds hero
    // and neutral. The first flag drops invisible units unless the side asking is their own; the
    // second brings them back, along with those that can't be hit. The foe's left edge is at
    // 45000, so 35000 + 10000 only touches it, while 35001 + 10000 overlaps. Its top is at 20000.
    const std::pair<HitQuery, UnitList> cases[] = {
        {{0, 0, wide, wide, 7}, {duel.hero, foe, hidden, neutral}},
        {{0, 0, wide, wide, 5}, {duel.hero, neutral}},
        {{0, 0, wide, wide, 0}, {}},
        {{0, 0, wide, wide, 2, Enum_Unit::Side::Team1, ignored}, {hidden}},
        {{0, 0, wide, wide, 2, Enum_Unit::Side::Team1, {}, true}, {foe}},
        {{0, 0, wide, wide, 2, Enum_Unit::Side::Team1, {}, true, true}, {foe, hidden, ghost}},
        {{0, 0, wide, wide, 2, Enum_Unit::Side::Team2, {}, true}, {foe, hidden, ghost}},
        {{35000, 10000, 10000, 0, 2}, {}},  // edges that only touch
        {{35001, 10000, 10000, 0, 2}, {foe}},
        {{50000, 20000, 0, 0, 2}, {}},
        {{50000, 19999, 0, 0, 2}, {foe}},
    };
    int number = 0;
    for (const auto& [query, units] : cases) {
        EXPECT_EQ(Peers().hitTests->HitTestRectReturnAll(query), units) << "case " << number++;
    }
}

TEST(FrameEventAttack, HitsInFrontOfItsOwnerWithOneSound) {
    Duel duel;
    Unit& second = duel.AddUnit(2, 5.5);
    Unit& behind = duel.AddUnit(2, -5);
    const std::int32_t event = duel.Row("FrameEventAttack", "buffId={0} hitSoundID=9", duel.damage);
    // Returns the health of the three units and what was shown since the last strike. Health isn't
    // reset in between, so 990 in the second result means no new hit.
    const auto strike = [&](std::string_view entry) {
        FireEventOnce(duel, event, entry);
        duel.Step();
        return Format("{0} {1} {2} {3}", duel.Hp(*duel.foe), duel.Hp(second), duel.Hp(behind), duel.TakeShown());
    };
    EXPECT_EQ(strike("x_SN=5 y_SN=1 wHalf_SN=1"), "990 990 1000 sound 9\n");
    // The box reaches from 2 to 4 in height and only touches the tops of the units at 2.
    EXPECT_EQ(strike("x_SN=5 y_SN=3 wHalf_SN=1 hHalf_SN=1"), "990 990 1000 ");
    duel.hero->SetDirection(Direction::left);
    // Facing left mirrors x_SN to -5, which reaches the unit behind.
    EXPECT_EQ(strike("x_SN=5 y_SN=1 wHalf_SN=1"), "990 990 990 sound 9\n");
}

TEST(FrameEventAddBuff, ChoosesAmongTheActionsTargets) {
    // marked lists, by index, the enemies that get MarkTarget; Random then chooses among these
    // only. hit has one digit for each enemy, its buff level. draws counts the random numbers
    // used: a single candidate needs none.
    struct Case {
        const char* rule;
        const char* action;
        std::vector<int> marked;
        const char* hit;  // which of three enemies
        int draws;
    };
    // With the seed 0 the next draw is 2345.
    const Case cases[] = {
        {"OneEach", "", {}, "111", 0},
        {"OneByOne", "", {}, "100", 0},
        {"OneByOne", "isUseTargetFilter=false", {}, "000", 0},
        {"CurrentTarget", "targetType=EnemyExceptSelf", {}, "010", 0},
        {"CurrentTarget", "isUseTargetFilter=false", {}, "100", 0},
        {"Random", "", {}, "100", 1},
        {"Random", "isUseTargetFilter=false", {}, "000", 0},
        {"Random", "", {2}, "001", 0},
        {"Random", "", {1, 2}, "010", 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1} {2} marked", c.rule, c.action, c.marked.size()));
        Duel duel;
        Unit* const enemies[] = {duel.foe, &duel.AddUnit(2, 7), &duel.AddUnit(2, 9)};
        for (const int index : c.marked) duel.Mark(*enemies[index], SpecialEffect::MarkTarget);
        const std::int32_t mark = duel.Row("BuffSustain", "bForever=true");
        FireEventOnce(duel, duel.Row("FrameEventAddBuff", "buffId={0} targetType={1}", mark, c.rule), "", c.action);
        // Seeded after the setup, so that the first draw in the step is the known one. It picks
        // the first candidate: enemy 0 of three, or enemy 1 if 1 and 2 are marked.
        SRandom::Init(0);
        EXPECT_EQ(duel.DrawsIn([&] { duel.Step(); }), c.draws);
        std::string hit;
        for (Unit* enemy : enemies) hit += ToText(enemy->buffSystem().GetBuffLevel(mark));
        EXPECT_EQ(hit, c.hit);
    }
}

TEST(FrameEvent, StopsOnceItsActionIsGone) {
    struct Interrupter : Object {
        void OnKilled(Unit*) { duel->hero->ChangeAction(BaseAction::Stun, true); }
        Duel* duel = nullptr;
    } interrupter;
    Duel duel;
    // The listener is declared before the duel and so outlives it, which is why the pointer is set
    // here.
    interrupter.duel = &duel;
    Peers().events->AddListener(Events::UnitKilled, interrupter, &Interrupter::OnKilled);
    // This is 5 health, less than the 10 of a single hit, so the first execution kills, and the
    // stun replaces the action in the middle of its events.
    duel.foe->property().SetAttributeBase(50000, Attribute::CurrentHp, NumType::Number);
    Unit& spared = duel.AddUnit(2, 7);
    duel.Play(
        duel.Skill(Format("totalFrame=0 frameEventList=[{0}{1}]", duel.HitAt(0, "excuteTimes=3"), duel.HitAt(5))));
    EXPECT_THAT(duel.HitSteps(spared, 2), IsEmpty());
    EXPECT_FALSE(duel.foe->isAlive);
    EXPECT_EQ(duel.hero->currentAction->actionLevel(), 40);
}

TEST(FrameEventAddBuffToSelf, GivesTheBuffToItsOwner) {
    Duel duel;
    FireEventOnce(duel, duel.Row("FrameEventAddBuffToSelf", "buffId={0}", duel.damage));
    EXPECT_THAT(duel.HitSteps(*duel.hero, 2), ElementsAre(1));
    EXPECT_EQ(duel.Hp(*duel.foe), 1000);
}

TEST(FrameEventCreateBullet, FiresOneBulletPerChosenTarget) {
    Duel duel;
    Unit* const second = &duel.AddUnit(2, 7);
    const std::int32_t homing = duel.Row("BulletWithTarget", "speedX_SN=0.1");
    const std::int32_t thrown = duel.Row("BulletToGround", "speedX_SN=0.1");
    const auto targets = [&](std::int32_t bullet, std::string_view columns) {
        // Leaves only the bullets of this call for the lists below.
        for (BulletBase* old : FlyingBullets()) old->Recycle();
        FireEventOnce(duel,
                      duel.Row("FrameEventCreateBullet", "bulletId={0} buffId={1} condition=All {2}", bullet,
                               duel.damage, columns),
                      "x_SN=1 y_SN=2", "isSkill=true");
        duel.Step();
        UnitList aimedAt;
        for (const BulletBase* made : FlyingBullets()) aimedAt.push_back(made->Target());
        return aimedAt;
    };
    EXPECT_THAT(targets(homing, "targetType=OneEach"), ElementsAre(duel.foe, second));
    EXPECT_EQ(FlyingBullets()[0]->lastPosition, Metres(1, 2, -2.999));  // it has moved in the step that made it
    EXPECT_TRUE(FlyingBullets()[0]->isSkill);
    // With a filter of its own the event chooses targets afresh, not from those of the action.
    EXPECT_THAT(targets(homing, "targetType=OneEach isUseTargetFilter=true targetFilterType=Self"),
                ElementsAre(duel.hero));
    EXPECT_THAT(
        targets(homing, "targetType=OneEach isUseTargetFilter=true targetFilterType=EnemyExceptSelf halfWidth_SN=3"),
        ElementsAre(second));
    // Nobody is in team 3, so the filter finds nothing and the current target is used.
    EXPECT_THAT(targets(homing, "targetType=CurrentTarget isUseTargetFilter=true targetFilterType=OnlyTeam3"),
                ElementsAre(duel.foe));
    EXPECT_THAT(targets(homing, "targetType=FixedPosition"), IsEmpty());

    // offSetX_SN counts from the centre of the fight area, so this aims at x = 7, where the second
    // enemy stands.
    const double offset = 7 - static_cast<double>(Peers().levels->GetFightAreaCenterX_SN()) / 10000;
    EXPECT_THAT(targets(thrown, Format("targetType=FixedPosition offSetX_SN={0} offSetZ_SN=-4", offset)),
                ElementsAre(nullptr));
    // From x = 1 to 7 at 0.1 a step takes 60 steps, and the first was run in targets.
    EXPECT_THAT(duel.HitSteps(*second, 70), ElementsAre(59));

    EXPECT_THAT(Thrown([&] { targets(11299999, ""); }), HasSubstr("bulletId"));
}

TEST(FrameEventPlayMovie, HandsItsRecordToTheVideoManager) {
    struct Videos : ui::VideoManager {
        // Records what it is given instead of playing it. The numbers 1 to 5 differ, so two
        // swapped fields would show.
        void Play(const String& path, const PlayOptions& o) override {
            played = Format("{0} {1} {2} {3} {4} {5} {6} {7}", path, o.fadeInFrame, o.duration, o.fadeOutFrame,
                            o.pauseStartFrame, o.pauseFrame, o.layer, o.isStopBGM);
        }
        std::string played;
    };
    Duel duel;
    CBus::Instance().RegManager(Make<Videos>());
    FireEventOnce(duel, duel.Row("FrameEventPlayMovie",
                                 "moviePath=Cut fadeInFrame=1 duration=2 fadeOutFrame=3 pauseStartFrame=4 pauseFrame=5 "
                                 "layerType=MovieLayerFront"));
    duel.Step();
    EXPECT_EQ(CBus::Instance().Get<Videos>().played, "Cut 1 2 3 4 5 MovieLayerFront True");
}

}  // namespace
}  // namespace rail::battle
