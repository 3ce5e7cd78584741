/*
 * Drives two kinds of skeletal figure that share a graphic type and are both advanced by hand in
 * the fixed step. When a load delivers its data, UISpine only stores it and raises a flag; the
 * next fixed step rebuilds the skeleton and starts the remembered animation. UISpineNode rebuilds
 * inside its load, but can put that load off to a later frame with a routine, and an animation
 * requested meanwhile runs after it.
 */
#include "ui/components/ui_spine.h"

#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"

namespace rail::ui {

using engine::SkeletonData;
using engine::SkeletonGraphic;

namespace {

// The default mix is zeroed only after the motion has been accepted, so a refused animation leaves
// it alone, and the animations after a successful one switch without blending.
void CutToMotion(SkeletonGraphic& graphic, std::string_view name, bool isLoop, bool isChangeImmediately) {
    if (!PlayMotion(graphic.player, name, isLoop, MotionStart{isChangeImmediately})) return;
    graphic.player.Tracks().defaultMix = 0;
}

void StepGraphic(SkeletonGraphic& graphic) {
    if (!graphic.player.IsValid()) return;
    graphic.player.Update(engine::Clock::Get().DeltaTime());
    graphic.SetVerticesDirty();
}

void RebuildSkeleton(SkeletonGraphic& graphic) {
    graphic.player.Initialize(engine::Overwrite::Yes);
    graphic.SetVerticesDirty();
}

}  // namespace

void UISpine::InitPrivate() {
    _mesh = GetComponent<engine::MeshRenderer>();
    _skeletonGraphic = GetComponent<SkeletonGraphic>();
    _block.SetInt("_StraightAlphaInput", 1);
    UIFigure::InitPrivate();
}

void UISpine::SetData(const String& path) {
    HOT_PATCH(UISpine, SetData, path);
    if (!skeletonGraphic() || !NeedsLoad(path, IsLoaded(_skeletonGraphic->player.data.Get()))) return;
    Load(path, defaultAction.IsNullOrEmpty() ? String(defaultMotion) : defaultAction);
}

void UISpine::SetData(const String& path, const String& aniName) {
    HOT_PATCH(UISpine, SetData, path, aniName);
    if (!skeletonGraphic()) return;
    // An empty path takes the load branch even when NeedsLoad refuses it, so that clearing records
    // the new name instead of looking it up in the skeleton.
    if (NeedsLoad(path, IsLoaded(_skeletonGraphic->player.data.Get())) || path.IsNullOrEmpty()) {
        Load(path, aniName);
    } else {
        SetAction(aniName);
    }
}

void UISpine::SetAction(const String& aniName, bool isLoop, bool isChangeImmediately) {
    HOT_PATCH(UISpine, SetAction, aniName, isLoop, isChangeImmediately);
    if (!skeletonGraphic()) return;
    // The new data isn't there to check the name against, so it is only remembered. The other
    // arguments are not kept: the fixed step after the load starts the animation with the
    // defaults, looping and at once.
    if (IsLoadPending()) {
        _currentAction = aniName;
        return;
    }
    const Shared<SkeletonData>& data = _skeletonGraphic->player.data;
    if (!data || data->FindMotion(aniName) == nullptr) return;
    // The old skeleton can't play the new data's animations; the next step starts it.
    if (!_isSpineChanged) CutToMotion(*_skeletonGraphic, aniName, isLoop, isChangeImmediately);
    _currentAction = aniName;
}

void UISpine::SetMaterial(const String& path) {
    HOT_PATCH(UISpine, SetMaterial, path);
    if (skeletonGraphic() && NeedsMaterial(path)) _skeletonGraphic->SetMaterial(SwapMaterial(path));
}

void UISpine::SetColor(engine::Color color) {
    HOT_PATCH(UISpine, SetColor, color);
    static const engine::ShaderProperty fillColor("_FillColor");
    Init();
    SetShaderColor(fillColor, color);
}

SkeletonGraphic* UISpine::skeletonGraphic() {
    Init();
    return _skeletonGraphic.Get();
}

void UISpine::OnEnable() {
    if (loadFormat != LoadFormat::Node) return;
    SetData(resPath);
    SetMaterial(materialPath);
}

void UISpine::OnDisable() {
    if (loadFormat != LoadFormat::Node) return;
    SetData("");
    SetMaterial("");
}

void UISpine::FixedUpdate() {
    if (!_skeletonGraphic) return;
    // The flag has to be down before SetAction runs, which starts nothing while it is up. The name
    // is passed as a copy because SetAction assigns _currentAction while holding a reference to
    // its argument.
    if (std::exchange(_isSpineChanged, false)) {
        RebuildSkeleton(*_skeletonGraphic);
        if (_skeletonGraphic->player.IsValid()) _skeletonGraphic->player.Tracks().defaultMix = 0;
        SetAction(String(_currentAction));
    }
    StepGraphic(*_skeletonGraphic);
    StepFade();
}

void UISpine::Load(const String& path, const String& aniName) {
    _currentAction = aniName;
    SwapRes<SkeletonData>(path, LoadsInBackground(), [this](Shared<SkeletonData> data) {
        _skeletonGraphic->player.data = std::move(data);
        _isSpineChanged = true;
    });
}

void UISpineNode::InitPrivate() {
    _skeletonGraphic = GetComponent<SkeletonGraphic>();
    UIAssetView::InitPrivate();
}

void UISpineNode::ReleaseRes() {
    Unload();
    UIAssetView::ReleaseRes();
}

void UISpineNode::SetData(const String& path) {
    HOT_PATCH(UISpineNode, SetData, path);
    // A routine still waiting would otherwise show its older path over this one later.
    engine::RoutineScheduler::Get().Stop(_loading);
    if (!skeletonGraphic() || !NeedsLoad(path, IsLoaded(_skeletonGraphic->player.data.Get()))) return;
    Load(path);
    // The rebuild in Load sets up the graphic's starting animation; clearing the state afterwards
    // takes it off again.
    _skeletonGraphic->player.ClearState();
}

void UISpineNode::SetData(const String& path, const String& aniName) {
    HOT_PATCH(UISpineNode, SetData, path, aniName);
    engine::RoutineScheduler::Get().Stop(_loading);
    if (skeletonGraphic()) Show(path, aniName);
}

// The returned handle is empty if there is nothing to wait for: without a graphic, or when Show
// has already run because the path is loaded or routines can't run.
engine::RoutineHandle UISpineNode::SetDataAsync(const String& path, const String& aniName) {
    HOT_PATCH(UISpineNode, SetDataAsync, path, aniName);
    engine::RoutineScheduler::Get().Stop(_loading);
    if (!skeletonGraphic()) return {};
    if (HasLoaded(path) || !CanRunRoutines()) {
        Show(path, aniName);
        return {};
    }
    return _loading = engine::RoutineScheduler::Get().Start(*this, ShowNextFrame(path, aniName));
}

void UISpineNode::SetAction(const String& aniName, bool isLoop, bool isChangeImmediately) {
    HOT_PATCH(UISpineNode, SetAction, aniName, isLoop, isChangeImmediately);
    if (!skeletonGraphic()) return;
    if (engine::RoutineScheduler::Get().IsRunning(_loading)) {
        // Each request replaces the one before: asking for "a" and then "b" during the wait plays
        // only "b". It starts at once, whatever isChangeImmediately says.
        _afterLoading = [this, aniName, isLoop] { CutToMotion(*_skeletonGraphic, aniName, isLoop, true); };
    } else {
        CutToMotion(*_skeletonGraphic, aniName, isLoop, isChangeImmediately);
    }
}

void UISpineNode::SetMaterial(const String& path) {
    HOT_PATCH(UISpineNode, SetMaterial, path);
    if (skeletonGraphic() && NeedsMaterial(path)) _skeletonGraphic->SetMaterial(SwapMaterial(path));
}

SkeletonGraphic* UISpineNode::skeletonGraphic() {
    Init();
    return _skeletonGraphic.Get();
}

void UISpineNode::OnEnable() {
    if (threadSwitch) {
        SetDataAsync(resPath, defaultAction);
    } else {
        SetData(resPath, defaultAction);
    }
    SetMaterial(materialPath);
}

void UISpineNode::FixedUpdate() {
    if (_skeletonGraphic) StepGraphic(*_skeletonGraphic);
}

bool UISpineNode::HasLoaded(const String& path) const {
    return !path.IsNullOrEmpty() && path == _currentResPath && IsInCurrentLanguage(path) &&
           IsLoaded(_skeletonGraphic->player.data.Get());
}

void UISpineNode::Load(const String& path) {
    _skeletonGraphic->player.data = SwapRes<SkeletonData>(path);
    RebuildSkeleton(*_skeletonGraphic);
}

void UISpineNode::Show(const String& path, const String& aniName) { HasLoaded(path) ? SetAction(aniName) : Load(path); }

// Takes its strings by value, because the caller's may be gone when the routine resumes. Clearing
// _afterLoading drops a request left by a routine that was stopped early; a new one runs after
// Show, whose rebuild would discard it.
engine::Routine UISpineNode::ShowNextFrame(String path, String aniName) {
    _afterLoading = nullptr;
    co_await engine::NextFrame();
    Show(path, aniName);
    if (const std::function<void()> act = std::exchange(_afterLoading, nullptr)) act();
}

// SetData also stops a waiting routine, so a cell disabled during the wait doesn't load its
// skeleton afterwards.
void UISpineNode::Unload() {
    SetData("");
    SetMaterial("");
}

}  // namespace rail::ui
