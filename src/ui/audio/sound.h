#pragma once

#include <functional>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "data/framework/product.h"

namespace rail {
class LoopSoundCA;
class SoundCA;
class SoundRandomCA;
}  // namespace rail

namespace rail::engine {
class AudioSource;
class Tween;
}  // namespace rail::engine

namespace rail::ui {

class Sound;
class SoundManager;

// Keeps sounds that must stop with it. A sound leaves its owner when it is recycled. Implementers are `Object`s.
class SoundOwner {
public:
    virtual void AddBindSound(Sound& sound) = 0;
    virtual void RemoveBindSound(Sound& sound) = 0;

protected:
    ~SoundOwner() = default;
};

// One sound or voice, played on an audio source borrowed from the `SoundManager`. It recycles itself when it ends, so
// keep it as a `ProductUse<Sound>`.
class Sound : public ProductOf<SoundCA> {
public:
    Sound();
    ~Sound() override;
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;
    virtual void UnloadRes();

    virtual void Update();  // every fixed step, even while the game is paused
    virtual void Play();
    virtual void Pause(bool isPause);
    virtual void Stop();  // fades out over `delayDuration` first
    void StopWithoutFade();

    virtual void SetOwner(SoundOwner* owner);  // binds the sound only if its record has `isBindAction`
    void SetIsLoop(bool isLoop);
    void SetEndCallBack(std::function<void()> cb = {});  // called once, when the sound ends or is stopped
    void SetVolume(float volume);
    float GetVolume() const;
    bool isPause() const { return _isPause; }
    bool IsStop() const { return _isStop; }
    bool IsFadingOut() const { return static_cast<bool>(_fade); }

    Ref<engine::AudioSource> audioSource;  // null after recycling
    float delayDuration = 0;               // of the fade-out, in seconds
    String clipPath;
    String introPath;  // for background music

protected:
    void StartUpdating();
    bool HasPlayedToEnd() const;

    Ref<SoundManager> _soundManager;
    bool _isPause = false;

private:
    void CancelFade();
    void ReleaseSource();

    Ref<Object> _owner;  // a `SoundOwner`; weak because sounds outlive scenes
    Shared<engine::Tween> _fade;
    std::function<void()> _endCallBack;
    bool _isStop = false;
    bool _isLoop = false;
};

// Never played: the manager replaces it with one of its record's sounds.
class SoundRandom final : public ProductOf<SoundRandomCA, Sound> {};

// A sound that starts after a delay and, if it loops, stops after a set time.
class LoopSound final : public ProductOf<LoopSoundCA, Sound> {
public:
    void InitParams() override;
    void Update() override;
    void Play() override;

    float curRunningTime = 0;
    float curStartDealy = 0;
    bool isStart = false;
};

}  // namespace rail::ui
