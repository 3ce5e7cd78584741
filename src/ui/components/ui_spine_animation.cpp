/*
 * Runs a skeletal figure with its own renderer as a small state machine in the fixed step.
 * Arriving data raises a flag, on which the next step clears the old state and builds the
 * skeleton, either right there or from the main queue. Animations and clothes changes requested
 * until then wait in _afterLoading and _clothesChanges, and the clothes go on before the animation
 * starts. The end of a motion comes back through one handler, which passes on the callbacks that
 * are due. UISpineSecondMode takes its skeleton from an instantiated template instead and then
 * follows the same path.
 */
#include "ui/components/ui_spine_animation.h"

#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/render/sorting_group.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/time/main_queue.h"
#include "engine/time/notify.h"
#include "resources/effects/character_util.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/sound.h"
#include "ui/audio/sound_manager.h"

namespace rail::ui {

using engine::GameObject;
using engine::SkeletonData;

void UISpineAnimation::InitPrivate() {
    _mesh = GetComponent<engine::MeshRenderer>();
    _skeletonAnimation = GetComponent<engine::SkeletonAnimation>();
    if (_mesh) BaseOrder = _mesh->sortingOrder;
    order = -1;
    UIFigure::InitPrivate();
    InitSpine2RawImg(GetTransform());
}

void UISpineAnimation::Clear() {
    HOT_PATCH(UISpineAnimation, Clear);
    SetQuadMat("");
    _isSpineChanged = _isSpineFading = false;
    _afterLoading.reset();
    _isRequestNew = false;
    _clothesChanges.clear();
    onComplete = clickAction = nullptr;
    UIFigure::Clear();
}

void UISpineAnimation::ReleaseRes() {
    HOT_PATCH(UISpineAnimation, ReleaseRes);
    _animName = "";
    ClearQuad();
    UIFigure::ReleaseRes();
}

void UISpineAnimation::SetData(const String& path, const String& animName, bool isLoop) {
    HOT_PATCH(UISpineAnimation, SetData, path, animName, isLoop);
    if (!skeletonAnimation() || !NeedsLoad(path, IsLoaded(Player().data.Get()))) return;
    _isClick = _awaitsClickEnd = false;
    if (!animName.IsNullOrEmpty()) _isRequestNew = false;
    // The flag goes up before Play, so Play stores the animation instead of starting it on the old
    // skeleton. An animation requested during the load wins: SetData with "walk", then
    // SetAction("run") before the data arrives, leaves "run" in _afterLoading, and the callback
    // returns early.
    SwapRes<SkeletonData>(path, LoadsInBackground(), [this, animName, isLoop](Shared<SkeletonData> data) {
        Player().data = std::move(data);
        _isSpineChanged = true;
        if (animName.IsNullOrEmpty() || _isRequestNew) return;
        _animName = animName;
        Play({.name = animName, .isLoop = isLoop});
    });
}

void UISpineAnimation::SetSpineInit(const String& path, const String& aniName) {
    HOT_PATCH(UISpineAnimation, SetSpineInit, path, aniName);
    if (!skeletonAnimation()) return;
    // A background load still under way would otherwise replace this skeleton when it arrives.
    AbandonLoad();
    _isRequestNew = false;
    _clothesChanges.clear();
    engine::SkeletonPlayer& player = Player();
    player.data = SwapRes<SkeletonData>(path);
    player.Initialize(engine::Overwrite::Yes);
    if (PlayMotion(player, aniName, true, MotionStart::Now)) player.Tracks().defaultMix = 0;
}

void UISpineAnimation::SetAction(const String& aniName, bool isLoop, bool isChangeImmediately, Action callBack) {
    HOT_PATCH(UISpineAnimation, SetAction, aniName, isLoop, isChangeImmediately, callBack);
    Play({.name = aniName,
          .isLoop = isLoop,
          .start = MotionStart{isChangeImmediately},
          .callBack = engine::Once(std::move(callBack))});
}

void UISpineAnimation::SetActionWithoutMix(const String& aniName, bool isLoop, bool isChangeImmediately,
                                           Action callBack) {
    HOT_PATCH(UISpineAnimation, SetActionWithoutMix, aniName, isLoop, isChangeImmediately, callBack);
    Play({.name = aniName,
          .isLoop = isLoop,
          .start = MotionStart{isChangeImmediately},
          .callBack = engine::Once(std::move(callBack)),
          .keepsMix = false});
}

bool UISpineAnimation::SetClickAction(const String& aniName, Action action) {
    HOT_PATCH(UISpineAnimation, SetClickAction, aniName, action);
    if (_isClick) return false;
    // An animation that can't be played also returns true, but its action is dropped and _isClick
    // stays down, so the next click is accepted.
    if (!skeletonAnimation() || !Player().data || Player().data->FindMotion(aniName) == nullptr) return true;
    _isClick = true;
    clickAction = std::move(action);
    PlayOnce(aniName);
    return true;
}

void UISpineAnimation::SetPrepareAniAction(const String& aniName, Action action) {
    HOT_PATCH(UISpineAnimation, SetPrepareAniAction, aniName, action);
    clickAction = std::move(action);
    _animName = aniName;
    // FixedUpdate returns before it reaches this flag while a skeleton is being built, so the
    // animation waits for the new one.
    _prepareAniUsed = true;
}

void UISpineAnimation::StopAction() {
    HOT_PATCH(UISpineAnimation, StopAction);
    if (skeletonAnimation() && Player().IsValid()) Player().Tracks().SetEmpty(0, 1);
}

void UISpineAnimation::ChangeSpineSkin(const String& skinJson, bool takeOn) {
    HOT_PATCH(UISpineAnimation, ChangeSpineSkin, skinJson, takeOn);
    // The arguments are captured by value, as the change may run steps later, on the next
    // skeleton.
    ChangeClothes([this, skinJson, takeOn] { CharacterUtil::ChangeSpineSkin(Player(), Owner(), skinJson, takeOn); });
}

void UISpineAnimation::ChangeSpineAttachment(const String& attachmentsJson, bool takeOn) {
    HOT_PATCH(UISpineAnimation, ChangeSpineAttachment, attachmentsJson, takeOn);
    ChangeClothes([this, attachmentsJson, takeOn] {
        CharacterUtil::ChangeSpineAttachment(Player(), Owner(), attachmentsJson, takeOn);
    });
}

void UISpineAnimation::ChangeSkin(const String& takeOnSkinJson, const String& takeOffSkinJson) {
    HOT_PATCH(UISpineAnimation, ChangeSkin, takeOnSkinJson, takeOffSkinJson);
    ChangeClothes([this, takeOnSkinJson, takeOffSkinJson] {
        CharacterUtil::ChangeSkin(Player(), Owner(), takeOnSkinJson.View(), takeOffSkinJson.View());
    });
}

void UISpineAnimation::ChangeClothes(Action change) {
    if (IsChanging()) {
        _clothesChanges.push_back(std::move(change));
    } else {
        change();
    }
}

void UISpineAnimation::PutOnClothes() {
    // The list is taken out of the member before it runs, so a change that queues another one
    // doesn't grow the vector being walked.
    for (const Action& change : std::exchange(_clothesChanges, {})) engine::Notify(change);
}

void UISpineAnimation::StartPlaySound() {
    HOT_PATCH(UISpineAnimation, StartPlaySound);
    if (soundID != -1) _soundFrames = 0;
}

engine::SkeletonAnimation* UISpineAnimation::skeletonAnimation() {
    Init();
    return _skeletonAnimation.Get();
}

void UISpineAnimation::OnDestroy() {
    ReleaseRes();
    GameObject::Destroy(quad.Get());  // a sibling, so it would outlive the figure
    UIFigure::OnDestroy();
}

void UISpineAnimation::FixedUpdate() {
    if (_loading) return;
    if (std::exchange(_isSpineChanged, false)) return InitAsync();
    if (!IsLoadPending()) {  // these still wait if the load failed or was given up
        PutOnClothes();
        // _isRequestNew goes up only after _afterLoading is filled, so there is a request to read
        // here. The copy keeps it intact if starting it leads to another request being stored.
        if (std::exchange(_isRequestNew, false)) StartMotion(Request(*_afterLoading));
    }
    // Passes a copy, because PlayOnce writes _animName while still reading its argument.
    if (std::exchange(_prepareAniUsed, false)) PlayOnce(String(_animName));
    if (_skeletonAnimation && _skeletonAnimation->player.IsValid()) {
        _skeletonAnimation->player.Update(engine::Clock::Get().DeltaTime());
        if (useSpine2RawImg) UpdateQuad();
    }
    StepFade();
}

void UISpineAnimation::Update() {
    // The counter goes up before the comparison: with a delayFrame of 3 the sound starts in the
    // third update after StartPlaySound, and with 0 or 1 in the first. It is reset before the
    // sound is created, so a failed creation isn't tried again.
    if (soundID == -1 || !_soundFrames || ++*_soundFrames < delayFrame) return;
    _soundFrames.reset();
    if (Sound* sound = CBus::Instance().Get<SoundManager>().TryCreateSound(soundID)) sound->Play();
}

void UISpineAnimation::InitAsync() {
    if (!_skeletonAnimation) return;
    Player().ClearState();
    if (!threadSwitch) return FinishLoading();
    // Holds FixedUpdate back and keeps IsChanging true, so that new requests go on waiting until
    // the queue reaches FinishLoading.
    _loading = true;
    // Not a routine, which would stop if the figure were hidden meanwhile.
    engine::MainQueue::Get().Post([self = Ref(this)] {
        if (self) self->FinishLoading();
    });
}

void UISpineAnimation::FinishLoading() {
    // Comes first, so that the early returns below can't leave FixedUpdate blocked.
    _loading = false;
    if (!_skeletonAnimation) return;
    Player().Initialize(engine::Overwrite::Yes);
    if (!Player().IsValid()) return;
    // If another load has begun meanwhile, the clothes are left for the skeleton it brings.
    if (!IsLoadPending()) PutOnClothes();
    // A stored request comes first, then the last animation name, then defaultMotion. If "run" was
    // started on a finished skeleton and no request is stored, new data set without a name starts
    // "run" again, looping because that is the default of Request.
    if (!_afterLoading && _animName.IsNullOrEmpty()) _animName = defaultMotion;
    // The request starts right here; with the flag still up, FixedUpdate would start it a second
    // time.
    _isRequestNew = false;
    StartMotion(_afterLoading.value_or(Request{.name = _animName}));
}

void UISpineAnimation::Play(const Request& request) {
    if (!IsChanging()) return StartMotion(request);
    _afterLoading = request;
    _isRequestNew = true;
}

void UISpineAnimation::StartMotion(const Request& request) {
    // An animation that is refused leaves the current name, callbacks and flags as they are.
    if (!skeletonAnimation() || !PlayMotion(Player(), request.name, request.isLoop, request.start)) return;
    if (!request.isLoop) onComplete = request.callBack;
    _animName = request.name;
    _awaitsCompletion = true;
    engine::SkeletonTracks& tracks = Player().Tracks();
    if (!request.keepsMix) tracks.defaultMix = 0;
    tracks.complete = [self = Ref(this)](const Shared<engine::TrackEntry>&) {
        if (self) self->OnMotionComplete();
    };
}

void UISpineAnimation::PlayOnce(const String& aniName) {
    Play({.name = aniName, .isLoop = false});
    _animName = aniName;
    // Set even if Play only stored the request; clickAction then waits for the next completion.
    _awaitsClickEnd = true;
}

// The flags are cleared first, so that a callback can request the next animation with a callback of its own.
void UISpineAnimation::OnMotionComplete() {
    // Both callbacks are copied before either runs, since the first may replace the members by
    // requesting another animation. A looping motion completes every round, but the lowered flags
    // let only the first one through.
    const Action completed = std::exchange(_awaitsCompletion, false) ? onComplete : nullptr;
    const bool isClickOver = std::exchange(_awaitsClickEnd, false);
    const Action clicked = isClickOver ? clickAction : nullptr;
    if (isClickOver) _isClick = false;
    engine::Notify(completed);
    engine::Notify(clicked);
}

engine::SkeletonPlayer& UISpineAnimation::Player() {
    if (!skeletonAnimation()) throw InvalidOperationException(Owner().name.Str() + " has no skeleton");
    return _skeletonAnimation->player;
}

void UISpineSecondMode::SetPrefab(const String& path) {
    HOT_PATCH(UISpineSecondMode, SetPrefab, path);
    Init();
    if (!_resManager) return;
    GameObject::Destroy(std::exchange(_prefab, nullptr).Get());
    const auto* original = DynamicLoadRes<GameObject>(_currentResPath, path, true);
    // Recorded only now, because the load above takes the old path as well as the new one.
    _currentResPath = path.View();
    if (original == nullptr) return;
    _prefab = GameObject::Instantiate(*original, &GetTransform());
    _prefab->GetTransform().SetLocalPosition({});
    if (_prefab->GetTransform().ChildCount() == 0)
        return engine::Log::Error(Format("{0} can't show {1}: the template has no figure", Owner().name, path));
    BindAnimation(_prefab->GetTransform().GetChild(0));
    // The next fixed step builds the bound skeleton just as it does after SetData.
    _isSpineChanged = true;
    if (_prefabSortingOrder > 0) SetChildrenOrder();
}

void UISpineSecondMode::BindAnimation(const engine::Transform& trans) {
    HOT_PATCH(UISpineSecondMode, BindAnimation, trans);
    _mesh = trans.GetComponent<engine::MeshRenderer>();
    _skeletonAnimation = trans.GetComponent<engine::SkeletonAnimation>();
    InitSpine2RawImg(trans);
    SetQuadMat(quadShaderPath);
}

void UISpineSecondMode::SetOrder(std::int32_t newOrder) {
    HOT_PATCH(UISpineSecondMode, SetOrder, newOrder);
    // Orders are relative to BaseOrder: with a BaseOrder of 100, SetOrder(5) stores 105, which
    // puts the figure at 105 and its effects at 106. Without a renderer the value is only stored,
    // and SetPrefab applies it if it is above zero.
    _prefabSortingOrder = newOrder + BaseOrder;
    if (_mesh) SetChildrenOrder();
}

void UISpineSecondMode::SetChildrenOrder() {
    HOT_PATCH(UISpineSecondMode, SetChildrenOrder);
    SortFigure(_prefabSortingOrder);
    if (!_prefab) return;
    const engine::Transform& instance = _prefab->GetTransform();
    // Starts at 1 because child 0 is the figure, which SortFigure has handled; children without a
    // sorting group keep their order.
    for (int i = 1; i < instance.ChildCount(); ++i) {
        auto* group = instance.GetChild(i).GetComponent<engine::SortingGroup>();
        if (group != nullptr) group->sortingOrder = _prefabSortingOrder + 1;
    }
}

void UISpineSecondMode::SetActiveAllEffects(bool isActive) {
    HOT_PATCH(UISpineSecondMode, SetActiveAllEffects, isActive);
    if (!_prefab || _prefab->GetTransform().ChildCount() == 0) return;
    const engine::Transform& instance = _prefab->GetTransform();
    // The effects are found by the figure's name: for a first child called "hero" this looks for
    // "hero_effect", and does nothing if there is none.
    if (const auto* effects = instance.Find(instance.GetChild(0).Owner().name.Str() + "_effect")) {
        effects->Owner().SetActive(isActive);
    }
}

}  // namespace rail::ui
