#include "battle/weather/standing_effects.h"

#include "battle/view/effect_base.h"

namespace rail::battle {

namespace {

void PlaceStandingEffect(EffectBase& effect, PointSN position) {
    const engine::Vector3 place = position.ExchangeToVector3();
    effect.SetLocalPosition(place.x, place.y, place.z);
}

}  // namespace

EffectBase* StandingEffects::Play(std::int32_t effectId) const {
    EffectBase* effect = CreateEffect(effectId);
    if (effect == nullptr) return nullptr;
    effect->SetDirection(Direction::right);
    PlaceStandingEffect(*effect, _position);
    effect->Excute();
    return effect;
}

void StandingEffects::PlayLasting(std::int32_t effectId) {
    if (EffectBase* previous = _lasting.Get()) previous->Recycle();
    _lasting = Play(effectId);
}

void StandingEffects::MoveTo(PointSN position) {
    _position = position;
    if (EffectBase* effect = _lasting.Get()) PlaceStandingEffect(*effect, position);
}

void StandingEffects::Reset() {
    if (EffectBase* effect = _lasting.Get()) effect->Recycle();
    *this = {};
}

}  // namespace rail::battle
