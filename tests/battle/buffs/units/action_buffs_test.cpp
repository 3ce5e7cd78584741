/*
 * Drives units through buffs that change what they do: casting a skill, striking, moving,
 * switching controller or action, and altering bullets. A buff is applied, the battle advances
 * step by step, and the result is read from the current action, lost hit points, positions or
 * error text. Give aims at the foe and Take at the hero. Since a change may show only after some
 * steps, several tests run until a condition holds and check the number of steps it took.
 */
#include <gmock/gmock.h>

#include "battle/actions/action_data.h"
#include "battle/bullets/bullet_base.h"
#include "battle/control/ai_controller.h"
#include "battle/levels/level_manager.h"
#include "core/settings/game_setting.h"
#include "records/ai_controller_ca.h"
#include "records/skill_base_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

class ActionBuffs : public BuffDuel {
protected:
    static std::int32_t ActionOf(const Unit& unit) { return unit.currentAction->ca().id; }
};

TEST_F(ActionBuffs, ACharacterUsesTheChosenSkillAtOnceOrAfterTheUsualDelay) {
    const std::int32_t second = CardSkill(damage), boost = Lasting("BuffSustain");
    Set(hero->ca().id, "skillList=[{0}; {1}]", CardSkill(damage), second);
    hero->property().SetSkillLv(1, 3, 1);
    const auto stepsToUse = [&](bool isFirstUse) {
        // Lets an earlier cast finish; otherwise the second call would find the first skill still
        // running and return too early.
        RunUntil([&] { return !hero->currentAction->GetIsSkill(); });
        Snapshot& snapshot = NewSnapshot("Heat", 7);
        snapshot.targetList = {foe};
        Take(Row("BuffUseSkill", "skillSelect=Skill2 buffId={0} isFirstUse={1}", boost, isFirstUse), snapshot);
        return RunUntil([&] { return hero->currentAction->GetIsSkill(); }, 100);
    };
    EXPECT_EQ(stepsToUse(true), 1);
    // Used only before the next stepsToUse call, in which another action replaces this one.
    const UnitAction& cast = *hero->currentAction;
    EXPECT_EQ(std::tuple(cast.skillCA()->id, cast.skillLv(), cast.Target()), std::tuple(second, 3, foe));
    EXPECT_EQ(cast.actionData->GetValueSN("Heat", true), 7);
    EXPECT_EQ(hero->buffSystem().GetBuffLevel(boost), 1);
    EXPECT_GE(stepsToUse(false), Peers().setting->cardActionDelay);

    Take(Row("BuffUseSkill", "skillSelect=Skill3"));
    EXPECT_THAT(errors, HasSubstr("has no skill 3"));
}

TEST_F(ActionBuffs, FrameEventsFireAtTheirPointAsOftenAsTheSourceSays) {
    const std::int32_t strike = Row("FrameEventAttack", "buffId={0}", Points(1));
    Unit& behind = AddUnit(2, 8);
    struct Case {
        const char* columns;
        int onFoe, onBehind;
    };
    // The number of strikes is cut to a whole one: 2.9 strikes twice and 0.5 not at all. With
    // CustomData the column multiplies the snapshot's 3, so 2 gives 6. The cases with offsets move
    // the small strike area off the foe and onto the unit at 8.
    const Case cases[] = {
        {"excuteTimes=2.9", 2, 0},
        {"excuteTimes=0.5", 0, 0},
        {"timesSource=CustomData customDataTag=A excuteTimes=2", 6, 0},
        {"x_SN=3", 0, 1},
        {"x_SN=-3 y_SN=1 isUseTargetPosition=true", 0, 1},  // turned by the caster's facing
        {"x_SN=8 y_SN=1 isUseCardViewPosition=true", 0, 1},
    };
    Place(*hero, 20, Direction::left);
    for (const Case& c : cases) {
        // Taken anew for each case, as the damage of earlier cases stays.
        const std::int64_t before = Hp(behind);
        const std::int32_t buff =
            Row("BuffWithFrameEvent", "frameEventList=[{0} wHalf_SN=0.5 hHalf_SN=0.5 {1}]", strike, c.columns);
        Snapshot& snapshot = NewSnapshot("A", 3'0000);
        snapshot.targetMask = hero->hitMask;
        EXPECT_EQ(Lost([&] { Give(buff, snapshot); }), c.onFoe) << c.columns;
        EXPECT_EQ(before - Hp(behind), c.onBehind) << c.columns;
    }
}

TEST_F(ActionBuffs, AMoveCommandSendsTheUnitAndGivesItsBuffOnceOnArrival) {
    Unit& walker = Spawn(Enemy(), 2, 10);
    const std::int64_t centre_SN = Peers().levels->GetFightAreaCenterX_SN();
    // The first goal is the walker's own 10 less 2. In the second, the 3 stored under A takes the
    // place of the offset 9. The row's offsetYSN=4 has no effect, as y is expected to stay 0.
    const std::pair<const char*, std::int64_t> cases[] = {
        {"isBasedOnBattleAreaCenter=false isBasedOnSelf=true offsetXSN=-2", 8'0000},
        {"isBasedOnBattleAreaCenter=true offsetXSN=9 customDataTag=A", centre_SN + 3'0000},
    };
    for (const auto& [columns, goal_SN] : cases) {
        const std::int64_t before = Hp(walker);
        const std::int32_t command =
            Row("BuffCommand", "durationFrame=999 offsetYSN=4 buffId={0} {1}", Points(1), columns);
        Peers().buffFactory->Apply(command, {.owner = hero, .snapshot = &NewSnapshot("A", 3'0000)}, &walker);
        RunUntil([&] { return Hp(walker) < before; }, 900);
        EXPECT_EQ(std::tie(walker.x_SN, walker.y_SN), std::tuple(goal_SN, 0)) << columns;
        // The command lasts 999 frames, so these extra steps would show a second loss if the buff
        // were given again after arrival.
        Step(2);
        EXPECT_EQ(Hp(walker), before - 1);
    }
}

TEST_F(ActionBuffs, ControllersAndActionsAreChanged) {
    const std::int32_t roar = Skill("totalFrame=50"), leap = Skill("totalFrame=50");
    const std::int32_t enraged = Row("AIController", "commandList=[{0}]", roar);
    Give(Row("BuffChangeController", "controllerId={0}", enraged));
    EXPECT_EQ(foe->controller->ca().id, enraged);
    // Index 1 points past the controller's single command and must leave the foe alone. It is
    // tried first because after index 0 roar would already be the current action.
    for (const int index : {1, 0}) {
        Give(Row("BuffCommandTarget", "commandIndex={0}", index));
        Step();
        EXPECT_EQ(ActionOf(*foe) == roar, index == 0);
    }

    foe->currentAction->isLeaderCard = true;
    // The action that takes over must inherit isLeaderCard from the one it replaces.
    Give(Row("BuffChangeAction", "ActionId={0} isForceChange=true", leap));
    Step();
    EXPECT_EQ(std::tuple(ActionOf(*foe), foe->currentAction->isLeaderCard), std::tuple(leap, true));
    Give(Row("BuffChangeAction", "isBaseAction=true actionType=Attacked isForceChange=true"));
    Step();
    EXPECT_EQ(ActionOf(*foe), foe->ca().actionStandID.id);
}

TEST_F(ActionBuffs, MatchingBulletAdjustersAddUp) {
    const std::int32_t arrow = Row("BulletWithTarget", "speedX_SN=0.1");
    // The speed becomes 0.1 + 0.2 + 0.4 = 0.7, so one step takes the bullet to 7000. The 0.2
    // stored under A replaces the first buff's 9, the second buff's snapshot has no A and so its
    // own 0.4 stands, and the third buff names another bullet.
    Take(Lasting("BuffAdjustBullet", "speedSkillParamSN=9 speedSkillParamTag=A"), NewSnapshot("A", 2000));
    Take(Lasting("BuffAdjustBullet", "bulletId={0} speedSkillParamSN=0.4 speedSkillParamTag=A", arrow));
    Take(Lasting("BuffAdjustBullet", "bulletId={0} speedSkillParamSN=9", arrow + 1));
    const BulletBase& bullet = Fire(arrow, Metres(0, 1), foe);
    Step();
    EXPECT_EQ(bullet.position.x_SN, 7000);

    const std::int32_t wave = Row("BulletWave", "durationFrame=2");
    Take(Lasting("BuffAdjustBullet", "bulletId={0} durationSkillParamSN=3", wave));
    Take(Lasting("BuffAdjustBullet", "bulletId={0} durationSkillParamTag=A", wave), NewSnapshot("A", 40000));
    const BulletBase& band = Fire(wave, Metres(0, 1), nullptr);
    // The row gives 2 frames, the adjusters add 3 and the tagged 4, and one more step passes
    // before the bullet is seen recycled.
    EXPECT_EQ(RunUntil([&] { return band.isRecycled; }), 2 + 3 + 4 + 1);
}

TEST_F(ActionBuffs, AReferenceToNothingIsNamedAndDoesNothing) {
    const std::int32_t roar = Skill("totalFrame=50");
    Take(Row("BuffChangeAction", "ActionId=7"));
    Take(Row("BuffChangeController", "controllerId=8"));
    Take(Row("BuffWithFrameEvent", "frameEventList=[9]"));
    Take(Row("BuffActiveNumberOfSuspendBullet", "controllerIndex=1 num=1"));
    Take(Lasting("BuffExchangeTargetAction", "changeActionList=[sourceActionID={0} targetActionID=6]", roar));
    // The exchange names a target action that does not exist, so roar must play unchanged.
    Play(roar);
    EXPECT_EQ(ActionOf(*hero), roar);
    for (const char* line : {"no action 7", "no controller 8", "no frame event 9", "no action 6"}) {
        EXPECT_THAT(errors, HasSubstr(line));
    }
}

}  // namespace
}  // namespace rail::battle
