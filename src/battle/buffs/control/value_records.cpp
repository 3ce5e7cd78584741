// The kinds that store a measured number, and the pair that keeps count of the damage that a unit takes.

#include "battle/buffs/control/value_records.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "base/registry/class_builder.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/control/card_count.h"
#include "battle/buffs/control/unit_count.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/teams/team_data.h"
#include "battle/units/formula.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/weather/weather_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_dot_ca.h"
#include "records/buff_dot_effect_fvo.h"
#include "records/buff_record_adjust_card_cost_ca.h"
#include "records/buff_record_buff_level_ca.h"
#include "records/buff_record_card_cost_ca.h"
#include "records/buff_record_data_all_target_buff_level_sum_ca.h"
#include "records/buff_record_data_card_num_by_tag_ca.h"
#include "records/buff_record_data_damage_source_ca.h"
#include "records/buff_record_data_target_shield_ca.h"
#include "records/buff_record_data_unit_count_by_tag_ca.h"
#include "records/buff_record_dot_damage_ca.h"
#include "records/buff_record_env_count_by_idca.h"
#include "records/buff_record_get_hit_damage_ca.h"
#include "records/buff_reset_get_hit_damage_record_ca.h"
#include "records/buff_shield_fvo.h"
#include "records/buff_tree_ca.h"
#include "records/buff_tree_node_fvo.h"
#include "records/card_ca.h"

namespace rail::battle {

// Turns facts about the battle into numbers that are stored under a tag in the snapshot of the
// action. For most kinds the macro builds an OnStart that picks the Measure overload for the
// record's type and hands the result to RecordData, while an empty result leaves the stored value
// alone. BuffRecordDotDamage instead walks the periodic buff and its trees to predict the damage
// of a tick, and always adds. The last two kinds work on the unit rather than the snapshot: one
// marks it for summing damage, the other sets the sums to zero.
void BuffRecordDataBase::RecordData(std::int64_t valueSN, bool isAddAttribute) {
    HOT_PATCH_UPPER(BuffRecordDataBase, RecordData, valueSN, isAddAttribute);
    if (ca().tag.IsNullOrEmpty()) return;
    // With 300 stored and 200 measured, adding leaves 500 and replacing leaves 200. Either flag is
    // enough to add; neither can turn the other off.
    if (isAddAttribute || ca().isAdditive) {
        snapshot().AddCustomValueSN(valueSN, ca().tag);
    } else {
        snapshot().SetCustomValueSN(valueSN, ca().tag);
    }
}

namespace {

using Measured = std::optional<std::int64_t>;  // nothing leaves the stored value as it is

// Always yields a number, so this kind never leaves the old value in place. A carrier that is no
// unit is passed on as null.
Measured Measure(const BuffRecordDataDamageSourceCA& ca, BuffBase& buff, BuffCarrier& target) {
    return Formula::GetValueSNBySource(ca.source.Text(), SafeMath::safeNumberTime, buff.snapshot(), false,
                                       target.AsUnit(), buff.owner());
}

Measured Measure(const BuffRecordDataTargetShieldCA& ca, BuffBase&, BuffCarrier& target) {
    if (target.AsUnit() == nullptr) return std::nullopt;
    return target.AsUnit()->CountShield(ca.buffShieldList);
}

// Sums over the targets of the action, not over the buff's carrier. Levels 2 and 3 with a vanished
// target between them give 2 + 0 + 3 = 5. An empty list gives 0, which is stored and can replace
// an earlier value.
Measured Measure(const BuffRecordDataAllTargetBuffLevelSumCA& ca, BuffBase& buff, BuffCarrier&) {
    std::int32_t levels = 0;
    for (const ProductUse<Unit>& target : buff.snapshot().targetList) {
        const Unit* unit = target.Get();
        levels += unit == nullptr ? 0 : unit->buffSystem().GetBuffLevel(ca.buffFO.id);
    }
    return SafeMath::IntToSafeNumber(levels);
}

// The cards are those of the carrier's team, whoever owns the buff. A missing team stores nothing,
// but a count of zero is a result and is stored.
Measured Measure(const BuffRecordDataCardNumByTagCA& ca, BuffBase&, BuffCarrier& target) {
    const TeamData* team = Peers().control->GetTeamData(target.GetTeamNO());
    if (team == nullptr) return std::nullopt;
    return SafeMath::IntToSafeNumber(CountCardNumByTag(ca, team->cardSystem()));
}

// The count is taken around the carrier, with the buff's owner as a second reference, so both must
// be units that exist.
Measured Measure(const BuffRecordDataUnitCountByTagCA& ca, BuffBase& buff, BuffCarrier& target) {
    if (target.AsUnit() == nullptr || buff.owner() == nullptr) return std::nullopt;
    return SafeMath::IntToSafeNumber(CountUnitsAround(*target.AsUnit(), *buff.owner(), ca));
}

Measured Measure(const BuffRecordBuffLevelCA& ca, BuffBase& buff, BuffCarrier&) {
    BuffCarrier* carrier = buff.Receiver(ca.targetType);
    const std::int32_t level = carrier == nullptr ? 0 : carrier->buffSystem().GetBuffLevel(ca.buffId.id);
    // A buff that is absent leaves the stored value as it was. This differs from the sum over all
    // targets, where an absent buff counts as 0.
    if (level <= 0) return std::nullopt;
    return SafeMath::IntToSafeNumber(level);
}

Measured Measure(const BuffRecordCardCostCA& ca, BuffBase&, BuffCarrier& target) {
    if (target.AsCard() == nullptr) return std::nullopt;
    // The cost is already a safe number, so unlike the counts it is not converted.
    return target.AsCard()->GetCostSN(ca.isIgnoreLockCost, false);
}

// Negative for a card that has become cheaper.
Measured Measure(const BuffRecordAdjustCardCostCA&, BuffBase& buff, BuffCarrier&) {
    // The card comes from the snapshot of the action; the carrier of the buff is not looked at.
    const Card* card = buff.snapshot().targetCard();
    // Recycled properties no longer speak for this card, so they are treated like missing ones.
    if (card == nullptr || card->cardProperty == nullptr || card->cardProperty->isRecycled) return std::nullopt;
    // A card with a cost of 3 in its record that is shown at 1 gives -2, in safe numbers.
    return card->cardProperty->ShownCostSN() - card->ca().cost_SN;
}

Measured Measure(const BuffRecordEnvCountByIDCA& ca, BuffBase&, BuffCarrier&) {
    return SafeMath::IntToSafeNumber(Peers().weather->GetEnvCountByID(ca.env.id));
}

}  // namespace

// A macro, because the hot-patch line needs the kind's own name.
#define RAIL_VALUE_RECORD(KIND)                                                                \
    class KIND : public InstantBuff<KIND##CA, BuffRecordDataBase> {                            \
        std::int32_t OnStart(BuffCarrier& target) override {                                   \
            HOT_PATCH_UPPER(KIND, OnStart, target);                                            \
            BuffBase::OnStart(target);                                                         \
            if (const Measured value_SN = Measure(ca(), *this, target)) RecordData(*value_SN); \
            return branch::all;                                                                \
        }                                                                                      \
    }

// The overload is chosen by the type of ca(), so a new kind needs a record named after it with CA
// added, a Measure for that record above this line, and an entry in DescribeValueRecords. OnStart
// returns branch::all even if nothing was measured.
RAIL_VALUE_RECORD(BuffRecordDataDamageSource);
RAIL_VALUE_RECORD(BuffRecordDataTargetShield);
RAIL_VALUE_RECORD(BuffRecordDataAllTargetBuffLevelSum);
RAIL_VALUE_RECORD(BuffRecordDataCardNumByTag);
RAIL_VALUE_RECORD(BuffRecordDataUnitCountByTag);
RAIL_VALUE_RECORD(BuffRecordBuffLevel);
RAIL_VALUE_RECORD(BuffRecordCardCost);
RAIL_VALUE_RECORD(BuffRecordAdjustCardCost);
RAIL_VALUE_RECORD(BuffRecordEnvCountByID);

// Adds the damage that one tick of a periodic buff on the target would deal. It rolls as a real hit does, and counts
// every damage node of a tree, whatever the tree's judges would say.
class BuffRecordDotDamage : public InstantBuff<BuffRecordDotDamageCA, BuffRecordDataBase> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffRecordDotDamage, OnStart, target);
        BuffBase::OnStart(target);
        Unit* unit = target.AsUnit();
        // The buff must be held by the target now. If it is not, or if its record is not a
        // periodic one, the damage stays 0 and adding it changes no existing total.
        const BuffSustain* held = unit == nullptr ? nullptr : unit->buffSystem().GetSpecifiedBuff(ca().buff.id);
        const auto* periodic = held == nullptr ? nullptr : dynamic_cast<const BuffDotCA*>(&held->ca());
        std::int64_t damage_SN = 0;
        _openTrees.clear();
        if (periodic != nullptr) {
            for (const BuffDotEffectFVO& entry : periodic->dotEffectList)
                damage_SN += DamageOf(entry.targetType, entry.buffId.id, *unit);
        }
        // The true overrides the record's own choice, so several of these buffs with one tag add
        // up: 500 stored and a tick of 120 give 620.
        RecordData(damage_SN, true);
        return branch::all;
    }

    std::int64_t DamageOf(Enum_Buff::Target receiver, std::int32_t buffId, Unit& target) {
        // Entries aimed at anyone but the target do not hurt it and count as 0. An id below 1
        // means that the entry has no buff.
        if (receiver != Enum_Buff::Target::Target || buffId < 1) return 0;
        // The buff is produced only to be asked for its damage. It is never started here, so its
        // other effects do not take place.
        BuffBase* buff = Peers().buffFactory->Produce(buffId, Origin(), &target);
        if (buff == nullptr) return 0;
        const std::int64_t damage_SN = buff->AsDamage() == nullptr ? 0 : buff->AsDamage()->CalculateDamage(&target);
        const auto* tree = dynamic_cast<const BuffTreeCA*>(&buff->ca());
        // The damage and the tree are fetched before this, because the buff must not be touched
        // once it is recycled. The tree pointer leads to the record, not into the buff.
        buff->Recycle();
        // A tree with a root is judged by its nodes alone, and the damage computed for the tree
        // buff itself is dropped.
        if (tree == nullptr || tree->treeRoot.Get() == nullptr) return damage_SN;
        // Only trees that are still being walked count as a repeat. If A contains B and B contains
        // A, the inner A is reported and gives 0, which ends the recursion. Two sibling nodes that
        // use the same tree are both counted.
        if (std::ranges::count(_openTrees, tree) > 0) {
            ReportMistake("its periodic buff has a tree that contains itself");
            return 0;
        }
        _openTrees.push_back(tree);
        const std::int64_t treeDamage_SN = CalculateBuffTreeDamage(*tree->treeRoot.Get(), target);
        _openTrees.pop_back();
        return treeDamage_SN;
    }

    // Calls DamageOf for the node and itself for each child, and DamageOf calls back here if a
    // node's buff is a tree. A root without damage and children of 40 and 60 give 100.
    std::int64_t CalculateBuffTreeDamage(const BuffTreeNodeFVO& treeNode, Unit& target) {
        std::int64_t damage_SN = DamageOf(treeNode.targetType, treeNode.buffId.id, target);
        for (const auto& child : treeNode.childList) {
            damage_SN += CalculateBuffTreeDamage(static_cast<const BuffTreeNodeFVO&>(*child), target);
        }
        return damage_SN;
    }

    // A stack with the outermost tree first; each push in DamageOf is matched by a pop after the
    // walk.
    std::vector<const BuffTreeCA*> _openTrees;
};

// While a unit carries it, the unit sums up the damage that it takes.
class BuffRecordGetHitDamage : public LastingBuff<BuffRecordGetHitDamageCA, SpecialEffect::RecordGetDamage> {};

class BuffResetGetHitDamageRecord : public InstantBuff<BuffResetGetHitDamageRecordCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffResetGetHitDamageRecord, OnStart, target);
        BuffBase::OnStart(target);
        // The flag chooses between the buff's owner and its carrier.
        Unit* unit = ca().isCleanOwner ? owner() : target.AsUnit();
        if (unit == nullptr) return branch::all;
        // The running total is cleared in every case, even if no tag is given below.
        unit->property().SetAttributeBase(0, Attribute::GetHitDmgRecord, NumType::Number);
        const auto reset = [unit](const String& tag) {
            if (!tag.IsNullOrEmpty()) unit->property().SetSkillParamSN(Property::generalSkillId, tag, 0);
        };
        // With resetAll the tags come from the recorders on the unit, and this record's own tag is
        // not used. Otherwise only that one tag is cleared.
        if (ca().resetAll) {
            for (auto& recorder : unit->buffSystem().GetSpecialLink<SpecialEffect::RecordGetDamage>().WithEnded())
                reset(recorder.ca().tag);
        } else {
            reset(ca().tag);
        }
        return branch::all;
    }
};

void DescribeValueRecords(ClassRegistry& classes) {
    classes.Add<BuffRecordDataBase, BuffBase>("BuffRecordDataBase")
        .Method("RecordData", &BuffRecordDataBase::RecordData, {false});
    AddProducts<BuffRecordDataDamageSource, BuffRecordDataTargetShield, BuffRecordDataAllTargetBuffLevelSum,
                BuffRecordDataCardNumByTag, BuffRecordDataUnitCountByTag, BuffRecordBuffLevel, BuffRecordCardCost,
                BuffRecordAdjustCardCost, BuffRecordEnvCountByID, BuffRecordDotDamage, BuffRecordGetHitDamage,
                BuffResetGetHitDamageRecord>(classes);
}

}  // namespace rail::battle
