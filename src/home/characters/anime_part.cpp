/*
 * Loads a character's figure when the camera sees it, unloads it otherwise, and plays its
 * animations. `LoadModel` builds the objects through `BuildModel` and then hands them the stored
 * look and animation through `ApplyModelProperty`. While the figure isn't shown, only a clock
 * runs, so that a state waiting for the end of an animation still gets its callback. After
 * `ForceLoadModel` the camera no longer decides.
 */
#include "home/characters/anime_part.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/text/format.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "home/camera/home_camera.h"
#include "home/characters/home_character.h"
#include "home/rooms/home_manager.h"
#include "records/home_config_ca.h"
#include "records/home_furniture_op_pos_vo.h"
#include "records/res_state_path.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

using engine::GameObject;
using engine::Log;

void AnimePart::OnInit() {
    // Without the dynamic setting, the figure is loaded up front and stays, wherever the camera
    // is.
    if (!GameSetting::Instance().useDynamicHomeCharacter) ForceLoadModel(-1);
}

void AnimePart::OnUpdate() {
    if (!_isForceLoaded) {
        // Without a camera the update ends here, and the animation clock stands still too.
        if (!master.Home().cam) {
            return Log::Warning("单独创建的HomeCharacter（非家园），需要调用ForceLoadModel方法，避免检测相机位置");
        }
        FollowCamera();
    }
    if (_isShow()) return Animate(StepTime());
    recordAniTime += StepTime();
    // For a motion of 2 seconds, this calls back once 2 seconds have been counted out of view. The
    // member is emptied before the call, because the callback may start an animation that stores a
    // new one.
    if (aniCompleteCallback && maxAniTime > 0 && recordAniTime >= maxAniTime) std::exchange(aniCompleteCallback, {})();
}

void AnimePart::FollowCamera() {
    constexpr float margin = 0.1f;
    if (!master.Home().cam->IsPointInCamera(master.view->GetTransform().Position(), margin)) {
        // A failed load isn't repeated at each update. Only leaving the view allows another
        // attempt.
        _hasFailed = false;
        UnloadModel();
    } else if (!_hasFailed) {
        LoadModel(toLoadResState);
    }
}

void AnimePart::OnDestroy() {
    UnloadModel();
    UnLoadSpineEffectGo();  // they can exist without a model
    _effects.clear();
    _data = nullptr;
    // A callback that is still waiting is dropped without being called.
    aniCompleteCallback = {};
}

void AnimePart::ForceLoadModel(std::int32_t state) {
    _isForceLoaded = true;
    toLoadResState = state;
    // Does nothing to a figure that is already loaded; the new state counts from the next load.
    LoadModel(state);
}

void AnimePart::LoadModel(std::int32_t state) {
    // Scripts run during loading and may get back here, which `_isLoading` stops.
    if (IsLoaded() || _isLoading || master.isRecycled) return;
    _isLoading = true;
    try {
        BuildModel(state);
    } catch (const Exception& error) {
        Log::Exception(error);
        // Removes what was built before the exception, so that no half-made figure remains.
        UnloadModel();
    }
    _isLoading = false;
    // Also covers a script that unloaded the figure without an exception.
    _hasFailed = !IsLoaded();
    if (IsLoaded()) ApplyModelProperty();
}

void AnimePart::BuildModel(std::int32_t state) {
    // Comes first, so that a missing figure throws before any object is created.
    InitSkeletonDataAsset(ChooseFigure(state));
    model = GameObject::Create("model", master.view->GetTransform());
    const auto tilt = static_cast<float>(master.Home().Config().homeCharacterDefaultXAngle);
    model->GetTransform().SetLocalEulerAngles({tilt, 0, 0});
    _render = model->AddComponent<engine::MeshRenderer>();
    _render->SetSharedMaterial(MakeShared<engine::Material>());
    _animation = model->AddComponent<engine::SkeletonAnimation>();
    _animation->player.data = _data;
    _animation->player.Initialize(engine::Overwrite::Yes);
    // Needs the initialised skeleton, since skins can only be changed on a loaded figure.
    master.Home().Scripts().InitCharacterSpineSkin(master.ca().id);
    if (!IsLoaded()) return;  // the script unloaded it
    if (!master.ca().shadowResDir.IsNullOrEmpty()) AddShadow();
    LoadSpineEffectGo();
}

String AnimePart::ChooseFigure(std::int32_t state) const {
    const HomeCharacterCA& record = master.ca();
    const String skin = master.Home().Scripts().GetRoleInCoachSkinPath(record.id, state);
    if (!skin.IsNullOrEmpty()) return skin;
    const ResStatePath* other = std::ranges::find(record.resStatePath, state, &ResStatePath::state);
    // The script's path has gone first; then comes the record's path for the state, then its
    // general one. With entries for 1 and 2, state 2 takes its own path and state 3 the general
    // one. States of 0 or below take the general one even if an entry exists.
    return state > 0 && other != record.resStatePath.end() ? other->path : record.resDir;
}

void AnimePart::InitSkeletonDataAsset(const String& path) {
    // `_data` is tested as well, because a failed load leaves the path set without a figure, and
    // the same path must then be loaded again.
    if (_data && path == resPath) return;
    ReleaseAsset(std::exchange(resPath, path), master);
    _data = Shared<engine::SkeletonData>(BusResources().GetSkeletonData(path, master));
    if (!_data) throw ArgumentException(Format("{0} has no figure at \"{1}\"", master.ca().DebugName(), path));
}

void AnimePart::AddShadow() {
    const HomeCharacterCA& record = master.ca();
    // Hangs under the view and not the model, so the figure's tilt, mirroring and local moves
    // don't affect it.
    shadowModel = GameObject::Create("shadowModel", master.view->GetTransform());
    engine::Transform& node = shadowModel->GetTransform();
    // Raised a little above the view's origin and turned by 90 degrees to lie flat.
    node.SetLocalPosition({0, 0.01f, 0});
    node.SetLocalEulerAngles({90, 0, 0});
    node.SetLocalScale({static_cast<float>(record.shadowScaleX), static_cast<float>(record.shadowScaleY), 1});
    _shadow = shadowModel->AddComponent<engine::SpriteRenderer>();
    _shadow->sprite = LoadAsset<engine::Sprite>(record.shadowResDir, master);
}

void AnimePart::UnloadModel() {
    // Holds even if the model was destroyed elsewhere, so that the other references are still
    // cleared. `_data` stays, and loading the same path again can use it.
    if (!model.WasSet()) return;
    GameObject::Destroy(std::exchange(model, nullptr).Get());
    GameObject::Destroy(std::exchange(shadowModel, nullptr).Get());
    _animation = nullptr;
    _render = nullptr;
    _shadow = nullptr;
    // The time out of view is counted from here, not from the start of the motion.
    recordAniTime = 0;
    UnLoadSpineEffectGo();
}

// Each setter gets its own stored value back and passes it to the new objects. Activation comes
// last, because it resumes the animation on the finished figure.
void AnimePart::ApplyModelProperty() {
    SetLocalPosition(localPos);
    SetLocalScale(localScale);
    if (!faceName.IsNullOrEmpty()) SetFace(faceName);
    SetSortOrder(order);
    SetLayer(layer);
    SwitchShaderToOutlineSettings(enableOutline);
    SetModelActive(IsActive);
}

void AnimePart::SetModelActive(bool active) {
    IsActive = active;
    if (model) model->SetActive(active);
    SetSpineEffectGoActive(active);
    // Catches up on the time that passed while the figure was hidden.
    if (_isShow() && !aniName.IsNullOrEmpty()) ResumeAnimation();
}

// An animation that is not looped and has ended out of view shows its last pose.
void AnimePart::ResumeAnimation() {
    // Both values are read first, because `Play` resets them.
    const float elapsed = recordAniTime;
    const bool wasPaused = aniPause;
    Play(String(aniName), isAniLoop, aniCompleteCallback);
    // A looped motion of 2 seconds after 5 seconds out of view goes on at 1 second. One that isn't
    // looped gets the full 5.
    if (IsLoaded() && maxAniTime > 0) Animate(isAniLoop ? std::fmod(elapsed, maxAniTime) : elapsed);
    // Only after the step above, since a time scale of 0 would keep it from moving the pose.
    if (wasPaused) Pause();
}

void AnimePart::Play(const String& ani, bool isLoop, Callback action) {
    // Looked up in the data and not the player, so the length is known without a loaded model.
    const engine::SkeletonMotion* motion = _data ? _data->FindMotion(ani) : nullptr;
    aniName = ani;
    isAniLoop = isLoop;
    aniPause = false;
    recordAniTime = 0;
    maxAniTime = motion != nullptr ? motion->length : -1;
    // Kept only for a motion with a length. For others nothing would ever end, so the last line
    // calls the action at once and nobody waits for good.
    aniCompleteCallback = maxAniTime > 0 ? action : Callback();
    if (IsLoaded()) {
        _animation->player.timeScale = 1;
        try {
            const Shared<engine::TrackEntry> entry = _animation->player.Tracks().Set(0, ani, isLoop);
            if (aniCompleteCallback) {
                entry->complete = [self = Ref(this), action](const Shared<engine::TrackEntry>&) {
                    // Cleared before the action runs. The clock can't call it a second time, and
                    // an animation that the action starts keeps its own callback.
                    self->aniCompleteCallback = {};
                    action();
                };
            }
        } catch (const Exception&) {
            // A figure that lacks the animation is logged, and the character carries on.
            Log::Error(Format("id为{0}的角色，没有{1}动画", master.ca().id, ani));
        }
    }
    if (action && !(maxAniTime > 0)) action();
}

void AnimePart::Pause() {
    // Remembered beside the player, so that a reloaded figure is paused again. A new `Play` ends
    // the pause.
    aniPause = true;
    if (IsLoaded()) _animation->player.timeScale = 0;
}

void AnimePart::Animate(float seconds) {
    _animation->player.Update(seconds);
    // The step may have changed the slot's attachment, so the chosen face is put back each time.
    // It may also have run a callback that unloaded the figure, hence the second test.
    if (!faceName.IsNullOrEmpty() && IsLoaded()) HoldFace();
}

// False without furniture, or if the character has no use position there.
bool AnimePart::CheckHasBeforeAnim(const HomeFurniture* furniture) const {
    const HomeFurnitureOpPosVO* position = furniture != nullptr ? master.UsePositionAt(*furniture) : nullptr;
    return position != nullptr && ContainsAnimationName(position->actionBeforeName1);
}

// The same test for the action after the use.
bool AnimePart::CheckHasAfterAnim(const HomeFurniture* furniture) const {
    const HomeFurnitureOpPosVO* position = furniture != nullptr ? master.UsePositionAt(*furniture) : nullptr;
    return position != nullptr && ContainsAnimationName(position->actionAfterName1);
}

}  // namespace rail::home
