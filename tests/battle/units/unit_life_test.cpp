// Units from their creation to their death, revival and reuse, and summons.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/buffs/buff_system.h"
#include "battle/control/ai_controller.h"
#include "battle/events.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/summon.h"
#include "battle/units/sys_unit.h"
#include "battle/units/unit_manager.h"
#include "core/events/event_manager.h"
#include "data/framework/factory_base.h"
#include "records/summon_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/thrown.h"
#include "tests/battle/units/stand_in_buffs.h"

namespace rail::battle {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Overkiller : Object {
    // Calls Dead again while the kill is still being announced. The unit must already count as
    // dead by then, or the event would repeat without end.
    void OnKilled(Unit* unit) {
        ++kills;
        unit->Dead();
    }
    int kills = 0;
};

class UnitLife : public testing::Test {
protected:
    static constexpr int dyingSteps = 11;  // the death action's frames 0 to 10

    // Spawns a unit from a Summon record and ties it to its summoner by hand. The tie has two
    // ends, the owner and the summoner's summonList, and the tests rely on both.
    Summon& Call(Unit& summoner, const std::string& columns = "") {
        const int id = duel.Figure("Summon", "AIController", columns + " actionMoveID=-1");
        Summon& summon = *duel.Spawn(id, summoner.GetTeamNO(), 2).AsSummon();
        summon.isSummon = true;
        summon.SetOwner(summoner);
        summoner.summonList.push_back(&summon);
        return summon;
    }
    int Lasting() { return duel.Row("BuffSustain", "bForever=true"); }

    UnitDuel duel;
    UnitManager& units = *Peers().units;
    Unit& hero = *duel.hero;
    Unit& foe = *duel.foe;
};

TEST_F(UnitLife, TheRecordDecidesSideAndHeight) {
    const int neutral = duel.Figure("Unit", "AIController", "isNeutral=true isFly=true originFlyYSN=3");
    // The record's isNeutral overrides the side given here, and its originFlyYSN=3 replaces the
    // height of 7. Bit n - 1 of a mask stands for side n, so side 3 has the mask 4 and aims at 1 +
    // 2 = 3.
    const UnitSpawn spawn{.side = Enum_Unit::Side::Team2, .position = {10000, 70000, 0}};
    Unit& unit = units.CreateUnit(neutral, spawn);
    EXPECT_EQ(unit.Side(), Enum_Unit::Side::Team3);
    EXPECT_EQ(unit.selfMask, 4);
    EXPECT_EQ(unit.property().snapshot().targetMask, 3);
    EXPECT_EQ(unit.direction(), Direction::right);
    EXPECT_EQ(unit.PeekOffsetPosition(), Metres(1, 3, -1));

    // One draw for each stand action, and one for a random height.
    EXPECT_EQ(duel.DrawsIn([&] { units.CreateUnit(neutral, spawn); }), 1);
    duel.Set(neutral, "randomOffsetFlyYSN=1");
    // The height takes one of the three draws, which leaves two for stand actions.
    EXPECT_EQ(duel.DrawsIn([&] { units.CreateUnit(neutral, {.controllerId = duel.Row("AIController")}); }), 3);
}

TEST_F(UnitLife, HitMasksListTheirSidesInOrder) {
    const char* const expected[] = {"", "1", "2", "12", "3", "13", "23", "123"};
    // All three sides need a unit, because the loop reads the first one of each list. Mask 5, for
    // example, is 1 + 4 and must give "13".
    duel.AddUnit(3, 9);
    for (int mask = 0; mask < 8; ++mask) {
        std::string sides;
        for (const UnitList* list : units.GetUnitListByHitMask(mask)) sides += Format("{0}", list->at(0)->GetTeamNO());
        EXPECT_EQ(sides, expected[mask]);
    }
    // Empty although side 3 has a unit, which the masks have just found.
    EXPECT_THAT(units.GetUnitList(3), IsEmpty());
}

TEST_F(UnitLife, AnEnemyDiesOnceAndLeavesAfterItsDeathAction) {
    Overkiller listener;
    Peers().events->AddListener(Events::UnitKilled, listener, &Overkiller::OnKilled);
    Unit& boss = duel.AddUnit(2, 9, "isDeadNotDisappear=true");
    const int buffId = Lasting();
    duel.Give(foe, buffId);
    // Dead is called three times in all, twice here and once by the listener, and may announce
    // just one kill.
    foe.Dead();
    foe.Dead();
    EXPECT_EQ(listener.kills, 1);
    EXPECT_EQ(duel.Cast(Lasting(), hero, foe), -1);
    EXPECT_THAT(units.GetUnitList(2), ElementsAre(&foe, &boss));

    duel.Step();
    EXPECT_THAT(units.GetUnitList(2), ElementsAre(&boss));
    EXPECT_EQ(units.GetDeadUnit(2, foe.ca().id), &foe);
    EXPECT_EQ(foe.buffSystem().GetSpecifiedBuff(buffId), nullptr);
    // One step of the death action has passed already, so 10 are left.
    EXPECT_EQ(duel.RunUntil([&] { return foe.isRecycled; }), dyingSteps - 1);
    EXPECT_EQ(duel.control().currentState, BattleControlManager::State::Fight);

    boss.Dead();
    duel.Step(dyingSteps);
    // isDeadNotDisappear keeps the unit from being recycled after its death action, yet it does
    // not hold up the victory.
    EXPECT_TRUE(boss.isReady2Recycle());
    EXPECT_FALSE(boss.isRecycled);
    EXPECT_EQ(duel.control().currentState, BattleControlManager::State::Victory);
}

TEST_F(UnitLife, ARevivedCharacterThatFallsAgainLosesTheBattle) {
    Unit& other = duel.AddUnit(1, -2);
    hero.Dead();
    // Revived in the same step, hero has not left the list and keeps its place in front. After the
    // steps further down it has to be added again and comes last.
    hero.Revive();
    EXPECT_THAT(units.GetUnitList(1), ElementsAre(&hero, &other));

    hero.Dead();
    duel.Step(dyingSteps + 5);
    hero.Revive();
    EXPECT_THAT(units.GetUnitList(1), ElementsAre(&other, &hero));
    EXPECT_EQ(units.GetDeadUnit(1, hero.ca().id), nullptr);
    EXPECT_EQ(hero.currentAction->ca().id, hero.ca().actionStandID.id);

    other.Dead();
    duel.Step(dyingSteps + 5);
    Call(hero);  // summons alone don't keep a side in the battle
    hero.Dead();
    EXPECT_EQ(duel.RunUntil([] { return Peers().levels->IsGameOver(); }, 100), dyingSteps);
}

TEST_F(UnitLife, OfTwoFallenUnitsTheOneThatStillLiesThereIsFound) {
    Unit& first = duel.AddUnit(2, 8);
    Unit& second = duel.Spawn(first.ca().id, 2, 9);
    first.Dead();
    duel.Step(dyingSteps + 1);
    // first has been recycled by now and is still found, as no other unit with the same id has
    // died. Once second falls, the recycled one has to give way to it.
    EXPECT_EQ(units.GetDeadUnit(2, first.ca().id), &first);
    second.Dead();
    duel.Step();
    EXPECT_EQ(units.GetDeadUnit(2, first.ca().id), &second);
}

TEST_F(UnitLife, AUnitIsNotReusedWhileABuffNamesItAsCaster) {
    Unit& caster = duel.AddUnit(2, 9);
    const int id = caster.ca().id;
    duel.Cast(Lasting(), caster, hero);
    caster.Dead();
    duel.Step(dyingSteps + 1);
    ASSERT_TRUE(caster.isRecycled);
    caster.Revive();
    EXPECT_FALSE(caster.isAlive);
    // The lasting buff on hero still names caster, so the new unit has to be another object. After
    // that buff is gone the same object comes back, even for the other team.
    EXPECT_NE(&duel.Spawn(id, 2, 9), &caster);

    hero.DispelAll();
    duel.Step();
    EXPECT_EQ(&duel.Spawn(id, 1, 9), &caster);
    // Once reused, the unit must no longer be found among the fallen of its old team.
    EXPECT_EQ(units.GetDeadUnit(2, id), nullptr);
}

// All that can be seen of a new unit's first steps.
std::string FirstStepsOf(UnitDuel& duel, int id, Unit*& made) {
    // The fixed seed makes two runs comparable. The state of the battle's random numbers is noted
    // before each step as well, so a draw too many or too few shows up even if the unit moves
    // alike.
    SRandom::Init(7);
    Unit& unit = *(made = &Peers().units->CreateUnit(id, {.position = Metres(1, 0, -2)}));
    std::string seen = Format("{0} {1} {2} {3} {4} {5} {6} {7} {8} {9} {10}\n", unit.lv, unit.roleIndex, unit.skinId,
                              unit.isInvisible, unit.viewStatus, unit.lastActionId, unit.GetEffectDuration(1),
                              unit.extraTagList.size(), unit.property().GetSkillParam(-1, "A"),
                              unit.currentAction->snapshot->isCrit, unit.currentAction->TargetX_SN());
    for (const PropertyUnit& value : unit.currentAction->snapshot->propertyDic) seen += value.type.Text();
    for (const PropertyUnit& value : unit.property().propertyDic()) {
        seen += Format("{0}={1} ", value.type.Text(), value.ReadValueSN());
    }
    for (int step = 0; step < 60; ++step) {
        const PointSN at = unit.GetHitPoint();
        seen += Format("\n{0} {1} {2} {3} {4} {5}", at.x_SN, at.y_SN, unit.rotation, unit.currentAction->ca().id,
                       unit.property().snapshot().additionalBuffIDs.size(),
                       SRandom::GetRandSeed(SRandom::RandomType::battle));
        duel.Step();
    }
    return seen;
}

TEST_F(UnitLife, AReusedUnitBehavesLikeANewOne) {
    const int id = duel.Enemy("controllerId={0}", duel.AttacksWith(duel.damage));
    Unit* first = nullptr;
    const std::string fresh = FirstStepsOf(duel, id, first);
    const std::int32_t sid = first->sid;
    const String uniqueId = first->uniqueId();

    // Alters state of many kinds that a reset could forget, from plain fields to the snapshot,
    // effects and a knock-up under way. A new field that reuse has to reset belongs here and in
    // FirstStepsOf.
    first->lv = first->roleIndex = 9;
    first->isInvisible = true;
    first->SetSkin(duel.Row("UnitViewSpine"));
    first->SetSide(Enum_Unit::Side::Team3);
    first->AddEffectDuration(1, 1000);
    first->ChangeViewStatus(ViewStatus::HealTest);
    first->property().AddSkillParamSN(-1, "A", 5);
    first->property().snapshot().AddAdditionalBuffID(duel.damage, 1, 1);
    duel.Put(*first, Attribute::Cri, 10000);
    duel.Put(*first, Attribute::MakeDamageUp, 5000);
    first->KnockUp(9000, -500, Direction::left);
    duel.Step(5);
    first->GetHitPoint();
    first->Block();
    first->Recycle();
    duel.Step();

    Unit* second = nullptr;
    EXPECT_EQ(FirstStepsOf(duel, id, second), fresh);
    // Without this the texts might come from two new units and prove nothing about reuse. The
    // object keeps its sid, and uniqueId is what tells its two lives apart.
    EXPECT_EQ(second, first);
    EXPECT_EQ(second->sid, sid);
    EXPECT_NE(second->uniqueId(), uniqueId);
}

// Otherwise a battle in which the player held a card would differ from its playback.
TEST_F(UnitLife, TheHitPointIsKeptForAWholeStepOfBulletTime) {
    duel.control().SetBulletTimeActive(true);
    duel.Step(2);  // the teams have taken their part of a step; the units take theirs five runs later
    const PointSN kept = duel.foe->GetHitPoint();
    // Moves the unit by half a metre behind the battle's back. The kept point must not follow
    // until the slowed step is over, one run after the next five.
    duel.foe->y_SN += 5000;
    duel.Step(5);
    EXPECT_EQ(duel.foe->GetHitPoint(), kept);
    duel.foe->y_SN = 5000;
    duel.Step();
    EXPECT_NE(duel.foe->GetHitPoint(), kept);
}

TEST_F(UnitLife, MistakesInAUnitsRecordAreNamedAndTheBattleGoesOn) {
    const int stateless = duel.Row("UnitAction", "actionLevel=Stand");
    // Adding 500 to the id of a new row gives an id that is taken to have no row. The message must
    // name the unit as well as the faulty column or id.
    const std::pair<std::string, std::string> cases[] = {
        {"controllerId=-1", "controllerId"},
        {Format("controllerId={0}", duel.Row("AIController") + 500), "controllerId"},
        {"actionStandID=-1", "actionStandID"},
        {Format("actionStandID={0}", stateless + 500), Format("{0}", stateless + 500)},
        {Format("actionStandID={0}", stateless), "stateIdList"},
        {"viewId=11000999", "viewId"},
        {"bulletControllerList=[-1]", "bulletControllerList"},
        {Format("viewId=11000999 bulletControllerList=[{0}]", duel.Row("BulletControllerFixed")), "viewId"},
    };
    for (const auto& [columns, culprit] : cases) {
        const int id = duel.Enemy("{0}", columns);
        EXPECT_THAT(Thrown([&] { duel.Spawn(id, 2, 9); }), AllOf(HasSubstr(Format("{0}", id)), HasSubstr(culprit)));
        duel.Step(2);
    }
    EXPECT_THAT(Thrown([&] { duel.Spawn(10099999, 2, 9); }), HasSubstr("10099999"));
    EXPECT_THAT(units.GetUnitList(2), ElementsAre(&foe));
    // The last case pairs a bullet controller that exists with a view that does not; no controller
    // may be left behind when the unit cannot be made.
    EXPECT_EQ(Peers().bulletControllerFactory->productList().count, 0);
}

TEST_F(UnitLife, ASummonOutlivesItsSummoner) {
    const int orphaned = Lasting(), resting = Lasting(), farewell = Lasting();
    duel.AddUnit(1, -2);
    Summon& summon = Call(
        hero, Format("ownerDeadAddBuffID={0} fightEndBuffId={1} deadAddBuffToOwner={2}", orphaned, resting, farewell));
    hero.Dead();
    duel.Step();
    // The buff names the dead hero as its caster, while the tie between the two units is cut at
    // both ends.
    EXPECT_EQ(summon.buffSystem().GetSpecifiedBuff(orphaned)->fromUnitSID, hero.sid);
    EXPECT_EQ(summon.Owner(), nullptr);
    EXPECT_THAT(hero.summonList, IsEmpty());

    summon.FightEnd();
    EXPECT_EQ(summon.buffSystem().GetSpecifiedBuff(resting)->fromUnitSID, -1);
    // hero is alive again and could take the farewell buff, but it gets none because reviving does
    // not restore the tie.
    hero.Revive();
    summon.Dead();
    duel.Step(dyingSteps);
    EXPECT_TRUE(summon.isRecycled);  // unlike the player's characters
    EXPECT_EQ(hero.buffSystem().GetSpecifiedBuff(farewell), nullptr);
}

TEST_F(UnitLife, ADyingSummonGivesItsSummonerABuff) {
    // The buff works with the summon's attack of 70 and not with the foe's 10, so 1000 falls to
    // 930.
    Summon& summon = Call(foe, Format("isNeutral=true atk_SN=70 deadAddBuffToOwner={0}", duel.damage));
    // A neutral unit aims at sides 1 and 2, and so even at the side of its summoner.
    EXPECT_EQ(summon.hitMask, 3);
    EXPECT_EQ(units.GetUnitNotSummon(4, summon.ca().id), nullptr);
    duel.Step();
    summon.Dead();
    duel.Step();
    EXPECT_EQ(duel.Hp(foe), 930);
    EXPECT_THAT(foe.summonList, IsEmpty());
}

TEST_F(UnitLife, TheEndOfAFightDispelsOnlyTheBuffsThatAskForIt) {
    const BuffSustain& staying = duel.Give(hero, duel.Row("BuffSustain", "bForever=true isDispelFightEnd=false"));
    const BuffSustain& leaving =
        duel.Give(hero, duel.Row("BuffSustain", "bForever=true isDispelFightEnd=true level=3 levelMax=5"));
    hero.DispelBuffFightEnd();
    EXPECT_FALSE(staying.IsEnd());
    EXPECT_TRUE(leaving.IsEnd());
}

TEST_F(UnitLife, TheBuffsOfASystemUnitNeverTimeOut) {
    const int brief = duel.Row("BuffSustain", "durationFrame=3");
    Unit& system = *duel.team().sysUnit();
    // Both units get the same record of 3 frames, so the kind of unit makes the difference.
    system.AddBuff(brief);
    hero.AddBuff(brief);
    duel.Step(10);
    EXPECT_NE(system.buffSystem().GetSpecifiedBuff(brief), nullptr);
    EXPECT_EQ(hero.buffSystem().GetSpecifiedBuff(brief), nullptr);
}

TEST_F(UnitLife, ScriptsCreateInspectAndChangeUnits) {
    // The Lua text goes through Format, so its literal braces are doubled. Attack rises by half
    // from 10 to 15, and the unit's own damage buff takes 15 from 1000, which leaves 985. A hit of
    // 986 then kills it with 1 to spare, reported as overflow -1 and 10000. kept is not declared
    // local, so this global still holds the unit when the second script runs.
    duel.RunLua(Format(R"(
        local units = Game.CBus.Instance:GetManager("UnitManager")
        local made = units:CreateUnit({0}, 2, 70000, 0, 0)
        assert(units:GetUnit(2, {0}) == made and units:GetUnitList(2)[2] == made)
        assert(made.x_SN == 70000 and made.hitMask == 5 and made:GetHitPoint().y_SN == 10000)
        made.property:AddAttributeBase(5000, "Atk", "Percent", false)
        made.property:handleSnapshot()
        assert(made.property.snapshot:GetValueSN("Atk") == 150000)
        made:AddBuff({1})
        assert(made.property:GetValueSN("CurrentHp") == 9850000)
        assert(made:HitTest(70000, 10000, 0, 0, 1, true, false))
        local stand = made:GetAction(Game.Enum_Unit.BaseAction.Stand)
        assert(made:GetAction(stand.ca.id).ca == stand.ca)

        local hero = units:GetUnitList(1)[1]
        local blow = Game.CBus.Instance:GetFactory("BuffFactory"):Produce(
            {1}, hero, hero.property.snapshot, nil, made, hero:GetHitPoint(), false, 0, hero.sid)
        local hit = made:HandleDamage("Physic", 9860000, false, false, false, blow)
        assert(hit.overflow == -1 and hit.overflowValueSN == 10000 and not hit.isImmune)
        assert(made.property.propertyDic["HpMax"].baseNumber_SN == 10000000)

        local strongest = {{condition = "Max", attType = "Atk", targetCount = 1}}
        assert(units:GetTargetList({{hero, made}}, strongest, nil, 0, hero)[1] == made)
        assert(units:TargetSort({{made, hero}}, hero)[1] == hero)
        assert(not made.isAlive and units:GetSpecifiedUnit(1) == nil)
        kept = made)",
                       duel.Enemy(), duel.damage));
    duel.Step(dyingSteps + 1);
    duel.RunLua(R"(
        assert(kept.isRecycled)  -- a script may still call it, to no effect
        kept:Revive()
        kept:SetSkin(1)
        kept:KnockUpToFixPos(1000, 0)
        kept:ChangeEnergy(1)
        assert(not kept.isAlive and not kept:ChangeAction(0, true) and kept.controller == nil))");
}

}  // namespace
}  // namespace rail::battle
