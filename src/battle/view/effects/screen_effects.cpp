// The kinds that act on the whole picture: a flash, a camera move and a video.

#include <cmath>

#include "base/registry/class_builder.h"
#include "battle/view/battle_camera.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/effects/effect_view_base.h"
#include "battle/view/effects/fade.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/product_rows.h"
#include "engine/math/smoothing.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "records/effect_camera_focus_ca.h"
#include "records/effect_shine_ca.h"
#include "records/enum_system.h"
#include "records/ui_movie_effect_ca.h"
#include "resources/loading/held_assets.h"
#include "ui/media/ui_video.h"

namespace rail::battle {

using engine::Vector3;

// A coloured sheet just in front of the camera.
class EffectShine : public ProductOf<EffectShineCA, EffectViewBase> {
    // The view gets its renderer here, once, while InitParams sets up the fade for a use. The
    // other methods test _renderer or the view first, so they do nothing when it is missing.
    void Init() override {
        HOT_PATCH(EffectShine, Init);
        EffectViewBase::Init();
        _renderer = view()->AddComponent<engine::SpriteRenderer>();
        // The sprite is a single white pixel, so the colour that Show sets is the colour of the
        // sheet, and SetScale alone gives it its size.
        _renderer->sprite = MakeShared<engine::Sprite>(engine::Texture2D::White(), engine::Rect{0, 0, 1, 1});
        _renderer->sprite->name = "tempTexWhite";
    }

    void InitParams() override {
        HOT_PATCH(EffectShine, InitParams);
        EffectViewBase::InitParams();
        // The record's alpha byte is the peak of the fade, so 51 gives 51 / 255 = 0.2. Show
        // follows at once, or the renderer would keep its previous colour until the first step.
        _fade = Fade(ca(), static_cast<float>(ca().a) / 255);
        Show();
    }

    bool CoversScreen() const override { return true; }

    // The requested point is ignored. The container takes the camera's x and a depth one unit
    // beyond it, but stays at height 0, and the view inside it adds the camera's height. The
    // camera is read at the moment of the call, so a later camera move doesn't carry the sheet
    // along by itself.
    void SetLocalPosition(float, float, float) override {
        if (view() == nullptr) return;
        const Vector3 camera = _cbus->Get<BattleCamera>().cameraPosition;
        container()->GetTransform().SetPosition({camera.x, 0, camera.z + 1});
        view()->GetTransform().SetLocalPosition({0, camera.y, 0});
    }

    void SetScale(float, float, float) override {
        if (view() != nullptr) view()->GetTransform().SetLocalScale({4000, 4000, 1});
    }

    void SetSortOrder(std::int32_t order) override {
        if (_renderer) _renderer->sortingOrder = order;
    }

    void UpdatePrivate() override {
        HOT_PATCH(EffectShine, UpdatePrivate);
        if (!_fade.Step()) OnEnd();
        Show();
    }

    void Show() {
        if (!_renderer) return;
        // The alpha has to come second, because assigning the colour replaces all four channels.
        _renderer->color = ColorOfBytes(ca().r, ca().g, ca().b);
        _renderer->color.a = _fade.value();
    }

    Ref<engine::SpriteRenderer> _renderer;
    Fade _fade;
};

// Moves the camera over its point and part of the way towards it, holds, and brings the camera back to its origin, also
// if it ends early. Only starting another one leaves the camera where it is.
class EffectCameraFocus : public ProductOf<EffectCameraFocusCA, EffectViewBase> {
    enum class Phase { In, Hold, Out };

    void InitParams() override {
        HOT_PATCH(EffectCameraFocus, InitParams);
        EffectViewBase::InitParams();
        _move = {};
    }

    void RecyclePrivate() override {
        HOT_PATCH(EffectCameraFocus, RecyclePrivate);
        // UnRegFocus tells whether there is still a focus of this effect to give up. If not, the
        // camera is left alone, and so it is while the bus is clearing.
        if (_camera && _camera->UnRegFocus(*this) && !_cbus->IsClearing)
            _camera->SetPosition(_camera->mainCameraOriginPosition, SecondsBack());
        _camera = nullptr;
        EffectViewBase::RecyclePrivate();
    }

    void SetLocalPosition(float x, float y, float z) override {
        EffectViewBase::SetLocalPosition(x, y, z);
        // This is kept for ExcutePrivate, so the position must be set after InitParams, which
        // zeroes the target, and before the effect starts. The record's z offset plays no part in
        // the depth.
        _move.target = {x + _use.offset.x, y + _use.offset.y, z};
    }

    void ExcutePrivate() override {
        HOT_PATCH(EffectCameraFocus, ExcutePrivate);
        EffectViewBase::ExcutePrivate();
        _camera = _cbus->Get<BattleCamera>();
        _camera->RegFocus(*this);
        const Vector3 from = _camera->cameraPosition;
        // Until here target.z is the depth of the point itself, and from here on it is the depth
        // to reach. With the camera at -10, the point at 0 and a focusPercent of 30, it becomes
        // -10 + 10 * 0.3 = -7. In x and y the camera goes the whole way.
        _move.target.z = from.z + (_move.target.z - from.z) * static_cast<float>(ca().focusPercent) / 100;
        _move.displacement = _move.target - from;
        // Without damping and without frames to move in, StepEvenly has no step that would bring
        // the camera there, so it jumps now.
        if (!ca().useDamp && ca().moveFrame < 1) MoveCamera(_move.target);
    }

    void UpdatePrivate() override {
        HOT_PATCH(EffectCameraFocus, UpdatePrivate);
        EffectViewBase::UpdatePrivate();
        if (isRecycled || !_camera) return Recycle();
        ca().useDamp ? StepDamped() : StepEvenly();
    }

    // Counts steps through three stretches; negative lengths count as 0. With a moveFrame of 10, a
    // duration of 30 and a backFrame of 5, steps 1 to 10 move in, 11 to 40 hold, 41 to 45 move
    // back, and step 46 finishes. The steps start at 1, so a branch that divides by moveFrame or
    // backFrame is reached only if that number is at least 1.
    void StepEvenly() {
        const std::int64_t step = ++_move.steps, inUntil = std::max(ca().moveFrame, 0);
        const std::int64_t holdUntil = inUntil + std::max(ca().duration, 0);
        if (step <= inUntil) {
            MoveCamera(_camera->cameraPosition + _move.displacement / static_cast<float>(ca().moveFrame));
        } else if (step > holdUntil + std::max(ca().backFrame, 0)) {
            // This test must precede the next one, which is also true by then. Finish puts the
            // camera exactly on its origin, which removes the rounding of the added parts and any
            // gap left if the move didn't start from there.
            Finish();
        } else if (step > holdUntil) {
            MoveCamera(_camera->cameraPosition - _move.displacement / static_cast<float>(ca().backFrame));
        }
    }

    // Only the depth decides when a phase is over, so x and y may still be a little off. A
    // duration of 3 holds still for three steps, and the fourth already starts the way back,
    // because the last test runs in the same step that sets Phase::Out.
    void StepDamped() {
        if (_move.phase == Phase::In) {
            if (Approach(_move.target) < 0.05f) _move.phase = Phase::Hold;
        } else if (_move.phase == Phase::Hold && _move.steps++ >= ca().duration) {
            _move.phase = Phase::Out;
        }
        if (_move.phase == Phase::Out && Approach(_camera->mainCameraOriginPosition) < 0.01f) Finish();
    }

    // Returns how far the camera was from the goal in depth before it moved.
    float Approach(Vector3 goal) {
        const Vector3 from = _camera->cameraPosition;
        const engine::SmoothStep step{.smoothTime = static_cast<float>(ca().smoothTime),
                                      .maxSpeed = static_cast<float>(ca().maxSpeed),
                                      .deltaTime = GameSetting::Instance().frameTime};
        // SmoothDamp reads and updates the velocity, so it has to live in _move between steps. It
        // also carries over from the way in to the way out.
        MoveCamera(engine::SmoothDamp(from, goal, _move.velocity, step));
        return std::abs(from.z - goal.z);
    }

    // How long the camera may take to return when the effect is recycled early: a backFrame of 30
    // at 0.02 seconds a frame gives 0.6 seconds.
    float SecondsBack() const {
        return ca().useDamp ? static_cast<float>(ca().smoothTime)
                            : static_cast<float>(ca().backFrame) * GameSetting::Instance().frameTime;
    }

    void Finish() {
        MoveCamera(_camera->mainCameraOriginPosition);
        // The focus is given up before OnEnd, so that the end of the effect isn't handled while
        // the camera still counts it as its focus.
        _camera->UnRegFocus(*this);
        OnEnd();
    }

    void MoveCamera(Vector3 to) const { _camera->SetPosition(to, 0); }

    struct Move {
        Vector3 target, displacement, velocity;
        Phase phase = Phase::In;
        // Without damping this counts the steps since the start, with damping only those of the
        // hold.
        std::int64_t steps = 0;
    };

    Ref<BattleCamera> _camera;
    Move _move;
};

// Loops a video in a template and fades its picture in and out.
class UIMovieEffect : public ProductOf<UIMovieEffectCA, EffectViewBase> {
public:
    // The offset is added to the stored position and not to the present one, so repeated calls
    // replace each other instead of adding up.
    void SetVideoOffSet(float offsetX, float offsetY) {
        if (_video) _video->GetTransform().SetLocalPosition(_videoPosition + Vector3{offsetX, offsetY, 0});
    }

private:
    void Init() override {
        HOT_PATCH(UIMovieEffect, Init);
        EffectViewBase::Init();
        _instance = InstantiateTemplate(*this, "resUrl", ca().resUrl, &view()->GetTransform());
        _video = _instance ? _instance->GetComponentInChildren<ui::UIVideo>(engine::Inactive::Include) : nullptr;
        if (!_video) return;
        _video->InitPrivate();
        _picture = _video->GetRawImg();
        // Read once, before a fade has touched the picture. It is the peak of the fades to come
        // and what RecyclePrivate puts back.
        _maxAlpha = _picture ? _picture->GetColor().a : 1;
        _videoPosition = _instance->GetTransform().LocalPosition();
    }

    // Each offset is multiplied by the other axis's screen rate, and the fade-out never quite reaches 0. Existing
    // tables rely on both.
    void InitParams() override {
        HOT_PATCH(UIMovieEffect, InitParams);
        EffectViewBase::InitParams();
        const GameSetting& setting = GameSetting::Instance();
        SetVideoOffSet(static_cast<float>(setting.screenHeightRate * ca().videoOffsetX),
                       static_cast<float>(setting.screenWidthRate * ca().videoOffsetY));
        _fade = Fade(ca(), _maxAlpha);
        // This has to follow the assignment of the new Fade, which would reset it, and precede the
        // first value that is shown.
        _fade.fallsFromLastButOne = true;
        ShowAlpha(_fade.value());
    }

    void RecyclePrivate() override {
        HOT_PATCH(UIMovieEffect, RecyclePrivate);
        ShowAlpha(_maxAlpha);
        if (_video) {
            _video->IsPlay = false;  // or showing it for its next use would start the video early
            _video->ReleaseRes();
        }
        EffectViewBase::RecyclePrivate();
    }

    void Destroy() override {
        HOT_PATCH(UIMovieEffect, Destroy);
        if (_video) _video->Clear();
        ReleaseTemplate(ca().resUrl, *this);
        EffectViewBase::Destroy();
    }

    void ExcutePrivate() override {
        HOT_PATCH(UIMovieEffect, ExcutePrivate);
        EffectViewBase::ExcutePrivate();
        if (!_video) return;
        SetActive(true);
        // The video keeps this callback and may call it after this method has returned, so it goes
        // through a handle that is tested first, not through a bare pointer.
        const auto end = [self = Ref(this)] {
            if (self) self->OnEnd();
        };
        // The video loops, so its length doesn't limit the effect: UpdatePrivate ends it when the
        // fade runs out.
        _video->Play(ca().videoUrl, {.isLoop = true, .isStopBGM = true, .completeCallBack = end});
        _video->IsPlay = true;
    }

    void UpdatePrivate() override {
        HOT_PATCH(UIMovieEffect, UpdatePrivate);
        EffectViewBase::UpdatePrivate();
        if (isRecycled) return;
        if (!_fade.Step()) OnEnd();
        ShowAlpha(_fade.value());
    }

    // A template on the UI layer keeps the sorting order of its own canvas.
    void SetSortOrder(std::int32_t order) override {
        if (!_instance || _instance->layer == static_cast<int>(Enum_System::Layer::UI)) return;
        if (auto* canvas = _instance->GetComponent<engine::Canvas>()) canvas->sortingOrder = order;
    }

    void ShowAlpha(float alpha) const {
        if (!_picture) return;
        const engine::Color color = _picture->GetColor();
        _picture->SetColor({color.r, color.g, color.b, alpha});
    }

    Ref<engine::GameObject> _instance;
    Ref<ui::UIVideo> _video;
    Ref<engine::RawImage> _picture;
    Vector3 _videoPosition;
    float _maxAlpha = 1;  // the template's
    Fade _fade;
};

// UIMovieEffect is registered by itself because it has a method to expose; the other two need no
// more than their product entries.
void DescribeScreenEffects(ClassRegistry& classes) {
    AddProducts<EffectShine, EffectCameraFocus>(classes);
    classes.Add<UIMovieEffect, EffectViewBase>("UIMovieEffect")
        .Method("SetVideoOffSet", &UIMovieEffect::SetVideoOffSet);
}

}  // namespace rail::battle
