/*
 * Checks buffs that carry a value worn down by hits, the cap on single hits and the shaking of a
 * struck unit. The buffs sit on the foe, Points rows hit it, and Lost returns the health that went
 * missing during the hit. Most results are therefore the hit minus what was absorbed, plus what
 * the buff's own answer adds.
 */
#include "battle/buffs/units/shields.h"

#include "battle/view/unit_view_base.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class Shields : public BuffDuel {
protected:
    // FixedValue makes the buff worth exactly the given points per level, whatever the attributes
    // of the caster.
    std::int32_t Worth(const char* kind, int points, const std::string& columns = "") {
        return Lasting(kind, "source=FixedValue skillRateFactorSN={0} {1}", points, columns);
    }
    // The foe must hold the buff and it must be of a kind with a value, as both results are
    // dereferenced unchecked.
    BuffSustainWithValue& Valued(std::int32_t id) { return *Held(id)->AsValueSustain(); }
};

TEST_F(Shields, TheOldestAbsorbsFirstAndOnlyTheFirstAndLastAreAnnounced) {
    Hear(Events::GetShield, "get");
    Hear(Events::ShieldAbsorb, "absorb");
    Hear(Events::LoseShield, "lose");
    const int big = Worth("BuffShield", 50, "level=2 levelMax=2");
    const int small = Worth("BuffShield", 50, Format("hitEffect={0}", Effect("spark")));
    Give(big), Give(small);
    // The big shield is worth 50 at level 2, so 100. Of the 120 points it takes 100 and ends, and
    // the small one takes 20, leaving 30 of 50, or 6000 in ten-thousandths. The absorption is
    // announced once with the total.
    EXPECT_EQ(Lost(Points(120)), 0);
    EXPECT_TRUE(Held(big)->IsEnd());
    EXPECT_EQ(Valued(small).GetSEValuePercentSN(), 6000);
    EXPECT_EQ(TakeShown(), "spark at 5 1 -3.5 left owned\n");
    Step();
    // The last 30 absorb part of 45 and 15 get through. Only now is the loss announced, as no
    // shield is left.
    EXPECT_EQ(Lost(Points(45)), 15);
    Step();
    EXPECT_EQ(TakeHeard(), "get absorb(120) absorb(30) lose ");
}

TEST_F(Shields, AStaggerBarWearsDownWithoutAbsorbing) {
    const int bar = Worth("BuffEnergyBar", 300, Format("dispelEffectList=[{0} targetType=Owner]", Points(1)));
    Give(bar);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Lost(Points(120)), 120);
    // Three full hits of 120 against 300 leave -60; the value is not clamped at zero. The list
    // that runs at the end costs the hero a single point.
    EXPECT_EQ(Valued(bar).seValue_SN(), -600000);
    EXPECT_TRUE(Held(bar)->IsEnd());
    EXPECT_EQ(Hp(*hero), 999);
}

TEST_F(Shields, ADispelListThatHitsTheCarrierRunsOnce) {
    // The 7 points strike the unit whose bar or shield is just breaking. Running the list again
    // for that hit would never stop.
    const std::string backfires = Format("dispelEffectList=[{0}]", Points(7));
    Give(Worth("BuffEnergyBar", 30, backfires));
    EXPECT_EQ(Lost(Points(50)), 50 + 7);
    Give(Worth("BuffShield", 30, backfires));
    EXPECT_EQ(Lost(Points(50)), 20 + 7);
    EXPECT_EQ(errors, "");
}

TEST_F(Shields, AStrongShieldCapsSingleHits) {
    struct Case {
        std::string columns;
        int hit, lost, code;
    };
    const std::string answers = Format("skillParamSN=0.3 buffId={0}", Points(1));
    // The cap is 0.3 of 1000 health. A hit of 250 stays below it and draws no answer, 400 is cut
    // to 300 and the answering buff adds 1. When immune the hit costs nothing but that 1 and
    // stops. A cap of 0.1 points still lets 1 through.
    const Case cases[] = {
        {answers, 250, 250, branch::all},
        {answers, 400, 300 + 1, branch::all},
        {answers + " isImmune=true", 400, 1, branch::stop},
        {"skillParamSN=0.0001", 400, 1, branch::all},
    };
    for (const Case& c : cases) {
        Give(Lasting("BuffStrongShield", "{0}", c.columns));
        EXPECT_EQ(Lost([&] { EXPECT_EQ(Give(Points(c.hit)), c.code); }), c.lost) << c.columns;
        buffs().Clear();
    }
}

TEST_F(Shields, AHitStaggerSwingsTheViewAndGivesWayToSkills) {
    struct ShakenView : UnitViewBase {
        // Adding 0.0 turns a negative zero into a plain one, which would otherwise be printed with
        // a sign.
        void ShakeView(double offsetX) override { offsets += Format("{0:0.#} ", offsetX + 0.0); }
        std::string offsets;
    } view;
    const auto shake = [&](const char* columns) {
        foe->view = &view;
        Give(Row("BuffStrikeShake", "durationFrame=8 shakeOffsetX=0.3 {0}", columns));
        for (int i = 0; i < 10; ++i) foe->UpdateBuff();
        foe->view = nullptr;
        return std::exchange(view.offsets, {});
    };
    // Each frame moves the view by 0.3 / 3 = 0.1. Eight values belong to the eight frames, and the
    // closing 0 puts the view back. With shakeLastFrame=0 there is no swing to divide, and only
    // that closing call remains.
    EXPECT_EQ(shake("shakeLastFrame=3"), "0.1 0.2 0.3 0.3 0.2 0.1 0 0.1 0 ");
    EXPECT_EQ(shake("shakeLastFrame=0"), "0 ");

    Play(Skill("totalFrame=50"));
    const int stagger = Lasting("BuffStrikeShake");
    Take(stagger);
    EXPECT_TRUE(hero->buffSystem().GetSpecifiedBuff(stagger)->IsEnd());
}

}  // namespace
}  // namespace rail::battle
