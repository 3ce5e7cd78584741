/*
 * Runs a pooled sound from Play to recycling. Play registers with the manager to get a source,
 * then starts a per-frame Update that stops the sound when its clip or its configured end is
 * reached. Stop may fade out first, but both ways end in StopWithoutFade, which releases the
 * source, runs the end callback and recycles. LoopSound puts a start delay and a time limit in
 * front of the same path.
 */
#include "ui/audio/sound.h"

#include <cmath>

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/media/audio.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"
#include "engine/time/notify.h"
#include "engine/tween/value_tween.h"
#include "records/loop_sound_ca.h"
#include "records/sound_ca.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/sound_manager.h"

namespace rail::ui {

namespace {

// In seconds. Stop skips the fade below this; its negated comparison sends a NaN there too.
constexpr float shortestFade = 0.001f;

}  // namespace

Sound::Sound() = default;
Sound::~Sound() = default;

void Sound::Init() {
    HOT_PATCH(Sound, Init);
    Product::Init();
    _soundManager = _cbus->Get<SoundManager>();
}

void Sound::InitParams() {
    HOT_PATCH(Sound, InitParams);
    Product::InitParams();
    _isPause = _isStop = _isLoop = false;
    _endCallBack = nullptr;
    delayDuration = 0;
    clipPath = ca().resUrl;
}

// Recycling directly drops the end callback without running it; StopWithoutFade has already taken
// and run it by the time it recycles.
void Sound::RecyclePrivate() {
    HOT_PATCH(Sound, RecyclePrivate);
    CancelFade();
    if (_soundManager) _soundManager->Unreg(*this);
    if (audioSource) audioSource->Stop();
    audioSource = nullptr;
    SetOwner(nullptr);
    _endCallBack = nullptr;
    delayDuration = 0;
    Product::RecyclePrivate();
}

void Sound::Destroy() {
    HOT_PATCH(Sound, Destroy);
    UnloadRes();
    _soundManager = nullptr;
    Product::Destroy();
}

// Bgm overrides this with an empty body, so Destroy unloads nothing for music.
void Sound::UnloadRes() {
    HOT_PATCH(Sound, UnloadRes);
    auto* resources = CBus::Instance().Find<ResManager>();
    if (resources != nullptr && !clipPath.IsNullOrEmpty()) resources->UnloadRes(clipPath, false, nullptr);
}

void Sound::Update() {
    HOT_PATCH(Sound, Update);
    if (!audioSource) return Stop();  // destroyed with the object that a caller moved it under
    if (_isPause || _isLoop) return;
    // An endTime of 0 means no early end. With 3, the sound goes on at exactly 3 seconds and stops
    // at the first update past it.
    if (HasPlayedToEnd() || (ca().endTime > 0 && ca().endTime < audioSource->Time())) Stop();
}

void Sound::Play() {
    HOT_PATCH(Sound, Play);
    if (isRecycled) return;
    _soundManager->Reg(*this);
    // Stopping instead of just returning makes the end callback run even though nothing was heard.
    if (!audioSource || !audioSource->clip) return Stop();

    engine::AudioSource& source = *audioSource;
    source.Owner().name = ca().idCN;
    source.loop = _isLoop;
    source.Play();
    source.SetTime(static_cast<float>(ca().startTime));
    _isPause = _isStop = false;
    StartUpdating();
}

void Sound::Pause(bool isPause) {
    HOT_PATCH(Sound, Pause, isPause);
    _isPause = isPause;
    if (!audioSource) return;
    if (isPause) {
        audioSource->Pause();
    } else {
        audioSource->UnPause();
    }
}

void Sound::Stop() {
    HOT_PATCH(Sound, Stop);
    if (!(delayDuration >= shortestFade) || !audioSource || _isStop) return StopWithoutFade();
    // A fade is under way. Update calls Stop again on each frame after the clip's end, and this
    // keeps the fade from starting over.
    if (_fade) return;
    _fade = engine::TweenTo<float>(
        this, [this] { return audioSource ? GetVolume() : 0; },
        [this](float volume) {
            if (audioSource) SetVolume(volume);
        },
        0, delayDuration);
    // Not `onComplete`: a scene change kills all tweens, and the sound must end then too.
    _fade->onKill = [this] {
        // Cleared first, so that CancelFade in StopWithoutFade doesn't kill a tween that is
        // already being killed.
        _fade = nullptr;
        StopWithoutFade();
    };
}

void Sound::StopWithoutFade() {
    if (_isStop || isRecycled) return;
    // Set before the callback runs, so a callback that calls Stop again returns at the check
    // above.
    _isStop = true;
    CancelFade();
    OEF::Instance().Remove(*this);
    ReleaseSource();
    engine::Notify(std::exchange(_endCallBack, nullptr));
    Recycle();
}

void Sound::SetOwner(SoundOwner* owner) {
    // Leaves the old owner before joining a new one, even if the new one is then refused because
    // the record doesn't bind sounds.
    if (auto* previous = dynamic_cast<SoundOwner*>(_owner.Get())) previous->RemoveBindSound(*this);
    _owner = nullptr;
    if (owner == nullptr || isRecycled || !ca().isBindAction) return;
    _owner = dynamic_cast<Object*>(owner);
    owner->AddBindSound(*this);
}

void Sound::SetIsLoop(bool isLoop) {
    HOT_PATCH(Sound, SetIsLoop, isLoop);
    _isLoop = isLoop;
    if (audioSource) audioSource->loop = isLoop;
}

void Sound::SetEndCallBack(std::function<void()> cb) { _endCallBack = std::move(cb); }
// This and GetVolume need a source; the fade checks for one before calling either.
void Sound::SetVolume(float volume) { audioSource->volume = volume; }
float Sound::GetVolume() const { return audioSource->volume; }

void Sound::StartUpdating() {
    // Update is virtual, so the link also drives the versions in LoopSound and Bgm.
    OEF::Instance().AddCantPauseLink(*this, {"Update", [this] { Update(); }});
}

bool Sound::HasPlayedToEnd() const {
    const engine::AudioSource& source = *audioSource;
    // A stopped source counts as ended, so callers must rule out a pause, and a null source,
    // beforehand.
    return !source.IsPlaying() || (source.clip && source.Time() >= source.clip->length);
}

void Sound::CancelFade() {
    const Shared<engine::Tween> fade = std::exchange(_fade, nullptr);
    if (!fade) return;
    // Removed before Kill, or cancelling from RecyclePrivate would run StopWithoutFade in the
    // middle of recycling.
    fade->onKill = nullptr;
    fade->Kill();
}

void Sound::ReleaseSource() {
    engine::AudioSource* source = audioSource.Get();
    if (source == nullptr) return;
    EmptySource(*source);
    source->outputAudioMixerGroup = nullptr;

    // Callers move positional sounds under the object that emits them.
    const engine::GameObject* main = CBus::Instance().mainGO.Get();
    // Only sources that are almost fully spatial are moved back: a blend of 0.995 qualifies, 0.9
    // does not.
    if (main == nullptr || std::abs(source->spatialBlend - 1) >= 0.01f) return;
    source->GetTransform().SetParent(&main->GetTransform());
    source->GetTransform().SetLocalPosition({});
}

void LoopSound::InitParams() {
    HOT_PATCH(LoopSound, InitParams);
    Sound::InitParams();
    // Keeps Update idle until Play clears it.
    _isPause = true;
}

void LoopSound::Play() {
    HOT_PATCH(LoopSound, Play);
    if (isRecycled) return;
    curRunningTime = curStartDealy = 0;
    isStart = _isPause = false;
    SetIsLoop(ca().isLoop);
    _soundManager->Reg(*this);  // now, so that clearing the manager also cancels the delay
    StartUpdating();
}

void LoopSound::Update() {
    HOT_PATCH(LoopSound, Update);
    if (_isPause) return;
    const float elapsed = engine::Clock::Get().DeltaTime();
    // The frame that completes the delay still returns. With a delay of 1 and frames of 0.4, the
    // count reaches 1.2 on the third frame and the sound starts on the fourth.
    if (curStartDealy < ca().delayStart) {
        curStartDealy += elapsed;
        return;
    }
    // Qualified, because LoopSound::Play would reset the counters and start the delay again.
    if (!std::exchange(isStart, true)) Sound::Play();
    // Sound::Play may have found no source or clip and recycled this sound.
    if (isRecycled) return;
    // The limit applies to looping sounds only, since Sound::Update ends the others. Paused time
    // doesn't count, because Update returns before adding it.
    if (ca().isLoop && ca().duration > 0 && curRunningTime >= ca().duration) return Stop();
    curRunningTime += elapsed;
    Sound::Update();
}

}  // namespace rail::ui
