#pragma once

#include <optional>
#include <string_view>

#include "ui/components/ui_base.h"
#include "ui/media/ui_video_default.h"

namespace rail::ui {

class SkillVideoScreen {
public:
    static constexpr std::string_view busName = "BattleUIManager";

    virtual std::optional<engine::Vector2> BattleScreenSize() const = 0;  // nullopt while there is no screen

protected:
    ~SkillVideoScreen() = default;
};

// Shows a video on the first raw image in its subtree. The object hides itself when the video is over.
class UIVideo final : public UIBase {
public:
    void InitPrivate() override;
    void Clear() override;
    void LoadDefaultRes() override;  // loops the template's own clip
    void ReleaseRes() override;

    void Play(const String& path, VideoOptions options);
    void PlayAgain() { Player().PlayAgain(); }
    void Pause() { Player().Pause(); }
    void Stop() { Player().Stop(); }
    void VideoOver(bool isContinueBGM = true) { Player().VideoOver(isContinueBGM); }
    void SetIsContinueBGM(bool isContinueBGM) { Player().SetIsContinueBGM(isContinueBGM); }
    bool IsVideo(const String& url) { return Player().IsVideo(url); }

    void SetImgActive(bool isActive) { Player().SetImgActive(isActive); }
    void SetColor(engine::Color color) { _rawImage->SetColor(color); }
    // Fades in fixed steps, even while the game is paused. A `startAlpah` of -1 means the current alpha.
    void DoFade(std::int32_t durationFrame, float finalAlpha, float startAlpah, std::function<void()> callback = {});
    void Resize();
    void SetVideoWidthHeight(float width, float height);  // of the picture, whatever its anchors are
    engine::RawImage* GetRawImg() const { return _rawImage.Get(); }

    bool IsPlay = false;        // play the last video again at the next activation
    bool IsNotRelease = false;  // keep the video while hidden
    bool isPauseBGM = false;    // for the template's own clip
    bool isSkip = false;        // show the skip button
    // How the picture is scaled; the first one set wins.
    bool IsBattleSkillVideo = false;  // cover the battle screen
    bool IsResize = false;            // fit the panel's width
    bool IsResizeHeight = false;      // fit the panel's height
    // Kept for scripts.
    String resPath;
    String originPath = "CV_Japanese";

protected:
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    UIVideoDefault& Player();  // created on demand
    void UpdatePrivate();
    void ShowFadeAlpha();
    engine::Vector2 PanelSize() const;
    float ScaleFor(engine::Vector2 video) const;

    std::unique_ptr<UIVideoDefault> _videoPlayer;
    Ref<engine::VideoPlayer> _compVideoPlayer;
    Ref<engine::RawImage> _rawImage;
    Shared<engine::VideoClip> _clip;  // the template's

    engine::Color _rawImgColor;  // its alpha is the fade's current value
    std::int32_t _fadeStepsLeft = 0;
    float _finalAlpha = 0;
    float _alphaPerFrame = 0;
    std::function<void()> _fadeFinishCallback;
};

}  // namespace rail::ui
