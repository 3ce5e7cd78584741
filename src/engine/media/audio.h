#pragma once

#include <span>
#include <vector>

#include "base/object/shared.h"
#include "engine/assets/asset.h"
#include "engine/math/vector.h"
#include "engine/media/audio_mixer.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// Only one listener should be enabled at a time.
class AudioListener final : public Behaviour {};

// Nothing is decoded: a clip is a length and a chord of sine tones, the same on every channel.
class AudioClip final : public Asset {
public:
    float SampleAt(double seconds) const;

    float length = 0;  // in seconds
    int channels = 2;
    int frequency = 44100;       // samples per second
    std::vector<Vector2> tones;  // x is the frequency in Hz, y the amplitude
};

// Plays a clip. There is no audio output: only the playback time advances.
class AudioSource final : public Behaviour {
public:
    void Play();  // from the beginning
    void Pause();
    void UnPause();
    void Stop();
    bool IsPlaying() const { return _isPlaying && !_isPaused; }
    float Time() const { return _time; }
    void SetTime(float time);
    // Amplitudes in equal bands from 0 Hz to half the sample rate, using a Blackman-Harris window. Zeros when silent.
    void GetSpectrumData(std::span<float> bands) const;

    Shared<AudioClip> clip;
    Shared<AudioMixerGroup> outputAudioMixerGroup;
    bool loop = false;  // clearing it during playback finishes the current loop
    bool playOnAwake = true;
    bool mute = false;
    float volume = 1;
    float pitch = 1;  // also the speed; negative plays backwards
    float panStereo = 0;
    float spatialBlend = 0;
    float reverbZoneMix = 1;
    int priority = 128;
    bool bypassEffects = false;
    bool bypassListenerEffects = false;
    bool bypassReverbZones = false;

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }

private:
    void Animate() override;

    float _time = 0;
    bool _isPlaying = false;
    bool _isPaused = false;
};

}  // namespace rail::engine
