// A unit's step, its changes of action and its forms.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/actions/action_data.h"
#include "battle/buffs/buff_system.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_property.h"
#include "battle/control/ai_controller.h"
#include "battle/units/snapshot.h"
#include "battle/view/effect_base.h"
#include "data/framework/factory_base.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/units/stand_in_buffs.h"

namespace rail::battle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class UnitActions : public testing::Test {
protected:
    // Each call adds a new state row and a new action row, so two calls with the same level give
    // two different actions that Playing() can tell apart.
    int ActionOf(std::string_view level, int frames = 30) {
        const int state = duel.Row("UnitState", "actionLevel={0} totalFrame={1}", level, frames);
        return duel.Row("UnitAction", "actionLevel={0} stateIdList=[{1}]", level, state);
    }
    Card& NewCard() {
        Card& card = Peers().cardFactory->ProduceCard(duel.CardSkill(duel.damage), &hero);
        Peers().cardFactory->ProduceCardProperty(&card);
        return card;
    }
    int Playing() const { return hero.currentAction->ca().id; }

    UnitDuel duel;
    Unit& hero = *duel.hero;
};

// An equal level does not win, as NormalSkill after NormalSkill shows. Force lets Stand replace
// System, yet it does not overcome BanSkill, and that ban stops a NormalSkill but lets a
// SpecialSkill through. Nothing in the loop lifts the ban, so the rows without one must come
// first.
TEST_F(UnitActions, AHigherLevelOrForceWinsButNoBannedSkill) {
    const struct {
        const char *current, *asked;
        bool isForce, isSkillBanned, wins;
    } cases[] = {
        {"NormalAttack", "NormalSkill", false, false, true}, {"NormalSkill", "NormalSkill", false, false, false},
        {"Hit", "NormalSkill", false, false, false},         {"System", "Stand", true, false, true},
        {"Stand", "NormalSkill", true, true, false},         {"Stand", "SpecialSkill", false, true, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Format("{0} after {1}", c.asked, c.current));
        UnitAction& current = duel.Play(ActionOf(c.current));
        if (c.isSkillBanned) duel.Give(hero, SpecialEffect::BanSkill);
        EXPECT_FALSE(hero.ChangeAction(current, true));
        UnitAction& asked = hero.GetAction(ActionOf(c.asked));
        // A change that succeeds takes one random draw and a refused one takes none.
        EXPECT_EQ(duel.DrawsIn([&] { EXPECT_EQ(hero.ChangeAction(asked, c.isForce), c.wins); }), c.wins ? 1 : 0);
        EXPECT_EQ(hero.currentAction, c.wins ? &asked : &current);
        // The loser is recycled either way: the action that was replaced, or the one that was
        // refused. A caller must not go on using an action that ChangeAction has turned down.
        EXPECT_TRUE((c.wins ? current : asked).isRecycled);
    }
}

TEST_F(UnitActions, MissingBaseActionsFallBack) {
    // An id of -1 stands for a missing action. KnockUp then falls back to the stun action and
    // Victory to the stand action; the stun gets an action of its own here so that the two
    // fallbacks differ.
    duel.Set(hero.ca().id, "actionKnockUpID=-1 actionVictoryID=-1 actionStunID={0}", ActionOf("Hit"));
    EXPECT_EQ(hero.GetActionRecord(BaseAction::KnockUp).id, hero.ca().actionStunID.id);
    EXPECT_EQ(hero.GetActionRecord(BaseAction::Victory).id, hero.ca().actionStandID.id);
    duel.Play(duel.Row("UnitAction", "actionLevel=NormalSkill"));  // has no states
    EXPECT_EQ(Playing(), hero.ca().actionStandID.id);
}

TEST_F(UnitActions, WhatIsBoundToAnActionEndsWithAnotherOne) {
    const int skill = ActionOf("NormalSkill");
    const int bound = duel.Row("BuffSustain", "bForever=true isBindAction=true levelMax=5");
    UnitAction& action = hero.GetAction(skill);
    // The levels come from this list: the bound buff starts at 3, within its maximum of 5, and the
    // damage at level 4 takes 4 * 10 from 1000 hit points, which leaves 960.
    action.startBuffs = {{.buffId = bound, .level = 3}, {.buffId = duel.damage, .level = 4}};
    hero.ChangeAction(action, false);
    hero.AddBindEffect(duel.Effect("aura"));
    const BuffSustain& buff = *hero.buffSystem().GetSpecifiedBuff(bound);
    EXPECT_EQ(buff.Level, 3);
    EXPECT_EQ(duel.Hp(hero), 960);

    // Playing the same action id again leaves the bound buff and the effect alone.
    duel.Play(skill);
    EXPECT_FALSE(buff.IsEnd());
    EXPECT_EQ(duel.TakeShown(), "aura at 0 0 -3 owned\n");
    hero.ChangeAction(BaseAction::Stand, true);
    EXPECT_TRUE(buff.IsEnd());
    EXPECT_EQ(duel.TakeShown(), "aura ends\n");
    // Standing does not overwrite this field, while the next test finds an attack named here as
    // soon as it plays.
    EXPECT_EQ(hero.lastActionId, skill);
}

// A normal attack passes two replacements, first by the controller's normalAttackCritID and then
// by ExchangeAction buffs. The exchanges below name the critical action as their source, so they
// can match the attack only if the critical swap has come first.
TEST_F(UnitActions, ACriticalAttackIsSwappedBeforeBuffsExchangeIt) {
    const int attack = ActionOf("NormalAttack"), critical = ActionOf("NormalAttack"), skill = ActionOf("NormalSkill");
    // 10000 is a chance of 1. Without a normalAttackCritID the attack keeps its own action and is
    // just marked as critical.
    duel.Put(hero, Attribute::Cri, 10000);
    duel.Play(attack);
    EXPECT_EQ(Playing(), attack);
    EXPECT_TRUE(hero.currentAction->snapshot->isCrit);

    duel.Set(hero.ca().controllerId.id, "normalAttackCritID={0}", critical);
    duel.Play(attack);
    EXPECT_EQ(Playing(), critical);
    EXPECT_EQ(hero.lastActionId, critical);
    EXPECT_EQ(hero.currentAction->Target(), duel.foe);

    // Of two exchanges for the same source, the one given first wins, here the one to the skill.
    for (const int target : {skill, attack}) {
        duel.Give(hero, SpecialEffect::ExchangeAction,
                  Format("changeActionList=[sourceActionID={0} targetActionID={1}]", critical, target));
    }
    duel.Give(hero, SpecialEffect::UseSkillTrigger);
    duel.Play(attack);
    EXPECT_EQ(Playing(), skill);
    EXPECT_EQ(duel.TakeCalls(), "UseSkillTrigger ");

    // Starts from the critical action itself with a chance of 0, so just the buffs' exchange is at
    // work. The leader mark and the parameter A must pass to the snapshot of the replacement,
    // because the action that carried them is recycled.
    UnitAction& direct = hero.GetAction(critical);
    direct.isLeaderCard = true;
    direct.actionData->SetValueSN(70000, "A", NumType::Number, true);
    duel.Put(hero, Attribute::Cri, 0);
    hero.ChangeAction(direct, true);
    EXPECT_TRUE(direct.isRecycled);
    EXPECT_TRUE(hero.currentAction->snapshot->isLeaderCard);
    EXPECT_EQ(hero.currentAction->snapshot->GetSkillParamSN("A"), 70000);
}

TEST_F(UnitActions, AReplacementKeepsAFixedAim) {
    const int played = ActionOf("NormalSkill"), better = ActionOf("NormalSkill"), best = ActionOf("NormalSkill");
    duel.Give(hero, SpecialEffect::ExchangeAction,
              Format("changeActionList=[sourceActionID={0} targetActionID={1}]", played, better));
    duel.Place(hero, 30, Direction::right);
    UnitAction& action = hero.GetAction(played);
    // The aim is a place and not a unit: 4 metres to the right of 30 is 34, or 340000 in
    // ten-thousandths.
    action.SetDirection(Direction::right, 40000);
    action.SetTarget(nullptr, 340000, 0, 0);
    hero.ChangeAction(action, true);
    EXPECT_EQ(std::tuple(Playing(), hero.currentAction->snapshot->targetX_SN), std::tuple(better, 340000));

    duel.Cast(duel.Row("BuffChangeAction", "ActionId={0} isForceChange=true", best), hero, hero);
    duel.Step();
    EXPECT_EQ(std::tuple(Playing(), hero.currentAction->snapshot->targetX_SN), std::tuple(best, 340000));
}

TEST_F(UnitActions, AnExchangedActionKeepsLiveClonesOfItsCards) {
    const int played = ActionOf("NormalSkill");
    duel.Give(hero, SpecialEffect::ExchangeAction,
              Format("changeActionList=[sourceActionID={0} targetActionID={1}]", played, ActionOf("NormalSkill")));
    Card &source = NewCard(), &aimedAt = NewCard();
    source.cardProperty->cardUniqueId = 1;  // as a pile would number them
    aimedAt.cardProperty->cardUniqueId = 2;
    UnitAction& action = hero.GetAction(played);
    // The action's own card and the card in its actionData play different parts: the snapshot
    // matches the first during the step of the change and the second after that step.
    action.SetCard(&source);
    action.actionData->SetCard(&aimedAt);
    hero.ChangeAction(action, true);

    const Snapshot& snapshot = *hero.currentAction->snapshot;
    EXPECT_FALSE(hero.currentAction->card()->isRecycled);
    EXPECT_TRUE(snapshot.IsSourceCard(source.cardProperty));  // only in this step
    duel.Step();
    EXPECT_FALSE(snapshot.IsSourceCard(source.cardProperty));
    EXPECT_TRUE(snapshot.IsSourceCard(aimedAt.cardProperty));
}

TEST_F(UnitActions, EachImprisonmentThatMatchesACardRaisesItsCost) {
    for (const char* columns : {"", "isBindAction=true", ""}) duel.Give(hero, SpecialEffect::Imprison, columns);
    // Two of the three buffs match the card, at 10000 each; the one with isBindAction adds
    // nothing.
    EXPECT_EQ(hero.GetCostOffsetSN(NewCard()), 20000);
}

TEST_F(UnitActions, ANormalAttackFitsItsIntervalAndFiresTriggers) {
    duel.Give(hero, SpecialEffect::NormalAttack);
    duel.Give(hero, SpecialEffect::NormalAttackAddHitBuff, "buffTreeId=77 isDamage=true isHeal=false");
    EXPECT_EQ(duel.Play(ActionOf("NormalAttack", 59)).speedUpFrameRateSN, 10000);  // the interval is 60 frames
    EXPECT_THAT(hero.currentAction->actionData->tempDamageHitBuffList, ElementsAre(77));
    EXPECT_THAT(hero.currentAction->actionData->tempHealHitBuffList, ElementsAre());
    // 90 frames have to fit into 60, so the action runs 90 / 60 = 1.5 times as fast. The 59 frames
    // above fit already and are not slowed down to fill the interval.
    EXPECT_EQ(duel.Play(ActionOf("NormalAttack", 90)).speedUpFrameRateSN, 15000);
    duel.Play(ActionOf("NormalSkill"));
    EXPECT_EQ(duel.TakeCalls(), "NormalAttack NormalAttack ");

    // An interval of 0 cannot serve as a divisor. The speed stays at 10000 and the error names the
    // formula.
    duel.RunLua("function BattleFormula.CountAtkSpeedInterval() return 0 end");
    EXPECT_EQ(duel.Play(ActionOf("NormalAttack")).speedUpFrameRateSN, 10000);
    EXPECT_THAT(duel.errors, HasSubstr("CountAtkSpeedInterval"));
}

TEST_F(UnitActions, AFreezeStopsTheActionAndAStunTheThinking) {
    duel.Set(hero.ca().controllerId.id, "isUseEnergy=true energyRestorePerFrameSN=1");  // counts the thinks
    UnitAction& action = duel.Play(ActionOf("NormalSkill", 5));
    hero.AddEffectDuration(1, 10);
    // The second duration neither replaces nor lengthens the running one: 10 less 3 steps leaves
    // 7. The count also goes on while the unit is frozen.
    hero.AddEffectDuration(1, 99);
    duel.Give(hero, SpecialEffect::Freeze, "bForever=false durationFrame=3");
    duel.Step(3);
    EXPECT_EQ(action.currentFrame, 0);
    EXPECT_EQ(hero.GetEffectDuration(1), 7);

    duel.Give(hero, SpecialEffect::Stun, "bForever=false durationFrame=8");
    // The first stun is over after 8 of the 12 steps, and the second must keep the unit stunned.
    // Energy of 0 at the end shows that no thinking took place in these steps, nor in the frozen
    // ones before.
    BuffSustain& longer = duel.Give(hero, SpecialEffect::Stun);
    duel.Step(12);
    EXPECT_EQ(Playing(), hero.ca().actionStunID.id);
    EXPECT_EQ(duel.Get(hero, Attribute::Energy), 0);

    longer.Dispel(longer.levelMax, true);
    duel.Step();
    EXPECT_EQ(Playing(), hero.ca().actionStandID.id);
    EXPECT_EQ(duel.Get(hero, Attribute::Energy), 10000);
}

TEST_F(UnitActions, EnergyStaysBetweenZeroAndItsMaximum) {
    const auto after = [&](std::int64_t change_SN) {
        hero.ChangeEnergy(change_SN);
        return duel.Get(hero, Attribute::Energy);
    };
    EXPECT_EQ(after(50000), 0);
    duel.Set(hero.ca().controllerId.id, "isUseEnergy=true");
    duel.Put(hero, Attribute::ExMaxEnergy, 200000);
    // The extra 20 raise the maximum to 120, so a gain of 500 stops at 1200000.
    EXPECT_EQ(after(5000000), 1200000);
    UnitAction& draining = hero.GetAction(ActionOf("NormalSkill"));
    draining.isClearEnergy = true;
    hero.ChangeAction(draining, true);
    EXPECT_EQ(after(-5000000), 0);
    EXPECT_EQ(after(10), 10);
    duel.Give(hero, SpecialEffect::BanCharge);
    EXPECT_EQ(after(10), 10);
}

TEST_F(UnitActions, OnlyTheNewestPolymorphIsInForce) {
    const auto form = [&](int stand, int bullet) {
        const int view = duel.Row("UnitViewSpine", "exchangeBulletList=[bulletId=1 changeBulletId={0}]", bullet);
        const int creature = duel.Enemy("viewId={0} actionStandID={1} actionMoveID=-1", view, stand);
        return &duel.Give(hero, SpecialEffect::Polymorph, Format("list=[targetCreatureId={0}]", creature));
    };
    const auto end = [&](BuffSustain* buff) { return duel.DrawsIn([&] { buff->Dispel(buff->levelMax, true); }); };
    const int sheep = ActionOf("Stand"), frog = ActionOf("Stand");
    // A braced list is evaluated from left to right, so the frog is the newest form. The two sheep
    // share a stand action and are told apart by their bullets.
    BuffSustain* buffs[] = {form(sheep, 11), form(sheep, 12), form(frog, 13)};

    EXPECT_EQ(end(buffs[1]), 1);  // only the stand action's
    EXPECT_EQ(Playing(), frog);
    EXPECT_EQ(hero.GetViewExchangeBullet(1), 13);
    EXPECT_EQ(end(buffs[2]), 3);  // the older form is drawn again
    EXPECT_EQ(Playing(), sheep);
    EXPECT_EQ(hero.GetViewExchangeBullet(1), 11);
    end(buffs[0]);
    EXPECT_EQ(Playing(), hero.ca().actionStandID.id);
    EXPECT_EQ(hero.GetViewExchangeBullet(1), 1);
    EXPECT_EQ(duel.TakeCalls(), "Polymorph Polymorph ");

    const int formless = duel.Give(hero, SpecialEffect::Polymorph).ca().id;
    EXPECT_THAT(duel.errors, HasSubstr(Format("{0}", formless)));
}

TEST_F(UnitActions, AShakeYieldsToAStrongerOrAnOppositeOne) {
    // The shakes live on the stack and not in a pool, so Recycle merely sets the flag that the
    // test reads.
    struct Shake final : RoleShake {
        Shake(Direction toward, float strength) {
            direction = toward;
            xOffSet = xPerFrame = strength;
        }
        void SetOwner(Unit*) override {}
        void Recycle() override { isRecycled = true; }
    };
    Shake first(Direction::right, 2), weaker(Direction::right, 1), opposite(Direction::left, 0.5f);
    hero.AddRoleShakeEffect(first);
    hero.AddRoleShakeEffect(weaker);
    hero.RemoveRoleShakeEffect(&weaker);
    EXPECT_TRUE(weaker.isRecycled);
    EXPECT_EQ(hero.GetRoleShakeOffSet(), 2);
    // Strength does not matter against the opposite direction: 0.5 to the left ends 2 to the
    // right.
    hero.AddRoleShakeEffect(opposite);
    EXPECT_TRUE(first.isRecycled);
    // Ends the duel while the local shakes still exist; the duel itself is destroyed after them.
    duel.End();
    EXPECT_TRUE(opposite.isRecycled);
}

TEST_F(UnitActions, VoiceLinesComeFromTheSkinsList) {
    FactoryBase& lists = *Peers().listFactory;
    lists.RegModOutside("voices");
    // The array column is registered first, then the columns of its elements, then end.
    lists.RegPropertyOutside("voices", "BattleAudio", "Array", "");
    lists.RegPropertyOutside("voices", "AudioType", "String", "");
    lists.RegPropertyOutside("voices", "id2", "Factory", "", {.arg0 = "SoundFactory"});
    lists.RegPropertyOutside("voices", "end", "String", "");
    FactoryBase& units = *Peers().unitFactory;
    units.RegPropertyOutside("敌方角色", "fileList", "Array", "");
    units.RegPropertyOutside("敌方角色", "file", "Factory", "", {.arg0 = "ListFactory"});
    units.RegPropertyOutside("敌方角色", "skinId", "Factory", "", {.arg0 = "UnitViewFactory"});
    units.RegPropertyOutside("敌方角色", "end", "String", "");
    const int skin = duel.Row("UnitViewSpine");
    const int usual = duel.Row("voices", "BattleAudio=[AudioType=Attack id2=5; AudioType=Advance id2=6]");
    const int ofSkin = duel.Row("voices", "BattleAudio=[AudioType=Advance id2=7]");
    Unit& unit = duel.AddUnit(2, 9, Format("fileList=[file={0} skinId=1; file={1} skinId={2}]", usual, ofSkin, skin));

    // Finding a sound takes a random draw, even if it is the only one of its type.
    EXPECT_EQ(duel.DrawsIn([&] { EXPECT_EQ(unit.GetBattleSound("Attack"), 5); }), 1);
    EXPECT_EQ(unit.GetBattleSound("Advance"), 6);
    unit.SetSkin(skin);
    EXPECT_EQ(unit.GetBattleSound("Advance"), 7);
    // The skin's list has no Attack, and the usual list is not asked in its place: the result is
    // -1, without a draw.
    EXPECT_EQ(duel.DrawsIn([&] { EXPECT_EQ(unit.GetBattleSound("Attack"), -1); }), 0);
    EXPECT_EQ(hero.GetBattleSound("Attack"), -1);
}

}  // namespace
}  // namespace rail::battle
