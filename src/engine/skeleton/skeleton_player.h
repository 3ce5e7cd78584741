#pragma once

#include <optional>
#include <string_view>

#include "base/object/shared.h"
#include "engine/skeleton/skeleton.h"
#include "engine/skeleton/skeleton_tracks.h"

namespace rail::engine {

enum class Overwrite : bool { No, Yes };

// A figure with its movements, for the components that show one in space or on a canvas. It stands
// still until someone calls `Update`.
class SkeletonPlayer {
public:
    // Builds the figure from the data; an existing one stays unless it is to be overwritten.
    void Initialize(Overwrite overwrite);
    bool IsValid() const { return _skeleton.has_value(); }
    Skeleton& GetSkeleton();  // builds it when needed; throws InvalidOperation without data
    SkeletonTracks& Tracks() {
        GetSkeleton();
        return _tracks;
    }

    void Update(float seconds);  // also back
    void ClearState();           // stops all movements; the figure keeps its pose
    const Skeleton* Find() const { return _skeleton ? &*_skeleton : nullptr; }

    Shared<SkeletonData> data;
    String initialSkin;
    String startingAnimation;
    bool startingLoop = false;
    float timeScale = 1;
    // Of all figures: the time of updates meanwhile is spent at the next one after it.
    static inline bool deferUpdates = false;

private:
    std::optional<Skeleton> _skeleton;
    SkeletonTracks _tracks;
    float _deferred = 0;
};

}  // namespace rail::engine
