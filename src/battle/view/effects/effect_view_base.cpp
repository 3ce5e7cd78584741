/*
 * Ties a drawn effect's place in its sort layer to each use of the effect: InitParams joins a
 * layer if the record asks for one, and RecyclePrivate and Destroy leave it.
 */
#include "battle/view/effects/effect_view_base.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/effect_ca.h"

namespace rail::battle {

void EffectViewBase::InitParams() {
    HOT_PATCH(EffectViewBase, InitParams);
    EffectBase::InitParams();
    // Leaving first means that a repeated InitParams doesn't join on top of an earlier membership.
    _layer.Leave(*this);
    if (ca().isSortOrder) _layer.Join(*this, static_cast<Enum_Effect::Enum_EffectOrder>(ca().sortOrder));
    // Comes after the join, so the record's own order is the last one set here.
    if (ca().isCustomOrder) SetSortOrder(ca().customSortOrder);
}

void EffectViewBase::RecyclePrivate() {
    HOT_PATCH(EffectViewBase, RecyclePrivate);
    _layer.Leave(*this);
    EffectBase::RecyclePrivate();
}

void EffectViewBase::Destroy() {
    HOT_PATCH(EffectViewBase, Destroy);
    _layer.Leave(*this);
    EffectBase::Destroy();
}

void EffectViewBase::SetRotation(float x, float y, float z) {
    if (view() != nullptr) view()->GetTransform().SetLocalEulerAngles({x, y, z});
}

float EffectViewBase::GetPositionZ() const {
    // Without a container the result is plain 0; the layer's offset isn't added either.
    return container() == nullptr ? 0 : container()->GetTransform().Position().z + _layer.offsetZ;
}

void EffectViewBase::ExcutePrivate() {
    HOT_PATCH(EffectViewBase, ExcutePrivate);
    if (ca().centred) Centre();
    if (ca().isFollowCamera) HangUnderCamera();
}

}  // namespace rail::battle
