#pragma once

#include <optional>
#include <string_view>

#include "base/object/shared.h"
#include "engine/skeleton/skeleton.h"
#include "engine/skeleton/skeleton_tracks.h"

namespace rail::engine {

enum class Overwrite : bool { No, Yes };

// A skeleton with its animation tracks, shared by the world and canvas components. It advances only on `Update`.
class SkeletonPlayer {
public:
    // Builds the skeleton from its data. An existing one is kept unless `overwrite` says otherwise.
    void Initialize(Overwrite overwrite);
    bool IsValid() const { return Find() != nullptr; }
    Skeleton& GetSkeleton();  // builds it if needed; throws InvalidOperationException without data
    SkeletonTracks& Tracks() {
        GetSkeleton();
        return _tracks;
    }

    void Update(float seconds);  // may be negative
    void ClearState();           // stops all animations and keeps the pose
    // Null without a skeleton, and once its data has been unloaded.
    const Skeleton* Find() const { return _skeleton && _skeleton->IsLoaded() ? &*_skeleton : nullptr; }

    Shared<SkeletonData> data;
    String initialSkin;
    String startingAnimation;
    bool startingLoop = false;
    float timeScale = 1;
    // Global. While it is set, update time accumulates and is applied by the first update afterwards.
    static inline bool deferUpdates = false;

private:
    std::optional<Skeleton> _skeleton;
    SkeletonTracks _tracks;
    float _deferred = 0;
};

}  // namespace rail::engine
