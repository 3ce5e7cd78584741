#pragma once

#include <cstdint>
#include <vector>

#include "battle/view/effects/effect_view_base.h"
#include "engine/animation/animator.h"
#include "engine/particles/particle_system.h"

namespace rail {
class EffectParticleBaseCA;
}

namespace rail::battle {

// Plays a template of particle systems, and ends when the last particle of its root system is gone. Without its
// template it ends in its first step.
class EffectParticleBase : public ProductOf<EffectParticleBaseCA, EffectViewBase> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void PlayParticle() override;
    void StopParticle();  // stops emitting; the live particles run out
    void PauseParticle() override;
    void UnpauseParticle() override;
    void BulletTime(float speedFactor) override;  // for its animator; the particles slow down by themselves
    void EndAsTrail() override { StopParticle(); }
    void SetupSimulationSpeed(float speed);

    void SetTotalFrame(std::int32_t totalFrame) override;  // stops after that many steps; below 1: ignored
    void SetScaleTween(std::int32_t startFrame, std::int32_t endFrame, float startScale, float endScale) override;
    void SetSortOrder(std::int32_t order) override;
    void SetParentWorldStay(engine::Transform* parent, bool worldPosStay);
    void AdaptFullScreen();

    bool IsPlaying() const { return _particleSys && _particleSys->IsPlaying(); }
    engine::ParticleSystem* GetMainParticle() const { return _particleSys.Get(); }

protected:
    void UpdatePrivate() override;

private:
    struct ScaleTween {
        std::int32_t startFrame = -1, endFrame = -1;  // below 0: none
        float startScale = 1, endScale = 1;
    };
    struct Playback {
        bool isDue = true;  // it plays in its first step
        bool isPaused = false;
        bool isSlowed = false;
        float aniSpeed = 1;
        std::int32_t stepsPlayed = 0;
        std::int32_t curFrame = 0;  // without the steps that bullet time inserts
        std::int32_t totalFrame = -1;
        ScaleTween tween;
    };

    void StepScaleTween();

    Ref<engine::ParticleSystem> _particleSys;  // on the template's root
    std::vector<Ref<engine::ParticleSystem>> _particleArray;
    std::vector<Ref<engine::Renderer>> _rendererList;
    Ref<engine::Animator> _ani;
    Playback _play;
};

}  // namespace rail::battle
