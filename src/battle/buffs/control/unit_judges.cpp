// The judges of units, buffs, damage, chance and the state of the battle.

#include <algorithm>
#include <unordered_set>

#include "base/registry/convert.h"
#include "base/value/collection.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/control/judges.h"
#include "battle/buffs/control/unit_count.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit_manager.h"
#include "battle/weather/weather_manager.h"
#include "data/framework/find_record.h"
#include "data/framework/product_rows.h"
#include "records/buff_judge_attribute_ca.h"
#include "records/buff_judge_attribute_self_and_target_ca.h"
#include "records/buff_judge_buff_level_ca.h"
#include "records/buff_judge_buff_list_ca.h"
#include "records/buff_judge_buff_list_fvo.h"
#include "records/buff_judge_buff_type_ca.h"
#include "records/buff_judge_crit_ca.h"
#include "records/buff_judge_current_action_ca.h"
#include "records/buff_judge_damage_source_ca.h"
#include "records/buff_judge_damage_type_ca.h"
#include "records/buff_judge_dead_by_unit_id_ca.h"
#include "records/buff_judge_hp_precent_ca.h"
#include "records/buff_judge_job_ca.h"
#include "records/buff_judge_probability_ca.h"
#include "records/buff_judge_skill_ca.h"
#include "records/buff_judge_survival_ca.h"
#include "records/buff_judge_tag_ca.h"
#include "records/buff_judge_target_has_debuff_ca.h"
#include "records/buff_judge_team_buff_level_ca.h"
#include "records/buff_judge_team_ca.h"
#include "records/buff_judge_unit_count_ca.h"
#include "records/buff_judge_unit_skill_tag_ca.h"
#include "records/buff_judge_weather_ca.h"
#include "records/buff_sustain_ca.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"
#include "records/player_ca.h"
#include "records/skill_active_ca.h"
#include "records/tag_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_card_fvo.h"

namespace rail::battle {

namespace {

// The card tags of skills, and of the skills that their "ExSkillList" column names.
class SkillTags {
public:
    // Walks the skills depth first. If A names B and B names A, the second visit to A stops at the
    // insert, which is what ends the recursion. An id without a record is skipped.
    void AddSkillTag(std::int32_t skillId) {
        const auto* skill = FindCA<SkillActiveCA>(*Peers().skillFactory, skillId);
        if (skill == nullptr || !_visited.insert(skill).second) return;
        const auto* card = FindCA<CardCA>(*Peers().cardFactory, skill->cardID.id);
        // Skills and cards share the visited set, so a card used by two skills gives its tags
        // once. A card seen before skips only the tags; the skill's own list is still followed.
        if (card != nullptr && _visited.insert(card).second) {
            for (const CardTagFVO& tag : card->tagList) tags.push_back({tag.tagId});
        }
        const Value* extra = skill->extraXml.Find("ExSkillList");
        const Collection* items = extra == nullptr ? nullptr : extra->GetCollection();
        for (std::size_t i = 0; items != nullptr && i < items->Count(); ++i) {
            const Value item = items->At(i);
            // An item that is no collection, or that lacks the member, becomes a null value and is
            // passed over, so one odd entry doesn't stop the rest of the list.
            const Value reference =
                item.GetCollection() == nullptr ? Value() : item.GetCollection()->FindMember("ExSkillName");
            if (!reference.IsNull()) AddSkillTag(Convert<FactoryOrder>::Unbox(reference).id);
        }
    }

    struct Tag {
        FactoryOrder tagId;
    };
    std::vector<Tag> tags;

private:
    std::unordered_set<const CABase*> _visited;  // skills may name each other
};

bool Holds(const BuffJudgeAttributeCA& ca, BuffBase& judge, BuffCarrier& target) {
    if (target.AsUnit() == nullptr) return false;
    const std::int64_t value = target.property().GetValueSN(ca.attributeType);
    // The tag, when it supplies a parameter, takes the place of the fixed column. Several judges
    // below read their limits in this way.
    const std::int64_t limit = judge.ParamOr(ca.valueTag, ca.value_SN);
    switch (ca.judgeType) {
        using enum Enum_Buff::JudgeType2;
        case Greater: return value > limit;
        case GreaterAndEqual: return value >= limit;
        case Less: return value < limit;
        case LessAndEqual: return value <= limit;
        case Equal: return value == limit;
    }
    // Reached for a judgeType outside the five cases, which therefore never holds.
    return false;
}

// The owner's value is the left operand and the target's is the right one, so Greater asks whether
// the owner has more.
bool Holds(const BuffJudgeAttributeSelfAndTargetCA& ca, BuffBase& judge, BuffCarrier& target) {
    return target.AsUnit() != nullptr && judge.owner() != nullptr &&
           Compares(judge.owner()->property().GetValueSN(ca.ownerAttributeType), ca.judgeType,
                    target.property().GetValueSN(ca.targetAttributeType));
}

// Has no unit test, so other carriers are compared by their HP percentage as well.
bool Holds(const BuffJudgeHpPrecentCA& ca, BuffBase& judge, BuffCarrier& target) {
    return Compares(target.property().GetHpPercentSN(), ca.judgeType, judge.ParamOr(ca.tag, ca.value_SN));
}

bool Holds(const BuffJudgeBuffLevelCA& ca, BuffBase&, BuffCarrier& target) {
    // A carrier that is no unit fails before the comparison, so even a condition such as Less
    // doesn't hold for it.
    return target.AsUnit() != nullptr &&
           Compares(target.buffSystem().GetBuffLevel(ca.judgeBuffId.id), ca.judgeType, ca.judgeLevel);
}

bool Holds(const BuffJudgeBuffTypeCA& ca, BuffBase&, BuffCarrier& target) {
    return target.AsUnit() != nullptr && target.buffSystem().GetBuffByBuffType(ca.buffTypeFO.id) != nullptr;
}

bool Holds(const BuffJudgeBuffListCA& ca, BuffBase&, BuffCarrier& target) {
    const auto isHeld = [&](const auto& item) {
        return target.buffSystem().GetSpecifiedBuff(item.buffId.id) != nullptr;
    };
    // Counts the entries of the list and not levels: with A, B and C listed and A and C held, the
    // count is 2, however high their levels are. An id that is listed twice counts twice.
    return Compares(std::count_if(ca.buffList.begin(), ca.buffList.end(), isHeld), ca.compareType, ca.num);
}

bool Holds(const BuffJudgeTargetHasDebuffCA&, BuffBase&, BuffCarrier& target) {
    // Ended buffs that are still linked are included, so a negative one goes on counting until it
    // leaves the list.
    for (const BuffSustain& buff : target.buffSystem().GetBuffLink().WithEnded()) {
        if (buff.ca().baseEffect == Enum_Buff::BaseEffect::NegativeEffect) return true;
    }
    return false;
}

bool Holds(const BuffJudgeTeamBuffLevelCA& ca, BuffBase&, BuffCarrier& target) {
    TeamData* team = Peers().control->GetTeamData(target.GetTeamNO());
    // A missing team counts as level 0, so a condition such as Less than 1 holds for it.
    return Compares(team == nullptr ? 0 : team->buffSystem().GetBuffLevel(ca.buff.id), ca.judgeType, ca.level);
}

// A unit has a tag or not. For other carriers the count is the snapshot's value of the tag's name.
bool Holds(const BuffJudgeTagCA& ca, BuffBase& judge, BuffCarrier& target) {
    std::int64_t count = 0;
    if (const Unit* unit = target.AsUnit()) {
        // The bool becomes 1 or 0, however often the tag is in the list. Equal with a judgeTagNum
        // of 1 thus asks for the tag, and Equal with 0 asks for its absence.
        count = std::ranges::any_of(unit->extraTagList,
                                    [&](const UnitTagFVO* tag) { return tag->tagId.id == ca.judgeTagId.id; });
    } else if (const auto* tag = FindCA<TagCA>(*Peers().tagFactory, ca.judgeTagId.id)) {
        // The snapshot's value is fixed-point and judgeTagNum is a plain number, hence the
        // conversion. A tag without a record leaves the count at 0.
        count = SafeMath::SafeNumberToInt(judge.snapshot().GetValueSN(tag->tagName));
    }
    return Compares(count, ca.judgeType, ca.judgeTagNum);
}

bool Holds(const BuffJudgeUnitSkillTagCA& ca, BuffBase&, BuffCarrier& target) {
    const Player* player = target.AsUnit() == nullptr ? nullptr : target.AsUnit()->AsPlayer();
    if (player == nullptr) return false;
    SkillTags skills;
    // One collector serves the whole skill list, so a skill or card reached from two entries still
    // gives its tags once for the character.
    for (const UnitCardFVO& card : player->ca().skillList) skills.AddSkillTag(card.skillId.id);
    return CompareTool::CardTagCompare(skills.tags, ca.judgeTagList, ca.judgeType);
}

bool Holds(const BuffJudgeTeamCA& ca, BuffBase& judge, BuffCarrier& target) {
    const std::int32_t team = target.GetTeamNO();
    const Unit* owner = judge.owner();
    // Team 3 is the neutral one, which is why Enemy leaves it out: for an owner in team 1, a
    // target in team 2 is an enemy and one in team 3 is not. Enemy and Ally are relative to the
    // caster and fail without one; the other three look at the target's number alone.
    switch (ca.teamType) {
        using enum Enum_Buff::TeamType;
        case Enemy: return owner != nullptr && team != 3 && team != owner->GetTeamNO();
        case Ally: return owner != nullptr && team == owner->GetTeamNO();
        case Neutral: return team == 3;
        case OnlyTeam1: return team == 1;
        case OnlyTeam2: return team == 2;
    }
    return false;
}

// Holds when the carrier's side has no survivor.
bool Holds(const BuffJudgeSurvivalCA& ca, BuffBase&, BuffCarrier& target) {
    const Unit* unit = target.AsUnit();
    // Unless isIncludeSummon is set, summons don't count as survivors, so a side that has only
    // summons left satisfies the judge.
    const auto survives = [&](Unit* other) { return ca.isIncludeSummon || other->AsSummon() == nullptr; };
    return unit != nullptr && std::ranges::none_of(Peers().units->GetUnitList(unit->selfMask), survives);
}

bool Holds(const BuffJudgeDeadByUnitIdCA& ca, BuffBase&, BuffCarrier&) {
    // The column's number serves as the side mask below, so a value that is no member of the
    // enumeration is turned away first.
    if (!ca.team.IsMember()) return false;
    const UnitManager& units = *Peers().units;
    const std::int32_t mask = ca.team.Number(), id = ca.unit.id;
    // A unit id of 1 or more decides alone and the tag list is ignored; the tags are used only
    // without an id. In both cases isDead chooses between the dead and the living.
    if (id >= 1) return (ca.isDead ? units.GetDeadUnit(mask, id) : units.GetUnit(mask, id)) != nullptr;
    return (ca.isDead ? units.GetDeadUnitbyTag(mask, ca.targetTagList) : units.GetUnitByTag(mask, ca.targetTagList)) !=
           nullptr;
}

bool Holds(const BuffJudgeJobCA& ca, BuffBase&, BuffCarrier& target) {
    // Asks about the carrier's whole team, so the job may belong to a different unit than the
    // carrier.
    return Peers().control->CheckJob(ca.jobId.id, ca.isIncludeFall, target.GetTeamNO());
}

bool Holds(const BuffJudgeCurrentActionCA& ca, BuffBase&, BuffCarrier& target) {
    const Unit* unit = target.AsUnit();
    // The action is null while the unit performs none, and then no actionId matches.
    return unit != nullptr && unit->currentAction != nullptr && unit->currentAction->ca().id == ca.actionId.id;
}

// Reads the flag of the judge itself; the carrier plays no part.
bool Holds(const BuffJudgeSkillCA&, BuffBase& judge, BuffCarrier&) { return judge.isSkill; }

bool Holds(const BuffJudgeCritCA&, BuffBase& judge, BuffCarrier&) { return judge.snapshot().isCrit; }

bool Holds(const BuffJudgeDamageTypeCA& ca, BuffBase& judge, BuffCarrier&) {
    // The two enumerations are matched by number, so their members must keep the same values.
    return judge.snapshot().damageType == static_cast<DamageType>(ca.damageType);
}

bool Holds(const BuffJudgeDamageSourceCA& ca, BuffBase& judge, BuffCarrier& target) {
    const std::int64_t value =
        judge.SourceValueSN(ca.damageSource, ca.customDataTag, SafeMath::IntToSafeNumber(1), target.AsUnit());
    // The limit may come from the snapshot through skillRateTag, while customDataTag above belongs
    // to the value being judged.
    return ComparesOrExceeds(value, ca.judgeType, judge.ParamOr(ca.skillRateTag, ca.compareValue_SN));
}

bool Holds(const BuffJudgeWeatherCA& ca, BuffBase&, BuffCarrier&) {
    return Peers().weather->GetCurWeatherId() == ca.weather.id;
}

bool Holds(const BuffJudgeProbabilityCA& ca, BuffBase& judge, BuffCarrier&) {
    const std::int64_t luck_SN = judge.snapshot().GetValueSN(Attribute::Luck);
    // Luck moves the rate in the direction that the record names: with a rate of 2000 and luck of
    // 500, AddLuck gives 2500, ReduceLuck gives 1500 and other types stay at 2000. The sum isn't
    // clamped here, so PRDRandom can receive a negative rate.
    std::int64_t rate_SN = judge.ParamOr(ca.judgeRateTag, ca.judgeRate_SN);
    if (ca.luckType == Enum_Buff::LuckType::AddLuck) rate_SN += luck_SN;
    if (ca.luckType == Enum_Buff::LuckType::ReduceLuck) rate_SN -= luck_SN;
    // This is a roll and not a query, so asking twice may give two answers. The record's id goes
    // along with the rate.
    return Peers().control->PRDRandom(rate_SN, ca.id);
}

// Tables rely on these meanings: "Equal" is "at least", and "Less" is "not equal".
bool Holds(const BuffJudgeUnitCountCA& ca, BuffBase& judge, BuffCarrier& target) {
    if (target.AsUnit() == nullptr || judge.owner() == nullptr) return false;
    // The search has no limit on targets, so the count isn't capped. Sides are those of the
    // caster, while the circle of search lies around the carrier.
    const std::int32_t count = CountUnitsAround(*target.AsUnit(), *judge.owner(), ca);
    if (ca.judgeCondition == Enum_Buff::JudgeType::Equal) return count >= ca.count;
    // Conditions other than Equal and Less all mean "more than". With a count column of 3, Equal
    // holds for 3 and 4, Less for 2 and 4, and the rest for 4 but not for 3.
    return ca.judgeCondition == Enum_Buff::JudgeType::Less ? count != ca.count : count > ca.count;
}

}  // namespace

// Each name listed here has its Holds overload above, chosen by the type of its record. A new
// judge needs the overload, a line here and an entry in DescribeUnitJudges.
RAIL_JUDGE(BuffJudgeAttribute);
RAIL_JUDGE(BuffJudgeAttributeSelfAndTarget);
RAIL_JUDGE(BuffJudgeHpPrecent);
RAIL_JUDGE(BuffJudgeBuffLevel);
RAIL_JUDGE(BuffJudgeBuffType);
RAIL_JUDGE(BuffJudgeBuffList);
RAIL_JUDGE(BuffJudgeTargetHasDebuff);
RAIL_JUDGE(BuffJudgeTeamBuffLevel);
RAIL_JUDGE(BuffJudgeTag);
RAIL_JUDGE(BuffJudgeUnitSkillTag);
RAIL_JUDGE(BuffJudgeTeam);
RAIL_JUDGE(BuffJudgeSurvival);
RAIL_JUDGE(BuffJudgeDeadByUnitId);
RAIL_JUDGE(BuffJudgeJob);
RAIL_JUDGE(BuffJudgeCurrentAction);
RAIL_JUDGE(BuffJudgeSkill);
RAIL_JUDGE(BuffJudgeCrit);
RAIL_JUDGE(BuffJudgeDamageType);
RAIL_JUDGE(BuffJudgeDamageSource);
RAIL_JUDGE(BuffJudgeWeather);
RAIL_JUDGE(BuffJudgeProbability);
RAIL_JUDGE(BuffJudgeUnitCount);

// A judge that is left out of this list compiles but isn't registered here.
void DescribeUnitJudges(ClassRegistry& classes) {
    AddProducts<BuffJudgeAttribute, BuffJudgeAttributeSelfAndTarget, BuffJudgeHpPrecent, BuffJudgeBuffLevel,
                BuffJudgeBuffType, BuffJudgeBuffList, BuffJudgeTargetHasDebuff, BuffJudgeTeamBuffLevel, BuffJudgeTag,
                BuffJudgeUnitSkillTag, BuffJudgeTeam, BuffJudgeSurvival, BuffJudgeDeadByUnitId, BuffJudgeJob,
                BuffJudgeCurrentAction, BuffJudgeSkill, BuffJudgeCrit, BuffJudgeDamageType, BuffJudgeDamageSource,
                BuffJudgeWeather, BuffJudgeProbability, BuffJudgeUnitCount>(classes);
}

}  // namespace rail::battle
