/*
 * Keeps the pointers to the effects, sounds and lasers tied to a unit, its single role shake and
 * its effect cool-downs, and ends them together when asked. The RemoveBind functions just drop a
 * pointer, while the functions that clear a whole list pop an entry and then end it, so an ending
 * object that calls back finds itself already gone. The Release functions combine these for
 * different moments of the unit's life.
 */
#include "battle/units/unit_bindings.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

#include "battle/bullets/bullet_laser.h"
#include "battle/view/effect_base.h"

namespace rail::battle {

namespace {

// From the last to the first. Ending one may remove others from the list.
template <class T, class End>
void EndAllBound(std::vector<T*>& list, End end) {
    // The list is tested afresh each round instead of being walked with an iterator, which
    // removals made by an ending object would invalidate.
    while (!list.empty()) {
        T* last = list.back();
        list.pop_back();
        std::invoke(end, *last);
    }
}

}  // namespace

void UnitBindings::RemoveBindEffect(EffectBase& effect) { std::erase(_bindEffect, &effect); }
void UnitBindings::RemoveAllBindEffect() { EndAllBound(_bindEffect, &EffectBase::Recycle); }

void UnitBindings::RemoveBindSound(ui::Sound& sound) { std::erase(_bindSound, &sound); }
void UnitBindings::RemoveAllBindSound() { EndAllBound(_bindSound, &ui::Sound::Stop); }

void UnitBindings::RemoveBindBulletLaser(BulletLaser& laser) { std::erase(_bindLaser, &laser); }
void UnitBindings::RemoveBulletLaser() { EndAllBound(_bindLaser, &BulletLaser::Recycle); }

void UnitBindings::RemoveBindUnitEffect(EffectBase& effect) { std::erase(_bindUnitEffect, &effect); }
void UnitBindings::RemoveAllBindUnitEffect() { EndAllBound(_bindUnitEffect, &EffectBase::Recycle); }

void UnitBindings::RemoveRoleShakeEffect(const RoleShake* effect) {
    if (_roleShakeEffect == nullptr || (effect != nullptr && effect != _roleShakeEffect)) return;
    // The member is cleared before Recycle runs, so a call back into this function returns early.
    std::exchange(_roleShakeEffect, nullptr)->Recycle();
}

float UnitBindings::GetRoleShakeOffSet() const { return _roleShakeEffect == nullptr ? 0 : _roleShakeEffect->xOffSet; }

void UnitBindings::AddEffectDuration(std::int32_t effectId, std::int32_t frame) {
    // With 5 frames left, a second call for the same id with 20 changes nothing.
    if (std::ranges::find(_coolDowns, effectId, &CoolDown::effectId) != _coolDowns.end()) return;
    _coolDowns.push_back({.effectId = effectId, .frames = frame});
}

std::int32_t UnitBindings::GetEffectDuration(std::int32_t effectId) const {
    const auto found = std::ranges::find(_coolDowns, effectId, &CoolDown::effectId);
    return found == _coolDowns.end() ? 0 : found->frames;
}

void UnitBindings::UpdateEffectDuration() {
    // An entry of 3 reads 2, then 1, and the third call drops it; from then on the id can be added
    // again.
    for (CoolDown& coolDown : _coolDowns) --coolDown.frames;
    std::erase_if(_coolDowns, [](const CoolDown& coolDown) { return coolDown.frames < 1; });
}

bool UnitBindings::TakeShake(RoleShake& effect) {
    const RoleShake* current = _roleShakeEffect;
    // A tie goes to the current shake. A shake in another direction replaces it whatever the
    // strength.
    if (current != nullptr && current->direction == effect.direction && current->xPerFrame >= effect.xPerFrame) {
        effect.Recycle();
        return false;
    }
    RemoveRoleShakeEffect();
    _roleShakeEffect = &effect;
    return true;
}

void UnitBindings::ReleaseActionBindings() {
    RemoveAllBindEffect();
    RemoveAllBindSound();
    RemoveBulletLaser();
}

void UnitBindings::ReleaseViewEffects() {
    for (std::vector<EffectBase*>* list : {&_bindEffect, &_bindUnitEffect}) {
        std::vector<EffectBase*> ending;
        std::ranges::copy_if(*list, std::back_inserter(ending), &EffectBase::DrawsOwnerView);
        // The chosen effects leave the member list before the first is recycled; the others stay
        // bound.
        std::erase_if(*list, std::mem_fn(&EffectBase::DrawsOwnerView));
        EndAllBound(ending, &EffectBase::Recycle);
    }
}

void UnitBindings::ReleaseAllBindings() {
    RemoveRoleShakeEffect();
    RemoveAllBindEffect();
    RemoveAllBindUnitEffect();
    RemoveAllBindSound();
    RemoveBulletLaser();
    _coolDowns.clear();
}

}  // namespace rail::battle
