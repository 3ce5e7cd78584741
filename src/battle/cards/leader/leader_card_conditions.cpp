// The kinds of leader card condition. Events carry no team, so a kind counts those of both unless it says otherwise.

#include <algorithm>
#include <type_traits>

#include "battle/buffs/buff_sustain.h"
#include "battle/cards/card.h"
#include "battle/cards/card_classes.h"
#include "battle/cards/card_property.h"
#include "battle/cards/compare_tool.h"
#include "battle/cards/leader/leader_card_condition_base.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "data/framework/product_rows.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"
#include "records/leader_card_condition_card_num_by_tag_ca.h"
#include "records/leader_card_condition_create_card_count_ca.h"
#include "records/leader_card_condition_discard_card_by_tag_ca.h"
#include "records/leader_card_condition_draw_card_count_ca.h"
#include "records/leader_card_condition_exiled_card_by_tag_ca.h"
#include "records/leader_card_condition_heal_unit_ca.h"
#include "records/leader_card_condition_kill_with_skill_ca.h"
#include "records/leader_card_condition_leader_buff_level_ca.h"
#include "records/leader_card_condition_make_buff_change_ca.h"
#include "records/leader_card_condition_unit_killed_ca.h"
#include "records/leader_card_condition_use_card_by_tag_ca.h"
#include "records/leader_card_condition_use_card_ca.h"
#include "records/listen_buff_fvo.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// Greater and Less are strict: with a limit of 3, Greater needs at least 4. All ignores the limit,
// and a judge type not listed here never passes.
bool JudgeLeaderValue(std::int64_t value, Enum_Buff::JudgeType judge, std::int64_t limit) {
    switch (judge) {
        case Enum_Buff::JudgeType::Greater: return value > limit;
        case Enum_Buff::JudgeType::Less: return value < limit;
        case Enum_Buff::JudgeType::Equal: return value == limit;
        case Enum_Buff::JudgeType::All: return true;
    }
    return false;
}

// An earlier listener may have banished the card, which leaves its instance without one.
template <class Record>
bool HasListedTags(const Card* card, const Record& ca) {
    // An empty tag list in the record accepts every card, even one without tags.
    return card != nullptr && CompareTool::CardTagCompare(*card, ca.tagList, ca.tagType);
}

// Sides are relative to the condition's team, and "self" is that team's leader. Without a leader,
// Self and Leader match nothing, while the "except self" types exclude nobody.
bool IsOnListedSide(const Unit& unit, Enum_Unit::TargetType targetType, const TeamData& team) {
    using enum Enum_Unit::TargetType;
    const bool isAlly = unit.Side() == team.team;
    const bool isLeader = &unit == team.cardSystem().FindLeader();
    switch (targetType) {
        case Ally: return isAlly;
        case AllyExceptSelf: return isAlly && !isLeader;
        case Self:
        case Leader: return isLeader;
        case Enemy:
        case EnemyExceptSelf: return !isAlly;
        case Every: return true;
        // The OnlyTeam types name a fixed side, whichever team the condition belongs to.
        case OnlyTeam1: return unit.Side() == Enum_Unit::Side::Team1;
        case OnlyTeam2: return unit.Side() == Enum_Unit::Side::Team2;
        case OnlyTeam3: return unit.Side() == Enum_Unit::Side::Team3;
        case ExceptSelf: return !isLeader;
    }
    return false;
}

// The unit must pass both filters of the record, the side and the tags.
template <class Record>
bool IsListedUnit(const Unit& unit, const Record& ca, const TeamData& team) {
    return IsOnListedSide(unit, ca.targetType, team) && unit.TagFilter(ca.tagList, ca.tagType);
}

}  // namespace

// A kind that listens to `event`. Each occurrence adds 1 unless the kind overrides `Hear`. It also counts seconds if
// its record has `isTimeProg` set.
template <const auto& event, class Record = LeaderCardConditionBaseCA, class = std::remove_cvref_t<decltype(event)>>
class ListeningCondition;

// Takes the argument types out of the event's own type, so Hear and OnEvent always have the
// signature that the event broadcasts. The general template has no body, so an event of another
// type doesn't compile.
template <const auto& event, class Record, class... Arguments>
class ListeningCondition<event, Record, EventOf<Arguments...>> : public ProductOf<Record, LeaderCardConditionBase> {
protected:
    virtual void Hear(Arguments...) { this->AddProgress(1); }

    // A condition that a script has made belongs to no team.
    void OnEvent(Arguments... arguments) {
        // Overrides of Hear rely on this check and use teamData without testing it again.
        if (this->teamData != nullptr) Hear(arguments...);
    }

    // Registers OnEvent rather than Hear, so the team check can't be bypassed. RemoveListener has
    // to name the same event and method.
    void AddListener() override { Peers().events->AddListener(event, *this, &ListeningCondition::OnEvent); }
    void RemoveListener() override { Peers().events->RemoveListener(event, *this, &ListeningCondition::OnEvent); }

private:
    // A record type without the field never counts seconds. With it set, seconds and events feed
    // the same progress: a maximum of 10 is reached by 6 seconds and 4 single events.
    bool CountsSeconds() const override {
        if constexpr (requires { &Record::isTimeProg; }) return this->ca().isTimeProg;
        return false;
    }
};

// Never finishes by itself; only a buff or a tutorial unlocks such a leader card.
class LeaderCardConditionBan final : public LeaderCardConditionBase {};
// The inherited Hear does the work: each press adds 1 towards the record's progressMax.
class LeaderCardConditionPressDiscardBtn final : public ListeningCondition<Events::PressDiscardCardBtn> {};
class LeaderCardConditionShuffle final : public ListeningCondition<Events::CardShuffle> {};

// Hears no event; the base class adds the seconds. At 30 fps a counted second takes 31 frames, so
// a maximum of 10 takes 310 frames without bans or skipped steps.
class LeaderCardConditionWaitSecond final : public LeaderCardConditionBase {
    bool CountsSeconds() const override { return true; }
};

// Cards

class LeaderCardConditionUseCard final : public ListeningCondition<Events::AfterUseCard, LeaderCardConditionUseCardCA> {
    void Hear(CardProperty* used) override {
        // A leader card is passed over completely: it neither adds progress nor breaks a
        // continuous run.
        if (used->isLeaderCard || used->card() == nullptr) return;
        // A card id below 1 in the record accepts any card.
        const bool isNamed = ca().cardId.id < 1 || ca().cardId.id == used->card()->ca().id;
        if (isNamed && JudgeLeaderValue(used->ShownCostSN(), ca().condition, ca().cost_SN)) {
            AddProgress(1);
        } else if (ca().isContinuous) {
            // A card of the wrong name or cost breaks the run. With a maximum of 3, two hits and a
            // miss leave 0, and three new hits are needed. As SetProgress always reports, a miss
            // also locks a card that was already unlocked.
            SetProgress(0);
        }
    }
};

class LeaderCardConditionUseCardByTag final
    : public ListeningCondition<Events::AfterUseCard, LeaderCardConditionUseCardByTagCA> {
    void Hear(CardProperty* used) override {
        // The first test also rules out a null card, so the second may dereference it. The second
        // wants the reverse tags to be missing: for tags 7 and 9, And needs both absent, while Or
        // accepts a card that has just one of them. An empty reverse list passes, but a card
        // without tags fails any other.
        if (HasListedTags(used->card(), ca()) &&
            CompareTool::CardTagCompare(*used->card(), ca().reverseTagList, ca().reverseTagType,
                                        CompareTool::Counted::Missing)) {
            // A record value below 1 still counts as 1, unlike in the kinds that add progAddNum as
            // it stands.
            AddProgress(std::max(ca().progAddNum, 1));
        } else if (ca().isContinue) {
            // Any card that fails either test restarts the run, including one whose instance has
            // lost its card.
            SetProgress(0);
        }
    }
};

class LeaderCardConditionDiscardCardByTag final
    : public ListeningCondition<Events::DiscardCard, LeaderCardConditionDiscardCardByTagCA> {
    // The event's three flags are ignored, so a listed card counts however it was discarded.
    void Hear(Card* card, bool, bool, bool) override {
        if (HasListedTags(card, ca())) AddProgress(1);
    }
};

class LeaderCardConditionExiledCardByTag final
    : public ListeningCondition<Events::ExiledCard, LeaderCardConditionExiledCardByTagCA> {
    void Hear(CardProperty* exiled) override {
        // An instance that has already lost its card isn't counted, since its tags can't be read
        // any more.
        if (HasListedTags(exiled->card(), ca())) AddProgress(1);
    }
};

class LeaderCardConditionDrawCardCount final
    : public ListeningCondition<Events::LeaderConditionDrawCard2HandCount, LeaderCardConditionDrawCardCountCA> {
    void Hear(CardProperty* drawn, bool isFromDeck) override {
        // With isOnlyDeck set, cards that reach the hand from elsewhere don't count. The step is
        // the record's progAddNum, so 0 adds nothing.
        if ((isFromDeck || !ca().isOnlyDeck) && HasListedTags(drawn->card(), ca())) AddProgress(ca().progAddNum);
    }
};

// A card that turns into another counts as created.
class LeaderCardConditionCreateCardCount final
    : public ListeningCondition<Events::GuildanceCondition_CreateCard, LeaderCardConditionCreateCardCountCA> {
    using Kind = LeaderCardConditionCreateCardCount;

    void Hear(CardProperty* created) override {
        if (HasListedTags(created->card(), ca())) AddProgress(ca().progAddNum);
    }
    // The base call keeps the creation event, and the second event is led into the same OnEvent.
    // That works because both events carry the same argument.
    void AddListener() override {
        ListeningCondition::AddListener();
        Peers().events->AddListener(Events::GuildanceCondition_ChangeCard, *this, &Kind::OnEvent);
    }
    // Undoes both registrations; one left behind would keep calling a recycled condition.
    void RemoveListener() override {
        ListeningCondition::RemoveListener();
        Peers().events->RemoveListener(Events::GuildanceCondition_ChangeCard, *this, &Kind::OnEvent);
    }
};

class LeaderCardConditionCardCharge final : public ListeningCondition<Events::CardCharge> {
    void Hear(CardProperty* charged, std::int32_t steps) override {
        // Charging a leader card adds as many points as the steps it was charged by; other cards
        // are ignored.
        if (charged->isLeaderCard) AddProgress(steps);
    }
};

// Looks at its own team's piles every tenth step, and reports each time.
class LeaderCardConditionCardNumByTag final
    : public ProductOf<LeaderCardConditionCardNumByTagCA, LeaderCardConditionBase> {
    static constexpr std::int32_t updateInterval = 10;

    // There is no event to hear, so the frame loop drives this kind. InitParams calls this method,
    // so a reused condition starts with a full interval.
    void AddListener() override {
        _stepsLeft = updateInterval;
        OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
    }
    void Update() {
        // The steps that bullet time skips don't exist in a replay.
        if (teamData == nullptr || Peers().control->IsStepSkipped() || --_stepsLeft > 0) return;
        _stepsLeft = updateInterval;
        // Progress is 1 or 0, so a progressMax above 1 can't be reached by this check. It is set
        // rather than added, so the condition becomes unfinished again once the piles no longer
        // fit.
        SetProgress(IsCardNumOk() ? 1 : 0);
    }
    bool IsCardNumOk() const {
        const CardSystem& cards = teamData->cardSystem();
        // Sums the piles that the record includes. With none included the number is 0, which can
        // still satisfy Less or Equal.
        const std::int64_t num = (ca().isIncludeDeck ? CountCardNumByTag(cards.deck) : 0) +
                                 (ca().isIncludeHand ? CountCardNumByTag(cards.hand) : 0) +
                                 (ca().isIncludeGrave ? CountCardNumByTag(cards.graveyard) : 0);
        return JudgeLeaderValue(num, ca().judgeType, ca().cardNum);
    }
    std::int64_t CountCardNumByTag(const CardPile& pile) const {
        return std::ranges::count_if(pile, [&](const CardProperty* card) { return HasListedTags(card->card(), ca()); });
    }

    std::int32_t _stepsLeft = 0;
};

// Cost

class LeaderCardConditionAddCost final : public ListeningCondition<Events::LeaderConditionAddCost> {
    // Progress is a total of points, not of payments: 3 and then 4 points complete a maximum of 7.
    void Hear(std::int32_t pointsPaid) override { AddProgress(pointsPaid); }
};

// Mirrors the cost, even during a ban.
class LeaderCardConditionAdjustCost final : public ListeningCondition<Events::AdjustBattleCost> {
    void Hear(std::int64_t cost_SN) override {
        // True lifts a ban; without this, SetProgress would return at once during one.
        BuffBanProgressing(true);
        // Takes the current cost as the progress, so spending can undo a completion: with a
        // maximum of 5, a cost of 6 finishes the condition and a drop to 2 reopens it.
        SetProgress(SafeMath::SafeNumberToInt(cost_SN));
    }
};

// Buffs

class LeaderCardConditionLeaderBuffLevel final
    : public ListeningCondition<Events::BuffLevelChange, LeaderCardConditionLeaderBuffLevelCA> {
    // Follows the buff's current level and not the change, so a falling level lowers the progress
    // and can make the condition unfinished again.
    void Hear(BuffSustain* buff, std::int32_t) override {
        const Unit* leader = teamData->cardSystem().FindLeader();
        // The null test matters: a buff without a target would otherwise match a team without a
        // leader.
        if (buff->ca().id == ca().buffFO.id && leader != nullptr && buff->targetUnit() == leader)
            SetProgress(buff->Level);
    }
};

class LeaderCardConditionMakeBuffChange final
    : public ListeningCondition<Events::BuffLevelChange, LeaderCardConditionMakeBuffChangeCA> {
    void Hear(BuffSustain* buff, std::int32_t levelDiff) override {
        // The buff's owner must be on Team1, whichever team the condition belongs to. The unit
        // that carries the buff isn't checked.
        if (buff->owner() == nullptr || buff->owner()->Side() != Enum_Unit::Side::Team1) return;
        const auto count = [&](const FactoryOrder& named, const auto& rule) {
            // Rises and falls are enabled separately, and a change of 0 counts as neither.
            const bool isCounted = (levelDiff > 0 && rule.isPositive) || (levelDiff < 0 && rule.isNegative);
            // A fall adds progress too: a change of -2 with a progAddNum of 3 adds 6.
            if (named.id == buff->ca().id && isCounted) AddProgress(std::abs(levelDiff) * rule.progAddNum);
        };
        // The record itself serves as the first rule, with the same fields as the list entries.
        // Each matching rule adds its own progress, so a buff named twice counts twice.
        count(ca().buffFO, ca());
        for (const ListenBuffFvo& entry : ca().buffFoList) count(entry.buffId, entry);
    }
};

// Units

class LeaderCardConditionAllyShieldAbsorb final : public ListeningCondition<Events::ShieldAbsorb> {
    void Hear(Unit* shielded, std::int32_t absorbed) override {
        const Unit* leader = teamData->cardSystem().FindLeader();
        // Adds the absorbed amount, not 1 for each hit. The shielded unit must have the same
        // selfMask as the leader, and without a leader nothing counts.
        if (leader != nullptr && shielded->selfMask == leader->selfMask) AddProgress(absorbed);
    }
};

class LeaderCardConditionAddStunTime final : public ListeningCondition<Events::LeaderConditionAddStunTime> {
    void Hear(Unit* stunned) override {
        // Each event on a Team2 unit adds 1, however long the stun is.
        if (stunned->Side() == Enum_Unit::Side::Team2) AddProgress(1);
    }
};

class LeaderCardConditionKillWithSkill final
    : public ListeningCondition<Events::Kill, LeaderCardConditionKillWithSkillCA> {
    void Hear(Unit* killer, Unit* victim, bool isSkill, Snapshot*) override {
        // The killer may be null, so it is tested before its side and record are read.
        if (!isSkill || killer == nullptr || killer->Side() != Enum_Unit::Side::Team1) return;
        if (killer->ca().id != ca().buffOwnerId.id) return;
        // Without OnlyEnemy, a victim on any side counts.
        if (!ca().OnlyEnemy || victim->Side() == Enum_Unit::Side::Team2) AddProgress(1);
    }
};

class LeaderCardConditionUnitKilled final
    : public ListeningCondition<Events::UnitKilled, LeaderCardConditionUnitKilledCA> {
    void Hear(Unit* killed) override {
        // The filters apply to the unit that died; who killed it plays no part.
        if (IsListedUnit(*killed, ca(), *teamData)) AddProgress(1);
    }
};

class LeaderCardConditionHealUnit final : public ListeningCondition<Events::OnHeal, LeaderCardConditionHealUnitCA> {
    void Hear(Unit* healed) override {
        // Each heal of a listed unit adds the record's fixed step; the event carries no healed
        // amount.
        if (IsListedUnit(*healed, ca(), *teamData)) AddProgress(ca().progAddNum);
    }
};

// A new kind has to be added to this list to be registered with the others.
void DescribeLeaderCardConditions(ClassRegistry& classes) {
    AddProducts<LeaderCardConditionBan, LeaderCardConditionPressDiscardBtn, LeaderCardConditionShuffle,
                LeaderCardConditionWaitSecond, LeaderCardConditionUseCard, LeaderCardConditionUseCardByTag,
                LeaderCardConditionDiscardCardByTag, LeaderCardConditionExiledCardByTag,
                LeaderCardConditionDrawCardCount, LeaderCardConditionCreateCardCount, LeaderCardConditionCardCharge,
                LeaderCardConditionCardNumByTag, LeaderCardConditionAddCost, LeaderCardConditionAdjustCost,
                LeaderCardConditionLeaderBuffLevel, LeaderCardConditionMakeBuffChange,
                LeaderCardConditionAllyShieldAbsorb, LeaderCardConditionAddStunTime, LeaderCardConditionKillWithSkill,
                LeaderCardConditionUnitKilled, LeaderCardConditionHealUnit>(classes);
}

}  // namespace rail::battle
