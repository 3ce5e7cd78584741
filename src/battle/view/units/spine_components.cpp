/*
 * Starts skeletal animations by name, reports when they end, and advances skeletons by the frame
 * time.
 */
#include "battle/view/units/spine_components.h"

#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/time/clock.h"
#include "engine/time/notify.h"
#include "engine/ui/skeleton_graphic.h"

namespace rail::battle {

void ReportedAnimations::Play(engine::SkeletonPlayer& player, const String& aniName, bool isLoop,
                              bool isChangeImmediately, std::function<void()> onComplete) {
    // A loop leaves `_last` alone, so it takes over the report of the animation before it. A loop
    // completes in every round, hence the wrapper that reports once.
    if (!isLoop) _last = engine::Once(std::move(onComplete));
    engine::SkeletonTracks& tracks = player.Tracks();
    const auto entry = isChangeImmediately ? tracks.Set(0, aniName, isLoop) : tracks.Add(0, aniName, isLoop);
    // The entry holds its own copy, so a later Play or Forget doesn't take the report away from an
    // entry that is already on the track.
    entry->complete = [report = _last](const auto&) {
        if (report) report();
    };
}

void SpineGraphicUpdate::Start() {
    _aniGraphic = GetComponent<engine::SkeletonGraphic>();
    _ani = GetComponent<engine::SkeletonAnimation>();
}

void SpineGraphicUpdate::Update() {
    const float seconds = engine::Clock::Get().DeltaTime();
    if (_aniGraphic && _aniGraphic->player.IsValid()) _aniGraphic->player.Update(seconds);
    if (_ani && _ani->player.IsValid()) _ani->player.Update(seconds);
}

void SpineAni::SetAction(const String& aniName, bool isLoop, bool isChangeImmediately, std::function<void()> callBack) {
    HOT_PATCH(SpineAni, SetAction, aniName, isLoop, isChangeImmediately, callBack);
    Init();
    if (!skeletonAnimation || !skeletonAnimation->player.data) return;
    engine::SkeletonPlayer& player = skeletonAnimation->player;
    // For an unknown name the current animation goes on, and `callBack` is dropped without a call.
    if (player.data->FindMotion(aniName) == nullptr) return;
    _animations.Play(player, aniName, isLoop, isChangeImmediately, std::move(callBack));
}

}  // namespace rail::battle
