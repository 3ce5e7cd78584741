/*
 * Shows a timeline shot through a camera of its own, with its own lighting. `SetActive` spawns the
 * camera on first use. With true it sets up the shot, changes the active scene's ambient lighting
 * and hides the world camera; with false it puts back the lighting saved when the latest shot was
 * set up and shows the world camera again if this class hid it. The camera object is reused
 * between shots: `Clear` only switches it off and releases the loaded assets, while `Destroy`
 * removes it.
 */
#include "story/plot/time_line_camera_manager.h"

#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/camera.h"
#include "engine/render/post_profile.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/effects/vj_uber.h"
#include "resources/loading/held_assets.h"
#include "resources/scenes/render_settings_util.h"
#include "train/cameras/train_camera_manager.h"

namespace rail::story {

namespace {

// An empty text keeps the fallback as it is, with its alpha. A given colour is made opaque,
// whatever alpha its text has.
engine::Color OpaqueColorOr(const String& text, engine::Color otherwise) {
    if (text.IsNullOrEmpty()) return otherwise;
    engine::Color color = RenderSettingsUtil::GetColorFromStr(text);
    color.a = 1;
    return color;
}

}  // namespace

void TimeLineCameraManager::InitParams() {
    HOT_PATCH(TimeLineCameraManager, InitParams);
    _hasHiddenWorldCamera = false;
}

void TimeLineCameraManager::Clear() {
    HOT_PATCH(TimeLineCameraManager, Clear);
    // The camera outlives the scene, whose lighting mustn't reach the next one.
    if (_gameObject) _gameObject->SetActive(false);
    // Otherwise a later `SetActive(false)` would apply the lighting of the scene that is gone.
    _savedLighting.reset();
    ReleaseAllAssets(*this);
    ManagerBase::Clear();
}

void TimeLineCameraManager::Destroy() {
    HOT_PATCH(TimeLineCameraManager, Destroy);
    ManagerBase::Destroy();
    engine::GameObject::Destroy(_gameObject.Get());
}

void TimeLineCameraManager::SetActive(bool isActive, const String& profilePath, float posX, float posY, float posZ,
                                      float rotationX, float fov, const String& skyColorStr,
                                      const String& equatorColorStr, const String& groundColorStr,
                                      const String& prefabPath, const String& cubeMapPath, bool isUseTrilight) {
    HOT_PATCH(TimeLineCameraManager, SetActive, isActive, profilePath, posX, posY, posZ, rotationX, fov, skyColorStr,
              equatorColorStr, groundColorStr, prefabPath, cubeMapPath, isUseTrilight);
    // `prefabPath` counts only while there is no camera; later calls reuse the one that exists,
    // even with another path.
    if (!_gameObject) _gameObject = Spawn(prefabPath, *this, &_cbus->mainGO->GetTransform());
    if (isActive) {
        // Runs before the cameras are switched, so an exception in it leaves each of them on or
        // off as it was.
        SetUpShot({.profilePath = profilePath,
                   .position = {posX, posY, posZ},
                   .rotationX = rotationX,
                   .fov = fov,
                   .skyColor = skyColorStr,
                   .equatorColor = equatorColorStr,
                   .groundColor = groundColorStr,
                   .cubeMapPath = cubeMapPath,
                   .isUseTrilight = isUseTrilight});
    } else if (_savedLighting && _litScene) {
        _savedLighting->ApplyTo(*_litScene);
    }
    ShowWorldCamera(!isActive);
    _gameObject->SetActive(isActive);
}

TimeLineCameraManager::Lighting TimeLineCameraManager::Lighting::Current() {
    const engine::RenderSettings& scene = engine::RenderSettings::Get();
    return {.sky = scene.ambientSkyColor,
            .equator = scene.ambientEquatorColor,
            .ground = scene.ambientGroundColor,
            .cubeMap = scene.customReflection,
            .mode = scene.ambientMode};
}

void TimeLineCameraManager::Lighting::ApplyTo(const engine::Scene& scene) const {
    engine::RenderSettings& settings = engine::SceneLooks::Get().Of(scene);
    settings.ambientSkyColor = sky;
    settings.ambientEquatorColor = equator;
    settings.ambientGroundColor = ground;
    settings.ambientMode = mode;
    settings.customReflection = cubeMap;
}

void TimeLineCameraManager::SetUpShot(const Shot& shot) {
    // The colours come first, so that a malformed one changes nothing.
    const Lighting before = Lighting::Current();
    Lighting lighting{.sky = OpaqueColorOr(shot.skyColor, before.sky),
                      .equator = OpaqueColorOr(shot.equatorColor, before.equator),
                      .ground = OpaqueColorOr(shot.groundColor, before.ground),
                      .cubeMap = before.cubeMap,
                      .mode = shot.isUseTrilight ? engine::AmbientMode::Trilight : engine::AmbientMode::Flat};

    // `exchange` stores the new path and hands back the old one, whose asset is released before
    // the new one is loaded.
    ReleaseAsset(std::exchange(_profilePath, shot.profilePath), *this);
    Ref(_gameObject->GetComponent<VJUBer>())->SetProfile(LoadAsset<engine::PostProfile>(_profilePath, *this));
    Ref(_gameObject->GetComponent<engine::Camera>())->fieldOfView = shot.fov;
    _gameObject->GetTransform().SetPosition(shot.position);
    _gameObject->GetTransform().SetEulerAngles({shot.rotationX, 0, 0});

    // An empty path keeps the reflection that the scene has now.
    if (!shot.cubeMapPath.IsNullOrEmpty()) {
        ReleaseAsset(std::exchange(_cubeMapPath, shot.cubeMapPath), *this);
        lighting.cubeMap = LoadAsset<engine::Texture>(_cubeMapPath, *this);
    }
    // Saved only after the loading above, so an exception there leaves the lighting and the saved
    // state alone. The scene is remembered too, because another one may be active when the shot
    // ends.
    _savedLighting = before;
    _litScene = engine::SceneManager::Get().ActiveScene();
    lighting.ApplyTo(*_litScene);
}

// A world camera that something else has hidden stays hidden.
void TimeLineCameraManager::ShowWorldCamera(bool isShown) {
    const auto& cameras = _cbus->Get<train::TrainCameraManager>();
    engine::GameObject* world = cameras.GetCameraObj(train::enCameraType::World);
    // On a second `SetActive(true)` the camera is already off, so this returns with the flag still
    // true, and the next `SetActive(false)` shows it.
    if (world == nullptr || (isShown ? !_hasHiddenWorldCamera : !world->IsActiveSelf())) return;
    world->SetActive(isShown);
    _hasHiddenWorldCamera = !isShown;
}

}  // namespace rail::story
