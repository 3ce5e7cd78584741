#pragma once

#include <cstdint>
#include <vector>

#include "battle/view/battle_sound.h"

namespace rail::battle {

class BulletLaser;
class EffectBase;
class RoleShake;

// The effects, sounds and lasers that follow a unit and end with its action or with the unit itself.
class UnitBindings : public ui::SoundOwner {
public:
    // Until the unit changes to another action.
    void AddBindEffect(EffectBase& effect) { _bindEffect.push_back(&effect); }
    void RemoveBindEffect(EffectBase& effect);
    void RemoveAllBindEffect();
    void AddBindSound(ui::Sound& sound) final { _bindSound.push_back(&sound); }
    void RemoveBindSound(ui::Sound& sound) final;
    void RemoveAllBindSound();
    void AddBindBulletLaser(BulletLaser& laser) { _bindLaser.push_back(&laser); }
    void RemoveBindBulletLaser(BulletLaser& laser);  // a laser that ends by itself must call this
    void RemoveBulletLaser();                        // ends all of them
    const std::vector<BulletLaser*>& bindLaser() const { return _bindLaser; }

    // Until the unit is recycled.
    void AddBindUnitEffect(EffectBase& effect) { _bindUnitEffect.push_back(&effect); }
    void RemoveBindUnitEffect(EffectBase& effect);
    void RemoveAllBindUnitEffect();

    void RemoveRoleShakeEffect(const RoleShake* effect = nullptr);  // null: whichever is playing
    float GetRoleShakeOffSet() const;

    // Cool-downs that keep an effect from being shown too often. A running one is not extended.
    void AddEffectDuration(std::int32_t effectId, std::int32_t frame);
    std::int32_t GetEffectDuration(std::int32_t effectId) const;  // 0 when none runs
    void UpdateEffectDuration();

protected:
    ~UnitBindings() = default;

    bool TakeShake(RoleShake& effect);  // recycles it and returns false when it is no stronger than the current one
    void ReleaseActionBindings();
    void ReleaseViewEffects();
    void ReleaseAllBindings();

private:
    struct CoolDown {
        std::int32_t effectId;
        std::int32_t frames;
    };

    std::vector<EffectBase*> _bindEffect;
    std::vector<EffectBase*> _bindUnitEffect;
    std::vector<ui::Sound*> _bindSound;
    std::vector<BulletLaser*> _bindLaser;
    std::vector<CoolDown> _coolDowns;
    RoleShake* _roleShakeEffect = nullptr;
};

}  // namespace rail::battle
