/*
 * Puts scenery behind the battle, either a flat picture from a template or a whole scene, and
 * takes it away again. InitParams builds it and registers Update, which counts down the record's
 * shakes and scrolls the loop object together with its clone. The flat picture is there when
 * InitParams returns, whereas the scene arrives later through AfterSceneLoaded, which hands its
 * camera to the CameraManager, starts the loop and reports to the loaded callback. RecyclePrivate
 * undoes this and tells the bus, through isOldBGUnloaded, when the old scenery is gone.
 */
#include "battle/view/scenery/backgrounds.h"

#include <cmath>
#include <utility>

#include "base/text/format.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/view/effect_base.h"
#include "battle/view/product_assets.h"
#include "battle/view/scenery/camera_manager.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/particles/particle_system.h"
#include "engine/render/camera.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/scene_manager.h"
#include "engine/tween/value_tween.h"
#include "records/background_blend_fvo.h"
#include "records/bg_shake_fvo.h"
#include "records/enum_system.h"
#include "resources/effects/color_blend.h"
#include "resources/loading/held_assets.h"
#include "resources/scenes/scene_pool.h"

namespace rail::battle {

// The derived classes call this before their own setup. The counters are rebuilt and an old
// callback is dropped, so neither carries over from an earlier use.
void BackgroundBase::InitParams() {
    HOT_PATCH(BackgroundBase, InitParams);
    Product::InitParams();
    RequireBattle(ca());
    _nextShakeIndexList.clear();
    for (const BGShakeFVO& shake : ca().shakeList) _nextShakeIndexList.push_back(shake.firstDelay);
    _loadedCallback = nullptr;
    OEF::Instance().Add(*this, {"Background.Update", [this] { Update(); }});
}

void BackgroundBase::Destroy() {
    HOT_PATCH(BackgroundBase, Destroy);
    engine::GameObject::DestroyImmediate(_loopGOClone.Get());
    Product::Destroy();
}

void BackgroundBase::Update() {
    HOT_PATCH(BackgroundBase, Update);
    // In bullet time the shakes count logical frames only, so their delays stretch. The scrolling
    // runs in every step and slows itself down in UpdateLoop instead.
    if (!Peers().control->isBulletTime() || Peers().control->isLogicalFrame()) UpdateShakes();
    if (_currentLoop && _nextLoop) UpdateLoop();
}

void BackgroundBase::UpdateShakes() {
    for (std::size_t i = 0; i < std::min(_nextShakeIndexList.size(), ca().shakeList.size()); ++i) {
        // The counter has to fall below zero, so a delay of 0 fires in the first step and a delay
        // of 2 in the third. The interval set below counts the same way.
        if (--_nextShakeIndexList[i] >= 0) continue;
        const BGShakeFVO& shake = ca().shakeList[i];
        _nextShakeIndexList[i] =
            shake.intervalStart + static_cast<std::int32_t>(SafeMath::RandomUnsafe() * shake.intervalRandom);
        const std::int32_t id = shake.shakeEffectId.id;
        // An id without a row skips the effect, but its timer runs on.
        if (EffectBase* effect = HasRow(*Peers().effectFactory, id) ? CreateEffect(id) : nullptr) effect->Excute();
    }
}

// The clone gets the same parent as the original. Nothing puts it ahead here; the first wrap in
// UpdateLoop does that.
void BackgroundBase::StartLoop(engine::GameObject& looping) {
    _loopGOClone = &engine::GameObject::Instantiate(looping, looping.GetTransform().Parent());
    _currentLoop = &looping.GetTransform();
    _nextLoop = &_loopGOClone->GetTransform();
}

// Once the camera has passed the copy that lies ahead, the other one is put ahead of that.
void BackgroundBase::UpdateLoop() {
    const double slowdown = Peers().control->isBulletTime() ? Peers().setting->bulletTimeDelayFrame : 1;
    // The speed is a distance per step: 0.5 becomes 0.1 in bullet time if bulletTimeDelayFrame is
    // 5.
    const engine::Vector3 step{static_cast<float>(ca().moveSpeed / slowdown), 0, 0};
    for (engine::Transform* copy : {&*_currentLoop, &*_nextLoop}) copy->SetPosition(copy->Position() + step);
    // With a width of 100 and the next copy at x = 40, a camera at x = 41 makes that copy the
    // current one and puts the other at 140.
    if (Peers().camera->cameraPosition.x <= _nextLoop->Position().x) return;
    std::swap(_currentLoop, _nextLoop);
    _nextLoop->SetPosition(_currentLoop->Position() +
                           engine::Vector3{static_cast<float>(ca().loopGameObjectWidth), 0, 0});
}

void BackgroundBase::SetLoadedCallback(std::function<void()> callback) {
    _loadedCallback = std::move(callback);
    if (isLoaded()) ReportLoaded();
}

// The callback is taken out before it runs, so it is called once and may itself set another.
void BackgroundBase::ReportLoaded() {
    if (const auto callback = std::exchange(_loadedCallback, nullptr)) callback();
}

engine::Color BackgroundBase::GetBlendColor(std::int32_t index) const {
    if (index < 0 || index >= std::ssize(ca().blendList)) {
        throw OutOfRangeException(Format("{0} blendList has no item {1}", ca().DebugName(), index));
    }
    return BlendLayer{.hexadecimalRGB = ca().blendList[static_cast<std::size_t>(index)].hexadecimalRGB}.GetColor();
}

void Background::InitParams() {
    HOT_PATCH(Background, InitParams);
    BackgroundBase::InitParams();
    // The colours don't depend on the picture, so they are applied before the return for a record
    // without a template.
    BlendColors();
    _bg = ca().resStr.IsNullOrEmpty() ? nullptr : InstantiateTemplate(*this, "resStr", ca().resStr, nullptr);
    if (!_bg) return;
    _bg->layer = static_cast<int>(Enum_System::Layer::Background);
    _bg->GetTransform().SetLocalRotation(Peers().setting->viewRotation);
    const engine::Transform* front = _bg->GetTransform().Find("FRONT");
    // Only direct children of "FRONT" are collected; sprites nested deeper don't fade.
    for (int i = 0; front != nullptr && i < front->ChildCount(); ++i) {
        if (auto* picture = front->GetChild(i).GetComponent<engine::SpriteRenderer>())
            _frontRenderList.emplace_back(picture);
    }
    _bg->SetActive(true);
    SetPosition({});
}

void Background::BlendColors() {
    engine::Camera* camera = Peers().camera->mainCamera();
    if (camera == nullptr || ca().blendList.empty()) return;
    // The component sits on the camera's object and not on the picture, so destroying _bg doesn't
    // remove it and RecyclePrivate has to.
    _blend = camera->Owner().AddComponent<ColorBlend>();
    _blend->Init();
    _blend->SetPropertiesFromCA(ca());
    _blend->Enable(true);
}

void Background::RecyclePrivate() {
    HOT_PATCH(Background, RecyclePrivate);
    // The fade writes to the sprites, so it stops before they go. The picture is destroyed before
    // its template is released.
    _fading.Stop();
    if (_blend) _blend->Destroy();
    engine::GameObject::DestroyImmediate(_blend.Get());
    _frontRenderList.clear();
    engine::GameObject::DestroyImmediate(_bg.Get());
    ReleaseTemplate(ca().resStr, *this);
    _cbus->isOldBGUnloaded = true;  // a restart waits for this
    BackgroundBase::RecyclePrivate();
}

void Background::SetPosition(engine::Vector3 position) {
    if (_bg) _bg->GetTransform().SetPosition(position);
}

void Background::FrontFade(float endValue) {
    HOT_PATCH(Background, FrontFade, endValue);
    std::vector<float> starts;  // the pictures may differ in opacity
    for (const Ref<engine::SpriteRenderer>& picture : _frontRenderList) {
        // A picture that is gone still gets an entry, so that starts[i] keeps belonging to
        // _frontRenderList[i].
        starts.push_back(picture ? picture->color.a : endValue);
    }
    // The tween runs a share from 0 to 1 for all pictures at once. One that starts at 0.8 with an
    // endValue of 0.2 is at 0.5 halfway.
    const auto fade = [this, starts = std::move(starts), endValue](float part) {
        for (std::size_t i = 0; i < _frontRenderList.size(); ++i) {
            if (_frontRenderList[i]) _frontRenderList[i]->color.a = std::lerp(starts[i], endValue, part);
        }
    };
    _fading.Start(engine::TweenTo<float>(
        this, [] { return 0.0f; }, fade, 1, GameSetting::Instance().bgFrontFadeTime));
}

void Background3D::InitParams() {
    HOT_PATCH(Background3D, InitParams);
    BackgroundBase::InitParams();
    _isLoaded = false;
    // Loading may end after this product was recycled or destroyed, so the callback holds a Ref
    // and checks both.
    const auto onLoaded = [self = Ref<Background3D>(this)](engine::Scene& scene, engine::LoadMode) {
        if (self && !self->isRecycled) self->AfterSceneLoaded(scene);
    };
    _cbus->AddScene(ca().resStr, {.activate = true}, onLoaded);
}

// While the pool has an entry for the scene, it counts as loaded only after AfterSceneLoaded has
// run.
bool Background3D::isLoaded() const {
    return _isLoaded || CBus::Instance().scenePool().GetSceneInfo(ca().resStr) == nullptr;
}

void Background3D::AfterSceneLoaded(engine::Scene& scene) {
    HOT_PATCH(Background3D, AfterSceneLoaded, scene);
    for (const auto& root : scene.Roots()) {
        if (root->name == "Environment" || root->name == "Base") _shownRoots.emplace_back(root.get());
    }
    for (const Ref<engine::GameObject>& root : _shownRoots) {
        root->SetActive(true);
        // Particles are collected from "Environment" alone, and only with this setting on.
        // Otherwise the list stays empty, and Pause and Play do nothing.
        if (root->name != "Environment" || !Peers().setting->tmpIsParticlePause) continue;
        for (auto* particles : root->GetComponentsInChildren<engine::ParticleSystem>())
            _particleList.emplace_back(particles);
    }

    const engine::GameObject* eye = engine::GameObject::Find("EnvCamera");
    if (auto* camera = eye == nullptr ? nullptr : eye->GetComponent<engine::Camera>()) {
        camera->clearFlags = engine::ClearFlags::Skybox;
        camera->backgroundColor = engine::Color::black;
        camera->fieldOfView = Peers().setting->battleCameraFOV;
        if (auto* cameras = dynamic_cast<CameraManager*>(Peers().camera)) cameras->SetMainCamera(*camera);
    }
    if (engine::GameObject* looping = ca().isLoop ? engine::GameObject::Find(ca().loopGameObjectName) : nullptr)
        StartLoop(*looping);
    // Set before the report, so that a callback that asks isLoaded gets true.
    _isLoaded = true;
    ReportLoaded();
}

void Background3D::RecyclePrivate() {
    HOT_PATCH(Background3D, RecyclePrivate);
    // The removal below takes time, so the roots are hidden at once.
    for (const Ref<engine::GameObject>& root : std::exchange(_shownRoots, {})) {
        if (root) root->SetActive(false);
    }
    _particleList.clear();
    // Without an entry in the pool there is nothing to wait for. Otherwise the flag stays false
    // until the removal calls back.
    _cbus->isOldBGUnloaded = _cbus->scenePool().GetSceneInfo(ca().resStr) == nullptr;
    if (!_cbus->isOldBGUnloaded) {
        // The callback captures nothing and goes through CBus::Instance, because this product may
        // be gone by then.
        _cbus->RemoveSceneAsync(ca().resStr, [](SceneLoadStatus, SceneInfo& scene) {
            CBus::Instance().ReleaseBundleOf(scene.SceneName);
            CBus::Instance().isOldBGUnloaded = true;
        });
    }
    BackgroundBase::RecyclePrivate();
}

void Background3D::Pause() {
    HOT_PATCH(Background3D, Pause);
    for (const Ref<engine::ParticleSystem>& particles : _particleList) {
        if (particles) particles->Pause();
    }
}

void Background3D::Play() {
    HOT_PATCH(Background3D, Play);
    for (const Ref<engine::ParticleSystem>& particles : _particleList) {
        if (particles) particles->Resume();
    }
}

}  // namespace rail::battle
