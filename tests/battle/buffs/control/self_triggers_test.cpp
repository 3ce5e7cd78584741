/*
 * Checks the triggers that react to what happens to their own carrier or is done by it: hits,
 * heals, kills, added buffs and broadcast events. A counted trigger applies a stacking tally buff,
 * and the rise of its level on the carrier during an action is the number of firings. Other tests
 * let the trigger apply damage or healing and read the effect from the hit points. Cooldowns
 * advance with Step, so actions without a Step between them fall in the same frame.
 */
#include "battle/buffs/control/self_triggers.h"

#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class SelfTriggers : public BuffDuel {
protected:
    // A trigger whose firings `FiringsIn` counts.
    std::int32_t Counted(std::string_view kind, const std::string& columns = "") {
        return Lasting(kind, "buffId={0} {1}", _tally, columns);
    }
    // The difference is taken because the tally outlives the call: it stacks to 99 levels and
    // keeps those from earlier actions.
    int FiringsIn(Unit& carrier, const std::function<void()>& action) {
        const int before = carrier.buffSystem().GetBuffLevel(_tally);
        action();
        return carrier.buffSystem().GetBuffLevel(_tally) - before;
    }

private:
    const std::int32_t _tally = Lasting("BuffSustain", "levelMax=99 overlayType=NotChange");
};

TEST_F(SelfTriggers, BeingHitFiresByTypeOncePerCooldown) {
    // The two rows have equal columns but different ids, so the ignore list is shown to work by id
    // and not by damage type.
    const int fire = Points(1, "type=Fire"), ignored = Points(1, "type=Fire");
    Give(Counted("BuffSefTriggerGetDamage", Format("cooldownFrame=2 typeList=[Fire] ignoreBuffList=[{0}]", ignored)));
    EXPECT_EQ(FiringsIn(*foe, [&] { Give(Points(1, "type=Physic")), Give(ignored); }), 0);
    // The first hit fires and starts the 2-frame cooldown; the second hit and the one a step later
    // fall within it. The next line's step ends it.
    EXPECT_EQ(FiringsIn(*foe, [&] { Give(fire), Give(fire), Step(), Give(fire); }), 1);
    EXPECT_EQ(FiringsIn(*foe, [&] { Step(), Give(fire); }), 1);
}

TEST_F(SelfTriggers, HealingFiresUnlessItIsAnIgnoredRecovery) {
    Give(Counted("BuffSelfTriggerBeenHealed", "ignoreRecover=true"));
    EXPECT_EQ(FiringsIn(*foe, [&] { Give(Points(1, "type=Recover")), Give(Points(1, "type=Heal")); }), 1);

    const int spend = Damage("source=CustomData customDataTag=Excess");
    for (const auto& [isCumulative, second] : {std::pair(false, 20), {true, 50}}) {
        // Removes the trigger of the previous round, which would otherwise spend the excess as
        // well.
        buffs().Clear();
        SetValue(*foe, Attribute::CurrentHp, 10000000);
        Give(Lasting("BuffSelfTriggerBeenOverHealed", "buffId={0} isRecord=true tag=Excess isCumulative={1}", spend,
                     isCumulative));
        EXPECT_EQ(Lost(Points(30, "type=Heal")), 30);
        // The foe stands at 970, so 30 of the 50 points heal it and 20 are in excess. Without
        // accumulation 20 are spent, leaving 980; with it the earlier 30 are added and 50 are
        // spent, leaving 950.
        Give(Points(30 + 20, "type=Heal"));
        EXPECT_EQ(Hp(*foe), 1000 - second);
    }
}

TEST_F(SelfTriggers, DealingDamagePassesItsAmountOn) {
    Take(Counted("BuffSefTriggerSetDamage", Format("cooldownFrame=1 useMakeDamage=true targetBuffId={0}",
                                                   Damage("source=MakeDamage skillRateFactorSN=2"))));
    // Less than one whole point of damage doesn't fire the trigger.
    EXPECT_EQ(FiringsIn(*hero, [&] { Give(Points(0.9999)); }), 0);
    SetValue(*foe, Attribute::CurrentHp, 10000000);
    // The hit deals 15 and the follow-up twice that, 15 + 30 = 45. The follow-up's own damage
    // doesn't fire the trigger again.
    EXPECT_EQ(FiringsIn(*hero, [&] { EXPECT_EQ(Lost(Points(15)), 45); }), 1);
}

TEST_F(SelfTriggers, ADeadlyHitCanBeSurvived) {
    Give(Lasting("BuffSelfTriggerGetDeadlyDamage", "cooldownFrame=9 buffId={0}", Points(40, "type=Heal")));
    Give(Points(5000));
    EXPECT_EQ(Hp(*foe), 40);
    // No step has passed, so the 9-frame cooldown still runs and nothing heals the foe this time.
    Give(Points(5000));
    EXPECT_FALSE(foe->isAlive);
}

TEST_F(SelfTriggers, KillsCountBySideAndSkill) {
    Take(Counted("BuffSelfTriggerKillWithSkill", "isEnemyOnly=true isSkill=true"));
    const auto kills = [&](Unit& killer, int side, bool isSkill) {
        Unit& victim = AddUnit(side, 9);
        const BuffOrigin origin{.owner = &killer, .isSkill = isSkill};
        // The buff is applied with an explicit origin, because the trigger judges who killed and
        // whether a skill did it. The tally is read on the hero whoever the killer is.
        return FiringsIn(*hero, [&] { Peers().buffFactory->Apply(Points(5000), origin, &victim); });
    };
    EXPECT_EQ((Ids{kills(*hero, 2, true), kills(*hero, 2, false), kills(*hero, 1, true), kills(*foe, 1, true)}),
              (Ids{1, 0, 0, 0}));
}

TEST_F(SelfTriggers, ListenersHearTheirEventUntilTheBuffEnds) {
    const int watched = Points(1);
    Give(Counted("BuffSelfTriggerByID", Format("buff={0} isSelf=true", watched)));
    Give(Counted("BuffSelfTriggerWeatherChange"));
    // Only one of the three added buffs counts for the ID trigger: the last has another id, and
    // one of the two watched ones is not the carrier's own. With the weather event that makes 2
    // firings.
    const auto happenings = [&] {
        Take(watched), Cast(watched, *foe, *foe), Give(Points(1));
        Peers().events->Broadcast(Events::WeatherChange);
    };
    EXPECT_EQ(FiringsIn(*foe, happenings), 2);
    foe->Dispel();
    EXPECT_EQ(FiringsIn(*foe, happenings), 0);
    // Ending the buff must also take its listener out of the event manager; silence alone wouldn't
    // prove that.
    EXPECT_FALSE(Peers().events->HasListener(Enum_Event::WeatherChange));

    Give(Counted("BuffSelfTriggerUnitKilled"));
    End();  // with a listener still subscribed
    EXPECT_EQ(errors, "");
}

}  // namespace
}  // namespace rail::battle
