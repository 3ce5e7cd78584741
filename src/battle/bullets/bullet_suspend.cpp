/*
 * Keeps a bullet hovering in a formation of its owner until its time runs out or the formation
 * lets it go. Launch offers it to the formation, which hands back a place through SetSuspendPos;
 * from then on updates redraw the hover view there. Leaving goes through the formation's
 * RemoveBullet, and Active ends it, with or without firing an event.
 */
#include "battle/bullets/bullet_suspend.h"

#include <utility>

#include "battle/actions/frame_event_kinds.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/unit_action.h"
#include "battle/bullets/bullet_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/bullet_view_base.h"
#include "core/hotpatch/hot_patch.h"
#include "records/bullet_suspend_ca.h"

namespace rail::battle {

void BulletSuspend::InitParams() {
    BulletBase::InitParams();
    _fromCenter = {};
    _stepsLeft = ca().durationFrame;
    _suspendView = CreateHoverView(ca().suspendView.id);
}

void BulletSuspend::RecyclePrivate() {
    // The pointer is cleared before the call, so if the formation recycles this bullet in turn,
    // there is no formation left to leave twice.
    if (BulletControllerBase* formation = std::exchange(_formation, nullptr)) formation->RemoveBullet(*this, false);
    if (HoverViewBase* view = std::exchange(_suspendView, nullptr)) view->Recycle();
    BulletBase::RecyclePrivate();
}

void BulletSuspend::SetOwner(Unit* owner) {
    BulletBase::SetOwner(owner);
    PlaySound(ca().showSoundId.id);
}

void BulletSuspend::Launch() {
    const std::int32_t number = ca().controllerIndex;  // from 1
    // With three formations, number 3 picks index 2, while 0 or 4 recycles the bullet. The
    // comparison helper keeps the signed number from being converted to unsigned.
    if (Owner() == nullptr || number < 1 || std::cmp_greater(number, Owner()->bulletControllerList.size())) {
        return Recycle();
    }
    const bool wasFull = Owner()->bulletControllerList[number - 1]->AddBullet(*this);
    if (!wasFull) SetAppearEffect();
}

void BulletSuspend::UpdatePrivate() {
    HOT_PATCH(BulletSuspend, UpdatePrivate);
    if (_formation == nullptr) return;
    PlaceView();
    // A bullet that stays forever doesn't count down. Otherwise a durationFrame of 2 lasts two
    // updates and the third takes it out.
    if (!ca().isForever && --_stepsLeft < 0) _formation->RemoveBullet(*this, ca().isActive);
}

void BulletSuspend::SetSuspendPos(engine::Vector3 fromCenter, BulletControllerBase& formation) {
    // This must be set before PlaceView, which asks the formation for the world position.
    _formation = &formation;
    _fromCenter = fromCenter;
    PlaceView();
}

void BulletSuspend::PlaceView() const {
    if (_suspendView != nullptr) _suspendView->SetPosition(_formation->ToWorld(_fromCenter), _formation->IsTurned());
}

void BulletSuspend::SetAppearEffect() const { ShowEffects(ca().appearEffectList, GetPointSN().ExchangeToVector3()); }

void BulletSuspend::Active(bool isActive) {
    HOT_PATCH(BulletSuspend, Active, isActive);
    // The event has to fire before Recycle, as it needs the owner and the hover point. A bullet
    // that is already recycled fires nothing.
    if (isActive && !isRecycled && ca().frameEvent.id > 0) FireEvent();
    Recycle();
}

// With what the owner is doing now, not with the snapshot that this bullet was fired with.
void BulletSuspend::FireEvent() const {
    UnitAction* current = GetOwner().currentAction;
    if (current == nullptr) return;
    auto& event = ProduceReferenced<FrameEventBase>(*Peers().frameEventFactory, ca().frameEvent.id, ca(), "frameEvent");
    // An event of another kind is not run, but it is still recycled below, like one that ran.
    if (dynamic_cast<FrameEventCreateBullet*>(&event) != nullptr) {
        const PointSN from = GetPointSN();
        event.owner = Owner();
        event.action = current;
        event.isSkill = current->GetIsSkill();
        event.Excute(current->snapshot, from.x_SN, from.y_SN, from.z_SN);
    }
    event.Recycle();
}

void BulletSuspend::CreateDisappearEffect() { ShowEffects(ca().disappearEffectList, position.ExchangeToVector3()); }

PointSN BulletSuspend::GetPointSN() const {
    return _formation == nullptr ? position : PointSN::FromVector3(_formation->ToWorld(_fromCenter));
}

}  // namespace rail::battle
