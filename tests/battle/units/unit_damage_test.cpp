/*
 * Hits and heals units through HandleDamage and checks what is left and what is reported. Deliver
 * hands a damage buff of the hero to a unit and returns the HitResult; a negative number of points
 * heals. Floating texts go to NotedInfos, which writes them into a string, and the fixture's
 * listeners gather the shield events. These records pile up until a test takes them, and the
 * shield events are read after a step. Amounts ending in SN count ten-thousandths.
 */
#include <gtest/gtest.h>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_system.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/buffs/units/shields.h"
#include "battle/events.h"
#include "battle/flow/battle_data.h"
#include "battle/teams/team_data.h"
#include "battle/view/battle_infos.h"
#include "core/events/event_manager.h"
#include "engine/platform/player_prefs.h"
#include "records/battle_config_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/units/stand_in_buffs.h"

namespace rail::battle {
namespace {

// Writes down what would be shown. CreateNumber notes the attack and SetNumber adds the points, so
// 50 dealt with an attack of 10 reads "atk10:50 ". The one Number is handed out again and again
// and stays owned by this object.
struct NotedInfos final : BattleInfos {
    struct Number final : FloatingInfo {
        void SetNumber(std::int64_t shown) override { *lines += Format("{0} ", shown); }
        std::string* lines = nullptr;
    };

    using BattleInfos::CreateNumber;
    FloatingInfo* CreateText(std::int32_t type) override {
        lines += Format("text{0} ", type);
        return &number;
    }
    FloatingInfo* CreateNumber(const NumberStyle& style) override {
        lines += Format("atk{0}:", style.atkSN / 10000);
        number.lines = &lines;
        return &number;
    }

    std::string lines;
    Number number;
};

// The hero attacks with 10, and both have 1000 hit points.
class UnitDamage : public testing::Test, public Object {
protected:
    UnitDamage() {
        const_cast<BattlePeers&>(Peers()).infos = &infos;
        Peers().events->AddListener(Events::ShieldAbsorb, *this, &UnitDamage::OnAbsorb);
        Peers().events->AddListener(Events::LoseShield, *this, &UnitDamage::OnLoseShield);
    }

    HitResult Deliver(Unit& unit, double points, bool isBlock = false) {
        BuffDamage& buff = *Peers().buffFactory->Produce(sparkling, {.owner = duel.hero}, &unit)->AsDamage();
        const HitResult result = unit.HandleDamage(
            {.iBuff = buff, .damageSN = static_cast<std::int64_t>(points * 10000), .isBlock = isBlock});
        buff.Recycle();
        return result;
    }
    BuffSustainWithValue& Valued(const char* kind, int points) {  // of the foe's 10 attack
        // The value is attack times factor: 100 points need a factor of 10 on an attack of 10. The
        // division drops remainders, so points should be a multiple of 10.
        const int id = duel.Row(kind, "bForever=true source=Atk skillRateFactorSN={0}", points / 10);
        return *duel.Give(foe, id).AsValueSustain();
    }
    std::string TakeTexts() { return std::exchange(infos.lines, {}); }
    void OnAbsorb(Unit*, std::int32_t points) { events += Format("absorbed {0}, ", points); }
    void OnLoseShield(Unit*) { events += "lost, "; }

    NotedInfos infos;
    UnitDuel duel;
    Unit& foe = *duel.foe;
    const int sparkling = duel.Damage("isHitSpakle=true");
    std::string events;
};

// Less than one whole point counts as 0: 100 - 99.5 leaves 0.5 and kills, and so does a heal from
// 0.25 to 0.5. Exactly 100 on 100 kills without overflow. A unit at 1200 that is hit for 50 would
// have 1150, drops to its maximum of 1000 and reports the other 150 as Heal.
TEST_F(UnitDamage, ReportsWhatDidNotFitAndKillsBelowOnePoint) {
    using enum HitResult::Overflow;
    const struct {
        double before, hit;
        std::int64_t after_SN;
        HitResult::Overflow overflow;
        std::int64_t overflow_SN;
        bool survives;
    } cases[] = {
        {1000, 300, 7000000, None, 0, true},
        {100, 100, 0, None, 0, false},
        {100, 130, 0, Damage, 300000, false},
        {100, 99, 10000, None, 0, true},
        {100, 99.5, 0, None, 0, false},
        {0.25, -0.25, 0, None, 0, false},
        {900, -150, 10000000, Heal, 500000, true},
        {1200, 50, 10000000, Heal, 1500000, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Format("{0} on {1}", c.hit, c.before));
        Unit& unit = duel.AddUnit(2, 9);
        duel.Put(unit, Attribute::CurrentHp, static_cast<std::int64_t>(c.before * 10000));
        const HitResult result = Deliver(unit, c.hit);
        EXPECT_EQ(duel.Get(unit, Attribute::CurrentHp), c.after_SN);
        EXPECT_EQ(result.overflow, c.overflow);
        EXPECT_EQ(result.overflowValueSN, c.overflow_SN);
        EXPECT_EQ(unit.isAlive, c.survives);
    }
}

TEST_F(UnitDamage, ShieldsAbsorbInOrderAndStaggerBarsTakeTheRest) {
    BuffSustainWithValue& first = Valued("BuffShield", 100);
    BuffSustainWithValue& second = Valued("BuffShield", 50);
    BuffSustainWithValue& bar = Valued("BuffEnergyBar", 200);
    EXPECT_FLOAT_EQ(foe.CountShieldPercent(), 0.15f);

    // The first shield goes down to 100 - 120 = -20 and the second takes over those 20, which
    // leaves it 30. A negative shield does not lower the total.
    Deliver(foe, 120);
    EXPECT_EQ(first.seValue_SN(), -200000);
    EXPECT_EQ(second.seValue_SN(), 300000);
    EXPECT_EQ(foe.CountShield(), 300000);
    EXPECT_EQ(duel.Hp(foe), 1000);
    duel.Step();
    EXPECT_EQ(std::exchange(events, {}), "absorbed 120, ");

    // The last 30 of the shields leave 80 - 30 = 50. Both the hit points and the bar lose these
    // 50, so the bar keeps 150 of 200, or 7500.
    Deliver(foe, 80);
    EXPECT_EQ(duel.Hp(foe), 950);
    EXPECT_EQ(bar.seValue_SN(), 1500000);
    EXPECT_EQ(foe.property().GetSteakBarPercentSN(), 7500);
    duel.Step();
    EXPECT_EQ(events, "absorbed 30, lost, ");
    EXPECT_EQ(TakeTexts(), "text11 text11 atk10:50 ");
}

TEST_F(UnitDamage, EvasionComesBeforeEverythingButHealing) {
    duel.Config("blockEffectId={0}", duel.Effect("block"));
    duel.Give(foe, SpecialEffect::GetDamage);
    Deliver(foe, 100, true);
    duel.Step();
    EXPECT_EQ(duel.TakeShown(), "block at 5 0 -3 left owned\n");
    EXPECT_EQ(duel.TakeCalls(), "GetDamage ");

    duel.Give(foe, SpecialEffect::Evasion);
    // Once evaded, the same blocked hit brings neither the block effect nor the trigger. The heal
    // is not evaded and adds 30 to the 900.
    EXPECT_TRUE(Deliver(foe, 100, true).isEvade);
    EXPECT_FALSE(Deliver(foe, -30).isEvade);
    duel.Step();
    EXPECT_EQ(duel.TakeShown() + duel.TakeCalls(), "");
    EXPECT_EQ(duel.Hp(foe), 930);
}

TEST_F(UnitDamage, OnlyTheOldestImmunityDecidesAndTriggersFireAnyway) {
    BuffSustain& refusing = duel.Give(foe, SpecialEffect::ImmuneDamage, "isFromSelf=true");
    duel.Give(foe, SpecialEffect::ImmuneDamage, "isFromSelf=false isShowImmune=false");
    duel.Give(foe, SpecialEffect::GetDamage);
    // The oldest immunity has isFromSelf=true and lets the hero's hit pass; the second would
    // refuse it but is not asked. The ImmuneDamage trigger fires all the same.
    EXPECT_FALSE(Deliver(foe, 100).isImmune);
    EXPECT_EQ(duel.TakeCalls() + TakeTexts(), "ImmuneDamage GetDamage atk10:100 ");

    refusing.Dispel(refusing.levelMax, true);  // still listed until the next step
    EXPECT_TRUE(Deliver(foe, 100).isImmune);
    EXPECT_EQ(duel.TakeCalls() + TakeTexts(), "GetDamage text10 ");

    duel.Step();
    EXPECT_TRUE(Deliver(foe, 100).isImmune);
    EXPECT_FALSE(Deliver(foe, 0).isImmune);
    EXPECT_EQ(duel.TakeCalls() + TakeTexts(), "ImmuneDamage GetDamage ");
    EXPECT_EQ(duel.Hp(foe), 900);
}

TEST_F(UnitDamage, StrongShieldsCapAHitBeforeLethalImmunityIsAsked) {
    duel.Give(foe, duel.Row("BuffStrongShield", "bForever=true skillParamSN=0.6 isImmune=false"));
    duel.Give(foe, SpecialEffect::ImmuneLethalDamage, "isShowImmuneDamage=true");
    // The cap is 0.6 of the maximum of 1000, not of what is left: 5000 becomes 600 and leaves 400,
    // so this hit is not lethal. The 400 that follows is below the cap, would leave 0 and is
    // refused.
    EXPECT_FALSE(Deliver(foe, 5000).isImmune);
    EXPECT_TRUE(Deliver(foe, 400).isImmune);
    EXPECT_EQ(duel.Hp(foe), 400);
    EXPECT_EQ(duel.TakeCalls() + TakeTexts(), "ImmuneLethalDamage atk10:600 text10 ");
}

TEST_F(UnitDamage, ADeadlyDamageTriggerCanSaveTheUnit) {
    const int heal = duel.Damage("type=Heal skillRateFactorSN=5");
    BuffSustain& saviour = duel.Give(foe, SpecialEffect::DeadlyDamage, Format("timeUpEffectList=[{0}]", heal));
    // The hit points stop at 0 before the trigger heals 5 * 10, so the unit ends at 50 and the
    // excess of 2000 does not count against it.
    Deliver(foe, 3000);
    EXPECT_TRUE(foe.isAlive);
    EXPECT_EQ(duel.Hp(foe), 50);

    saviour.Dispel(saviour.levelMax, false);
    Deliver(foe, 3000);
    EXPECT_FALSE(foe.isAlive);
    EXPECT_EQ(duel.TakeCalls(), "DeadlyDamage ");
}

TEST_F(UnitDamage, HealingAndDamageAreAnnouncedAndRecorded) {
    Unit& hero = *duel.hero;
    duel.Put(hero, Attribute::Atk, 700000);
    duel.Give(hero, SpecialEffect::GetHealed);
    duel.Give(hero, SpecialEffect::GetOverHeal);
    duel.Give(hero, SpecialEffect::RecordGetDamage, "tag=taken");
    Deliver(hero, 40);
    Deliver(hero, -30);
    // Numbers for heals appear while this setting is 1; the heal before it left none. The setting
    // outlives the test, so it is deleted again afterwards.
    engine::PlayerPrefs::Get().SetInt("damageFigue", 1);
    Deliver(hero, -30);
    engine::PlayerPrefs::Get().DeleteKey("damageFigue");

    EXPECT_EQ(duel.TakeCalls() + TakeTexts(), "GetHealed GetHealed GetOverHeal atk70:40 atk70:30 ");
    EXPECT_EQ(duel.Get(hero, Attribute::GetHitDmgRecord), 400000);
    EXPECT_EQ(hero.property().GetSkillParam(-1, "taken"), 400000);
    const RoleInfo& statistics = duel.team().battleData().result().roleInfoList.Get(hero.ca().id);
    EXPECT_EQ(statistics.getHit, 40);
    // Both heals count in full, though the second started from 1000 - 40 + 30 = 990 and had room
    // for just 10.
    EXPECT_EQ(statistics.getHeal, 60);
}

TEST_F(UnitDamage, TheHitFlashLastsFourStepsAndIsNotRestarted) {
    Deliver(foe, 0);
    duel.Step(3);
    // If this hit restarted the flash, the unit would still show it after the fourth step.
    Deliver(foe, 1);
    EXPECT_EQ(foe.viewStatus, ViewStatus::GetHit);
    duel.Step();
    EXPECT_EQ(foe.viewStatus, ViewStatus::Normal);
}

}  // namespace
}  // namespace rail::battle
