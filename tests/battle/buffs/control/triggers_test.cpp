// Event triggers, the damage trigger and the timers.

#include "battle/weather/weather_manager.h"
#include "tests/battle/buffs/control/trigger_table.h"

namespace rail::battle {
namespace {

// Adds a fixed event to raise and a timeline of firings to the trigger table. Tests about
// cooldowns, counts and intervals compare lists of step numbers, while tests about filters compare
// strings with one character for each action.
class Triggers : public TriggerTable {
protected:
    // CardShuffle is the event that BuffTriggrtCardShuffle hears, so tests of behaviour common to
    // event triggers arm that kind and call this.
    static void Raise() { Peers().events->Broadcast(Events::CardShuffle); }
    // The numbers, from 1, of the steps in which the child started.
    std::vector<int> FiringSteps(
        int steps, const std::function<void(int)>& before = [](int) {}) {
        std::vector<int> result;
        for (int step = 1; step <= steps; ++step) {
            result.insert(result.end(), static_cast<std::size_t>(Fired([&] { before(step), Step(); })), step);
        }
        return result;
    }
};

TEST_F(Triggers, EachPlainKindHearsOnlyItsEventUntilItEnds) {
    const std::pair<const char*, EventOf<>> kinds[] = {
        {"BuffTriggerFirstBattleStart", Events::BattleStatus_FirstBattleStart},
        {"BuffTriggerBattleStart", Events::BattleStatus_BattleStart},
        {"BuffTriggerFightEnd", Events::BattleStatus_BattleEnd},
        {"BuffTriggerFirstAdjust", Events::BattleStatus_FirstAdjust},
        {"BuffTriggerPressDiscardBtn", Events::PressDiscardCardBtn},
        {"BuffTriggerDiscardCardActive", Events::OnDiscardCardActive},
        {"BuffTriggrtCardShuffle", Events::CardShuffle},
        {"BuffTriggerChangeUnitCount", Events::OnChangeUnitCount}};
    for (const auto& [kind, own] : kinds) {
        Arm(kind);
        for (const auto& other : kinds) {
            // Each armed kind is offered all eight events and must answer the one with its own id.
            EXPECT_EQ(Fired([&] { Peers().events->Broadcast(other.second); }), other.second.id == own.id) << kind;
        }
    }
    // This relies on BuffTriggerChangeUnitCount being the last of `kinds`, since it is the trigger
    // still armed after the loop.
    EXPECT_EQ(Fired([&] { AddUnit(2, 9); }), 1);
    hero->DispelAll();
    EXPECT_EQ(Fired([&] { AddUnit(2, 9); }), 0);
}

TEST_F(Triggers, EventsDuringTheCooldownAreLost) {
    Arm("BuffTriggrtCardShuffle", "cooldownFrame=3");
    onChild = [&](BuffBase& buff) {
        EXPECT_EQ(buff.target(), hero);
        // Raising the event from inside the child shows that the cooldown has already begun when
        // the child starts; otherwise the trigger would answer itself.
        Raise();
    };
    // The firing in step 1 blocks steps 2 and 3, so the events of steps 4 and 7 are the next ones
    // heard.
    EXPECT_EQ(FiringSteps(8, [](int) { Raise(); }), (std::vector{1, 4, 7}));
}

TEST_F(Triggers, OneThatFeedsItselfIsCutOffAndReported) {
    Arm("BuffTriggrtCardShuffle");
    onChild = [](BuffBase&) { Raise(); };
    // Arm sets the cooldown to 0, so nothing but the depth limit ends the recursion, and the child
    // has started exactly that many times by then.
    EXPECT_EQ(Fired(Raise), BuffFactory::maxDepth);
    EXPECT_NE(errors.find(std::to_string(child)), std::string::npos) << errors;
    errors.clear();
}

TEST_F(Triggers, AStepThatStartsTooManyBuffsLeavesLaterStepsASmallBudget) {
    Arm("BuffTriggrtCardShuffle");
    const auto flood = [] {
        // The loop raises one event more than the limit allows, which is enough to cross it once.
        for (int i = 0; i <= BuffFactory::maxAdditions; ++i) Raise();
    };
    // Starts a new step, so that the buffs started while arming don't use up part of the budget
    // measured next.
    Step();
    EXPECT_EQ(Fired(flood), BuffFactory::maxAdditions);
    EXPECT_NE(std::exchange(errors, {}).find(std::to_string(child)), std::string::npos);
    Step();
    // The same flood in the next step is cut off at the smaller limit, because the step before it
    // overran.
    EXPECT_EQ(Fired(flood), BuffFactory::maxAdditionsAfterRunaway);
}

TEST_F(Triggers, OneThatCopiesItselfStopsMultiplying) {
    const std::int32_t id =
        Row("BuffTriggrtCardShuffle", "durationFrame=99 cooldownFrame=0 buffTypeFO={0}", Row("BuffTypeCoexist"));
    // The row can refer to itself only once its id is known, so the column is set afterwards.
    Set(id, "buffId={0}", id);
    Cast(id, *hero, *hero);
    // Each coexisting copy can add another on every event, so 12 events could double one copy up
    // to 4096. Growth stops at 500 and is reported under the buff's id.
    for (int i = 0; i < 12; ++i) Raise();
    EXPECT_EQ(hero->buffSystem().GetBuffLevel(id), 500);
    EXPECT_NE(std::exchange(errors, {}).find(std::to_string(id)), std::string::npos);
}

TEST_F(Triggers, TheSnapshotIsRefreshedOnceAStep) {
    std::vector<std::int64_t> seen;
    onChild = [&](BuffBase& buff) { seen.push_back(buff.snapshot().GetSkillParamSN("B")); };
    Arm("BuffTriggrtCardShuffle", "isRefreshSnapshot=true");
    for (int value : {1, 2, 3}) {
        hero->property().SetSkillParamSN(-1, "B", value);
        Raise();
        // The step falls between the values 2 and 3. The second event is still in the step of the
        // first and sees the old 1; the third comes after the step and sees 3.
        if (value == 2) Step();
    }
    EXPECT_EQ(seen, (std::vector<std::int64_t>{1, 1, 3}));
}

TEST_F(Triggers, SidesAreSeenFromTheCarrier) {
    // The digits below follow this order: the hero, its ally, the foe and a second enemy.
    Unit* const units[] = {hero, &AddUnit(1, -2), foe, &AddUnit(2, 7)};
    const std::pair<const char*, const char*> cases[] = {
        {"Ally", "1100"},      {"AllyExceptSelf", "0100"},  {"Self", "1000"},      {"Enemy", "0011"},
        {"Every", "1111"},     {"EnemyExceptSelf", "0001"}, {"OnlyTeam1", "1100"}, {"OnlyTeam2", "0011"},
        {"OnlyTeam3", "0000"}, {"ExceptSelf", "0111"},      {"Leader", "0000"}};
    Play(Skill(""));
    for (const auto& [side, expected] : cases) {
        // With a threshold of 1, meaning full health, a single point of damage puts any of these
        // units below it, so the side alone decides.
        Arm("BuffTriggerHpBelow", Format("percent_SN=1 side={0}", side));
        std::string firings;
        for (Unit* unit : units) firings += std::to_string(Fired([&] { Hit(*unit, 1); }));
        EXPECT_EQ(firings, expected) << side;
    }
    // Carried by the team instead of a unit, the trigger hears nothing, even with side=Every.
    Cast(Row("BuffTriggerHpBelow", "durationFrame=9 percent_SN=1 side=Every buffId={0}", child), *hero, team());
    EXPECT_EQ(Fired([&] { Hit(*foe, 1); }), 0);
}

TEST_F(Triggers, HitPointsAndAttributesAreCompared) {
    Arm("BuffTriggerHpBelow", "side=Enemy percent_SN=0.3");
    // The foe is left with exactly 300 of 1000, and the comparison is strict, so 0.3 isn't
    // undercut yet.
    EXPECT_EQ(Fired([&] { Hit(*foe, 700); }), 0);
    // Each further hit below the threshold fires again; the trigger doesn't wait for a new
    // crossing.
    EXPECT_EQ(Fired([&] { Hit(*foe, 1), Hit(*foe, 1); }), 2);

    const std::int32_t stack = Row("BuffSustain",
                                   "durationFrame=99 levelMax=9 overlayType=NotChange isSameAttribute=true "
                                   "attributeChangeList=[attributeType=Atk value_SN=1]");
    const std::pair<const char*, const char*> cases[] = {
        {"Greater", "001"}, {"GreaterAndEqual", "011"}, {"Less", "100"}, {"LessAndEqual", "110"}, {"Equal", "010"}};
    for (const auto& [judge, expected] : cases) {
        Arm("BuffTriggerAttributeNum", Format("side=Self attributeType=Atk value_SN=12 judgeType={0}", judge));
        std::string firings;
        // The three casts raise the attack to 11, 12 and 13, which are compared with 12. The digit
        // records whether the trigger fired at all, not how often. Arm dispels the stack between
        // cases.
        for (int i = 0; i < 3; ++i) firings += Fired([&] { Cast(stack, *hero, *hero); }) > 0 ? '1' : '0';
        EXPECT_EQ(firings, expected) << judge;
    }
}

TEST_F(Triggers, DeathsAreCounted) {
    // The step after the kill is counted too, so a death that is only announced during the step
    // isn't missed.
    const auto dies = [&](Unit& unit) { return Fired([&] { Kill(unit), Step(); }); };
    const std::int32_t wolf = Figure("Summon", "AIController", "");
    Arm("BuffTriggerDead", "side=Team2 deadCount=2");
    // Just the first of these deaths counts: the second is on the other side and the third is a
    // summon. The count stands at 1, so the next enemy's death fires and the one after it starts
    // again from 1.
    EXPECT_EQ(dies(AddUnit(2, 9)) + dies(AddUnit(1, -9)) + dies(Summoned(*foe, wolf)), 0);
    EXPECT_EQ(dies(AddUnit(2, 9)), 1);
    EXPECT_EQ(dies(AddUnit(2, 9)), 0);
    Step(30);  // a dead unit is announced again when it is recycled
    Arm("BuffTriggerDead", "side=Team2 deadCount=1 isIncludeSummon=true");
    EXPECT_EQ(dies(Summoned(*foe, wolf)), 1);
    for (const auto& [camp, count] : {std::pair{"Everyone", 1}, {"ExceptSelf", 1}, {"Self", 0}}) {
        // Keeps the recycling of the previous unit from being heard by the trigger armed next.
        Step(30);
        Arm("BuffTriggerDeadByCamp", Format("camp={0}", camp));
        EXPECT_EQ(dies(AddUnit(2, 9)), count) << camp;
    }
    const std::int32_t job = Row("职业"), other = Row("职业");
    Arm("BuffTriggerJobKilled", Format("jobId={0}", job));
    EXPECT_EQ(dies(AddUnit(2, 9, Format("tagList=[{0}]", other))), 0);
    // One matching tag among several is enough.
    EXPECT_EQ(dies(AddUnit(2, 9, Format("tagList=[{0}; {1}]", other, job))), 1);
}

TEST_F(Triggers, OnlyTheFirstShieldIsGainedAndOnlyTheLastIsLost) {
    const std::int32_t first = Row("BuffShield", "durationFrame=99 source=Atk skillRateFactorSN=1"),
                       second = Row("BuffShield", "durationFrame=99 source=Atk skillRateFactorSN=1");
    Arm("BuffTriggerGetShield", "side=Enemy");
    // The second shield arrives while the first still stands, so it isn't announced as gained.
    EXPECT_EQ(Fired([&] { Cast(first, *hero, *foe), Cast(second, *hero, *foe); }), 1);
    Arm("BuffTriggerLoseShield", "side=Enemy");
    // The shields are on the foe and so survive the hero's DispelAll in Arm. Removing the first
    // leaves the second standing, so no loss is heard until that one goes as well.
    EXPECT_EQ(Fired([&] { foe->Dispel(first, 1, false), Step(); }), 0);
    EXPECT_EQ(Fired([&] { foe->Dispel(second, 1, false), Step(); }), 1);
}

TEST_F(Triggers, OtherBuffsAreWatchedByLevelAndTag) {
    const std::int32_t type = Row("BuffTypeCoexist"), tag = Row("Tag");
    const std::string stacking = "durationFrame=99 levelMax=9 overlayType=NotChange ";
    const std::int32_t stack = Row("BuffSustain", stacking + "typeTagList=[{0}]", tag),
                       typed = Row("BuffSustain", stacking + "level=3 buffTypeFO={0}", type);
    Arm("BuffTriggerBuffLevel", Format("side=Enemy judgeType=Equal judgeLevel=3 judgeBuffId={0}", stack));
    // This puts another buff at level 3 on the foe, which must not be mistaken for levels of
    // `stack`.
    Cast(typed, *hero, *foe);
    EXPECT_EQ(FiringSteps(4, [&](int) { Cast(stack, *hero, *foe); }), std::vector{3});
    // The level falls from 4 to 3, so reaching the judged level from above counts as well.
    EXPECT_EQ(Fired([&] { foe->Dispel(stack, 1, false); }), 1);

    foe->DispelAll(), Step();
    Arm("BuffTriggerBuffLevelByType", Format("side=Enemy judgeType=Greater judgeLevel=0 judgeBuffId={0}", type));
    EXPECT_EQ(Fired([&] { Cast(stack, *hero, *foe); }), 0);
    // The trigger names a type here and not a buff, so `stack`, which has no such type, was passed
    // over.
    EXPECT_EQ(Fired([&] { Cast(typed, *hero, *foe); }), 1);

    // The trigger is the hero's, and the foe carries it.
    const std::int32_t tagged = Row("BuffAddToTeam", "typeTagList=[{0}]", tag), plain = Row("BuffAddToTeam");
    // The digits stand for hero to hero, hero to foe, foe to hero and foe to foe. By the results,
    // "self" is the hero who cast the trigger and "target" is the foe who carries it; the names
    // with To look at the receiver, the others at the caster.
    for (const auto& [flag, expected] :
         {std::pair{"isSelf", "1100"}, {"isToSelf", "1010"}, {"isTarget", "0011"}, {"isToTarget", "0101"}}) {
        foe->DispelAll();
        Cast(Row("BuffTriggerByBuffTag", "durationFrame=9 cooldownFrame=0 buffId={0} targetTagIds=[{1}] {2}=true",
                 child, tag, flag),
             *hero, *foe);
        std::string firings;
        for (Unit* caster : {hero, foe}) {
            for (Unit* to : {hero, foe}) {
                // The untagged buff is cast along with the tagged one, so a trigger that ignored
                // tags would give a 2.
                firings += std::to_string(Fired([&] { Cast(tagged, *caster, *to), Cast(plain, *caster, *to); }));
            }
        }
        EXPECT_EQ(firings, expected) << flag;
    }
}

TEST_F(Triggers, ASpecialEffectLendsOneLevelWhileItLasts) {
    const std::int32_t stack = Row("BuffSustain", "durationFrame=99 levelMax=9 overlayType=NotChange");
    Arm("BuffTriggerSpecialEffect", Format("specialEffect=Evasion buffId={0}", stack));
    // Each evasion on the foe lends the hero one level of `stack`. After 7 steps the 3-frame one
    // has ended and taken its level back, while the 10-frame one still lasts; `stack` itself would
    // last 99 frames.
    for (int frames : {3, 10}) Cast(Row("BuffEvasion", "durationFrame={0}", frames), *hero, *foe);
    EXPECT_EQ(hero->buffSystem().GetBuffLevel(stack), 2);
    Step(7);
    EXPECT_EQ(hero->buffSystem().GetBuffLevel(stack), 1);
}

TEST_F(Triggers, CostsAreComparedAndSummed) {
    // Costs are in ten-thousandths, so 1'0000 is one point. The unused parameter makes the lambda
    // fit FiringSteps, which passes the step number.
    const auto gain = [](int) { team().AddCost(1'0000, false); };
    const auto spend = [](int) { team().AddCost(-1'0000, false); };
    Arm("BuffTriggerCumulativeCost", "isAdd=true targetSN=3");
    EXPECT_EQ(FiringSteps(7, gain), (std::vector{3, 6}));
    EXPECT_TRUE(FiringSteps(3, spend).empty());
    Arm("BuffTriggerCumulativeCost", "targetSN=1.5");
    // Two spends make 2, which reaches 1.5 and leaves 0.5 over; the third brings that to 1.5 and
    // fires again with nothing left, so the fourth is silent. Dropping the remainder would give 2
    // and 4.
    EXPECT_EQ(FiringSteps(4, spend), (std::vector{2, 3}));
    Arm("BuffTriggerChangeCost", "judgeType=Equal cost_SN=2");
    // The seven gains and seven spends so far cancel out, so the second gain here brings the cost
    // to 2.
    EXPECT_EQ(FiringSteps(3, gain), std::vector{2});
    Arm("BuffTriggerChangeCost", "judgeType=All cost_SN=4");
    EXPECT_EQ(FiringSteps(2, gain), std::vector{2});

    team().property().SetAttributeBase(2'0000, Attribute::CostRestore, NumType::Number);
    // The restore rate is 2, which equals fixNum but isn't greater, unless the comparison is made
    // with the team's data. With All the number doesn't matter, so 9 fires too.
    for (const auto& [columns, count] : {std::pair{"condition=Equal fixNum=2", 1},
                                         {"condition=Greater fixNum=2", 0},
                                         {"condition=Greater fixNum=2 compareWithTeamData=true", 1},
                                         {"condition=All fixNum=9", 1}}) {
        Arm("BuffTriggerCostRestoreChange", columns);
        EXPECT_EQ(Fired([] { Peers().events->Broadcast(Events::OnCostRestoreChange); }), count) << columns;
    }
}

TEST_F(Triggers, TheDamageTriggerHandsOnWhatIsKnownAtItsPointOfTheHit) {
    std::string seen;
    onChild = [&](BuffBase& buff) {
        seen += Format("{0}/{1} ", buff.snapshot().GetValueSN("D", true) / 10000,
                       buff.snapshot().GetValueSN("O", true) / 10000);
    };
    for (int timing : {0, 1, 2, 3}) {
        Arm("BuffTriggerDamage", Format("excuteBeforeDamage={0} tag=D overflowTag=O toDamageSource=true", timing));
        // Each timing needs a fresh unit, because 1200 points kill one that has 1000 and leave 200
        // as overflow.
        Hit(AddUnit(2, 9), 1200);
    }
    // Four timings give three entries, so one of them doesn't start the child. The others know
    // nothing yet, then the damage, then the damage and its overflow.
    EXPECT_EQ(seen, "0/0 1200/0 1200/200 ");
}

TEST_F(Triggers, TheDamageTriggerFiltersAndCounts) {
    // Hit casts its row at once, so these calls also cost the foe 2 points; the ids are kept to
    // cast the rows again below.
    const std::int32_t tag = Row("Tag"), hit = Hit(*foe, 1), tagged = Hit(*foe, 1, Format("typeTagList=[{0}]", tag));
    const std::pair<std::string, const char*> cases[] = {
        {"onlyFromSelf=true", "f--"},
        {"onlyFromTarget=true", "-hf"},
        {"onlyToSelf=true", "-h-"},
        {"onlyToTarget=true toDamageSource=true", "h-f"},
        {Format("targetBuffId={0}", hit), "fh-"},
        {Format("targetBuffId={0} targetTagList=[{1}]", hit, tag), "--f"}};
    std::string receivers;
    // Overwrites the placeholder of the current hit, so a '-' must be appended before each cast;
    // on an empty string back() would be undefined.
    onChild = [&](BuffBase& buff) { receivers.back() = buff.target() == hero ? 'h' : 'f'; };
    for (const auto& [columns, expected] : cases) {
        Cast(Row("BuffTriggerDamage", "durationFrame=9 cooldownFrame=0 buffId={0} {1}", child, columns), *hero, *foe);
        receivers = "-", Cast(hit, *hero, *foe);
        receivers += '-', Cast(hit, *foe, *hero);
        receivers += '-', Cast(tagged, *foe, *foe);
        EXPECT_EQ(receivers, expected) << columns;
        foe->DispelAll();
    }
    // At 30 points a step, 100 is reached at 120 in step 4, and the 20 left over bring step 7 to
    // 110. Six percent of 1000 is 60, reached every second step.
    const std::pair<const char*, std::vector<int>> counts[] = {{"targetSN=100", {4, 7}},
                                                               {"targetSN=0.06 isPercent=true", {2, 4, 6}},
                                                               {"targetSN=60 cooldownFrame=2", {3, 7}},
                                                               {"targetSN=99 targetTag=Unset", {1, 2, 3, 4, 5, 6, 7}}};
    for (const auto& [columns, steps] : counts) {
        Arm("BuffTriggerDamage", Format("excuteBeforeDamage=2 isCumulativeTrigger=true {0}", columns));
        // The four rounds take 4 * 7 * 30 = 840 points, and 14 were lost above, so the foe's 1000
        // last to the end. Larger hits or more cases could kill it and stop the firings.
        EXPECT_EQ(FiringSteps(7, [&](int) { Hit(*foe, 30); }), steps) << columns;
    }
}

TEST_F(Triggers, ALoopAppliesItsBuffAtIntervals) {
    // The skillParamSN is the number of rounds. With isFirst the first round comes in step 1
    // instead of after a full interval of 10, and 0.9 isn't a whole round, so nothing starts.
    const std::pair<const char*, std::vector<int>> cases[] = {{"skillParamSN=3 isFirst=true", {1, 11, 21}},
                                                              {"skillParamSN=3 isFirst=false", {10, 20, 30}},
                                                              {"skillParamSN=1 isFirst=true", {1}},
                                                              {"skillParamSN=0.9 isFirst=true", {}}};
    for (const auto& [columns, steps] : cases) {
        const std::int32_t loop = Row("BuffLoop", "buffId={0} loopFrame=10 {1}", child, columns);
        Cast(loop, *hero, *hero);
        EXPECT_EQ(FiringSteps(45), steps) << columns;
        // The loop removes itself after its last round.
        EXPECT_EQ(hero->buffSystem().GetSpecifiedBuff(loop), nullptr) << columns;
    }
    Cast(Row("BuffLoop", "buffId={0} loopFrame=1 skillParamSN=9", child), *hero, *hero);
    hero->DispelAll();
    EXPECT_TRUE(FiringSteps(3).empty());
}

TEST_F(Triggers, EachWatchedAdditionIsFollowedUpOnTheCaster) {
    const std::int32_t watched = Row("BuffAddToTeam");
    onChild = [&](BuffBase& buff) { EXPECT_EQ(buff.target(), hero); };
    Cast(Row("BuffSelfTriggerResetSustain", "durationFrame=60 frame=30 targetBuff={0} backtrackBuff={1}", watched,
             child),
         *hero, *foe);
    const auto add = [&](int step) {
        // The child follows in the 30th step of each addition, counting the step of the addition
        // itself: 1 gives 30 and 11 gives 40, so a second addition doesn't restart the first wait.
        // The one at 45 would be due at 74, but the trigger ends after 60 frames.
        if (step == 1 || step == 11 || step == 45) Cast(watched, *hero, *hero);
    };
    EXPECT_EQ(FiringSteps(80, add), (std::vector{30, 40}));
}

TEST_F(Triggers, WeatherAndEnvironmentsSwitchBuffs) {
    const std::int32_t kept = Row("BuffSustain", "durationFrame=99 level=2 levelMax=2");
    const auto levelAfterChange = [&](std::int32_t weatherId) {
        const std::int32_t id = Row("BuffOnWeatherChange", "durationFrame=9 weatherId={0} buffId={1}", weatherId, kept);
        Cast(id, *hero, *hero);
        Peers().events->Broadcast(Events::WeatherChange);
        // The trigger is gone before the level is read, so the result shows that `kept` stays on
        // the hero without it.
        hero->Dispel(id, 1, false), Step();
        return hero->buffSystem().GetBuffLevel(kept);
    };
    EXPECT_EQ(levelAfterChange(Peers().weather->GetCurWeatherId()), 2);
    // The hero still has `kept` from the call before, so 0 means that a weather that doesn't match
    // takes the buff away. The order of these two calls matters.
    EXPECT_EQ(levelAfterChange(77), 0);

    Cast(Row("BuffEnvTriggerByID", "durationFrame=9 env=77 addEnvBuff={0} removeEnvBuff={1}", child, damage), *hero,
         *foe);
    // Another environment's id must change nothing. Entering 77 starts the child and leaves the
    // foe unhurt, and leaving it applies the damage.
    Peers().events->Broadcast(Events::OnEnvTrigger, 78, true);
    Peers().events->Broadcast(Events::OnEnvTrigger, 77, true);
    EXPECT_EQ(Hp(*foe), 1000);
    Peers().events->Broadcast(Events::OnEnvTrigger, 77, false);
    EXPECT_EQ(fired, 1);
    EXPECT_LT(Hp(*foe), 1000);
}

}  // namespace
}  // namespace rail::battle
