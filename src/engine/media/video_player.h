#pragma once

#include <functional>

#include "base/object/shared.h"
#include "engine/assets/asset.h"
#include "engine/render/render_texture.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

class VideoClip final : public Asset {
public:
    int width = 0, height = 0;
    float length = 0;  // in seconds
};

// Plays a video into a texture. Nothing is decoded: only the playback time advances.
class VideoPlayer final : public Behaviour {
public:
    void Prepare();  // completes in a later frame
    void Play();     // prepares first if needed
    void Pause() { _isPlaying = false; }
    void Stop();
    bool IsPrepared() const { return _isPrepared; }
    bool IsPlaying() const { return _isPlaying && _isPrepared; }
    float Time() const { return _time; }
    void SetTime(float time) { _time = time; }

    Shared<VideoClip> clip;
    Shared<RenderTexture> targetTexture;
    bool loop = false;
    bool playOnAwake = true;
    bool skipOnDrop = true;
    float playbackSpeed = 1;
    std::function<void()> prepared;
    std::function<void()> endReached;  // also called after each loop and after an error
    std::function<void(String message)> error;

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }

private:
    void Animate() override;
    void FinishPreparing();

    float _time = 0;
    bool _isPreparing = false;
    bool _isPrepared = false;
    bool _isPlaying = false;
};

}  // namespace rail::engine
