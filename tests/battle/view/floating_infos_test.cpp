/*
 * Checks the numbers that float over units: which style a hit gets, where its digits stand, how
 * long they last, and how the hits of one action are summed. The fixture creates a glyph row for
 * each digit and builds number styles on top of them. Tests then cause hits or call the info
 * manager directly, and read the result back from the sprites on the screen. The sprites' names
 * serve as the text, so the digit images must be named after their digits.
 */
#include "battle/view/info/floating_infos.h"

#include "engine/render/sprite_renderer.h"
#include "records/battle_info_base_ca.h"
#include "tests/battle/view/staged_test.h"

namespace rail::battle {
namespace {

class FloatingInfos : public StagedTest {
protected:
    FloatingInfos() {
        for (int digit = 0; digit < 10; ++digit) {
            // The digit 1 is narrower than the rest, so that spacing by width can be told from
            // even spacing.
            const std::int32_t glyph =
                Row("BattleTextBase", "resStr=UI/Battle/Glyphs/{0} width={1}", digit, digit == 1 ? 10 : 30);
            _digits += Format("num{0}Id={1} ", digit, glyph);
        }
    }

    std::int32_t Style(const std::string& columns = "", std::string_view kind = "伤害数字") {
        return Row(kind, "{0} prefab=UI/Battle/Number scaleStart=1 {1}", _digits, columns);
    }
    // From left to right.
    static std::vector<engine::SpriteRenderer*> Glyphs() {
        // The search starts at the area's parent, so numbers in its sibling areas are found too.
        const engine::GameObject& all = Peers().screen->battleInfoAreaNA().Parent()->Owner();
        auto shown = all.GetComponentsInChildren<engine::SpriteRenderer>();
        std::ranges::sort(shown, {}, [](const auto* glyph) { return glyph->GetTransform().Position().x; });
        return shown;
    }
    // Joins the glyphs by position alone, so the digits of overlapping numbers would mix.
    static std::string Shown() {
        std::string text;
        for (const engine::SpriteRenderer* glyph : Glyphs()) text += glyph->sprite->name;
        return text;
    }

private:
    std::string _digits;
};

TEST_F(FloatingInfos, AHitShowsItsNumberWhichRisesAndGoes) {
    Config("battleInfoEnemyRAId={0}", Style("interval=5 duration=1 moveStartTime=0.25 moveDuration=0.5 "
                                            "moveDistanceY=80 offsetYMin=200 offsetYMax=200"));
    Cast(Damage("skillRateFactorSN=21.4"), *hero, *foe);
    ASSERT_EQ(Shown(), "214");
    const auto placeOf = [](std::size_t glyph) { return Glyphs().at(glyph)->GetTransform().Position(); };
    // An offset of 200 is 2 units in the world. Neighbouring digits stand half of each width plus
    // the interval apart: (30 + 10) / 2 + 5 is 25, or 0.25 units.
    EXPECT_THAT(placeOf(0), IsAt(5, 2, infoDepth));
    EXPECT_THAT(placeOf(1), IsAt(5.25, 2, infoDepth)) << "narrow digits stand closer";
    EXPECT_THAT(placeOf(2), IsAt(5.5, 2, infoDepth));

    control().Pause(true);
    // Seventy frames outlast the duration of one second.
    Frames(70);
    EXPECT_EQ(Shown(), "") << "a pause doesn't hold numbers";
    control().Pause(false);

    Cast(Damage("skillRateFactorSN=0.7"), *hero, *foe);
    EXPECT_EQ(Shown(), "7");
    EXPECT_THAT(placeOf(0), IsAt(5, 2, infoDepth));
    // The rise ends after 0.75 seconds, or 45 frames, so at 50 the number has gone up its full 80
    // and is still shown.
    Frames(50);
    EXPECT_THAT(placeOf(0), IsAt(5, 2.8, infoDepth));
    // One product for two numbers: the second hit reused the object of the first.
    EXPECT_EQ(CBus::Instance().GetFactory("BattleInfoFactory")->ProductCount(), 1u);
    EXPECT_EQ(errors, "");
}

TEST_F(FloatingInfos, TheStyleFollowsTheSideAndTheKindOfHit) {
    const std::int32_t crit = Style(), normal = Style(Format("critInfo={0}", crit)), skill = Style(), real = Style();
    const std::int32_t heal = Style(), heavy = Style(), crushing = Style(), ours = Style();
    Config(
        "battleInfoEnemyNAId={0} battleInfoEnemySAId={1} battleInfoEnemyRAId={2} battleInfoEnemyHAId={3} "
        "battleInfoEnemyBAList=[{4} rangeSN=2; {5} rangeSN=5] battleInfoAllyNAId={6}",
        normal, skill, real, heal, heavy, crushing, ours);
    constexpr auto foes = Enum_Unit::Side::Team2;
    // The order of choice shows in the cases. Heal and real damage come first, then the ratio of
    // damage to attack, then skill before critical. 199 to 100 stays below the 2 of the list, 200
    // reaches it, and 900 passes the 5. Environment damage and an attack of zero skip the ratio,
    // and a side without a configured style gets no number.
    const std::pair<NumberStyle, std::int32_t> cases[] = {
        {{.side = foes, .damageSN = 199, .atkSN = 100}, normal},
        {{.side = foes, .crit = true, .atkSN = 100}, crit},
        {{.side = foes, .skill = true, .crit = true, .atkSN = 100}, skill},
        {{.side = foes, .skill = true, .damageSN = 200, .atkSN = 100}, heavy},
        {{.side = foes, .damageSN = 900, .atkSN = 100}, crushing},
        {{.side = foes, .isEnv = true, .damageSN = 900, .atkSN = 100}, normal},
        {{.side = foes, .damageSN = 900, .atkSN = 0}, normal},
        {{.side = foes, .dmgType = DamageType::Real, .damageSN = 900, .atkSN = 100}, real},
        {{.side = foes, .dmgType = DamageType::Heal, .damageSN = 900, .atkSN = 100}, heal},
        {{.damageSN = 900, .atkSN = 100}, ours},
        {{.dmgType = DamageType::Heal}, -1},
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        const FloatingInfo* number = Peers().infos->CreateNumber(cases[i].first);
        EXPECT_EQ(number == nullptr ? -1 : number->ca().id, cases[i].second) << i;
    }
    EXPECT_EQ(Peers().infos->CreateNumber(Row("BattleTag")), nullptr) << "a row of another kind";
}

TEST_F(FloatingInfos, TheHitsOfOneActionAddUpOverEachTargetUntilTheyStop) {
    Style("duration=1 moveStartTime=0.75 moveDuration=0.2", "连击数字");
    // The hits are 40 frames apart. That is less than the 45 before a total starts to move and the
    // 60 that it lasts, so each hit finds the total still in place and restarts its time.
    const std::int32_t volley = Skill(
        Format("totalFrame=100 frameEventList=[{0}{1}{2}]", HitAt(5), HitAt(45), HitAt(85)), "isUseBigNumber=true");
    Play(volley);
    Frames(95);
    EXPECT_EQ(Shown(), "30");
    EXPECT_NEAR(Glyphs().at(0)->GetTransform().Position().x, 5, 0.1);
    Frames(60);
    EXPECT_EQ(Shown(), "");
    Play(volley);
    Frames(10);
    EXPECT_EQ(Shown(), "10") << "the next use begins anew";

    Frames(60);
    Peers().infos->AddComboNum("volley", DamageType::Physic, 70000, *foe);
    Peers().infos->RemoveComboNum("volley");
    // Without the removal the 7 would still be there, as 18 frames are far fewer than its 60. The
    // skill's own hit at frame 85 falls into this span, so only the 7 is looked for.
    Frames(18);
    EXPECT_EQ(Shown().find('7'), std::string::npos) << "it was sent away";
    EXPECT_EQ(errors, "");
}

TEST_F(FloatingInfos, RunningTotalsOfOneTargetKeepClearOfEachOtherAndStayWhereTheyAre) {
    // The wide range of offsets leaves the totals room to avoid each other.
    Style("offsetXMin=-600 offsetXMax=600", "连击数字");
    const auto hit = [this](const String& action) {
        Peers().infos->AddComboNum(action, DamageType::Physic, SafeMath::IntToSafeNumber(1), *foe);
    };
    const auto places = [] {
        std::vector<float> all;
        for (const engine::SpriteRenderer* glyph : Glyphs()) all.push_back(glyph->GetTransform().Position().x);
        return all;
    };
    for (const char* action : {"a volley", "another", "a third"}) hit(action);
    const std::vector<float> before = places();
    ASSERT_EQ(before.size(), 3u);
    EXPECT_GT(before[1] - before[0], 1);
    EXPECT_GT(before[2] - before[1], 1);
    // Six hits still make a single digit, so the count of glyphs is unchanged and any difference
    // would mean that a total had moved.
    for (int i = 0; i < 5; ++i) hit("another");
    EXPECT_EQ(places(), before);
}

}  // namespace
}  // namespace rail::battle
