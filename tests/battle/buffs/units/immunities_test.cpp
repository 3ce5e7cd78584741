/*
 * Checks the buffs that refuse other buffs or negate damage on their carrier. Refusals are
 * followed through the random draws and the event for an added buff, since applying a refused buff
 * returns the same result as an accepted one. Negated damage is followed through the health of
 * both units, because an immunity may answer the attacker with a buff.
 */
#include "battle/buffs/units/immunities.h"

#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

using Immunities = BuffDuel;

TEST_F(Immunities, EachRollsForEveryBuffUntilOneRefusesIt) {
    const int curse = Lasting("BuffEvasion", "baseEffect=NegativeEffect");
    const int banned = Points(1);
    SetValue(*hero, Attribute::Luck, 10000);
    Give(Lasting("BuffImmuneEffect", "immuneEffect=NegativeEffect luckType=ReduceLuck"));  // never passes
    Give(Lasting("BuffImmuneSpecialEffect", "immuneEffect=Evasion judgeRate_SN=0 luckType=AddLuck"));
    Give(Lasting("BuffImmuneById", "buff={0} luckType=IgnoreLuck", banned));
    Hear(Events::Record_Buff, "added");
    struct Case {
        const char* name;
        int buffId, draws;
        bool isAdded;
    };
    // The curse fails the first roll and is refused by the second immunity, so the third is not
    // asked. The last buff costs a roll from each, even from those that do not name it.
    const Case cases[] = {
        {"by its special effect", curse, 2, false},
        {"by its id; instant buffs skip the special effects", banned, 2, false},
        {"another lasting buff", Lasting("BuffSustain", "baseEffect=NegativeEffect"), 3, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(DrawsIn([&] { EXPECT_EQ(Give(c.buffId), branch::all); }), c.draws);
        EXPECT_EQ(TakeHeard(), c.isAdded ? "added " : "");
    }
    Give(Lasting("BuffImmuneEffect", "immuneEffect=PositiveEffect"));
    EXPECT_EQ(Lost(Points(5, "baseEffect=PositiveEffect")), 0);
    EXPECT_FALSE(HasStunImmunity(*foe));
    Give(Lasting("BuffImmuneSpecialEffect", "immuneEffect=Stun judgeRate_SN=0"));
    EXPECT_TRUE(HasStunImmunity(*foe));
}

TEST_F(Immunities, ASingleUseOneHoldsUntilTheNextUpdate) {
    const int toll = Points(3), hit = Points(50);
    Give(Lasting("BuffImmuneDamage", "isImmuneOnlyOne=true buff={0}", toll));
    EXPECT_EQ(Lost(toll), 3) << "its own follow-up gets through";
    EXPECT_EQ(Lost([&] { Give(hit), Give(hit); }), 0);
    EXPECT_EQ(Hp(*hero), 997) << "the caster pays once";
    Step();
    EXPECT_EQ(Lost(hit), 50);

    Give(Lasting("BuffImmuneDamageAddBuffById", "specificBuff={0} buff={1}", hit, toll));
    // Both hits are negated, but only the named one makes the caster pay: 997 - 3 = 994.
    EXPECT_EQ(Lost([&] { Give(Points(9)), Give(hit); }), 0);
    EXPECT_EQ(Hp(*hero), 994);
}

TEST_F(Immunities, ALethalHitIsNegatedAndAnswered) {
    Give(Lasting("BuffImmuneLethalDamage", "buff={0}", Points(100, "type=Heal")));
    EXPECT_EQ(Lost(Points(999)), 999);
    // The first hit leaves 1 point, so this one would kill. It is negated and the answer heals
    // 100, which shows as a loss of -100.
    EXPECT_EQ(Lost(Points(1)), -100);
}

TEST_F(Immunities, TargetingFlagsLastAsLongAsTheirBuff) {
    const std::pair<const char*, bool Unit::*> cases[] = {{"BuffImmuneAlly", &Unit::isImmuneAlly},
                                                          {"BuffImmuneEnemy", &Unit::isImmuneEnemy},
                                                          {"BuffCantBeHit", &Unit::isCantBeHit}};
    for (const auto& [kind, flag] : cases) {
        const int id = Lasting(kind);
        Give(id), Give(id);
        EXPECT_TRUE(foe->*flag) << kind << ": recycling the absorbed second one must not end it";
        // One dispel is enough for two applications, as the second was merged into the first.
        foe->Dispel();
        EXPECT_FALSE(foe->*flag) << kind;
    }
}

}  // namespace
}  // namespace rail::battle
