/*
 * Builds a skeleton with its tracks from the data and plays it. Update advances the tracks first
 * and then applies them to the skeleton. Time is gathered even while nothing can play, but a build
 * discards it.
 */
#include "engine/skeleton/skeleton_player.h"

#include <utility>

#include "base/error/exception.h"

namespace rail::engine {

void SkeletonPlayer::Initialize(Overwrite overwrite) {
    if (IsValid() && overwrite == Overwrite::No) return;
    _skeleton.reset();
    _tracks.Clear();
    _deferred = 0;
    if (data && data->HasEnded()) data = nullptr;  // it has been unloaded
    if (!data) return;
    _skeleton.emplace(*data);
    // Set looks up animations in this data, so it has to be given first.
    _tracks.SetData(data.Get());
    if (!initialSkin.IsNullOrEmpty()) {
        _skeleton->SetSkin(initialSkin.View());
        _skeleton->ResetAttachments();
    }
    if (!startingAnimation.IsNullOrEmpty()) _tracks.Set(0, startingAnimation, startingLoop);
    _skeleton->Apply(_tracks);
}

Skeleton& SkeletonPlayer::GetSkeleton() {
    Initialize(Overwrite::No);
    if (!_skeleton) throw InvalidOperationException("can't animate a skeleton without skeleton data");
    return *_skeleton;
}

void SkeletonPlayer::Update(float seconds) {
    _deferred += seconds;
    if (!IsValid() || deferUpdates) return;
    // Emptied before callbacks can run, so the same time isn't applied twice. Deferred steps of
    // 0.1 and 0.2 followed by a normal 0.1 advance by 0.4 times timeScale.
    _tracks.Advance(std::exchange(_deferred, 0.0f) * timeScale);
    if (IsValid()) _skeleton->Apply(_tracks);  // a callback may have cleared the data
}

void SkeletonPlayer::ClearState() { _tracks.Clear(); }

}  // namespace rail::engine
