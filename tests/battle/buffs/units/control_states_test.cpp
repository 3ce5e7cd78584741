// Control states, staggers and movement, revival and kills.

#include <gmock/gmock.h>

#include "battle/cards/card_property.h"
#include "battle/control/ai_controller.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit_manager.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

// Adds shorthands for what the foe is doing and where units stand. Expected positions are exact,
// so a test that moves units puts them back before its next case.
class ControlStates : public BuffDuel {
protected:
    // Compares with the record that the foe uses at this moment, so it also holds while a
    // transformation replaces its actions.
    bool IsFoeIn(BaseAction action) const { return foe->currentAction->ca().id == foe->GetActionRecord(action).id; }
    static PointSN At(const Unit& unit) { return {unit.x_SN, unit.y_SN, unit.z_SN}; }
    static std::int64_t Centre() { return Peers().levels->GetFightAreaCenterX_SN(); }
    // Besides the position, this ends a stagger: later checks expect the foe to be standing right
    // after it.
    void Recover() { Place(*foe, 5, Direction::left); }
};

TEST_F(ControlStates, AStunTakesHoldAtOnceAndIsCountedEachTime) {
    Hear(Events::LeaderConditionAddStunTime, "stun");
    const std::int32_t stun = Row("BuffStun", "durationFrame=3");
    Give(stun);
    EXPECT_TRUE(IsFoeIn(BaseAction::Stun));
    // A stun on a unit already stunned raises the event again, hence two labels.
    Give(stun);
    EXPECT_EQ(TakeHeard(), "stun stun ");
    Step(5);
    EXPECT_TRUE(IsFoeIn(BaseAction::Stand));

    // Super armour refuses an ordinary stun before it is counted. The special stun gets through
    // and sets the state, yet leaves the unit in its standing action, so only one more label is
    // heard.
    Give(Lasting("BuffSuperArmor"));
    Give(stun);
    EXPECT_FALSE(foe->IsStun());
    Give(Lasting("BuffSpecialStun"));
    EXPECT_TRUE(foe->IsStun() && IsFoeIn(BaseAction::Stand));
    EXPECT_EQ(TakeHeard(), "stun ");
}

TEST_F(ControlStates, AUnitIsVisibleAgainWhenItsLastInvisibilityEnds) {
    // The shortest one ends first and must not reveal the unit while the others run. A duration of
    // 5 lasts through the fifth step and ends in the sixth.
    for (const int frames : {2, 5, 5}) Give(Row("BuffInvisibel", "durationFrame={0}", frames));
    Step(5);
    EXPECT_TRUE(foe->isInvisible);
    Step();
    EXPECT_FALSE(foe->isInvisible);
}

TEST_F(ControlStates, TransformationsStackLiftTheUnitAndShowBothEffects) {
    // Each call makes a new record with its own standing action, so the id of that action tells
    // which form the foe has.
    const auto form = [&] { return Enemy("actionMoveID=-1 actionStandID={0}", Skill("totalFrame=999")); };
    const auto standOf = [&] { return foe->GetActionRecord(BaseAction::Stand).id; };
    const std::int32_t own = standOf();
    const std::int32_t bird = Lasting("BuffPolymorph",
                                      "list=[{0}] isFly=true originFlyYSN=3 changeEffectId={1} effectPointType=GetHit "
                                      "offsetX=1 dispelPolymorphEffectId={2} dispelEffectPointType=Top dispelOffsetX=1",
                                      form(), Effect("poof"), Effect("feathers"));
    const std::int32_t frog = Lasting("BuffPolymorph", "list=[{0}]", form());
    Give(bird);
    const std::int32_t birds = standOf();
    EXPECT_NE(birds, own);
    // The foe stands at 5. The starting offset of 1 counts backwards, giving 4, while the one on
    // dispelling counts forwards and gives 6.
    EXPECT_EQ(TakeShown(), "poof at 4 4 -3 owned\n");

    Give(frog);
    EXPECT_NE(standOf(), birds);
    // Taking off the newest form has to uncover the one below, not the unit's own. Only the last
    // removal restores its actions and brings it down to the ground.
    foe->Dispel(frog, 1, true);
    EXPECT_EQ(standOf(), birds);
    foe->Dispel(bird, 1, true);
    EXPECT_EQ(TakeShown(), "feathers at 6 5 -3 owned\n");
    EXPECT_EQ(std::tuple(standOf(), foe->y_SN), std::tuple(own, 0));
}

TEST(Imprisonment, ChangesTheCostOfTheCardsWithItsTags) {
    BattleFixture battle;
    const std::int32_t fire = battle.Row("Tag"), ice = battle.Row("Tag");
    const std::int32_t skill = battle.CardSkill(battle.Damage(), Format("tagList=[{0}]", fire));
    // The deck holds this single card, so the first card in the hand is surely the one tagged
    // fire.
    battle.StartFight({battle.Hero("skillList=[{0} num=1]", skill)}, {battle.Enemy()});
    Unit& hero = battle.Ally();
    Card& card = *(*battle.team().cardSystem().hand.begin())->card();
    // An untagged cost applies to the card, the ice cost does not, and Wrong turns the test round
    // so that a card without ice pays: 1 + 4 = 5. The powers of two make each wrong mix give a
    // different sum.
    for (const std::string& columns : {std::string("cost_SN=1"), Format("cost_SN=2 tagList=[{0}]", ice),
                                       Format("cost_SN=4 tagList=[{0}] tagType=Wrong", ice)}) {
        battle.Cast(battle.Row("BuffImprison", "durationFrame=9 {0}", columns), hero, hero);
    }
    EXPECT_EQ(hero.GetCostOffsetSN(card), 5'0000);
}

TEST_F(ControlStates, AStaggerNeedsAnUnshieldedUnitWithoutSuperArmour) {
    // The action would last 10 frames by itself, so standing again within 5 steps proves that
    // stateFrameMax cut it short.
    Set(foe->ca().id, "actionAttackedBackID={0}", Skill("totalFrame=10"));
    const std::int32_t back =
        Row("BuffBreakAction", "actionType=StaggerBack stateFrameMax=3 effectId={0} offsetY=2", Effect("crack"));
    Give(back);
    EXPECT_TRUE(IsFoeIn(BaseAction::AttackedBack));
    EXPECT_EQ(TakeShown(), "crack at 5 2 -3 owned\n");
    EXPECT_LE(RunUntil([&] { return IsFoeIn(BaseAction::Stand); }), 5);

    const std::int32_t front = Row("BuffStrikeAction", "actionType=StaggerFront");
    const std::int32_t either = Row("BuffStrikeAction", "actionType=StaggerRandom");
    // Starting the action may draw numbers too. This count is the baseline against which the
    // random stagger needs exactly one more, for choosing its side.
    const int forTheAction = DrawsIn([&] { Give(front); });
    EXPECT_TRUE(IsFoeIn(BaseAction::Attacked));
    Recover();
    EXPECT_EQ(DrawsIn([&] { Give(either); }), forTheAction + 1);

    for (const std::int32_t guard : {Lasting("BuffSuperArmor"), Lasting("BuffShield", "source=Atk")}) {
        Recover();
        Give(guard);
        // A guard must refuse before the side is chosen, or the random sequence of the fight would
        // shift. The check after the loop adds that a refused stagger shows no effect either.
        EXPECT_EQ(DrawsIn([&] { Give(either), Give(back); }), 0);
        EXPECT_TRUE(IsFoeIn(BaseAction::Stand));
        foe->DispelAll();
    }
    EXPECT_EQ(TakeShown(), "");
}

TEST_F(ControlStates, AKnockUpPushesTheWayItsRecordSays) {
    struct Case {
        const char* columns;
        double casterX;
        int way;
    };
    // World ignores the caster at 9 and pushes right. OwnerDriction takes the snapshot's
    // direction, left, although the hero faces right. OwnerCenter pushes away from the caster, and
    // with both at 5 it still has to choose a side. A fixed position of -20 pulls the foe left.
    const Case cases[] = {
        {"repelledType=World", 9, 1},        {"repelledType=OwnerDriction", 0, -1}, {"repelledType=OwnerCenter", 0, 1},
        {"repelledType=OwnerCenter", 5, -1}, {"toFixedX=true posXSN=-20", 0, -1},
    };
    for (const Case& c : cases) {
        Place(*hero, c.casterX, Direction::right);
        Recover();
        Snapshot& blow = NewSnapshot();
        blow.direction = Direction::left;
        Give(Row("BuffKnockUp", "speedYSN=0.1 speedXSN=0.1 {0}", c.columns), blow);
        Step(3);
        EXPECT_GT(foe->y_SN, 0) << c.columns;
        // Multiplying by the expected sign lets one comparison serve both directions.
        EXPECT_GT((foe->x_SN - 5'0000) * c.way, 0) << c.columns;
        // Waits for the landing, so that the next case starts from a unit at rest.
        RunUntil([&] { return foe->isKnockUp() == KnockUpState::stop; });
    }
    // Immunity to stuns also covers being knocked up, though the record names no such effect.
    for (const std::int32_t guard :
         {Lasting("BuffSuperArmor"), Lasting("BuffImmuneSpecialEffect", "immuneEffect=Stun judgeRate_SN=0")}) {
        Give(guard);
        Give(Row("BuffKnockUp", "speedYSN=0.1"));
        EXPECT_EQ(foe->isKnockUp(), KnockUpState::stop);
        foe->DispelAll(), Step();
    }
}

TEST_F(ControlStates, BlinksAndSwapsMoveTheCaster) {
    struct Case {
        const char* columns;
        Unit* aim;
        PointSN expected;
    };
    // The foe is at 5, -3 and the aimed point at 10, 1. Near a unit, isUnitDir turns the offset
    // round: 5 - 2 = 3 instead of 5 + 2 = 7. Without a unit the point itself is used, 10 + 2 = 12.
    // A fixed position ignores both and counts from the centre of the fight area.
    const Case cases[] = {
        {"isUnitDir=true isZNotChange=false", foe, Metres(3, 0, -2)},
        {"isUnitDir=false isZNotChange=true", foe, Metres(7, 0, -3)},
        {"isUnitDir=true isZNotChange=false", nullptr, Metres(12, 0, 2)},
        {"isFixedPosition=true isZNotChange=false", foe, {Centre() + 2'0000, 0, 1'0000}},
    };
    for (const Case& c : cases) {
        Place(*hero, 0, Direction::right);
        Snapshot& snapshot = NewSnapshot();
        snapshot.SetTarget(10'0000, 0, 1'0000, c.aim, {}, 0);
        Give(Row("BuffBlink", "offsetXSN=2 offsetZSN=1 {0}", c.columns), snapshot);
        EXPECT_EQ(At(*hero), c.expected) << c.columns;
    }
    Place(*hero, 0, Direction::right);
    // The two exchange places, but the foe keeps its direction.
    Give(Row("BuffChangeOfPosition"));
    EXPECT_EQ(std::tuple(At(*hero), At(*foe), foe->direction()),
              std::tuple(Metres(5, 0), Metres(0, 0), Direction::left));
}

TEST_F(ControlStates, ASlideMovesItsUnitOnceInEachStepOfItsDuration) {
    struct Case {
        const char* columns;
        double heroX, foeX;
    };
    // Plain speed adds up: 5 + 30 * 0.1 = 8. With toFixPos the speed is a distance from the
    // starting point instead, so the unit stops at 5 - 3 = 2 or 0 + 2 = 2. moveOwner moves the
    // caster in place of the foe. The last case steps past its goal at 5 and back, and an even
    // count of 30 steps ends on 4; one step too many or too few would end on 6.
    const Case cases[] = {
        {"speedX_SN=0.1", 0, 8},
        {"speedX_SN=3 toFixPos=true iniPoint=target isUnitDir=true", 0, 2},
        {"speedX_SN=2 toFixPos=true iniPoint=self", 0, 2},
        {"speedX_SN=2 toFixPos=true iniPoint=target isUnitDir=true moveOwner=true", 3, 5},
        {"speedX_SN=2 toSnapshotPos=true moveOwner=true", 4, 5},  // 2, 4, 6, 4, 6 ...
    };
    for (const Case& c : cases) {
        Place(*hero, 0, Direction::right);
        Recover();
        EXPECT_EQ(DrawsIn([&] { Give(Row("BuffCoordinateMove", "durationFrame=30 {0}", c.columns)); }), 3);
        // Runs longer than the 30 frames to show that the movement stops with the buff.
        Step(40);
        EXPECT_EQ(std::tuple(At(*hero), At(*foe)), std::tuple(Metres(c.heroX, 0), Metres(c.foeX, 0))) << c.columns;
    }
}

TEST_F(ControlStates, AimBuffsLetTheCasterAttackFarAway) {
    Unit& far = AddUnit(2, 12);
    const std::int32_t attack = Action(Row("FrameEventAddBuff", "buffId={0} targetType=CurrentTarget", damage));
    hero->SetController(Row("CardController", "actionList=[{0}]", attack));
    Cast(Row("BuffAimTarget", "durationFrame=30 isNANoRange=true"), *hero, far);
    RunUntil([&] { return hero->currentAction->ca().id == attack; }, 30);
    EXPECT_EQ(hero->currentAction->Target(), &far);

    // Without this wait the next one would end at once on the attack still running, and the old
    // target would be read.
    RunUntil([&] { return hero->currentAction->ca().id != attack; });
    // The ally only marks the spot: the caster must aim at the ground where the carrier stands.
    Cast(Row("BuffAimGround", "durationFrame=200 isNANoRange=true"), *hero, AddUnit(1, -8));
    RunUntil([&] { return hero->currentAction->ca().id == attack; }, 200);
    EXPECT_EQ(hero->currentAction->TargetX_SN(), -8'0000);
}

TEST(Revival, BringsBackTheFirstFallenCharacterOrANamedUnit) {
    BattleFixture battle;
    const std::int32_t undead = battle.Row("Tag");
    const std::int32_t ghoul = battle.Enemy("isDeadNotDisappear=true tagList=[{0}]", undead);
    battle.StartFight({battle.Hero(), battle.Hero()}, {battle.Enemy(), ghoul});
    Unit &priest = battle.Ally(0), &knight = battle.Ally(1), &enemy = battle.Foe(1);
    const std::int32_t kill = battle.Row("BuffKillUnit"), blessing = battle.Row("BuffSustain", "durationFrame=9");
    const auto killed = [&](Unit& unit) {
        battle.Cast(kill, priest, unit);
        battle.Step(2);
        return !unit.isAlive;
    };
    // With isReviveCondition the result tells whether somebody was brought back, no or yes.
    // Without it, further down, the same buff returns all.
    const std::int32_t revive = battle.Row("BuffRevive", "isReviveCondition=true buffId={0}", blessing);
    EXPECT_EQ(battle.Cast(revive, priest, priest), branch::no);
    ASSERT_TRUE(killed(knight));
    EXPECT_EQ(battle.Cast(revive, priest, priest), branch::yes);
    // The fallen knight appears 1000 units, a tenth of a metre, from the priest and gets the
    // follow-up buff.
    EXPECT_EQ(std::tuple(knight.isAlive, knight.x_SN, knight.buffSystem().GetBuffLevel(blessing)),
              std::tuple(true, priest.x_SN + 1000, 1));

    const std::int64_t centre_SN = Peers().levels->GetFightAreaCenterX_SN();
    ASSERT_TRUE(killed(knight));
    // Twenty metres from the centre is too far out, so the knight returns at 13 metres instead of
    // the exact place where it lay.
    knight.x_SN = centre_SN - 20'0000;
    EXPECT_EQ(battle.Cast(battle.Row("BuffRevive", "isUseTargetPosition=true"), priest, priest), branch::all);
    EXPECT_EQ(knight.x_SN, centre_SN - 13'0000);

    for (const std::string& columns : {Format("unit={0}", ghoul), Format("targetTagList=[{0}]", undead)}) {
        ASSERT_TRUE(killed(enemy));
        // The unit or tag matches but the team does not, so the enemy must stay dead until the
        // cast for Team2.
        battle.Cast(battle.Row("BuffReviveUnit", "team=Team1 {0}", columns), priest, priest);
        EXPECT_FALSE(enemy.isAlive);
        battle.Cast(battle.Row("BuffReviveUnit", "team=Team2 buff={0} {1}", blessing, columns), priest, priest);
        EXPECT_EQ(enemy.buffSystem().GetBuffLevel(blessing), 1) << columns;
    }
}

TEST(Revival, ReturnsACharacterWithItsTagsToTheFight) {
    BattleFixture battle;
    const std::int32_t tag = battle.Row("Tag"), revive = battle.Row("BuffRevive");
    battle.StartFight({battle.Hero(), battle.Hero("tagList=[{0}]", tag)}, {battle.Enemy()});
    Unit &priest = battle.Ally(0), &knight = battle.Ally(1);
    // Alive is not enough: a revival that adds the unit or its tag a second time would leave two
    // entries, and one that forgets them none.
    const auto fightsOn = [&] {
        const UnitList& allies = Peers().units->GetUnitList(1);
        return knight.isAlive && std::ranges::count(allies, &knight) == 1 && knight.extraTagList.size() == 1;
    };
    battle.Kill(knight);
    // Gives the death time to run its course, so the unit has to be put back into the fight. In
    // the second half the revival happens within the death, and the same wait shows that nothing
    // left over from it removes the unit afterwards.
    battle.Step(30);
    battle.Cast(revive, priest, priest);
    EXPECT_TRUE(fightsOn());

    // Its death dispels the buff, which undoes it.
    battle.Cast(battle.Row("BuffSustain", "bForever=true dispelEffectList=[{0} targetType=Owner]", revive), priest,
                knight);
    battle.Kill(knight);
    battle.Step(30);
    EXPECT_TRUE(fightsOn());
}

}  // namespace
}  // namespace rail::battle
