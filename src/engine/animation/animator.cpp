#include "engine/animation/animator.h"

#include <algorithm>
#include <utility>

#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"

namespace rail::engine {

namespace {

int IndexOf(const AnimatorLayer& layer, std::string_view state) {
    const auto found =
        std::ranges::find_if(layer.states, [&](const AnimatorState& other) { return other.name == state; });
    return found == layer.states.end() ? -1 : static_cast<int>(found - layer.states.begin());
}

}  // namespace

void Animator::OnEnable() {
    if (_playing.empty()) Rebind();
}

void Animator::OnDisable() {
    if (!keepStateOnDisable) _playing.clear();
}

void Animator::Rebind() {
    _playing.clear();
    if (!controller) return;
    _playing.resize(controller->layers.size());
    for (std::size_t i = 0; i < _playing.size(); ++i) _playing[i].next = controller->layers[i].states.empty() ? -1 : 0;
}

void Animator::Play(std::string_view state, int layer, float normalizedTime) {
    if (controller && _playing.size() != controller->layers.size()) Rebind();
    for (std::size_t i = 0; i < _playing.size(); ++i) {
        if (layer >= 0 && static_cast<std::size_t>(layer) != i) continue;
        const int index = IndexOf(controller->layers[i], state);
        if (index < 0) continue;
        Playing& playing = _playing[i];
        if (normalizedTime == keepTime && (index == playing.next || index == playing.state)) {
            if (index != playing.next) playing.next = -1;  // cancels a pending change of state
            return;
        }
        const Shared<AnimationClip>& clip = controller->layers[i].states[static_cast<std::size_t>(index)].clip;
        playing.next = index;
        playing.nextTime = normalizedTime == keepTime || !clip ? 0 : normalizedTime * clip->Length();
        return;
    }
    Log::Error("The animator of " + Owner().name.Str() + " has no state " + std::string(state));
}

Animator::StateInfo Animator::CurrentState(int layer) const {
    const auto index = static_cast<std::size_t>(layer);
    if (layer < 0 || index >= _playing.size() || _playing[index].state < 0) return {};
    const Playing& playing = _playing[index];
    const float length = playing.playback->Length();
    return {.state = &controller->layers[index].states[static_cast<std::size_t>(playing.state)],
            .normalizedTime = length > 0 ? playing.time / length : playing.time};
}

void Animator::Animate() { Advance(isUnscaled ? Clock::Get().UnscaledDeltaTime() : Clock::Get().DeltaTime()); }

void Animator::Advance(float seconds) {
    for (std::size_t i = 0; i < _playing.size(); ++i) {  // setters and events may change the list
        Playing& playing = _playing[i];
        if (playing.next >= 0) {
            playing.state = std::exchange(playing.next, -1);
            playing.time = playing.nextTime;
            playing.playback = std::make_shared<const ClipPlayback>(
                Owner(), controller->layers[i].states[static_cast<std::size_t>(playing.state)].clip);
        }
        if (playing.state < 0) continue;
        const AnimatorState& state = controller->layers[i].states[static_cast<std::size_t>(playing.state)];
        const double from = playing.time;
        const double to = playing.time += seconds * speed * state.speed;
        const std::shared_ptr<const ClipPlayback> playback = playing.playback;
        playback->Show(to);
        playback->CallEvents(from, to);
    }
}

bool Animation::Play(std::string_view clip) {
    AnimationClip* found = clip.empty() ? (clips.empty() ? nullptr : clips.front().Get()) : FindClip(clip);
    if (found == nullptr) return false;
    _playback = std::make_shared<const ClipPlayback>(Owner(), Shared<AnimationClip>(found));
    _time = 0;
    return _isPlaying = true;
}

AnimationClip* Animation::FindClip(std::string_view name) const {
    const auto found = std::ranges::find_if(clips, [&](const auto& clip) { return clip && clip->name == name; });
    return found == clips.end() ? nullptr : found->Get();
}

void Animation::OnEnable() {
    if (playAutomatically) Play();
}

void Animation::Animate() {
    if (!_isPlaying) return;
    const double from = _time;
    const double to = _time += Clock::Get().DeltaTime() * speed;
    // Keep alive: setters and events may start another clip.
    const std::shared_ptr<const ClipPlayback> playback = _playback;
    const bool isOver = !playback->Clip()->loop && to >= playback->Length();
    if (isOver) _isPlaying = false;
    playback->Show(to);
    playback->CallEvents(from, isOver ? std::numeric_limits<double>::infinity() : to);
}

}  // namespace rail::engine
