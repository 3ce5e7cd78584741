// The buffs that stagger, throw, move or aim a unit.

#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/units/effect_placement.h"
#include "battle/buffs/units/immunities.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_aim_ground_ca.h"
#include "records/buff_aim_target_ca.h"
#include "records/buff_blink_ca.h"
#include "records/buff_break_action_ca.h"
#include "records/buff_change_of_position_ca.h"
#include "records/buff_coordinate_move_ca.h"
#include "records/buff_knock_up_ca.h"

namespace rail::battle {

// Makes a unit stagger, unless it has super armour or a shield, or is busy with a higher action.
class BuffStrikeAction : public InstantBuff<BuffStrikeActionCA> {
    // Super armour turns the buff away before it starts, while a shield is only looked at in
    // `OnStart`.
    bool CheckCanAddBuff(Unit& unit) override {
        HOT_PATCH_UPPER(BuffStrikeAction, CheckCanAddBuff, unit);
        return !unit.buffSystem().Has(SpecialEffect::SuperArmor);
    }

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER_KINDS(BuffStrikeAction, OnStart, target);
        BuffBase::OnStart(target);
        Unit* unit = target.AsUnit();
        // The order matters: the stagger is drawn only for a unit without a shield, so a shielded
        // one takes no random draw. A unit that then refuses the action has already used its draw.
        if (unit == nullptr || unit->CountShield() > 0 || !unit->ChangeAction(DrawStagger())) return branch::all;
        // The change has succeeded, so the current action is the stagger, and the record's frame
        // limit applies to it.
        if (UnitAction* stagger = unit->currentAction) stagger->SetFrameMax(ca().stateFrameMax);
        OnStaggered(*unit);
        return branch::all;
    }

    BaseAction DrawStagger() const {
        using enum Enum_Unit::ActionType;
        // Only StaggerRandom takes a draw: 5000 gives the plain stagger, 5001 the one to the back.
        // Types other than these two give the plain one without a draw.
        const bool isBack = ca().actionType == StaggerBack || (ca().actionType == StaggerRandom &&
                                                               SafeMath::RandomSN(SRandom::RandomType::battle) > 5000);
        return isBack ? BaseAction::AttackedBack : BaseAction::Attacked;
    }

    // Called only once the unit has really changed its action, so a subclass can add to a stagger
    // but not to a refused one.
    virtual void OnStaggered(Unit&) {}
};

class BuffBreakAction : public ProductOf<BuffBreakActionCA, BuffStrikeAction> {
    void OnStaggered(Unit& unit) override {
        EffectBase* effect = CreateEffect(OwnersEffectId(ca().effectId.id));
        if (effect == nullptr) return;
        // The offset is turned first because placement uses it as it is: at the hit point, 30
        // becomes -30 for a unit whose direction has the sign -1.
        PlaceOnUnit(*effect, unit, TurnedAtHitPoint({ca().effectPointType, ca().offsetX, ca().offsetY}, unit));
        // The effect faces as the caster does, not as the staggered unit. Without a caster it
        // keeps the direction it has.
        if (owner() != nullptr) effect->SetDirection(owner()->direction());
        effect->Excute();
    }
};

class BuffKnockUp : public InstantBuff<BuffKnockUpCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffKnockUp, OnStart, target);
        BuffBase::OnStart(target);
        Unit* unit = target.AsUnit();
        // Tested here, so the buff itself still starts and only the throw is left out. Stun
        // immunity counts even if its chance is small, as nothing is rolled.
        if (unit == nullptr || unit->buffSystem().Has(SpecialEffect::SuperArmor) || HasStunImmunity(*unit)) {
            return branch::all;
        }
        if (ca().toFixedX) {
            // The landing point is measured from the centre of the fight area: a centre of 50000
            // and a record value of -20000 give 30000. The push sign plays no part.
            unit->KnockUpToFixPos(ca().speedYSN, Peers().levels->GetFightAreaCenterX_SN() + ca().posXSN);
        } else {
            unit->KnockUp(ca().speedYSN, PushSign(*unit) * ca().speedXSN, snapshot().direction);
        }
        return branch::all;
    }

    int PushSign(const Unit& unit) const {
        using enum Enum_Buff::RepelledType;
        if (ca().repelledType == OwnerDriction) return Sign(snapshot().direction);
        // Pushes away from the caster: with the caster at 5000 and the unit at 3000 the sign is
        // -1. Equal positions also give -1; a missing caster or another type gives 1.
        return ca().repelledType == OwnerCenter && owner() != nullptr && owner()->x_SN >= unit.x_SN ? -1 : 1;
    }
};

// Moves the caster, whoever carries the buff.
class BuffBlink : public InstantBuff<BuffBlinkCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffBlink, OnStart, target);
        BuffBase::OnStart(target);
        if (owner() == nullptr) return branch::all;
        // The target's place as the snapshot has it serves when the position is not fixed and the
        // target can no longer be read.
        PointSN base{snapshot().targetX_SN, 0, snapshot().targetZ_SN};
        int sign = 1;
        if (ca().isFixedPosition) {
            base = {.x_SN = Peers().levels->GetFightAreaCenterX_SN()};
        } else if (Unit* aim = snapshot().target.Readable()) {
            base = aim->GetUnitOffsetPosition();
            // Only the x offset is mirrored: from 20000 with an offset of 3000, a target with the
            // sign -1 gives 17000.
            if (ca().isUnitDir) sign = Sign(aim->direction());
        }
        owner()->Blink(base.x_SN + sign * ca().offsetXSN,
                       ca().isZNotChange ? owner()->z_SN : base.z_SN + ca().offsetZSN);
        return branch::all;
    }
};

class BuffChangeOfPosition : public InstantBuff<BuffChangeOfPositionCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffChangeOfPosition, OnStart, target);
        BuffBase::OnStart(target);
        Unit *caster = owner(), *other = target.AsUnit();
        if (caster == nullptr || other == nullptr) return branch::all;
        // Kept before the caster moves. Afterwards its coordinates are the other's, and both units
        // would end up in one place. Each keeps its own facing.
        const PointSN vacated{caster->x_SN, caster->y_SN, caster->z_SN};
        caster->SetCoordinate(other->x_SN, other->y_SN, other->z_SN, caster->direction());
        other->SetCoordinate(vacated.x_SN, vacated.y_SN, vacated.z_SN, other->direction());
        return branch::all;
    }
};

// Slides a unit along a line. With `toFixPos` the record's speeds are the offset of the destination.
class BuffCoordinateMove : public LastingBuff<BuffCoordinateMoveCA> {
    // Draws when it is produced, even if it is refused later: the order of draws is part of every replay.
    void InitParams() override {
        HOT_PATCH_UPPER(BuffCoordinateMove, InitParams);
        BuffSustain::InitParams();
        const auto draw = [](std::int64_t range_SN) {
            return SafeMath::Multiplication(SafeMath::RandomSN(SRandom::RandomType::battle), range_SN);
        };
        // The draws go x, y, z, and each is taken even when its range is 0, so the number of draws
        // does not depend on the record.
        _speed.x_SN = ca().speedX_SN + draw(ca().randomX_SN);
        _speed.y_SN = ca().speedY_SN + draw(ca().randomY_SN);
        _speed.z_SN = ca().speedZ_SN + draw(ca().randomZ_SN);
    }

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffCoordinateMove, OnStart, target);
        BuffSustain::OnStart(target);
        const Unit* mover = Mover();
        if (!ca().toFixPos || mover == nullptr) return branch::all;
        // Until here `_speed` holds the offset, which `Destination` reads, so this has to come
        // before the speed is overwritten.
        const PointSN way = Destination() - PointSN{mover->x_SN, mover->y_SN, mover->z_SN};
        // Spreads the way evenly over the buff's duration: from 10000 to 40000 in 30 frames makes
        // 1000 per step.
        _speed = {SafeMath::DivisionByCount(way.x_SN, lastingFrame), SafeMath::DivisionByCount(way.y_SN, lastingFrame),
                  SafeMath::DivisionByCount(way.z_SN, lastingFrame)};
        return branch::all;
    }

    void Update() override {
        HOT_PATCH_UPPER(BuffCoordinateMove, Update);
        BuffSustain::Update();
        Unit* mover = Mover();
        // A dead mover is left where it is, and the movement resumes if it is alive again while
        // the buff lasts.
        if (CurrentFrame < 0 || mover == nullptr || !mover->isAlive) return;
        mover->CoordinateMove(Steered(_speed.x_SN, mover->x_SN - positionSN.x_SN),
                              Steered(_speed.y_SN, mover->y_SN - positionSN.y_SN),
                              Steered(_speed.z_SN, mover->z_SN - positionSN.z_SN));
    }

    // May be null, so both users test it.
    Unit* Mover() const { return ca().moveOwner ? owner() : targetUnit(); }

    PointSN Destination() const {
        using Start = Enum_Buff::IniMovePos;
        const Start start = ca().iniPoint;
        if (start == Start::center) {
            return {Peers().levels->GetFightAreaCenterX_SN() + _speed.x_SN, _speed.y_SN, _speed.z_SN};
        }
        const Unit* unit = start == Start::self ? owner() : start == Start::target ? targetUnit() : nullptr;
        if (unit == nullptr) return {};
        // Turns only the x offset round; y and z are the same for either facing.
        const int sign = ca().isUnitDir ? Sign(unit->direction()) : 1;
        return {unit->x_SN + sign * _speed.x_SN, unit->y_SN + _speed.y_SN, unit->z_SN + _speed.z_SN};
    }

    // Turns round on an axis on which the mover has passed the buff's position.
    std::int64_t Steered(std::int64_t speed_SN, std::int64_t beyond_SN) const {
        // Judged anew in each step, as `_speed` itself stays unchanged. At speed 200, a mover 50
        // beyond the position gets -200; at 150 short of it, it gets 200 again and so swings about
        // the position.
        const bool hasPassed = speed_SN > 0 ? beyond_SN > 0 : beyond_SN < 0;
        return ca().toSnapshotPos && hasPassed ? -speed_SN : speed_SN;
    }

    PointSN _speed;  // per step
};

// A controller forgets its aim after each choice, so these two renew it in every step.

class BuffAimGround : public LastingBuff<BuffAimGroundCA> {
    void Update() override {
        HOT_PATCH_UPPER(BuffAimGround, Update);
        BuffSustain::Update();
        if (owner() == nullptr || owner()->controller == nullptr) return;
        // The caster's controller gets the aim, whoever carries the buff; of the buff's position
        // only x is used.
        owner()->controller->AimGround(positionSN.x_SN, ca().isNANoRange);
    }
};

class BuffAimTarget : public LastingBuff<BuffAimTargetCA> {
    void Update() override {
        HOT_PATCH_UPPER(BuffAimTarget, Update);
        BuffSustain::Update();
        if (owner() == nullptr || owner()->controller == nullptr) return;
        // Here the carrier is the target, and the caster is the one that aims.
        owner()->controller->AimTarget(targetUnit(), ca().isNANoRange);
    }
};

void DescribeMovementBuffs(ClassRegistry& classes) {
    AddProducts<BuffStrikeAction, BuffBreakAction, BuffKnockUp, BuffBlink, BuffChangeOfPosition, BuffCoordinateMove,
                BuffAimGround, BuffAimTarget>(classes);
}

}  // namespace rail::battle
