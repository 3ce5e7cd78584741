/*
 * Runs the shared part of a bullet's life: it takes owner, target and snapshot, steps the flight,
 * gives a buff to the units hit and lets go of everything on recycling. `SetTarget` stores the aim
 * and calls `Launch`, where a kind can prepare its flight. Each `Update` then runs the kind's
 * `UpdatePrivate`, which builds its step from helpers such as `CountSpeed` and `Move`. Hit tests
 * and `HandleHitTarget` share `_hitTargetList`: the former fill it, the latter hands each unit to
 * `HandleBuff` and empties it. `_shot` holds what the bullet was fired with, and its units are
 * counted references that must be changed through `Hold`.
 */
#include "battle/bullets/bullet_base.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "battle/actions/card_statistics.h"
#include "battle/actions/hit_test_manager.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "battle/view/battle_sound.h"
#include "battle/view/bullet_view_base.h"
#include "battle/view/effect_base.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/buff_effect_fvo.h"
#include "records/bullet_base_ca.h"

namespace rail::battle {

// The list names the kinds that do without a unit. Any other name, also one that is new, counts as
// needing a target, so a new kind fired at points must be added here.
bool BulletBase::NeedsTargetUnit(const BulletBaseCA& record) {
    constexpr std::string_view firedAtPoints[] = {"冲击波", "抛物线", "地面直线弹", "悬浮", "UI动画"};
    return std::ranges::find(firedAtPoints, record.mod.View()) == std::end(firedAtPoints);
}

void BulletBase::Init() {
    HOT_PATCH(BulletBase, Init);
    Product::Init();
    RequireBattle(ca());
}

void BulletBase::InitParams() {
    HOT_PATCH(BulletBase, InitParams);
    Product::InitParams();
    // Assigns only the `BulletFields` part, so a field added to that struct is reset without
    // further code. State that a kind adds itself must be reset in its own `InitParams`.
    static_cast<BulletFields&>(*this) = {};
    // Overwrites the old values without releasing them. That relies on `RecyclePrivate` having
    // given back the owner, the target and the snapshot of the use before.
    _shot = {.snapshot = &Peers().snapshotFactory->NewSnapshot()};
    OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
    _view = CreateBulletView(ca().bulletViewId.id);
    if (_view != nullptr) _view->SetOwner(*this);
}

// The order matters: the disappear effect is exchanged for the owner's skin, so it must be created
// before the owner is let go. It is left out if it was played before, while the scene is cleared
// and after the end of the battle.
void BulletBase::RecyclePrivate() {
    HOT_PATCH(BulletBase, RecyclePrivate);
    if (BulletViewBase* view = std::exchange(_view, nullptr)) view->Recycle();
    action = {};
    if (Snapshot* snapshot = std::exchange(_shot.snapshot, nullptr)) snapshot->Recycle();
    if (!disapearEffectPlayed && !_cbus->IsClearing && !Peers().levels->IsGameOver()) CreateDisappearEffect();
    _hitTargetList.clear();
    Hold(_shot.owner, nullptr);
    DropTarget();
    Product::RecyclePrivate();
}

// Adds the new reference before it removes the old one. If both are the same unit, its count goes
// up and down again and never touches zero in between.
void BulletBase::Hold(Unit*& held, Unit* unit) {
    if (unit != nullptr) unit->AddRef(*this);
    if (Unit* previous = std::exchange(held, unit)) previous->RemoveRef(*this);
}

// `Hold` needs a plain pointer to exchange, but the target is stored as a `ProductUse`. So the
// previous unit is read into a local first, and `Hold` releases that one after the new target is
// stored.
void BulletBase::HoldTarget(Unit* unit) {
    Unit* held = _shot.target.Product();
    _shot.target = unit;
    Hold(held, unit);
}

void BulletBase::SetOwner(Unit* owner) {
    HOT_PATCH(BulletBase, SetOwner, owner);
    Hold(_shot.owner, owner);
    // The trail depends on the owner's skin, so it is set anew with each owner. Without an owner
    // the record's own trail is used, and an id below 1 means none.
    const std::int32_t trailId = ca().effectID.id;
    if (_view == nullptr || trailId < 1) return;
    _view->SetTrail(owner != nullptr ? owner->GetViewExchangeEffect(trailId) : trailId);
}

void BulletBase::SetPositionSN(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN) {
    // Both points are set, so that no way from an earlier place to this one is left between them.
    position = lastPosition = {x_SN, y_SN, z_SN};
}

void BulletBase::SetSnapshot(Snapshot& snapshot) {
    HOT_PATCH(BulletBase, SetSnapshot, snapshot);
    GetSnapshot().Clone(snapshot);
    // The scale is read from the snapshot, so it has to follow the copy.
    ResetScale();
}

void BulletBase::SetTarget(Unit* target, std::int64_t targetXSN, std::int64_t targetYSN, std::int64_t targetZSN,
                           std::int32_t targetMask) {
    HOT_PATCH(BulletBase, SetTarget, target, targetXSN, targetYSN, targetZSN, targetMask);
    HoldTarget(target);
    _shot.targetPoint = {targetXSN, targetYSN, targetZSN};
    _shot.targetMask = targetMask;
    // Comes last, because a kind computes its flight from the target, the point and the mask set
    // above. In the usual firing order the buff id is not yet known here.
    Launch();
}

void BulletBase::ResetScale() {
    HOT_PATCH(BulletBase, ResetScale);
    if (_view == nullptr) return;
    const String& tag = ca().scaleTag;
    const std::int64_t scale_SN = tag.IsNullOrEmpty() ? 0 : GetSnapshot().CustomValueSN(tag);
    _view->ResetScale(SafeMath::SafeNumberToFloat(static_cast<double>(scale_SN)));
}

void BulletBase::SetViewRotation() {
    if (_view != nullptr) _view->SetRotation();
}

void BulletBase::Update() {
    HOT_PATCH(BulletBase, Update);
    // A step that is skipped leaves both the flight and the view as they are.
    if (isRecycled || Peers().control->IsStepSkipped()) return;
    UpdatePrivate();
    SetViewRotation();
}

// Sets only the horizontal speed; y and z are left to the kinds. A target that can still be read
// moves the aim to where it is now, otherwise the point from `SetTarget` stays.
void BulletBase::CountSpeed() {
    HOT_PATCH(BulletBase, CountSpeed);
    if (Target() != nullptr) _shot.targetPoint = Target()->GetUnitOffsetPosition();
    const std::int64_t speed_SN = ca().speedX_SN + RandomPartOf(ca().xSpeedOffSet_SN);
    // With a speed of 500 and a random part of 30, a target to the left gives -530 and any other
    // 530, also one at the same x.
    speed.x_SN = _shot.targetPoint.x_SN < position.x_SN ? -speed_SN : speed_SN;
    SetDirection();
}

void BulletBase::Move() {
    HOT_PATCH(BulletBase, Move);
    // Bullet time changes only what the view gets: a speed of 600 spread over 10 frames makes
    // `btSpeed` 60, while the position below still moves by the full 600.
    if (Peers().control->isBulletTime()) {
        const auto perStep = [](std::int64_t speed_SN) {
            return SafeMath::DivisionByCount(speed_SN, Peers().setting->bulletTimeDelayFrame);
        };
        btSpeed = {perStep(speed.x_SN), perStep(speed.y_SN), perStep(speed.z_SN)};
    }
    lastPosition = position;
    position = {position.x_SN + speed.x_SN, position.y_SN + speed.y_SN, position.z_SN + speed.z_SN};
}

void BulletBase::SetDirection() { direction = Heading(); }

// A speed of exactly 0 counts as right.
Direction BulletBase::Heading() const { return speed.x_SN < 0 ? Direction::left : Direction::right; }

void BulletBase::AimAtHitPoint() {
    if (Target() != nullptr) _shot.targetPoint = Target()->GetHitPoint();
}

// A dead or missing target assigns zero entries, which also clears what was in the list.
void BulletBase::HitOwnTarget() {
    const bool isHit = Target() != nullptr && Target()->isAlive;
    _hitTargetList.assign(isHit ? 1 : 0, Target());
}

// Searches a rectangle around the bullet. It needs the owner for its side, so it throws for a
// bullet without one.
void BulletBase::HitBand(std::int64_t halfWidth_SN, std::span<Unit* const> ignoreList) {
    _hitTargetList = Peers().hitTests->HitTestRectReturnAll({
        .x_SN = position.x_SN,
        .y_SN = position.y_SN,
        .halfWidth_SN = halfWidth_SN,
        .halfHeight_SN = bandHalfHeight_SN,
        .hitMask = _shot.targetMask,
        .fromSide = GetOwner().Side(),
        .ignoreList = ignoreList,
    });
}

void BulletBase::HandleHitTarget() {
    HOT_PATCH(BulletBase, HandleHitTarget);
    if (_hitTargetList.empty()) return;
    // By index: a hit may end the bullet, which empties the list.
    for (std::size_t i = 0; i < _hitTargetList.size(); ++i) HandleBuff(*_hitTargetList[i]);
    // Sounds once for the whole list, however many units were hit.
    PlaySound(ca().hitSoundId.id);
    _hitTargetList.clear();
}

// Gives one unit the buff. If none is produced, the hit is not counted for the played card either.
void BulletBase::HandleBuff(Unit& target) {
    HOT_PATCH(BulletBase, HandleBuff, target);
    BuffBase* buff = ProduceBuff(_shot.buffId, &target);
    if (buff == nullptr) return;
    CountForPlayedCard(_shot.owner, _shot.snapshot, SkillFlow::findtargets);

    // Instant buffs write into their snapshot, which must not carry over to the next unit hit.
    Snapshot* copy = nullptr;
    if (buff->AsSustain() == nullptr) {
        copy = &Peers().snapshotFactory->NewSnapshot();
        copy->Clone(GetSnapshot());
        buff->SetSnapshot(copy);
    }
    // Must come after the exchange of snapshots, so that an instant buff gets the direction in its
    // copy and the bullet's own snapshot stays as it was.
    buff->snapshot().direction = direction;
    static_cast<BuffCarrier&>(target).AddBuff(buff);
    // The copy was made here, so it is given back here, once `AddBuff` has returned.
    if (copy != nullptr) copy->Recycle();
}

BuffBase* BulletBase::ProduceBuff(std::int32_t buffId, Unit* target) {
    // Bullets fly on after the end, but the result must stay as it is shown.
    if (buffId < 1 || isRecycled || Peers().levels->IsGameOver()) return nullptr;
    const BuffOrigin origin{
        .owner = _shot.owner,
        .snapshot = _shot.snapshot,
        .action = action,
        .positionSN = position,
        .isSkill = isSkill,
        .from = ca().id,
        .fromUnitSID = OwnerSID(),
    };
    return Peers().buffFactory->Produce(buffId, origin, target);
}

void BulletBase::CreateDisappearEffect() {
    HOT_PATCH(BulletBase, CreateDisappearEffect);
    ShowEffects(ca().disappearEffectList, position.ExchangeToVector3(), Heading());
}

EffectBase* BulletBase::ProduceEffect(std::int32_t effectId) const {
    return CreateEffect(_shot.owner != nullptr ? _shot.owner->GetViewExchangeEffect(effectId) : effectId);
}

// Effects that could not be created are left out. Without `facing` an effect keeps the direction
// it has.
void BulletBase::ShowEffects(const RecordList<BuffEffectFVO>& effects, engine::Vector3 at,
                             std::optional<Direction> facing) const {
    for (const BuffEffectFVO& entry : effects) {
        EffectBase* effect = ProduceEffect(entry.effectId.id);
        if (effect == nullptr) continue;
        effect->SetLocalPosition(at.x, at.y, at.z);
        if (facing) effect->SetDirection(*facing);
        effect->Excute();
    }
}

void BulletBase::PlaySound(std::int32_t soundId) const {
    Sound* sound = CreateSound(_shot.owner != nullptr ? _shot.owner->GetViewExchangeSound(soundId) : soundId);
    if (sound != nullptr) sound->Play();
}

Unit* BulletBase::Target() const { return _shot.target.Readable(); }

std::int32_t BulletBase::OwnerSID() const { return _shot.owner == nullptr ? -1 : _shot.owner->sid; }

// Sums over the owner's adjusting buffs that match this record, ended ones included. Two matches
// of 100 and -30 give 70; without an owner the sum is 0.
std::int64_t BulletBase::GetBuffAdjust(bool isGetSpeed) const {
    if (_shot.owner == nullptr) return 0;
    std::int64_t sum = 0;
    for (const BulletAdjusterRole& buff :
         _shot.owner->buffSystem().GetSpecialLink<SpecialEffect::AdjustBullet>().WithEnded()) {
        if (buff.Compare(ca().id)) sum += isGetSpeed ? buff.adjustSpeedSN : buff.adjustDuration_SN;
    }
    return sum;
}

Unit& BulletBase::GetOwner() const {
    if (_shot.owner == nullptr) throw NullReferenceException(Format("The bullet {0} has no owner", ca().DebugName()));
    return *_shot.owner;
}

// The snapshot is null from `RecyclePrivate` until the next `InitParams`, so using a recycled
// bullet ends in this exception and not in a null access.
Snapshot& BulletBase::GetSnapshot() const {
    if (_shot.snapshot == nullptr) {
        throw InvalidOperationException(Format("The bullet {0} has been recycled", ca().DebugName()));
    }
    return *_shot.snapshot;
}

}  // namespace rail::battle
