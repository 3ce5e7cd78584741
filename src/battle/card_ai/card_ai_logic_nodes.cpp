// The kinds of card AI logic node.

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <ranges>

#include "base/registry/convert.h"
#include "battle/card_ai/card_ai_classes.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/card_ai/card_ai_logic_base.h"
#include "battle/card_ai/card_ai_units.h"
#include "battle/cards/card.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "data/framework/product_rows.h"
#include "records/card_ai_add_common_adjust_weight_ca.h"
#include "records/card_ai_add_common_available_condition_ca.h"
#include "records/card_ai_logic_get_result_by_attribute_ca.h"
#include "records/card_ai_logic_get_result_by_distance_ca.h"
#include "records/card_ai_logic_get_units_ca.h"
#include "records/card_ai_logic_unit_filter_by_attribute_ca.h"
#include "records/card_ai_logic_unit_filter_by_distance_ca.h"
#include "records/card_aica_common_condition_fvo.h"
#include "records/card_aica_weight_adjustment_fvo.h"

namespace rail::battle {

// The context, the arguments and the end and cancel callbacks go unused, so a node works from its
// record and the shared battle state alone.
Value CardAILogicBase::OnApply(const Value&, const Value&, const OnEnd&, const OnCancel&, const OnError& onError) {
    try {
        // Stands inside the try so that an Exception from the battle check takes the same route as
        // one from Execute.
        RequireBattle(ca());
        return Execute();
    } catch (const Exception& error) {
        // CardAILogicCPU applies nodes with an empty handler, so there the exception carries on to
        // whoever runs the script.
        if (!onError) throw;
        onError(this, error);
        return Value(error.Message());
    }
}

namespace {

// Gives the shared list itself and not a copy, so each node starts from what the node before it
// left there.
UnitList& WorkingUnits() { return Peers().control->rtUnitList; }
CardAICore* RunningCore() { return Peers().control->currentCore; }

// Also null when the current card has no owner.
Unit* CurrentCardOwner() {
    const CardAICore* core = RunningCore();
    return core == nullptr || core->currentCard == nullptr ? nullptr : core->currentCard->owner;
}

// A record with an attribute measures that; the others measure the distance to the owner along x.
template <class Record>
std::optional<std::int64_t> MeasureFor(const Record& ca, const Unit& unit) {
    // Chosen at compile time by whether the record type has an `attributeType` field, so adding
    // such a field to a distance record would change what its node measures.
    if constexpr (requires { ca.attributeType; }) {
        return MeasureAttribute(unit, ca.attributeType, ca.numberType);
    } else {
        const Unit* owner = CurrentCardOwner();
        // With the owner at 3000, units at 1000 and 5000 both measure 2000. Without an owner
        // nothing can be measured, so filters keep their units and the extreme search finds none.
        return owner == nullptr ? std::nullopt : std::optional(std::abs(unit.x_SN - owner->x_SN));
    }
}

// For `Max` and `Min`; the last of equal units wins. Null for another condition, or when no unit has a measure.
template <class Record>
Unit* FindExtremeUnit(const Record& ca) {
    const Named<Enum_Buff::Condition> condition(ca.condition);
    const bool isMax = condition == Enum_Buff::Condition::Max;
    if (!isMax && condition != Enum_Buff::Condition::Min) return nullptr;
    Unit* best = nullptr;
    std::int64_t best_SN = 0;
    for (Unit* unit : WorkingUnits()) {
        const std::optional<std::int64_t> valueSN = MeasureFor(ca, *unit);
        // The first measured unit is taken whatever its value, so negative measures work for `Max`
        // too. For `Max` with 5, 9, 9, 7, the first 9 replaces 5, the second 9 replaces the first
        // because only a smaller value is skipped, and 7 is skipped.
        if (!valueSN || (best != nullptr && (isMax ? *valueSN < best_SN : *valueSN > best_SN))) continue;
        best = unit;
        best_SN = *valueSN;
    }
    return best;
}

}  // namespace

class CardAILogicGetUnits final : public ProductOf<CardAILogicGetUnitsCA, CardAILogicBase> {
    Value Execute() override {
        // Cleared before the owner is looked up, so that a run without an owner leaves an empty
        // list and not the units of an earlier node.
        WorkingUnits().clear();
        if (Unit* owner = CurrentCardOwner()) CollectUnitsAround(*owner, ca().targetType, 0, WorkingUnits());
        return Convert<UnitList>::Box(WorkingUnits());
    }
};

// Narrows the working list. Units without a measure pass every threshold.
template <class Record>
class CardAIUnitFilter : public ProductOf<Record, CardAILogicBase> {
    Value Execute() override {
        const Record& record = this->ca();
        // `Max` and `Min` cut the list to one unit here, and the threshold pass below then keeps
        // it because these conditions have no threshold. If no unit has a measure, the list stays
        // whole.
        if (Unit* extreme = FindExtremeUnit(record)) WorkingUnits().assign(1, extreme);
        std::erase_if(WorkingUnits(), [&](const Unit* unit) {
            const std::optional<std::int64_t> valueSN = MeasureFor(record, *unit);
            // For `Greater` with a threshold of 500, measures of 400, 500, none and 600 leave the
            // unmeasured unit and the 600.
            return valueSN && !MeetsThreshold(*valueSN, record.condition, record.number_SN).value_or(true);
        });
        return {};
    }
};

class CardAILogicUnitFilterByAttribute final : public CardAIUnitFilter<CardAILogicUnitFilterByAttributeCA> {};
class CardAILogicUnitFilterByDistance final : public CardAIUnitFilter<CardAILogicUnitFilterByDistanceCA> {};

// Makes one unit of the working list the target point. If it finds none, the point stays as it was.
class CardAIUnitPicker : public CardAILogicBase {
    // Final, so that every picker shares these checks and differs only in Pick.
    Value Execute() final {
        if (RunningCore() == nullptr || WorkingUnits().empty()) return {};
        if (const Unit* unit = Pick(WorkingUnits())) RunningCore()->SetTargetPoint(unit);
        return {};
    }
    // Called with a running core and at least one unit, so overrides need to check neither. Null
    // means that no unit was chosen.
    virtual const Unit* Pick(const UnitList& units) const = 0;
};

template <class Record>
class CardAIExtremePicker : public ProductOf<Record, CardAIUnitPicker> {
    // The parameter is left out because FindExtremeUnit reads the same working list. A record
    // whose condition is neither `Max` nor `Min` gives null, which leaves the target point alone.
    const Unit* Pick(const UnitList&) const override { return FindExtremeUnit(this->ca()); }
};

class CardAILogicGetResultByAttribute final : public CardAIExtremePicker<CardAILogicGetResultByAttributeCA> {};
class CardAILogicGetResultByDistance final : public CardAIExtremePicker<CardAILogicGetResultByDistanceCA> {};

class CardAILogicGetResultByRoleIndex final : public CardAIUnitPicker {
    const Unit* Pick(const UnitList& units) const override {
        // Searches from the back, so the last match wins, as in FindExtremeUnit: for a value of 2
        // and role indexes 2, 1, 2 it picks the third unit. The value comes from the action being
        // carried out and not from a record.
        const auto found =
            std::ranges::find(units.rbegin(), units.rend(), RunningCore()->currentActionValue, &Unit::roleIndex);
        return found == units.rend() ? nullptr : *found;
    }
};

class CardAILogicGetResultRandom final : public CardAIUnitPicker {
    const Unit* Pick(const UnitList& units) const override {
        // The index isn't checked here; it relies on Execute having turned away an empty list.
        return units[SafeMath::RandomIndex(units.size(), SRandom::RandomType::ai)];
    }
};

// These two add their entries again each time they run.

class CardAIAddCommonAvailableCondition final : public ProductOf<CardAIAddCommonAvailableConditionCA, CardAILogicBase> {
    Value Execute() override {
        if (RunningCore() == nullptr) return {};
        for (const CardAICACommonConditionFVO& entry : ca().conditionList) {
            // Goes in without a custom value, so the condition works from its own record.
            RunningCore()->AddCommonCardAvailableConditionEx(entry.cardAvailableConditionId.id, false, 0);
        }
        return {};
    }
};

class CardAIAddCommonAdjustWeight final : public ProductOf<CardAIAddCommonAdjustWeightCA, CardAILogicBase> {
    Value Execute() override {
        if (RunningCore() == nullptr) return {};
        for (const CardAICAWeightAdjustmentFVO& entry : ca().weightAdjustmentList) {
            RunningCore()->AddCommonCardAdjustWeightEx(entry.cardAIConditionId.id, entry.weight);
        }
        return {};
    }
};

// The node classes are defined in this source file alone, so a new one has to be listed here to
// reach the registry. The bases CardAILogicBase and CardAIUnitPicker are listed along with them.
void DescribeCardAILogicNodes(ClassRegistry& classes) {
    AddProducts<CardAILogicBase, CardAILogicGetUnits, CardAILogicUnitFilterByAttribute, CardAILogicUnitFilterByDistance,
                CardAIUnitPicker, CardAILogicGetResultByAttribute, CardAILogicGetResultByDistance,
                CardAILogicGetResultByRoleIndex, CardAILogicGetResultRandom, CardAIAddCommonAvailableCondition,
                CardAIAddCommonAdjustWeight>(classes);
}

}  // namespace rail::battle
