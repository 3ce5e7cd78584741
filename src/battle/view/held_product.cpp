/*
 * Swaps pooled effects for widgets, each created hidden and shown only once it has its parent.
 */
#include "battle/view/held_product.h"

namespace rail::battle {

HeldEffect::HeldEffect(std::int32_t id) : HeldProduct(CreateEffect(id)) { SetActive(false); }

void HeldEffect::Replace(std::int32_t id, engine::Transform& parent) {
    // Recycled first, since the assignment would end the old effect only after the new one was
    // created.
    Reset();
    *this = HeldEffect(id);
    if (EffectBase* effect = Get()) effect->SetParent(&parent);
    SetActive(true);
}

void HeldEffect::SetActive(bool isActive) const {
    if (EffectBase* effect = Get()) effect->SetActive(isActive);
}

EffectBase* PlayEffect(std::int32_t id, engine::Transform* parent) {
    EffectBase* effect = CreateEffect(id);
    if (effect == nullptr) return nullptr;
    if (parent != nullptr) effect->SetParent(parent);
    effect->SetLocalPosition(0, 0, 0);
    effect->Excute();
    // Excute may already have recycled the effect, and a recycled one must not reach the caller.
    return effect->isRecycled ? nullptr : effect;
}

void ReadyGlow::Update(bool isReady, const EffectIds& ids, engine::Transform& parent) {
    if (std::exchange(_isReady, isReady) != isReady)
        _effect.Replace(!isReady ? ids.disappear : ids.appear > 0 ? ids.appear : ids.enable, parent);
    // With appear 5 and enable 6, turning ready shows 5, and 6 follows whenever the shown effect
    // has ended.
    if (isReady && ids.enable > 0 && _effect.HasEnded()) _effect.Replace(ids.enable, parent);
}

}  // namespace rail::battle
