#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/object/ref.h"
#include "engine/animation/timeline.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// What a timeline does at its end.
enum class TimelineWrap : std::uint8_t { Hold, Loop, Stop };

// Plays a timeline on its object and the objects below. Disabling it stops the timeline.
class TimelinePlayer final : public Behaviour {
public:
    void Play();  // starts, or resumes after `Pause`; does nothing without an asset
    void Pause() { _isPaused = true; }
    void Stop();  // leaves all clips and rewinds

    bool IsStarted() const { return _run != nullptr; }  // also while paused or holding
    bool IsPlaying() const { return IsStarted() && !_isPaused; }
    double Duration() const { return asset ? asset->Duration() : 0; }

    Shared<TimelineAsset> asset;  // a change takes effect at the next start
    TimelineWrap wrapMode = TimelineWrap::Stop;
    bool playOnAwake = true;  // starts whenever it is enabled
    double time = 0;
    double speed = 1;  // 1 again after `Stop`

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }

private:
    struct BoundClip {
        void Leave();

        double start, end;
        Ref<GameObject> object;
        std::unique_ptr<ClipBehaviour> behaviour;
        bool isInside = true;
    };
    struct Run {
        double duration;
        std::vector<BoundClip> clips;
    };

    void Animate() override;
    void Show();

    std::shared_ptr<Run> _run;  // shared, because a clip may stop its player
    bool _isPaused = false;
};

}  // namespace rail::engine
