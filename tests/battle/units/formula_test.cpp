// The values that attacks are computed from: snapshots, and what the formulas are given.

#include "battle/units/formula.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/actions/action_data.h"
#include "battle/buffs/buff_system.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "core/bus/cbus.h"
#include "data/framework/named.h"
#include "tests/battle/thrown.h"
#include "tests/battle/units/stand_in_buffs.h"

namespace rail::battle {
namespace {

using Source = Enum_Buff::DamageSource;

// The snapshot under test is a copy of the hero's standing one, so it begins with the hero's
// attributes, among them an attack of 100000. Values are fixed-point integers in which 10000
// stands for 1.
class AttackValues : public testing::Test {
protected:
    // Each attribute is its own number in the enumeration; the attacker's are 1000 higher. The formulas check their
    // arguments against `expected`.
    void NumberAttributes() {
        for (int i = static_cast<int>(Attribute::Def); i <= static_cast<int>(Attribute::GetDamageFinalDown); ++i) {
            duel.Put(*duel.foe, static_cast<Attribute>(i), i);
            snapshot.SetAttributeBase(1000 + i, static_cast<Attribute>(i), NumType::Number, false);
        }
        // Replaces the functions in `BattleFormula` with recorders that join their own name and
        // arguments into one string and compare it with the global `expected`; a mismatch fails
        // the assert with the string that was really given. `ipairs` stops at the first nil, so a
        // missing argument cuts the string short. The fixed result of 50000 shows what the C++
        // side does to it afterwards.
        duel.RunLua(R"(
            for name in pairs(BattleFormula) do
                BattleFormula[name] = function(...)
                    local given = name
                    for _, value in ipairs{...} do given = given .. " " .. tostring(value) end
                    assert(given == expected, given)
                    return 50000
                end
            end)");
    }
    // `expected` is a Lua global that outlives the call, so it has to be set anew before the
    // formula runs.
    std::int64_t Count(DamageInput input, std::string_view expected) {
        duel.RunLua(Format("expected = '{0}'", expected));
        return Formula::CountDamageSN(input, snapshot, *duel.foe);
    }

    // Must stay the first member: the two below are initialised through its peers and its hero.
    UnitDuel duel;
    SnapshotFactory& snapshots = *Peers().snapshotFactory;
    Snapshot& snapshot = snapshots.NewSnapshotOf(duel.hero->property().snapshot());
};

TEST_F(AttackValues, EachDamageTypeGetsItsOwnModifiers) {
    NumberAttributes();
    // For these two the attribute names end in another word than the damage type, as in
    // `MakeDamageUpFreeze` for `Frozen`.
    const std::pair<const char*, const char*> irregular[] = {{"Frozen", "Freeze"}, {"Thunder", "Electric"}};
    for (int i = 0; i <= static_cast<int>(DamageType::NewDamage5); ++i) {
        const auto type = static_cast<DamageType>(i);
        // The types from `Real` to `HitHeal` go to other formulas, which the next test covers.
        if (type >= DamageType::Real && type <= DamageType::HitHeal) continue;
        std::string element = Named<DamageType>(type).Text().Str();
        for (const auto& [kind, suffix] : irregular) element = element == kind ? suffix : element;
        const auto number = [&](const char* prefix) {
            return AttributeName(std::string_view(prefix + element)).Number();
        };
        // Numbers from 1000 up to 1999 are the attacker's, smaller ones the target's. 21010 is the
        // skill rate of 20000 plus the attacker's 1010, 8988 is 10000 - 1012, and 10069 is 10000 +
        // 69 from the target. The element's own modifiers work alike: 11000 + n is 10000 plus the
        // attacker's 1000 + n. The comparison happens in the Lua assert, so the result isn't
        // looked at.
        Count({.damageType = type,
               .iAtkSN = 7,
               .skillRateFactorSN = 20000,
               .iBlockSN = 8,
               .iLvConstant = 9,
               .isIgnoreDefence = true},
              Format("CountDamage 7 21010 11011 8988 1013 {0} {1} 11067 8932 2 10069 9930 71 {2} {3} 10123 9876 8 9 "
                     "false true",
                     11000 + number("MakeDamageUp"), 9000 - number("MakeDamageDown"), 10000 + number("GetDamageUp"),
                     10000 - number("GetDamageDown")));
    }
}

TEST_F(AttackValues, HealingRealDamageAndShieldsGetTheirs) {
    NumberAttributes();
    // Without a skill rate in the input it counts as 10000, hence 11010. The three kinds of
    // healing differ in which attributes they read: `Heal` takes the attacker's 1056 to 1058,
    // `Recover` 1059 to 1061 and `HitHeal` 1062 to 1064.
    const std::pair<DamageType, const char*> cases[] = {
        {DamageType::Real, "CountRealDamage 7 11010"},
        {DamageType::Heal, "CountHeal 7 11010 11056 8943 1058 10114 9885 116"},
        {DamageType::Recover, "CountHeal 7 11010 11059 8940 1061 10114 9885 119"},
        {DamageType::HitHeal, "CountHeal 7 11010 11062 8937 1064 10120 9879 122"},
    };
    for (const auto& [type, expected] : cases) {
        EXPECT_EQ(Count({.damageType = type, .iAtkSN = 7}, expected), 50000);
        // The arguments are the same as without the critical hit, so the bonus is applied to what
        // Lua returns: 50000 * 11005 / 10000 = 55025, where 11005 is 10000 plus 1005.
        EXPECT_EQ(Count({.damageType = type, .iAtkSN = 7, .isCrit = true}, expected), 55025);
    }
    EXPECT_EQ(Count({.damageType = Named<DamageType>(String("Tickle")), .isCrit = true}, ""), 0);

    duel.RunLua("expected = 'CountShield 7 8 9885'");
    EXPECT_EQ(Formula::CountShield(7, 8, snapshot), 50000);
    // A formula that the scripts lack must raise an error that names it, rather than count as 0.
    duel.RunLua("BattleFormula.CountShield = nil");
    EXPECT_THAT(Thrown([&] { Formula::CountShield(7, 8, snapshot); }), testing::HasSubstr("BattleFormula.CountShield"));
}

TEST_F(AttackValues, ASourceNamesWhereAValueComesFrom) {
    Unit &owner = *duel.hero, &target = *duel.foe;
    owner.lv = 3;
    target.lv = 5;
    // Both units have 10000000 hit points when full, so the owner has lost 2500000 and stands at
    // 7500, and the target has lost 6000000 and stands at 4000.
    duel.Put(owner, Attribute::CurrentHp, 7500000);
    duel.Put(owner, Attribute::Atk, 300000);
    duel.Put(target, Attribute::CurrentHp, 4000000);
    duel.Put(target, Attribute::Def, 123);
    snapshot.targetList = {&owner, &target};
    snapshot.AddAttributeBase(40000, Source::SpendCost, NumType::Number, false);
    // The sources down to `TargetLevel` scale with the given 20000, a factor of 2: two targets
    // give 40000, level 3 gives 60000. Those from `LostHP` to `tarOriginalAtk` return the plain
    // value. `Atk` reads the snapshot's 100000 and not the 300000 put on the owner later, which is
    // why it works without units; sources that need a unit give 0 when it is null.
    const struct {
        Source source;
        std::int64_t value, withoutUnits;
    } cases[] = {
        {Source::FixedValue, 20000, 20000},  {Source::TargetNum, 40000, 40000},
        {Source::Atk, 200000, 200000},       {Source::SpendCost, 80000, 80000},
        {Source::OwnerLevel, 60000, 0},      {Source::TargetLevel, 100000, 0},
        {Source::LostHP, 2500000, 0},        {Source::TargetLostHP, 6000000, 0},
        {Source::CurrentHpPercent, 7500, 0}, {Source::TargetHpPercent, 4000, 0},
        {Source::TeamAttack, 300000, 0},     {Source::TargetDef, 123, 0},
        {Source::tarOriginalAtk, 100000, 0}, {Source::Energy, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(AttributeName(c.source).Text());
        EXPECT_EQ(Formula::GetValueSNBySource(c.source, 20000, snapshot, false, &target, &owner), c.value);
        EXPECT_EQ(Formula::GetValueSNBySource(c.source, 20000, snapshot, false, nullptr, nullptr), c.withoutUnits);
    }
    // With `true` the value is stored as a skill parameter, apart from the attribute of the same
    // name. The result is therefore 15000 * 2 and not the snapshot's attack times 2.
    snapshot.SetAttributeBase(15000, "Atk", NumType::Number, true);
    EXPECT_EQ(Formula::GetValueSNBySource(Named(Source::CustomData), "Atk", 20000, snapshot, nullptr, nullptr), 30000);
}

TEST_F(AttackValues, ACriticalRollAlwaysDraws) {
    // Even a chance of 0 or 10000 uses up one random number, so the draws that follow don't depend
    // on the chance.
    EXPECT_EQ(duel.DrawsIn([] { EXPECT_FALSE(Formula::IsCrit(0)); }), 1);
    EXPECT_EQ(duel.DrawsIn([] { EXPECT_TRUE(Formula::IsCrit(10000)); }), 1);
    EXPECT_EQ(Formula::TimeToFrame(1), 60);
    // The two conversions are not exact inverses: 1 becomes 60 frames, but 60 frames become
    // slightly more than 1.
    EXPECT_DOUBLE_EQ(Formula::FrameToTime(60), 1.0019);
}

TEST_F(AttackValues, ASnapshotKeepsAttributesAndSharesAllElse) {
    int kept = 0;
    for (int i = 0; i <= static_cast<int>(Source::tarOriginalAtk); ++i) {
        kept += Snapshot::IsSnapshotAttribute(static_cast<Source>(i));
    }
    // Changes as soon as a source is added to or dropped from those that a snapshot keeps.
    EXPECT_EQ(kept, 137);

    snapshot.AddAttributeBase(5000, Attribute::Atk, NumType::Percent, false);
    snapshot.AddAttributeBase(5000, Attribute::Cri, NumType::Percent, false);
    // Factors on this attribute multiply: 10000 * 1 * 0.5 leaves 5000, where a sum would exceed
    // 10000.
    snapshot.AddAttributeBase(10000, Attribute::MakeDamageMultiplier, NumType::Number, false);
    snapshot.AddAttributeBase(5000, Attribute::MakeDamageMultiplier, NumType::Number, false);
    snapshot.isCrit = true;
    Snapshot& copy = snapshots.NewSnapshot();
    copy.Clone(snapshot, false);
    // Both changes come after the cloning. The copy keeps its own `Cri` of 5000, but sees the new
    // "A", because the skill parameters live in the action data that the two share. The critical
    // flag isn't taken over.
    snapshot.SetAttributeBase(1, Attribute::Cri, NumType::Number, false);
    snapshot.SetAttributeBase(7, "A", NumType::Number, true);
    snapshot.Recycle();

    EXPECT_EQ(copy.GetValueSN(Attribute::Atk), 150000);
    EXPECT_EQ(copy.GetValueSN(Attribute::Cri), 5000);
    EXPECT_EQ(copy.GetValueSN(Attribute::MakeDamageMultiplier), 5000);
    EXPECT_EQ(copy.GetValueSN(Attribute::BodyScale), 0);
    EXPECT_EQ(copy.GetSkillParamSN("A"), 7);
    EXPECT_EQ(copy.GetSkillParamSN(""), -1);
    EXPECT_FALSE(copy.isCrit);
    const ActionData& data = *copy.actionData();
    // Setting the data it already holds must not release it in between. The first snapshot is
    // recycled by now, so the copy is the last holder and its own recycling takes the data along.
    copy.SetActionData(copy.actionData());
    EXPECT_FALSE(data.isRecycled);
    copy.Recycle();
    EXPECT_TRUE(data.isRecycled);
}

TEST_F(AttackValues, TheStandingSnapshotFollowsAttributesAndExtraAttacks) {
    Unit& hero = *duel.hero;
    const Snapshot& standing = hero.property().snapshot();
    hero.property().AddAttributeBase(50000, Attribute::Atk, NumType::Number, false);
    BuffSustain& extra = duel.Give(hero, SpecialEffect::ExtraAttack, "additionalBuffList=[5; 6]");
    duel.Give(hero, SpecialEffect::ExtraAttack, "additionalBuffList=[5]");
    // The attack is still the old one here and follows by the next step, whereas the extra attacks
    // are listed at once. An id that two buffs bring is listed twice: 5, 6 and 5.
    EXPECT_EQ(standing.GetValueSN(Attribute::Atk), 100000);
    EXPECT_EQ(standing.additionalBuffIDs.size(), 3u);

    extra.Dispel(extra.levelMax, true);
    duel.Step();
    EXPECT_EQ(standing.GetValueSN(Attribute::Atk), 150000);
    EXPECT_THAT(standing.additionalBuffIDs, testing::ElementsAre(BuffWithSkillVO{5, -1, 1}));
}

TEST_F(AttackValues, TheFactoryKnowsItsShortIdsAndTakesEverythingBack) {
    for (const int id : {0, 10000, snapshots.factoryID + 10000}) EXPECT_NE(snapshots.Produce<Snapshot>(id), nullptr);
    for (const int id : {1, 10001}) EXPECT_NE(snapshots.Produce<ActionData>(id), nullptr);
    duel.End();
    // The test itself recycles none of the five products made above, so a count of 0 shows that
    // the end of the duel gives them up too.
    snapshots.FreeDestroyedProducts();
    EXPECT_EQ(snapshots.ProductCount(), 0u);
}

}  // namespace
}  // namespace rail::battle
