#pragma once

#include <functional>

#include "base/object/ref.h"
#include "engine/media/video_player.h"
#include "engine/ui/image.h"

namespace rail::ui {

class UIBase;

struct VideoOptions {
    bool isLoop = false;
    bool isPause = false;                    // stays on the first picture once prepared
    bool isStopBGM = false;                  // pauses the music until the video is over or hidden
    std::function<void()> completeCallBack;  // also called after an error, and at once if the clip is missing
    bool isActiveAfterPrepared = false;      // hides the picture while preparing
    std::function<void()> prepareCallBack;
};

// Drives the engine's video player for a `UIVideo`, into a temporary texture that a raw image shows.
class UIVideoDefault final : public Object {
public:
    UIVideoDefault(UIBase& owner, engine::RawImage* rawImage, engine::VideoPlayer* player);
    ~UIVideoDefault() override;

    // With `isNotRelease`, playing the loaded path again only resumes it. The callbacks stay those of the first caller
    // until the video has ended.
    void Play(const String& path, bool isNotRelease, VideoOptions options);
    void Play(const Shared<engine::VideoClip>& clip, VideoOptions options);
    void OnEnable(bool isNotRelease);  // plays the last path again, without callbacks
    void PlayAgain();
    void Pause();
    void Stop();                         // calls no callback
    void VideoOver(bool isContinueBGM);  // hides the owner, then calls the completion callback
    void ReleaseRes();
    void ReleaseMusic() { ReleaseMusic(_isContinueBGM); }  // if this holds it
    void SetImgActive(bool isActive);
    void SetIsContinueBGM(bool isContinueBGM) { _isContinueBGM = isContinueBGM; }

    bool IsVideo(const String& url) const { return LoadClip(url) != nullptr; }

private:
    engine::VideoClip* LoadClip(const String& path) const;
    void HoldMusic();  // not while it is hidden: `VideoPrepared` does it later
    void ReleaseMusic(bool isContinueBGM);
    void ShowInNewTexture(const engine::VideoClip& clip);
    void ReleaseTexture();
    void VideoPrepared();

    Ref<UIBase> _baseUIVideo;
    Ref<engine::RawImage> _rawImage;
    Ref<engine::VideoPlayer> _videoPlayer;
    Shared<engine::RenderTexture> _renderTexture;
    String _currentClipPath;
    VideoOptions _options;
    bool _holdsMusic = false;
    bool _isContinueBGM = true;
};

}  // namespace rail::ui
