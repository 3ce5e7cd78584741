#pragma once

#include "resources/loading/reference_key.h"
#include "ui/audio/sound.h"

namespace rail {
class BgmCA;
class BookMusicCA;
}  // namespace rail

namespace rail::engine {
class AudioClip;
}

namespace rail::ui {

// Background music: an optional intro, then a clip that repeats until it is stopped or replaced.
class Bgm final : public ProductOf<BgmCA, Sound> {
public:
    static const GCKeyStruct& gcKey();  // holds the template that the music source was set up from

    void InitParams() override;
    void UnloadRes() override {}  // the manager unloads the templates
    void Update() override;
    void Play() override;

private:
    bool _isInIntro = false;
};

// A piece from the music collection. It stays registered after its clip ends, until it is stopped or replaced.
class BookMusic final : public ProductOf<BookMusicCA> {
public:
    void Init() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void Play(float time = 0);                 // from the start if `time` is past the end
    void Pause(bool isPause, float time = 0);  // resumes at `time`, not where it was paused
    void Stop();
    float GetLength() const;  // in seconds; 0 without a clip

    Ref<engine::AudioSource> audioSource;  // null unless registered

private:
    void SetPlay(float time);

    Ref<SoundManager> _soundManager;
    Ref<engine::AudioClip> _audioClip;
};

}  // namespace rail::ui
