// The session manager's moves of the world camera.

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_manager.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "records/default_config_ca.h"
#include "records/map_session_ca.h"
#include "resources/lod/free_camera.h"
#include "story/map/map_session.h"
#include "story/map/map_session_manager.h"
#include "story/map/session_camera.h"
#include "train/cameras/train_camera_manager.h"
#include "train/world/main_objects.h"

namespace rail::story {

using engine::Camera;
using engine::Tweens;

namespace {

// Looks only under the first root object that has the camera system's name, and throws if that
// root, the child at `path` or its Camera component is missing. The reference points into the
// active scene, so use it before that scene is unloaded.
const Camera& NamedView(const String& path) {
    for (const auto& root : engine::SceneManager::Get().ActiveScene().Roots()) {
        if (root->name != MapSessionManager::DefaultCameraSystemPath) continue;
        const engine::Transform* view = root->GetTransform().Find(path);
        if (const Camera* camera = view == nullptr ? nullptr : view->GetComponent<Camera>()) return *camera;
        break;
    }
    throw MissingKeyException(
        Format("the map has no camera {0}/{1}", MapSessionManager::DefaultCameraSystemPath, path));
}

// The pointer to member lets one helper animate either `fieldOfView` or `farClipPlane`. The
// tween's target is the camera, not its transform, so stopping a whole move means killing the
// tweens of both. The lambdas hold the camera by reference and mustn't run after it is gone.
Shared<engine::Tween> TweenLens(Camera& camera, float Camera::*setting, float end, float seconds) {
    return engine::TweenTo<float>(
        &camera, [&camera, setting] { return camera.*setting; },
        [&camera, setting](float value) { camera.*setting = value; }, end, seconds);
}

}  // namespace

bool MapSessionManager::IsMapActive() {
    return engine::SceneManager::Get().ActiveScene().name == TrainScenes::TRAIN_MAP_SCENE_NAME();
}

void MapSessionManager::FindCamera() {
    HOT_PATCH(MapSessionManager, FindCamera);
    const auto* cameras = _cbus->Find<train::TrainCameraManager>();
    if (Camera* camera = cameras == nullptr ? nullptr : cameras->WorldCamera()) _mainCamera = camera;
}

// The map's scene comes and goes while the manager stays.
Camera* MapSessionManager::MainCamera() {
    if (!_mainCamera) FindCamera();
    return _mainCamera.Get();
}

// The setters below get the camera here and throw without one, while `ResetCamera` and the input
// switches check `MainCamera` first and quietly do nothing.
Camera& MapSessionManager::RequireCamera() {
    if (MainCamera() == nullptr) throw InvalidOperationException("the world camera can't move: its scene isn't loaded");
    return *_mainCamera;
}

void MapSessionManager::EnableFreeCameraInput(bool enabled) {
    HOT_PATCH(MapSessionManager, EnableFreeCameraInput, enabled);
    if (MainCamera() == nullptr) return;
    auto* rig = static_cast<FreeCamera*>(_mainCamera->Owner().GetComponentInParent(ClassIn(slotOf<FreeCamera>)));
    if (rig == nullptr) return;
    rig->SetEnabled(enabled);
    rig->enableInputCapture = enabled;
}

void MapSessionManager::EnableSessionCameraInput(bool enabled, std::int32_t rotationMinX, std::int32_t rotationMaxX,
                                                 std::int32_t rotationMinY, std::int32_t rotationMaxY) {
    HOT_PATCH(MapSessionManager, EnableSessionCameraInput, enabled, rotationMinX, rotationMaxX, rotationMinY,
              rotationMaxY);
    auto* dragging = MainCamera() == nullptr ? nullptr : _mainCamera->GetComponent<SessionCamera>();
    if (dragging == nullptr) return;
    // The limits are written before the component is switched on, so dragging doesn't start with
    // old ones. A call that disables overwrites them too, so the next enabling call has to pass
    // them again.
    dragging->minX = static_cast<float>(rotationMinX);
    dragging->maxX = static_cast<float>(rotationMaxX);
    dragging->minY = static_cast<float>(rotationMinY);
    dragging->maxY = static_cast<float>(rotationMaxY);
    dragging->SetEnabled(enabled);
}

void MapSessionManager::LockCamera() {
    EnableFreeCameraInput(false);
    EnableSessionCameraInput(false);
}

// The camera's rig rides on a coach, but a view of a place must stay there when the train moves on.
void MapSessionManager::LeaveTrain() {
    engine::Transform* rig = RequireCamera().GetTransform().Parent();
    // A rig without a parent has left already. Returning here keeps the coach and the pose that
    // were saved first, since `SetPosition` calls this for every move.
    if (rig == nullptr || rig->Parent() == nullptr) return;
    _coach = rig->Parent();
    // The local pose has to be read while the rig still hangs from the coach; after the detaching
    // it would no longer be relative to it.
    _placeOnCoach = rig->LocalPosition();
    _turnOnCoach = rig->LocalRotation();
    rig->SetParent(nullptr);
    engine::SceneManager::Get().MoveToScene(rig->Owner(), engine::SceneManager::Get().ActiveScene());
}

// The camera stays where it is, so that it can move back smoothly.
void MapSessionManager::BoardTrain() {
    engine::Transform& camera = RequireCamera().GetTransform();
    // `_coach` is emptied even if the checks below fail, so one departure is undone at most once.
    engine::Transform* coach = std::exchange(_coach, nullptr).Get();
    if (coach == nullptr || camera.Parent() == nullptr || camera.Parent()->Parent() != nullptr) return;
    // Putting the rig back in its place on the coach carries the camera along, so the camera's
    // world pose is saved first and restored last. Its local pose is then whatever offset remains,
    // and `ResetCamera` brings that to the standard one.
    const engine::Vector3 position = camera.Position();
    const engine::Quaternion rotation = camera.Rotation();
    camera.Parent()->SetParent(coach);
    camera.Parent()->SetLocalPosition(_placeOnCoach);
    camera.Parent()->SetLocalRotation(_turnOnCoach);
    camera.SetPosition(position);
    camera.SetRotation(rotation);
}

void MapSessionManager::MoveTo(Callback completeCallback) {
    HOT_PATCH(MapSessionManager, MoveTo, completeCallback);
    if (MainCamera() == nullptr) return;
    const MapSessionCA& view = currentSession->ca();
    const bool useTween = currentSession->durationFrame > 0;
    // The session counts in frames: 30 frames at a `frameTime` of 0.04 give a tween of 1.2
    // seconds. The other overload takes seconds directly.
    const float seconds = static_cast<float>(currentSession->durationFrame) * GameSetting::Instance().frameTime;
    StopMove();
    if (view.cameraPath.IsNullOrEmpty()) {
        SetPosition({view.cameraPosX, view.cameraPosY, view.cameraPosZ}, useTween, seconds);
        SetRotation(engine::Quaternion::Euler(view.cameraRotX, view.cameraRotY, view.cameraRotZ), useTween, seconds);
    } else {
        MoveToNamedView(view.cameraPath, useTween, seconds);
    }
    // Stored only after the setters, because `StopMove`, which `MoveToNamedView` calls as well,
    // clears the callback.
    _onCompleted = std::move(completeCallback);
    // Without tweens nothing will call back later, so the end is reported at once.
    if (!useTween) OnMoveCompeleted();
}

void MapSessionManager::MoveTo(const String& targetPath, bool useTween, float duration, Callback completeCallback) {
    HOT_PATCH(MapSessionManager, MoveTo, targetPath, useTween, duration, completeCallback);
    // False means that the map's scene isn't active. The camera then stays put, and the callback
    // is stored but not called here.
    const bool hasMoved = MoveToNamedView(targetPath, useTween, duration);
    _onCompleted = std::move(completeCallback);
    if (hasMoved && !useTween) OnMoveCompeleted();
}

bool MapSessionManager::MoveToNamedView(const String& targetPath, bool useTween, float duration) {
    if (!IsMapActive()) return false;
    // The view is looked up before the running move is stopped, so a wrong path throws and leaves
    // that move undisturbed.
    const Camera& view = NamedView(targetPath);
    StopMove();
    SetPosition(view.GetTransform().Position(), useTween, duration);
    SetRotation(view.GetTransform().Rotation(), useTween, duration);
    SetFieldOfView(view.fieldOfView, useTween, duration);
    SetFarClipPlane(view.farClipPlane, useTween, duration);
    return true;
}

void MapSessionManager::ResetCamera(bool useTween, float tweenTime) {
    HOT_PATCH(MapSessionManager, ResetCamera, useTween, tweenTime);
    if (MainCamera() == nullptr) return;
    // Boarding comes first because the pose set below is local to the rig. If the rig never left
    // its coach, this does nothing and only the camera's offset is reset.
    BoardTrain();
    SetLoacalPosition(0, 1.8f, -25, useTween, tweenTime);
    SetLocalRotation(0, 0, 0, useTween, tweenTime);
    // A named view brings its own far plane and field of view, so both return to the configured
    // values here.
    SetFarClipPlane(static_cast<float>(GameSetting::Instance().currentVisualFarNum), useTween, tweenTime);
    SetFieldOfView(static_cast<float>(train::DefaultConfigRecord().FieldOfView), useTween, tweenTime);
}

void MapSessionManager::SetPosition(engine::Vector3 pos, bool isTween, float tweenTime) {
    HOT_PATCH(MapSessionManager, SetPosition, pos, isTween, tweenTime);
    // `pos` is in world space, so the rig must be off the coach first, or the train would carry
    // the camera away from it. `SetRotation` has no such step and relies on a `SetPosition` before
    // it when the view has to stay in place.
    LeaveTrain();
    engine::Transform& transform = RequireCamera().GetTransform();
    isTween ? CompleteMoveAfter(*engine::Move(transform, pos, tweenTime)) : transform.SetPosition(pos);
}

void MapSessionManager::SetRotation(engine::Quaternion rotation, bool isTween, float tweenTime) {
    HOT_PATCH(MapSessionManager, SetRotation, rotation, isTween, tweenTime);
    engine::Transform& transform = RequireCamera().GetTransform();
    if (!isTween) return transform.SetRotation(rotation);
    CompleteMoveAfter(*engine::Rotate(transform, rotation.EulerAngles(), tweenTime));
}

// Works in the rig's space and doesn't leave the train, so the camera keeps riding along. Scripts
// use this spelling of the name.
void MapSessionManager::SetLoacalPosition(float tX, float tY, float tZ, bool isTween, float tweenTime) {
    HOT_PATCH(MapSessionManager, SetLoacalPosition, tX, tY, tZ, isTween, tweenTime);
    engine::Transform& transform = RequireCamera().GetTransform();
    if (!isTween) return transform.SetLocalPosition({tX, tY, tZ});
    CompleteMoveAfter(*engine::MoveLocal(transform, {tX, tY, tZ}, tweenTime));
}

void MapSessionManager::SetLocalRotation(float tX, float tY, float tZ, bool isTween, float tweenTime) {
    HOT_PATCH(MapSessionManager, SetLocalRotation, tX, tY, tZ, isTween, tweenTime);
    engine::Transform& transform = RequireCamera().GetTransform();
    if (!isTween) return transform.SetLocalEulerAngles({tX, tY, tZ});
    CompleteMoveAfter(*engine::RotateLocal(transform, {tX, tY, tZ}, tweenTime));
}

void MapSessionManager::SetFieldOfView(float fov, bool isTween, float tweenTime) {
    if (isTween) return CompleteMoveAfter(*TweenLens(RequireCamera(), &Camera::fieldOfView, fov, tweenTime));
    RequireCamera().fieldOfView = fov;
}

void MapSessionManager::SetFarClipPlane(float far, bool isTween, float tweenTime) {
    HOT_PATCH(MapSessionManager, SetFarClipPlane, far, isTween, tweenTime);
    if (isTween) {
        // Unlike the other tweens, this one isn't passed to `CompleteMoveAfter`, so it neither
        // reports nor delays the end of a move.
        TweenLens(RequireCamera(), &Camera::farClipPlane, far, tweenTime);
    } else {
        RequireCamera().farClipPlane = far;
    }
}

std::int32_t MapSessionManager::DoKillTween(bool checkIsPlaying) {
    HOT_PATCH(MapSessionManager, DoKillTween, checkIsPlaying);
    if (!_mainCamera) return 0;
    const auto kill = [&](const Object& target) {
        return checkIsPlaying && !Tweens::Get().IsPlaying(target) ? 0 : Tweens::Get().Kill(target);
    };
    // The lens tweens are killed only if the transform had none to kill. With a move and a turn
    // running, the result is 2 and a field of view tween goes on; a second call would stop it. The
    // completion callback is kept, unlike in `StopMove`.
    const int killed = kill(_mainCamera->GetTransform());
    return killed > 0 ? killed : kill(*_mainCamera);
}

void MapSessionManager::StopMove() {
    // Dropped before anything else, even when there is no camera, so a move that is replaced never
    // reports its end.
    _onCompleted = nullptr;
    if (!_mainCamera || Tweens::Find() == nullptr) return;
    Tweens::Get().Kill(_mainCamera->GetTransform());
    Tweens::Get().Kill(*_mainCamera);
}

void MapSessionManager::CompleteMoveAfter(engine::Tween& tween) {
    // The tween may outlive the manager, so it holds a reference that can be tested instead of a
    // plain `this`.
    tween.onComplete = [self = Ref(this)] {
        if (self) self->OnMoveCompeleted();
    };
}

void MapSessionManager::OnMoveCompeleted() {
    HOT_PATCH(MapSessionManager, OnMoveCompeleted);
    // Position, rotation and field of view each call this when they finish. The first call that
    // finds the transform idle runs the callback, and later ones find it empty. Without a callback
    // the needles below aren't set either.
    if (!_onCompleted || (_mainCamera && Tweens::Get().IsPlaying(_mainCamera->GetTransform()))) return;
    // Taken first: it may resume a script whose next line is another move.
    std::exchange(_onCompleted, nullptr)();
    // Read after the callback, which may have changed the session, so the needles belong to the
    // one that is current now.
    if (currentSession) currentSession->SetChildrenNeddles();
}

}  // namespace rail::story
