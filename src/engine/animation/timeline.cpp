#include "engine/animation/timeline.h"

#include <algorithm>
#include <utility>

#include "engine/animation/clip_playback.h"
#include "engine/scene/game_object.h"

namespace rail::engine {

namespace {

class ActivationBehaviour final : public ClipBehaviour {
public:
    explicit ActivationBehaviour(GameObject& object) : _object(object) {}

    void Show(float) override { _object.SetActive(true); }
    void Leave() override { _object.SetActive(false); }

private:
    GameObject& _object;
};

class KeyframeBehaviour final : public ClipBehaviour {
public:
    KeyframeBehaviour(GameObject& object, Shared<AnimationClip> clip) : _playback(object, std::move(clip)) {}

    void Show(float time) override {
        _playback.Show(time);
        _playback.CallEvents(std::exchange(_time, time), time);
    }
    void Leave() override { _time = 0; }

private:
    ClipPlayback _playback;
    float _time = 0;
};

}  // namespace

std::unique_ptr<ClipBehaviour> ActivationClip::CreateBehaviour(GameObject& bound) const {
    return std::make_unique<ActivationBehaviour>(bound);
}

std::unique_ptr<ClipBehaviour> KeyframeClip::CreateBehaviour(GameObject& bound) const {
    return clip ? std::make_unique<KeyframeBehaviour>(bound, clip) : nullptr;
}

double TimelineAsset::Duration() const {
    double duration = std::max(0.0, end);
    for (const TimelineTrack& track : tracks) {
        for (const Shared<TimelineClip>& clip : track.clips) {
            if (clip) duration = std::max(duration, clip->start + clip->duration);
        }
    }
    return duration;
}

}  // namespace rail::engine
