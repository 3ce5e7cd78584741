#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/media/video_player.h"
#include "engine/scene/behaviour.h"

namespace rail::online {

class HotfixController;

// The download screen. It starts the hot update and polls it, and shows the progress as large digits or, if an intro
// video is installed, in front of that.
class HotfixView final : public engine::Behaviour {
public:
    static constexpr std::string_view spritesKey = "#HotfixView";

    void RefreshVersionInfo();
    void ActivePublicVersion(bool isActive);
    void ShowProgress(float progress);
    void ToLogin(const std::function<void()>& action);  // with a video, waits for the player's tap

    void Play(const Shared<engine::VideoClip>& videoClip, bool isPaused);
    void ResumeVideo() { PauseVideo(false); }
    void PauseVideo(bool isPaused);
    void MuteVideo();
    Shared<engine::VideoClip> GetVideoClip();  // the next, in a cycle
    void SetSpine(std::string_view aniName);
    void PlaySound(std::string_view colorStr);

    // In percent.
    float _2red = 0;
    float _red2Yellwo = 75;
    float _yellwo2Green = 100;

private:
    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDisable() override;

    void InitVideoClip();
    void StartVideo();
    void RefreshStatus();
    void ShowDigits(float progress);
    void CelebrateMilestone(float percent);
    void SetSprite(std::string_view part, const std::string& path) const;
    void Show(std::string_view part, bool isShown) const;
    template <class T>
    T& Part(std::string_view path) const;

    Ref<HotfixController> _hotfixController;
    std::vector<Shared<engine::VideoClip>> _videoClipList;  // empty if the digits are shown
    std::size_t _nextVideo = 0;
    Shared<engine::RenderTexture> _videoTexture;
    bool _isMute = false;
    float _timer = 0;
    float _currentPercent = 0;
    float _lastProgress = 0;
    unsigned _reachedMilestones = 0;  // one bit each
};

}  // namespace rail::online
