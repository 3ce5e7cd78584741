// The lasting buffs that stun, freeze, hide or transform a unit, or forbid it something.

#include "battle/buffs/units/effect_placement.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/buffs/units/unit_state_buff.h"
#include "battle/cards/card.h"
#include "battle/cards/compare_tool.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "battle/view/unit_view_base.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_ban_charge_ca.h"
#include "records/buff_cant_move_ca.h"
#include "records/buff_cant_normal_attack_ca.h"
#include "records/buff_cant_skill_ca.h"
#include "records/buff_cant_turn_ca.h"
#include "records/buff_freeze_ca.h"
#include "records/buff_imprison_ca.h"
#include "records/buff_invisibel_ca.h"
#include "records/buff_mark_target_ca.h"
#include "records/buff_polymorph_ca.h"
#include "records/buff_special_stun_ca.h"
#include "records/buff_stun_ca.h"
#include "records/buff_super_armor_ca.h"
#include "records/buff_taunt_ca.h"
#include "records/card_tag_fvo.h"
#include "records/unit_ca.h"

namespace rail::battle {

// Markers: units, controllers and frame events ask for their keys.
class BuffFreeze : public LastingBuff<BuffFreezeCA, SpecialEffect::Freeze> {};
class BuffTaunt : public LastingBuff<BuffTauntCA, SpecialEffect::Taunt> {};
class BuffCantMove : public LastingBuff<BuffCantMoveCA, SpecialEffect::BanMove> {};
class BuffCantNormalAttack : public LastingBuff<BuffCantNormalAttackCA, SpecialEffect::BanNormalAttack> {};
class BuffCantSkill : public LastingBuff<BuffCantSkillCA, SpecialEffect::BanSkill> {};
class BuffCantTurn : public LastingBuff<BuffCantTurnCA, SpecialEffect::BanTurn> {};
class BuffMarkTarget : public LastingBuff<BuffMarkTargetCA, SpecialEffect::MarkTarget> {};
class BuffBanCharge : public LastingBuff<BuffBanChargeCA, SpecialEffect::BanCharge> {};

// Leader cards count every stun, also one that only renews another.
template <class Record>
class CountedStun : public LastingBuff<Record, SpecialEffect::Stun> {
public:
    // Takes the renewals, while OnStart of the two stuns below takes the first application, so
    // both paths end in RecordTimes and one stun that is renewed twice counts three times.
    void Overlay(BuffSustain& buff) override {
        BuffSustain::Overlay(buff);
        RecordTimes();
    }

protected:
    // Sends the stunned unit along with the event. A carrier that is not a unit gives a null
    // targetUnit() and sends nothing. The `this->` is needed because the base class depends on the
    // template parameter, so the compiler would not find the name without it.
    void RecordTimes() {
        if (Unit* unit = this->targetUnit()) Peers().events->Broadcast(Events::LeaderConditionAddStunTime, unit);
    }
};

class BuffStun : public CountedStun<BuffStunCA> {
    // Asked when the stun is to be added, and refuses it while the unit carries any SuperArmor
    // buff. Nothing here ends a stun that is already running when super armour arrives later.
    bool CheckCanAddBuff(Unit& unit) override {
        HOT_PATCH_UPPER(BuffStun, CheckCanAddBuff, unit);
        return !unit.buffSystem().Has(SpecialEffect::SuperArmor);
    }

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffStun, OnStart, target);
        BuffSustain::OnStart(target);
        // This change of action is what breaks off whatever the unit was doing. BuffSpecialStun
        // leaves it out, and that is the main difference between the two classes besides the super
        // armour test.
        if (Unit* unit = target.AsUnit()) unit->ChangeAction(BaseAction::Stun);
        RecordTimes();
        return branch::all;
    }
};

// Passes super armour, but lets the unit finish its action.
class BuffSpecialStun : public CountedStun<BuffSpecialStunCA> {
    // Shares the Stun key with BuffStun, so code that asks a unit for SpecialEffect::Stun treats
    // both alike. RollBlockSN of a hit, for instance, gives a unit under either stun no block.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSpecialStun, OnStart, target);
        BuffSustain::OnStart(target);
        RecordTimes();
        return branch::all;
    }
};

// The first of two such buffs to end removes the outline for both.
class BuffSuperArmor : public LastingBuff<BuffSuperArmorCA, SpecialEffect::SuperArmor> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSuperArmor, OnStart, target);
        BuffSustain::OnStart(target);
        if (UnitViewBase* view = OutlinedView()) {
            view->SetOutlineColor(ca().lineColorRNormalized, ca().lineColorGNormalized, ca().lineColorBNormalized,
                                  static_cast<float>(ca().lineColorA), static_cast<float>(ca().outlineWidth));
        }
        return branch::all;
    }

    void RecyclePrivate() override {
        HOT_PATCH_UPPER(BuffSuperArmor, RecyclePrivate);
        // Runs before the base class recycles the buff, because OutlinedView still needs
        // targetUnit() to find the view. Colour, alpha and width all go to 0.
        if (UnitViewBase* view = OutlinedView()) view->SetOutlineColor(0, 0, 0, 0, 0);
        BuffSustain::RecyclePrivate();
    }

    // Gives null when the record wants no outline, when the carrier is not a unit, or while the
    // bus is being cleared. The unit's own view may be null too, so both callers test the result.
    // The test of targetUnit() has to stay ahead of the line that follows the pointer.
    UnitViewBase* OutlinedView() const {
        const bool isShown = ca().enableOutline && targetUnit() != nullptr && !CBus::Instance().IsClearing;
        return isShown ? targetUnit()->view.Get() : nullptr;
    }
};

// The flag on the unit is shared by all its Invisible buffs: each one sets it on entering, and the
// last one to leave clears it.
class BuffInvisibel : public UnitStateBuff<LastingBuff<BuffInvisibelCA, SpecialEffect::Invisible>> {
    void Enter(Unit& unit) override {
        HOT_PATCH_UPPER(BuffInvisibel, Enter, unit);
        unit.isInvisible = true;
    }

    // With buffs A and B on a unit, A leaves first, finds B in the live list and returns, so the
    // unit stays hidden. When B leaves, there is no other live buff and the flag is cleared.
    void Leave(Unit& unit) override {
        HOT_PATCH_UPPER(BuffInvisibel, Leave, unit);
        for (const BuffSustain& other : unit.buffSystem().GetSpecialLink(SpecialEffect::Invisible).Live()) {
            // The leaving buff may still be in the list at this point and must not count as a
            // reason to stay invisible.
            if (&other != this) return;
        }
        unit.isInvisible = false;
    }
};

class BuffPolymorph : public UnitStateBuff<LastingBuff<BuffPolymorphCA, SpecialEffect::Polymorph>> {
    void Enter(Unit& unit) override {
        HOT_PATCH_UPPER(BuffPolymorph, Enter, unit);
        unit.Polymorph(*this);
        // Entering uses the height from the buff's record and leaving the one from the unit's
        // record, so the two calls mirror each other.
        SetHeightIfFlightDiffers(unit, ca().originFlyYSN);
        Play(ca().changeEffectId.id, unit, {ca().effectPointType, ca().offsetX, ca().offsetY});
    }

    void Leave(Unit& unit) override {
        HOT_PATCH_UPPER(BuffPolymorph, Leave, unit);
        unit.DispelPolymorph(*this);
        SetHeightIfFlightDiffers(unit, unit.ca().originFlyYSN);
    }

    // Leave does not call this directly. The effect has its own id, attachment point and offsets,
    // separate from those used on entering.
    void PlayDispelPolymorphEffect(Unit& unit) override {
        HOT_PATCH_UPPER(BuffPolymorph, PlayDispelPolymorphEffect, unit);
        Play(ca().dispelPolymorphEffectId.id, unit,
             {ca().dispelEffectPointType, ca().dispelOffsetX, ca().dispelOffsetY});
    }

    // Changes the height only when one of the two records flies and the other does not. A walking
    // unit with a flying form is lifted to the form's height, while a walking unit with a walking
    // form keeps its y. The x, z and direction are passed back unchanged.
    void SetHeightIfFlightDiffers(Unit& unit, std::int64_t y_SN) const {
        if (ca().isFly != unit.ca().isFly) unit.SetCoordinate(unit.x_SN, y_SN, unit.z_SN, unit.direction());
    }

    void Play(std::int32_t effectId, Unit& unit, const EffectPlace& place) const {
        // The record's effect id goes through OwnersEffectId first. No effect may come of it, in
        // which case the transformation goes on without one. The effect has to be placed before it
        // is started.
        EffectBase* effect = CreateEffect(OwnersEffectId(effectId));
        if (effect == nullptr) return;
        PlaceOnUnit(*effect, unit, TurnedAtHitPoint(place, unit));
        effect->Excute();
    }
};

// Changes the cost of its carrier's cards.
class BuffImprison : public LastingBuff<BuffImprisonCA, SpecialEffect::Imprison> {
    void SetSnapshot(Snapshot* given) override {
        HOT_PATCH_UPPER(BuffImprison, SetSnapshot, given);
        BuffSustain::SetSnapshot(given);
        // Taken straight from the record, without a skill parameter, so the cost is known as soon
        // as the buff has its snapshot.
        costSN = ca().cost_SN;
    }

    // Decides by the card's tags which cards this buff applies to. The record's tagType sets how
    // the two tag lists are compared.
    bool Compare(Card& card) override {
        HOT_PATCH_UPPER(BuffImprison, Compare, card);
        return CompareTool::CardTagCompare(card, ca().tagList, ca().tagType);
    }
};

void DescribeControlStates(ClassRegistry& classes) {
    // A new class in this file has to be added to this list as well, since this call is what
    // registers the classes above.
    AddProducts<BuffFreeze, BuffTaunt, BuffCantMove, BuffCantNormalAttack, BuffCantSkill, BuffCantTurn, BuffMarkTarget,
                BuffBanCharge, BuffStun, BuffSpecialStun, BuffSuperArmor, BuffInvisibel, BuffPolymorph, BuffImprison>(
        classes);
}

}  // namespace rail::battle
