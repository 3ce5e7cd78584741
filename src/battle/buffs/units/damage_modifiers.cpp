// The lasting buffs that change the hits which their carrier deals or takes.

#include <algorithm>
#include <cstdlib>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/adjust_buff_fvo.h"
#include "records/buff_additional_attack_ca.h"
#include "records/buff_adjust_damage_attribute_base_fvo.h"
#include "records/buff_adjust_damage_attribute_by_damage_id_ca.h"
#include "records/buff_adjust_damage_attribute_by_damage_type_ca.h"
#include "records/buff_adjust_damage_attribute_by_distance_ca.h"
#include "records/buff_adjust_damage_attribute_by_owner_ca.h"
#include "records/buff_adjust_damage_attribute_by_target_ca.h"
#include "records/buff_adjust_damage_attribute_combine_judge_buff_ca.h"
#include "records/buff_anti_injure_ca.h"
#include "records/buff_damage_correction_ca.h"
#include "records/buff_evasion_ca.h"
#include "records/buff_ignore_magic_reduce_ca.h"
#include "records/buff_ignore_physical_reduce_ca.h"
#include "records/buff_injure_to_share_ca.h"
#include "records/buff_na_offset_ca.h"
#include "records/buff_t_set_max_damage_ca.h"
#include "records/buff_take_damage_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

// Markers: the damage pipeline and the unit do their work.
class BuffAntiInjure : public LastingBuff<BuffAntiInjureCA, SpecialEffect::AntiInjure> {};
class BuffEvasion : public LastingBuff<BuffEvasionCA, SpecialEffect::Evasion> {};
// For this buff and the physical one below, BuffDamage::IsIgnoreDamageReduce asks the unit that is
// hit, so they take effect on the target and not on the attacker.
class BuffIgnoreMagicReduce : public LastingBuff<BuffIgnoreMagicReduceCA, SpecialEffect::IgnoreMagicReduce> {};
class BuffIgnorePhysicalReduce : public LastingBuff<BuffIgnorePhysicalReduceCA, SpecialEffect::IgnorePhysicalReduce> {};
class BuffInjureToShare : public LastingBuff<BuffInjureToShareCA, SpecialEffect::InjureToShare> {};
class BuffTakeDamage : public LastingBuff<BuffTakeDamageCA, SpecialEffect::TakeDamage> {};

class BuffAdditionalAttack : public LastingBuff<BuffAdditionalAttackCA, SpecialEffect::ExtraAttack> {
    // The unit is given this buff by reference, so the extra attack is withdrawn while the buff
    // still holds its old values and set again once the base class has taken over the new ones. In
    // another order the unit would withdraw something else than it was given. Both calls are
    // skipped for a carrier that is not a unit.
    void OverlayUseNew(BuffSustain& buff) override {
        HOT_PATCH_UPPER(BuffAdditionalAttack, OverlayUseNew, buff);
        if (targetUnit() != nullptr) targetUnit()->SetExtraAttack(*this, false);
        BuffSustain::OverlayUseNew(buff);
        if (targetUnit() != nullptr) targetUnit()->SetExtraAttack(*this, true);
    }
};

class BuffNAOffset : public LastingBuff<BuffNAOffsetCA, SpecialEffect::NAOffset> {
    void CountSkillParam() override {
        HOT_PATCH_UPPER(BuffNAOffset, CountSkillParam);
        BuffSustain::CountSkillParam();
        // Read by BuffDamage::ApplyNormalAttackOffsets, which adds it to 1 or, with extraMutiple,
        // multiplies by it. For a plain offset 0.2 therefore means 20 percent more, while for an
        // extra one it means a fifth.
        naOffsetSN = ParamOr(ca().valueTag, ca().valueSN);
    }
};

class BuffDamageCorrection : public LastingBuff<BuffDamageCorrectionCA, SpecialEffect::DamageCorrection> {
    void CountSkillParam() override {
        HOT_PATCH_UPPER(BuffDamageCorrection, CountSkillParam);
        BuffSustain::CountSkillParam();
        // The rate is worked out here and kept, while the source value is read anew each time a
        // hit asks for the correction.
        _skillRate_SN = RateSN(ca().rateTag, ca().factor, ca().skillMultTag);
    }
    // The result is added to the hit, not multiplied with it. A rate of 0.2 and a source value of
    // 500 add 100, and a negative rate lowers the hit.
    std::int64_t GetCorrectionValueSN() override {
        HOT_PATCH_UPPER(BuffDamageCorrection, GetCorrectionValueSN);
        // Asks for the source at a rate of 1, because the buff's own rate is applied in the
        // multiplication below.
        const std::int64_t source_SN =
            SourceValueSN(ca().source, ca().customDataTag, SafeMath::safeNumberTime, target());
        return SafeMath::Multiplication(_skillRate_SN, source_SN);
    }

    // Stays 0 until CountSkillParam has run, and a correction read before that adds nothing.
    std::int64_t _skillRate_SN = 0;
};

class BuffTSetMaxDamage : public LastingBuff<BuffTSetMaxDamageCA, SpecialEffect::SetMaxDamage> {
    // Worked out anew for each hit that asks, so a cap that depends on a source follows its
    // current value. ApplyCorrectionsAndCaps takes the smallest one on the target.
    std::int64_t GetValueSN() override {
        HOT_PATCH_UPPER(BuffTSetMaxDamage, GetValueSN);
        if (target() == nullptr) return 0;
        // With a fixed value the rate field holds the cap itself, and no source is read.
        if (ca().source == Enum_Buff::DamageSource::FixedValue)
            return ParamOr(ca().skillRateTag, ca().skillRateFactorSN);
        return SourceValueSN(ca().source, ca().customDataTag, ca().skillRateFactorSN, target());
    }
};

// Adds attributes to the snapshot of the hits that its kind picks.
class BuffAdjustDamageAttributeBase
    : public LastingBuff<BuffAdjustDamageAttributeBaseCA, SpecialEffect::AdjustAttribute> {
public:
    // Called for each hit by BuffDamage::RunAttributeAdjusters. The derived class picks the hits
    // through Compare, and this method writes all rows of the record into the hit's snapshot, not
    // into the unit, so the attacker's own attributes stay as they are.
    void AdjustAttribute(BuffDamage& hit) override {
        HOT_PATCH_UPPER(BuffAdjustDamageAttributeBase, AdjustAttribute, hit);
        // `Compare` comes first because it may draw a random number, which it must for an adjusted snapshot too.
        if (!Compare(hit) || !hit.snapshot().isAdjustOnlyOne) return;
        for (const BuffAdjustDamageAttributeBaseFVO& row : ca().attributeList) {
            hit.snapshot().AddAttributeBase(ParamOr(row.tag, row.value_SN), row.attributeType, row.numberType);
        }
    }

protected:
    // May do more than look: the combined kind adds a buff to a unit. It should therefore be
    // called once for each visit and not be skipped or repeated to save work.
    virtual bool Compare(BuffDamage& hit) = 0;

    // A missing carrier counts as not carrying the buff, so the kinds below need no null test of
    // their own.
    static bool Carries(BuffCarrier* carrier, const FactoryOrder& buff) {
        return carrier != nullptr && carrier->buffSystem().GetSpecifiedBuff(buff.id) != nullptr;
    }
};

// Gives each kind its own record type but keeps the base's AdjustAttribute key, so a hit finds all
// kinds through a single list.
template <class Record>
using DamageAdjuster = ProductOf<Record, BuffAdjustDamageAttributeBase>;

class BuffAdjustDamageAttributeByDamageId : public DamageAdjuster<BuffAdjustDamageAttributeByDamageIdCA> {
    bool Compare(BuffDamage& hit) override {
        // A tag list in the record takes over completely: the ids below are then not looked at,
        // even when the tags do not match.
        if (!ca().targetTagList.empty()) {
            return CompareTool::CardTagCompare(hit.ca().typeTagList, ca().targetTagList, ca().judgeType);
        }
        const auto isHit = [&hit](const AdjustBuffFVO& row) { return row.buffId.id == hit.ca().id; };
        return ca().buff.id == hit.ca().id || std::ranges::any_of(ca().buffList, isHit);
    }
};

class BuffAdjustDamageAttributeByTarget : public DamageAdjuster<BuffAdjustDamageAttributeByTargetCA> {
    bool Compare(BuffDamage& hit) override { return Carries(hit.target(), ca().buff); }
};

class BuffAdjustDamageAttributeByOwner : public DamageAdjuster<BuffAdjustDamageAttributeByOwnerCA> {
    bool Compare(BuffDamage& hit) override { return Carries(hit.owner(), ca().buff); }
};

class BuffAdjustDamageAttributeByDamageType : public DamageAdjuster<BuffAdjustDamageAttributeByDamageTypeCA> {
    bool Compare(BuffDamage& hit) override { return hit.ca().type.Number() == ca().damageType.Number(); }
};

class BuffAdjustDamageAttributeByDistance : public DamageAdjuster<BuffAdjustDamageAttributeByDistanceCA> {
    bool Compare(BuffDamage& hit) override {
        const Unit* attacker = hit.owner();
        const Unit* victim = hit.targetUnit();
        // A hit without an attacker, on something that is not a unit, or on the attacker itself
        // does not match, whichever way the distance is judged.
        if (attacker == nullptr || victim == nullptr || attacker == victim) return false;
        // Only the x axis counts. An attacker at 300 and a victim at 120 are 180 apart, which
        // matches Less with a limit of 200.
        const std::int64_t distance_SN = std::abs(attacker->x_SN - victim->x_SN);
        if (ca().judgeType == Enum_Buff::JudgeType::Less) return distance_SN < ca().distance_SN;
        if (ca().judgeType == Enum_Buff::JudgeType::Equal) return distance_SN == ca().distance_SN;
        // Any other judge type means farther than the limit. Both this test and Less are strict,
        // so a distance exactly at the limit matches Equal alone.
        return distance_SN > ca().distance_SN;
    }
};

class BuffAdjustDamageAttributeCombineJudgeBuff : public DamageAdjuster<BuffAdjustDamageAttributeCombineJudgeBuffCA> {
    bool Compare(BuffDamage& hit) override {
        BuffCarrier* judged = hit.Receiver(ca().tTarget);
        // No one to judge or no valid buff id means no match, and nothing is produced.
        if (judged == nullptr || ca().judgeBuff.id < 1) return false;
        // Made for the place of the hit, whoever is judged.
        return judged->AddBuff(Peers().buffFactory->Produce(ca().judgeBuff.id, hit.Origin(), hit.target())) ==
               branch::yes;
    }
};

void DescribeDamageModifiers(ClassRegistry& classes) {
    AddProducts<BuffAdditionalAttack, BuffAntiInjure, BuffEvasion, BuffIgnoreMagicReduce, BuffIgnorePhysicalReduce,
                BuffInjureToShare, BuffTakeDamage, BuffNAOffset, BuffDamageCorrection, BuffTSetMaxDamage>(classes);
    // The adjusters form a group of their own, with the abstract base listed next to its kinds. A
    // new kind has to be added here too.
    AddProducts<BuffAdjustDamageAttributeBase, BuffAdjustDamageAttributeByDamageId, BuffAdjustDamageAttributeByTarget,
                BuffAdjustDamageAttributeByOwner, BuffAdjustDamageAttributeByDamageType,
                BuffAdjustDamageAttributeByDistance, BuffAdjustDamageAttributeCombineJudgeBuff>(classes);
}

}  // namespace rail::battle
