/*
 * Plays random fights with buffs that refer to each other, and plays each fight twice from one
 * seed to compare the two courses. A fight draws kinds from a table, writes them as empty rows,
 * links the rows at random and then casts them among four units and a team. Its course is a text
 * of health and buff counts, so state that leaks from one fight into the next shows up as a
 * difference. A crash or a hang needs no check of its own, as the test would not finish.
 */
#include <random>

#include "battle/teams/team_data.h"
#include "tests/battle/buffs/buff_duel.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

// In the columns, {0} and {1} are any two buffs of the table or a missing one, {2} is a number from 0 to 3.
struct TangledKind {
    const char* kind;
    const char* columns;
    // Decides whether the row also gets a duration, levels and stacking rules. A kind without
    // those columns has to say false, because an unknown column name throws.
    bool isLasting = true;
};

// The digit {2} also completes fractions: with 3, "0.{2}" becomes 0.3 and "0.00{2}" becomes 0.003.
constexpr TangledKind tangledKinds[] = {
    {"BuffDamage", "type=Physic source=Atk critAddBuff={0}", false},
    {"BuffDamage", "type=Heal source=FixedValue skillRateFactorSN={2} isMustCrit=true critAddBuff={0}", false},
    {"BuffTree", "treeRoot=[{0}; {1} targetType=Owner; end; {0}; end; end]", false},
    {"BuffSustain", "recycleDelayFrame={2} maxLevelBuffId={0} timeUpEffectList=[{1}]"},
    {"BuffDot", "intervalFrame={2} isRefreshSnapshot=true dotEffectList=[{0}; {1} targetType=Owner]"},
    {"BuffSpeedUpDot", "buffFO={0} intarval={2}"},
    {"BuffHalo", "targetType=Every radius_SN={2} intervalFrame=2 buffId={0}"},
    {"BuffAddAttributeByBuffId", "buff={0} attributeList=[attributeType=Atk value_SN=1 level=1]"},
    {"BuffShield", "source=Atk dispelEffectList=[{0}]"},
    {"BuffEnergyBar", "source=Atk dispelEffectList=[{0} targetType=Owner]"},
    {"BuffStrongShield", "skillParamSN=0.00{2} buffId={0}"},
    {"BuffAntiInjure", "buff={0}"},
    {"BuffTakeDamage", "takeDamagePercent_SN=0.{2}"},
    {"BuffInjureToShare", ""},
    {"BuffAdditionalAttack", "additionalBuffList=[{0}; {1}]"},
    {"BuffChangeBuff", "aimBuffId={0} changeBuffId={1}"},
    {"BuffImmuneById", "buff={0} judgeRate_SN=0.5"},
    {"BuffImmuneDamage", "isImmuneOnlyOne=true buff={0}"},
    {"BuffAdjustDamageAttributeCombineJudgeBuff", "judgeBuff={0}"},
    {"BuffSefTriggerGetDamage", "cooldownFrame={2} buffId={0}"},
    {"BuffSefTriggerSetDamage", "cooldownFrame={2} buffId={0} targetBuffId={1}"},
    {"BuffSelfTriggerByID", "buff={0} buffId={1}"},
    {"BuffSelfTriggerUnitKilled", "buffId={0}"},
    {"BuffTriggerDamage", "excuteBeforeDamage={2} isRefreshSnapshot=true snapshotSource={2} buffId={0}"},
    {"BuffTriggerByBuffTag", "cooldownFrame={2} buffId={0}"},
    {"BuffTriggerBuffLevel", "side=Every judgeBuffId={0} judgeType=Less judgeLevel={2} buffId={1}"},
    {"BuffTriggerSpecialEffect", "specialEffect=Shield buffId={0}"},
    {"BuffTriggerHpBelow", "side=Every percent_SN=1 cooldownFrame={2} buffId={0}"},
    {"BuffTriggerLoseShield", "side=Ally buffId={0}"},
    {"BuffTriggerDeadByCamp", "camp=Everyone buffId={0}"},
    {"BuffSelfTriggerResetSustain", "targetBuff={0} frame={2} backtrackBuff={1}"},
    {"BuffSearchUnitAddBuff", "targetType=Every condition=All radius_SN=9 targetCount=1 isRandom=true buffId={0}",
     false},
    {"BuffStun", "timeUpEffectList=[{0}]"},
    {"BuffInvisibel", ""},
    {"BuffCommand", "isBasedOnSelf=true offsetXSN={2} buffId={0}"},
    {"BuffCoordinateMove", "toFixPos=true moveOwner=true randomX_SN=1"},
    {"BuffAimTarget", ""},
    {"BuffSkillVideo", "buffList=[{0} frame={2}; {1} frame=9]"},
    {"BuffEffectAmendment", "targetBuffId={0} attributeChangeList=[attributeType=Atk value_SN=1]"},
    {"BuffKillUnit", "", false},
    {"BuffRevive", "buffId={0}", false},
    {"BuffKnockUp", "speedYSN=0.{2}", false},
    {"BuffChangeAction", "isBaseAction=true actionType=Dead isForceChange=true", false},
    {"BuffAddToTeam", "buffId={0}", false},
    {"BuffDrawCardBase", "cardSource=PrecedenceDeck cardNum_SN={2} buffId={0} targetBuffId={1}", false},
    {"BuffSetAutoDrawCardInterval", "frameSN={2}"},
    {"BuffBanLeaderCard", ""},
};

// Casts buffs that refer to each other at random, and returns the course of the fight.
std::string FightWithTangledBuffs(std::uint32_t seed) {
    // The single source of chance in the setup and the casts, so the seed alone fixes both.
    std::mt19937 random(seed);
    // Works for arrays and vectors alike. The list must not be empty, as the size is the divisor.
    const auto pick = [&random](const auto& list) { return list[random() % std::size(list)]; };
    Duel duel;
    // The doubled -1 gives it two chances in five. The braces evaluate from left to right, so the
    // three rows get their ids in a fixed order.
    const std::int32_t types[] = {-1, -1, duel.Row("BuffTypeNeutralize"), duel.Row("BuffTypeCoexist"),
                                  duel.Row("BuffTypeOverlay", "isAddValue=true overlayTimeType=Add")};
    const char* const rules[] = {"UseNew", "NotChange", "AddSource", "UseHigher"};
    std::vector<TangledKind> kinds;
    // The first id belongs to no row, so about one reference or cast in thirteen goes to a missing
    // buff.
    std::vector<std::int32_t> ids = {10499999};
    // All twelve rows exist before any is filled in. A buff can therefore refer to a later one, to
    // itself or round in a circle. The row of kinds[i] is ids[i + 1], because of the missing id in
    // front.
    for (int i = 0; i < 12; ++i) ids.push_back(duel.Row(kinds.emplace_back(pick(tangledKinds)).kind));
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        // Drawn one by one in separate declarations, since the order in which function arguments
        // are evaluated is not fixed and would change what a seed means.
        const std::int32_t first = pick(ids), second = pick(ids), type = pick(types);
        const auto number = static_cast<int>(random() % 4);
        duel.Set(ids[i + 1], kinds[i].columns, first, second, number);
        if (!kinds[i].isLasting) continue;
        // The number 2 gives a duration of 12 frames and at most 2 levels. Such short buffs run
        // out and stack within the 60 steps.
        duel.Set(ids[i + 1], "durationFrame=1{0} levelMax={0} buffTypeFO={1} overlayType={2}", number, type,
                 pick(rules));
    }

    Unit* const units[] = {duel.hero, duel.foe, &duel.AddUnit(1, -2), &duel.AddUnit(2, 7)};
    std::string course;
    for (int step = 0; step < 60; ++step) {
        Unit& caster = *pick(units);
        BuffCarrier* target = pick(units);
        // One time in eight the team itself carries the buff instead of a unit.
        if (random() % 8 == 0) target = &duel.team();
        // A unit may have left the battle by now, and only a caster still in use may cast. The
        // target is not checked.
        if (!caster.isRecycled) duel.Cast(pick(ids), caster, *target);
        if (random() % 8 == 0) target->Dispel();
        duel.Step();
        // Buffs that multiply themselves have their own test; at the limit they only make this one slow.
        if (Peers().buffFactory->productList().count > 300) break;
        // Recorded at each step, so a difference shows near the step where the fights part and not
        // only in the final state.
        for (Unit* unit : units)
            course += Format("{0}/{1} ", duel.Hp(*unit), unit->buffSystem().GetBuffLink().WithEnded().size());
    }
    // Errors count as part of the course, so two fights that differ only in these fail as well.
    return course + duel.errors;
}

TEST(BuffTableFuzz, TangledTablesNeitherCrashNorHangNorDiffer) {
    std::mt19937 seeds(Damage::Seed());
    for (int round = 0; round < 20; ++round) {
        const auto seed = static_cast<std::uint32_t>(seeds());
        // Both calls build a new Duel, and the message gives the seed with which to repeat the
        // fight alone.
        ASSERT_EQ(FightWithTangledBuffs(seed), FightWithTangledBuffs(seed)) << seed;
    }
}

}  // namespace
}  // namespace rail::battle
