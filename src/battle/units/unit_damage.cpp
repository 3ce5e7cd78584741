// The one way by which damage and healing reach a unit.

#include <algorithm>

#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_roles.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/buffs/units/shields.h"
#include "battle/control/ai_controller.h"
#include "battle/events.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/battle_infos.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_immune_damage_ca.h"
#include "records/buff_immune_lethal_damage_ca.h"
#include "records/buff_record_get_hit_damage_ca.h"
#include "records/buff_shield_ca.h"
#include "records/buff_shield_fvo.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// One hit on its way through a unit's defences. Triggers may deliver further hits at almost every stage, so the hit
// points are read anew each time.
class DamageIntake {
public:
    // Keeps a reference to the hit, which must outlive this object. Positive amounts are damage
    // and negative ones healing.
    DamageIntake(Unit& unit, const Hit& hit)
        : _unit(unit), _buffs(unit.buffSystem()), _hit(hit), _remaining_SN(hit.damageSN) {}

    // The order of the stages matters, as each works on what the one before has left of the hit.
    // Healing skips the whole first block, so neither evasion nor immunity nor shields can stop
    // it.
    HitResult Run() {
        if (_hit.damageSN > 0) {
            // An evaded hit leaves no trace: no block, no text, no statistics.
            if (_buffs.Has(SpecialEffect::Evasion)) return {.isEvade = true};
            if (_hit.isBlock) _unit.Block();
            AskImmunity();
            // These triggers run for an immune unit as well, and before shields have reduced the
            // hit.
            for (auto& trigger : Listed<SpecialEffect::GetDamage>().WithEnded()) {
                trigger.OnGetDamage(_hit.iBuff, _hit.dmgType, _hit.isSkill);
            }
            SpendShields();
            for (auto& bar : Listed<SpecialEffect::StaggerBar>().Live()) bar.AddSEValueSN(-_remaining_SN);
        }
        // Healing gets through even during a change of shape; damage does not.
        if (_remaining_SN < 0 || (!_result.isImmune && !IsShiftingShape())) ChangeHp();
        // Comes after ChangeHp because strong shields and lethal immunities may still alter the
        // amount or the immunity.
        ShowOutcome();
        if (_remaining_SN < 0) AnnounceHeal();
        // Comes after AnnounceHeal, so listeners to a heal may find the hit points above the
        // maximum.
        CutOverheal();
        if (_remaining_SN > 0) RecordDamageTaken();
        AddToStatistics();
        CheckDeath();
        return _result;
    }

private:
    // One whole hit point in the scaled numbers. A unit left with a fraction of a point counts as
    // dead.
    static constexpr std::int64_t oneHp_SN = SafeMath::safeNumberTime;

    template <SpecialEffect key>
    BuffLink<typename RoleOf<key>::Type> Listed() const {
        return _buffs.GetSpecialLink<key>();
    }
    std::int64_t CurrentHp() const { return _unit.property().GetValueSN(Attribute::CurrentHp); }
    std::int64_t HpMax() const { return _unit.property().GetValueSN(Attribute::HpMax); }
    void AddHp(std::int64_t amount_SN) {
        _unit.property().AddAttributeBase(amount_SN, Attribute::CurrentHp, NumType::Number);
    }
    bool IsPlayersSide() const { return _unit.Side() == Enum_Unit::Side::Team1; }
    bool IsShiftingShape() const {
        return _unit.controller != nullptr && _unit.controller->shapeShiftState != AIController::ShapeShiftState::end;
    }

    // Only the oldest immunity counts. One that has ended protects until the container drops it.
    void AskImmunity() {
        DamageImmunityRole* immunity = Listed<SpecialEffect::ImmuneDamage>().WithEnded().first();
        if (immunity == nullptr) return;
        // An ended immunity is not asked again, and the immunity text keeps its default of being
        // shown.
        if (immunity->IsEnd()) {
            _result.isImmune = true;
            return;
        }
        _result.isImmune = immunity->TryImmuneDamage(_hit.iBuff);
        _showsImmunity = immunity->ca().isShowImmune;
    }

    void SpendShields() {
        if (!_buffs.Has(SpecialEffect::Shield)) return;
        for (BuffShield& shield : Listed<SpecialEffect::Shield>().Live()) {
            shield.SetHitEffect();
            shield.AddSEValueSN(-_remaining_SN);
            // Relies on the shield's value going below zero to tell what it could not absorb. A
            // hit of 100 on shields of 30 and 50 leaves 70 after the first, where the value is
            // -70, and 20 after the second.
            _remaining_SN = std::max<std::int64_t>(-shield.seValue_SN(), 0);
            // A shield used up exactly has the value 0 and does not end the loop, so the next one
            // still shows its hit effect but loses nothing.
            if (shield.seValue_SN() > 0) break;
        }
        // Both amounts become whole numbers before the subtraction, so the absorbed part and the
        // rest add up to the whole number of the hit.
        const auto absorbed = static_cast<std::int32_t>(SafeMath::SafeNumberToLongInt(_hit.damageSN) -
                                                        SafeMath::SafeNumberToLongInt(_remaining_SN));
        Peers().events->Broadcast(Events::ShieldAbsorb, &_unit, absorbed);
        if (absorbed < 1 || !ShowsNumbers()) return;
        ShowText(IsPlayersSide() ? BattleInfos::allyAbsorbText : BattleInfos::enemyAbsorbText);
    }

    void ChangeHp() {
        const std::int64_t hpMaxSN = HpMax();
        if (_remaining_SN > 0) AskStrongShields(hpMaxSN);
        // A hit equal to the current hit points is lethal too. The amount is the one left by the
        // strong shields.
        if (_remaining_SN > 0 && _remaining_SN >= CurrentHp()) AskLethalImmunities();
        if (!_result.isImmune) {
            // With 50 hit points left, a hit of 80 has an overflow of 30, and one of 50 has none.
            // The hit points may go below zero here; CheckDeath sets them to 0.
            if (_remaining_SN > CurrentHp()) {
                _result.overflow = HitResult::Overflow::Damage;
                _result.overflowValueSN = _remaining_SN - CurrentHp();
            }
            AddHp(-_remaining_SN);
            if (_hit.iBuff.ca().isHitSpakle) _unit.ChangeViewStatus(ViewStatus::GetHit);
        }
        StopAtShapeShift(hpMaxSN);
    }

    void AskStrongShields(std::int64_t hpMaxSN) {
        for (BuffStrongShield& shield : Listed<SpecialEffect::StrongShield>().WithEnded()) {
            // Each shield works on what the previous one returned. An amount of 0 makes the whole
            // hit count as immune.
            _remaining_SN = shield.Count(_remaining_SN, hpMaxSN, _hit.iBuff);
            if (_remaining_SN == 0) _result.isImmune = true;
        }
    }

    void AskLethalImmunities() {
        for (LethalImmunityRole& immunity : Listed<SpecialEffect::ImmuneLethalDamage>().Live()) {
            // All live immunities respond, and the last of them decides whether the text is shown.
            // The hit points are then left as they were, not lowered to one.
            immunity.AddBuff();
            _showsImmunity = immunity.ca().isShowImmuneDamage;
            _result.isImmune = true;
        }
    }

    // No hit takes a boss past the threshold of its next phase.
    void StopAtShapeShift(std::int64_t hpMaxSN) {
        AIController* controller = _unit.controller;
        // Without a controller the threshold is 0, which means there is no further phase.
        const std::int64_t threshold_SN = controller == nullptr ? 0 : controller->shapeShiftHpPercentSN;
        if (threshold_SN < 1 || _unit.property().GetHpPercentSN() > threshold_SN) return;
        // Sets the hit points to exactly the threshold by adding the difference. With a maximum of
        // 1000, a threshold of 30 percent and 120 left after the hit, 180 are added to give 300.
        AddHp(SafeMath::Multiplication(hpMaxSN, threshold_SN) - CurrentHp());
        controller->ShapShiftStart();
    }

    void AnnounceHeal() {
        for (auto& trigger : Listed<SpecialEffect::GetHealed>().WithEnded()) trigger.OnGetHealed(_hit.dmgType);
        Peers().events->Broadcast(Events::OnHeal, &_unit);
    }

    void CutOverheal() {
        // A heal of 80 at 950 of 1000 has an excess of 30, which is taken off again before the
        // triggers are told of it.
        const std::int64_t excess_SN = CurrentHp() - HpMax();
        if (excess_SN <= 0) return;
        AddHp(-excess_SN);
        for (auto& trigger : Listed<SpecialEffect::GetOverHeal>().WithEnded())
            trigger.OnGetOverHeal(_hit.dmgType, excess_SN);
        _result.overflow = HitResult::Overflow::Heal;
        _result.overflowValueSN = excess_SN;
    }

    void RecordDamageTaken() {
        if (!_buffs.Has(SpecialEffect::RecordGetDamage)) return;
        _unit.property().AddAttributeBase(_remaining_SN, Attribute::GetHitDmgRecord, NumType::Number);
        for (auto& recorder : Listed<SpecialEffect::RecordGetDamage>().WithEnded()) {
            const String& tag = recorder.ca().tag;
            if (!tag.IsNullOrEmpty()) _unit.property().AddSkillParamSN(Property::generalSkillId, tag, _remaining_SN);
            const UnitAction* action = recorder.action.Get();
            Snapshot* snapshot = action == nullptr ? nullptr : action->snapshot;
            // The recorder's action or its snapshot may be gone; the unit's own record has been
            // written by then.
            if (snapshot == nullptr) continue;
            snapshot->AddAttributeBase(_remaining_SN, Attribute::GetHitDmgRecord, NumType::Number);
            if (!tag.IsNullOrEmpty()) snapshot->AddCustomValueSN(_remaining_SN, tag);
        }
    }

    void AddToStatistics() {
        if (!IsPlayersSide() || _unit.teamData == nullptr) return;
        BattleData& statistics = _unit.teamData->battleData();
        if (_remaining_SN > 0) statistics.AddRoleData(_unit.ca().id, DataType::GetHit, _remaining_SN);
        // Healing is counted in full, including what was cut as excess, whereas damage taken is
        // counted after the shields.
        if (_hit.damageSN < 0) statistics.AddRoleData(_unit.ca().id, DataType::GetHeal, -_hit.damageSN);
    }

    void CheckDeath() {
        if (CurrentHp() >= oneHp_SN) return;
        // Set to 0 before the triggers run, so hit points they restore start from zero and not
        // from a negative rest.
        _unit.property().SetAttributeBase(0, Attribute::CurrentHp, NumType::Number);
        for (auto& trigger : Listed<SpecialEffect::DeadlyDamage>().Live()) trigger.AddBuff();
        // Read again because a trigger may have saved the unit.
        if (CurrentHp() < oneHp_SN) _unit.Dead();
    }

    bool ShowsNumbers() const { return _hit.showDamage && Peers().infos->AreNumbersShown(); }

    void ShowOutcome() {
        if (_hit.damageSN > 0 && _result.isImmune) {
            // The immunity text depends on this flag alone and not on whether numbers are shown.
            if (!_showsImmunity) return;
            ShowText(IsPlayersSide() ? BattleInfos::allyImmuneText : BattleInfos::enemyImmuneText);
        } else if (_remaining_SN != 0 && ShowsNumbers()) {
            ShowNumber();
        }
    }

    void ShowNumber() {
        const Unit* attacker = _hit.iBuff.owner();
        const Unit* measure = _remaining_SN < 0 ? &_unit : attacker;  // whose attack the number is sized against
        const std::int64_t amount_SN = std::abs(_remaining_SN);
        FloatingInfo* number = Peers().infos->CreateNumber({
            .side = _unit.Side(),
            .isEnv = attacker != nullptr && attacker->Side() == Enum_Unit::Side::TeamSys,
            .dmgType = _hit.dmgType,
            .skill = _hit.isSkill,
            .crit = _hit.isCrit,
            .damageSN = amount_SN,
            .atkSN = measure == nullptr ? 0 : measure->property().GetValueSN(Attribute::Atk),
        });
        if (number == nullptr) return;
        number->SetNumber(SafeMath::SafeNumberToLongInt(amount_SN));
        number->SetPositionAt(_unit);
    }

    void ShowText(std::int32_t type) {
        if (FloatingInfo* text = Peers().infos->CreateText(type)) text->SetPositionAt(_unit);
    }

    Unit& _unit;
    BuffSystem& _buffs;
    const Hit& _hit;
    std::int64_t _remaining_SN;  // what the shields have let through
    bool _showsImmunity = true;
    HitResult _result;
};

}  // namespace

HitResult Unit::HandleDamage(const Hit& hit) {
    HOT_PATCH(Unit, HandleDamage, hit);
    return DamageIntake(*this, hit).Run();
}

std::int64_t Unit::CountShield(std::span<const BuffShieldFVO> idList) const {
    std::int64_t sum_SN = 0;
    for (const BuffShield& shield : _buffSystem->GetSpecialLink<SpecialEffect::Shield>().Live()) {
        const auto namesIt = [&](const BuffShieldFVO& item) { return item.buffId.id == shield.ca().id; };
        // An empty list selects all shields, which the overload without arguments uses to get the
        // total.
        if (idList.empty() || std::ranges::any_of(idList, namesIt)) sum_SN += shield.seValue_SN();
    }
    return sum_SN;
}

std::int64_t Unit::CountShield() const { return CountShield({}); }

float Unit::CountShieldPercent() const {
    const std::int64_t hpMaxSN = _property.GetValueSN(Attribute::HpMax);
    // A fraction, not a number out of 100: shields of 300 with a maximum of 1200 give 0.25. It
    // exceeds 1 when the shields outweigh the maximum.
    return hpMaxSN == 0 ? 0 : static_cast<float>(CountShield()) / static_cast<float>(hpMaxSN);
}

}  // namespace rail::battle
