/*
 * Runs effects built from particle systems. Init collects the systems, renderers and animator of a
 * template's instance once, InitParams clears them for each use, and every update then starts them
 * when due, follows bullet time and checks the time limits. Stopping and ending are separate: a
 * limit only stops the systems, and the effect ends once its main system reports that it has
 * stopped. The state of one use lives in _play, which is reset as a whole. Trails build on this
 * with a delay after the hit and a listener for the battle's pause.
 */
#include "battle/view/effects/effect_particle_base.h"

#include <utility>

#include "base/registry/class_builder.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/render/trail_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/ui/rect_transform.h"
#include "records/enum_system.h"
#include "records/trail_effect_ca.h"
#include "resources/loading/held_assets.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

using engine::ParticleSystem;
using engine::WithChildren;

void EffectParticleBase::Init() {
    HOT_PATCH(EffectParticleBase, Init);
    EffectViewBase::Init();
    engine::GameObject* instance = InstantiateTemplate(*this, "prefabUrl", ca().prefabUrl, &view()->GetTransform());
    // Without an instance the lists stay empty and there is no main system, so the first full
    // update ends the effect.
    if (instance == nullptr) return;
    instance->GetTransform().SetLocalPosition({});
    instance->layer = static_cast<int>(ca().isUI ? Enum_System::Layer::UI : Enum_System::Layer::Effect);
    _particleSys = instance->GetComponent<ParticleSystem>();
    _ani = instance->GetComponent<engine::Animator>();
    // Systems on inactive children are included. As the list already holds the whole tree, the
    // loops below pass WithChildren::No, or a nested system would be handled once more for each
    // parent.
    const auto systems = instance->GetComponentsInChildren<ParticleSystem>(engine::Inactive::Include);
    _particleArray.assign(systems.begin(), systems.end());
    const auto renderers = instance->GetComponentsInChildren<engine::Renderer>();
    _rendererList.assign(renderers.begin(), renderers.end());
}

void EffectParticleBase::InitParams() {
    HOT_PATCH(EffectParticleBase, InitParams);
    EffectViewBase::InitParams();
    // Drops what the last use left behind, such as a pause, a tween or a frame limit.
    _play = {};
    for (const Ref<ParticleSystem>& system : _particleArray) {
        // Clear also removes particles that are still alive from the last use, which would
        // otherwise show up at the new place.
        if (system) system->Stop(WithChildren::No, engine::ParticleStop::Clear);
    }
    // Also undoes the slower speed if the last use was recycled during bullet time.
    SetupSimulationSpeed(static_cast<float>(ca().simulationSpeed));
    if (ca().isUI && ca().centred && ca().isFullScreen) AdaptFullScreen();
}

void EffectParticleBase::RecyclePrivate() {
    HOT_PATCH(EffectParticleBase, RecyclePrivate);
    StopParticle();
    // Or the next use would draw a ribbon from here to wherever it starts.
    for (const Ref<engine::Renderer>& renderer : _rendererList) {
        // The cast gives null for other renderers and for an empty reference alike, so one test
        // covers both.
        if (auto* ribbon = dynamic_cast<engine::TrailRenderer*>(renderer.Get())) ribbon->Clear();
    }
    EffectViewBase::RecyclePrivate();
}

void EffectParticleBase::Destroy() {
    HOT_PATCH(EffectParticleBase, Destroy);
    ReleaseTemplate(ca().prefabUrl, *this);
    EffectViewBase::Destroy();
}

void EffectParticleBase::PlayParticle() {
    HOT_PATCH(EffectParticleBase, PlayParticle);
    for (const Ref<ParticleSystem>& system : _particleArray) {
        if (system) system->Play(WithChildren::No);
    }
    // Uses the stored speed and not 1, so that a factor from BulletTime survives the start.
    if (_ani) _ani->speed = _play.aniSpeed;
}

// Stops without the Clear that InitParams asks for. The effect therefore does not end here but in
// a later update, when the main system has stopped.
void EffectParticleBase::StopParticle() {
    HOT_PATCH(EffectParticleBase, StopParticle);
    _play.isDue = false;  // or a trail whose bullet hit at once would start after all, and never end
    for (const Ref<ParticleSystem>& system : _particleArray) {
        if (system) system->Stop(WithChildren::No);
    }
}

void EffectParticleBase::PauseParticle() {
    HOT_PATCH(EffectParticleBase, PauseParticle);
    // Returns before isPaused is set, so the matching UnpauseParticle does nothing either.
    if (ca().isCantPauseByEffectPause) return;
    _play.isPaused = true;
    for (const Ref<ParticleSystem>& system : _particleArray) {
        if (system) system->Pause(WithChildren::No);
    }
    // _play.aniSpeed is left alone, since UnpauseParticle restores the animator from it.
    if (_ani) _ani->speed = 0;
}

void EffectParticleBase::UnpauseParticle() {
    HOT_PATCH(EffectParticleBase, UnpauseParticle);
    // Makes the call harmless without a pause before it, which TrailEffect relies on when it calls
    // this in every update.
    if (!std::exchange(_play.isPaused, false)) return;
    for (const Ref<ParticleSystem>& system : _particleArray) {
        if (system) system->Resume(WithChildren::No);
    }
    if (_ani) _ani->speed = _play.aniSpeed;
}

void EffectParticleBase::BulletTime(float speedFactor) {
    HOT_PATCH(EffectParticleBase, BulletTime, speedFactor);
    // The factor is stored as well as applied, or the next unpause would bring back the old speed.
    if (GameSetting::Instance().tmpIsParticleAniBulletTime && _ani) _ani->speed = _play.aniSpeed = speedFactor;
}

void EffectParticleBase::SetupSimulationSpeed(float speed) {
    for (const Ref<ParticleSystem>& system : _particleArray) {
        if (system) system->simulationSpeed = speed;
    }
}

void EffectParticleBase::SetTotalFrame(std::int32_t totalFrame) {
    // Zero or less is ignored, so a limit once set can be replaced but not lifted before the next
    // use.
    if (totalFrame > 0) _play.totalFrame = totalFrame;
}

void EffectParticleBase::SetScaleTween(std::int32_t startFrame, std::int32_t endFrame, float startScale,
                                       float endScale) {
    _play.tween = {startFrame, endFrame, startScale, endScale};
}

void EffectParticleBase::SetSortOrder(std::int32_t order) {
    for (const Ref<engine::Renderer>& renderer : _rendererList) {
        if (renderer) renderer->sortingOrder = order;
    }
}

void EffectParticleBase::SetParentWorldStay(engine::Transform* parent, bool worldPosStay) {
    if (!worldPosStay || isRecycled) return SetParent(parent);
    if (container() != nullptr) container()->GetTransform().SetParent(parent);
}

// Scales the view until its particle picture covers the canvas. If the canvas, the main system or
// a usable size is missing, the scale stays as it was.
void EffectParticleBase::AdaptFullScreen() {
    auto* panels = CBus::Instance().Find<ui::UIManager>();
    const engine::GameObject* canvas = panels == nullptr ? nullptr : panels->GetCanvas();
    const auto* screen = canvas == nullptr ? nullptr : canvas->GetComponent<engine::RectTransform>();
    if (screen == nullptr || !_particleSys || view() == nullptr) return;
    const engine::Transform& root = _particleSys->GetTransform();
    // The first child's system is measured if it has one, otherwise the root's own.
    const ParticleSystem* sheet = root.ChildCount() > 0 ? root.GetChild(0).GetComponent<ParticleSystem>() : nullptr;
    const engine::Vector3 size = (sheet != nullptr ? sheet : _particleSys.Get())->startSize3D;
    if (size.x == 0 || size.y == 0) return;
    constexpr float pixelsPerUnit = 100, margin = 0.05f;
    // For a canvas 1920 wide and a start size of 10, the factor is 1920 / 1000 + 0.05 = 1.97. The
    // picture is then 1970 wide, a little more than needed, so no edge shows.
    view()->GetTransform().SetLocalScale({screen->GetRect().width / (size.x * pixelsPerUnit) + margin,
                                          screen->GetRect().height / (size.y * pixelsPerUnit) + margin, 0});
}

void EffectParticleBase::UpdatePrivate() {
    HOT_PATCH(EffectParticleBase, UpdatePrivate);
    constexpr double bulletTimeSpeed = 0.3;
    EffectViewBase::UpdatePrivate();
    // The base's update may have recycled the effect, and its state must then be left alone.
    if (isRecycled) return;
    // Has to come before the check for a stopped system below, or an effect that is due but not
    // yet playing would end at once.
    if (std::exchange(_play.isDue, false)) PlayParticle();

    const BattleControlManager* control = Peers().control;
    const bool isBulletTime = control != nullptr && control->isBulletTime();
    // Acts only when bullet time begins or ends. A record's speed of 2 becomes 0.6 and later 2
    // again, which also replaces a speed set by hand in between.
    if (std::exchange(_play.isSlowed, isBulletTime) != isBulletTime) {
        SetupSimulationSpeed(static_cast<float>(ca().simulationSpeed * (isBulletTime ? bulletTimeSpeed : 1)));
    }
    if (!_particleSys || _particleSys->IsStopped()) OnEnd();
    // With a duration of 3 the fourth update stops the systems. This counts all updates, while the
    // tween and totalFrame below skip the ones between logical frames in bullet time.
    if (ca().duration > 0 && ++_play.stepsPlayed > ca().duration) StopParticle();
    // control cannot be null here, because isBulletTime is true only with one.
    if (isBulletTime && !control->isLogicalFrame()) return;

    StepScaleTween();
    // Tested before the count goes up: from a curFrame of 0, a totalFrame of 2 lets two steps pass
    // and stops at the third.
    if (_play.totalFrame > 0 && _play.curFrame >= _play.totalFrame) StopParticle();
    ++_play.curFrame;
}

// A negative frame means that this end of the tween is not set; with neither set the scale is left
// alone. From frame 10 to 20 and scale 1 to 3, frame 15 gives half the way, so 2. If both frames
// are equal, one of the first two branches always applies, so the division never sees zero.
void EffectParticleBase::StepScaleTween() {
    const ScaleTween& tween = _play.tween;
    const std::int32_t frame = _play.curFrame;
    float part = 0;
    if (tween.startFrame >= 0 && frame <= tween.startFrame) {
        part = 0;
    } else if (tween.endFrame >= 0 && frame >= tween.endFrame) {
        part = 1;
    } else if (tween.startFrame >= 0 && tween.endFrame >= 0) {
        part = static_cast<float>(frame - tween.startFrame) / static_cast<float>(tween.endFrame - tween.startFrame);
    } else {
        return;
    }
    const float scale = tween.startScale + (tween.endScale - tween.startScale) * part;
    SetScale(scale, scale, scale);
}

// A bullet's trail, drawn just behind it. It may go on emitting for some steps after the hit.
class TrailEffect : public ProductOf<TrailEffectCA, EffectParticleBase> {
public:
    void StartKeep() { _keepFrame = ca().keepFrameAfterHit; }

private:
    void InitParams() override {
        HOT_PATCH(TrailEffect, InitParams);
        EffectParticleBase::InitParams();
        _keepFrame = -1;
        // Kept in a member so that RecyclePrivate removes the listener from the same manager. The
        // two must stay paired, or a recycled trail would still be paused by events.
        _events = CBus::Instance().Find<EventManager>();
        if (_events) _events->AddListener(Events::BattleStatus_Pause, *this, &EffectBase::PauseParticle);
    }

    void RecyclePrivate() override {
        HOT_PATCH(TrailEffect, RecyclePrivate);
        if (_events) _events->RemoveListener(Events::BattleStatus_Pause, *this, &EffectBase::PauseParticle);
        EffectParticleBase::RecyclePrivate();
    }

    void SetSortOrder(std::int32_t order) override { EffectParticleBase::SetSortOrder(order - 1); }
    // A record that keeps no frames stops at once. StartKeep with 0 would wait for the next
    // update.
    void EndAsTrail() override { ca().keepFrameAfterHit >= 1 ? StartKeep() : StopParticle(); }

    void UpdatePrivate() override {
        HOT_PATCH(TrailEffect, UpdatePrivate);
        UnpauseParticle();  // the end of a tutorial's pause sends no event, but the first step after it comes here
        EffectParticleBase::UpdatePrivate();
        // With 2 frames to keep, the updates see 2, 1 and 0, and the third one stops the trail.
        // The counter then rests at -1, so this happens once.
        if (_keepFrame >= 0 && _keepFrame-- == 0) StopParticle();
    }

    Ref<EventManager> _events;
    std::int32_t _keepFrame = -1;  // steps left after the hit; -1 before it
};

void DescribeParticleEffects(ClassRegistry& classes) {
    // particleSys and GetMainParticle lead to the same function, so the main system can be read as
    // a property or by a call.
    classes.Add<EffectParticleBase, EffectViewBase>("EffectParticleBase")
        .Property("IsPlaying", &EffectParticleBase::IsPlaying)
        .Property("particleSys", &EffectParticleBase::GetMainParticle)
        .Method("GetMainParticle", &EffectParticleBase::GetMainParticle)
        .Method("PlayParticle", &EffectParticleBase::PlayParticle)
        .Method("StopParticle", &EffectParticleBase::StopParticle)
        .Method("PauseParticle", &EffectParticleBase::PauseParticle)
        .Method("UnpauseParticle", &EffectParticleBase::UnpauseParticle)
        .Method("BulletTime", &EffectParticleBase::BulletTime)
        .Method("SetupSimulationSpeed", &EffectParticleBase::SetupSimulationSpeed)
        .Method("SetScaleTween", &EffectParticleBase::SetScaleTween)
        .Method("SetParentWorldStay", &EffectParticleBase::SetParentWorldStay)
        .Method("AdaptFullScreen", &EffectParticleBase::AdaptFullScreen);
    classes.Add<TrailEffect, EffectParticleBase>("TrailEffect").Method("StartKeep", &TrailEffect::StartKeep);
}

}  // namespace rail::battle
