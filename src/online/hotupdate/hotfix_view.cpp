#include "online/hotupdate/hotfix_view.h"

#include <cmath>

#include "base/registry/class.h"
#include "base/text/lower_case.h"
#include "base/text/path.h"
#include "core/bus/peers.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/assets/asset_bundle.h"
#include "engine/media/audio.h"
#include "engine/platform/application.h"
#include "engine/platform/player_prefs.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"
#include "engine/ui/image.h"
#include "engine/ui/skeleton_graphic.h"
#include "framework/utils/utils_math.h"
#include "online/download/hotfix_log.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/hotfix_controller.h"
#include "resources/loading/res_manager.h"
#include "resources/loading/split_package_controller.h"
#include "ui/startup/plain_controls.h"
#include "ui/startup/tips_view.h"

namespace rail::online {

using engine::VideoClip;
using engine::VideoPlayer;

namespace {

struct Milestone {
    float HotfixView::*threshold;
    std::string_view animation;
    std::string_view color;
    std::string_view sound;
};

constexpr Milestone milestones[] = {
    {.threshold = &HotfixView::_yellwo2Green, .animation = "jiazai5", .color = "green", .sound = "Sound_Green"},
    {.threshold = &HotfixView::_red2Yellwo, .animation = "jiazai3", .color = "yellow", .sound = "Sound_Yellow"},
    {.threshold = &HotfixView::_2red, .animation = "jiazai1", .color = "red", .sound = "Sound_Red"},
};

// Intro videos are optional, and the resource manager would log an error for a missing one.
std::vector<Shared<VideoClip>> LoadIntroClips(const std::vector<String>& names, ResourceTranslator* translator) {
    std::vector<Shared<VideoClip>> clips;
    for (const String& name : names) {
        const TranslateFileInfo* translated = translator == nullptr ? nullptr : translator->MapResPath(name);
        const String path(SplitPackageController::Prefix(), translated == nullptr ? name : translated->path);
        engine::AssetBundle* bundle = engine::AssetBundle::LoadFromFile(
            HotfixSetting::Instance().GetFilePath(FileType::Asset, ToLowerAscii(DirectoryOf(path)) + ".asset"));
        if (bundle == nullptr) continue;
        if (auto* clip = bundle->LoadAsset<VideoClip>(FileNameOf(path))) clips.emplace_back(clip);
        bundle->Unload(false);
    }
    return clips;
}

}  // namespace

template <class T>
T& HotfixView::Part(std::string_view path) const {
    T* part = ui::RequirePart(GetTransform(), path).GetComponent<T>();
    if (part == nullptr) {
        throw MissingKeyException(Format("{0}/{1} has no {2}", Owner().name, path, ClassIn(slotOf<T>).Name()));
    }
    return *part;
}

void HotfixView::RefreshVersionInfo() {
    HOT_PATCH(HotfixView, RefreshVersionInfo);
    const GameSetting& setting = GameSetting::Instance();
    ui::SetPartText(
        GetTransform(), "Txt_Ver",
        Format(setting.useRUID ? "App : {0}\nVer : {1}\n{2}" : "App : {0}\nVer : {1}",
               engine::Application::Get().version, HotfixSetting::Instance().serverPatchVersion, setting.RandomUID()));
}

void HotfixView::ActivePublicVersion(bool isActive) { Show("Txt_Publish", isActive); }

void HotfixView::ShowProgress(float progress) {
    HOT_PATCH(HotfixView, ShowProgress, progress);
    if (progress >= 1) _reachedMilestones = 0;
    progress = progress > 0 ? std::min(progress, 1.0f) : 0;
    if (std::abs(progress - _lastProgress) < 0.00001f) return;
    _lastProgress = progress;
    ui::SetPartText(GetTransform(), "Txt_Percent", UtilsMath::GetPercentText1(progress));
    Part<engine::Image>("Img_PB").SetFillAmount(progress);
    if (_videoClipList.empty()) ShowDigits(progress);
}

void HotfixView::ToLogin(const std::function<void()>& action) {
    if (BreaksAt("HotfixView", "ToLogin", this, action)) return;
    if (!action) throw NullArgumentException("the download screen needs an action to end with");
    RefreshVersionInfo();
    if (_videoClipList.empty()) return action();
    for (const char* part : {"Txt_Percent", "Txt_State", "Img_PB", "Img_PBBG", "Txt_Publish"}) Show(part, false);
    Show("Button_Login", true);
    ui::SetPartClick(GetTransform(), "Button_Login", action);
    ResumeVideo();
}

void HotfixView::Play(const Shared<VideoClip>& videoClip, bool isPaused) {
    HOT_PATCH(HotfixView, Play, videoClip, isPaused);
    if (!videoClip) throw NullArgumentException("the download screen can't play a null clip");
    auto& player = Part<VideoPlayer>("Video");
    player.Stop();
    player.skipOnDrop = true;
    player.clip = videoClip;
    engine::RenderTexture::ReleaseTemporary(_videoTexture);
    player.targetTexture = _videoTexture =
        engine::RenderTexture::GetTemporary({.width = videoClip->width, .height = videoClip->height, .depthBits = 24});
    _videoTexture->name = "HotfixView Video";
    Part<engine::RawImage>("Video").SetTexture(_videoTexture);
    PauseVideo(isPaused);
}

void HotfixView::PauseVideo(bool isPaused) {
    HOT_PATCH(HotfixView, PauseVideo, isPaused);
    if (_videoClipList.empty()) return;
    auto& player = Part<VideoPlayer>("Video");
    if (!isPaused) return player.Play();
    player.Pause();
    if (!player.IsPrepared()) player.Prepare();
}

void HotfixView::MuteVideo() {
    HOT_PATCH(HotfixView, MuteVideo);
    Part<engine::AudioSource>("Video").mute = _isMute = !_isMute;
    SetSprite("Button_Music", _isMute ? "close" : "open");
}

Shared<VideoClip> HotfixView::GetVideoClip() {
    return _videoClipList.empty() ? nullptr : _videoClipList[_nextVideo++ % _videoClipList.size()];
}

void HotfixView::SetSpine(std::string_view aniName) {
    HOT_PATCH(HotfixView, SetSpine, aniName);
    engine::SkeletonPlayer& player = Part<engine::SkeletonGraphic>("Spine_BG").player;
    if (!player.data || player.data->FindMotion(aniName) == nullptr) return;
    player.Tracks().defaultMix = 0;
    player.Tracks().Set(0, aniName, true);
}

void HotfixView::PlaySound(std::string_view colorStr) {
    const auto* milestone = std::ranges::find(milestones, colorStr, &Milestone::color);
    if (milestone != std::end(milestones)) Part<engine::AudioSource>(Format("Spine_BG/{0}", milestone->sound)).Play();
}

void HotfixView::Awake() {
    if (BreaksAt("HotfixView", "beforeStart", this)) return;
    ui::SetPartText(GetTransform(), "Txt_State", HotfixTipsHelper::GetTipText(StartText::Starting));
}

void HotfixView::Start() {
    HOT_PATCH(HotfixView, Start);
    _hotfixController = HotfixController::Instance();
    RefreshVersionInfo();
    ui::SetPartText(GetTransform(), "Button_Login/Txt_ClickInfo", _hotfixController->GetText(StartText::Enter));
    Show("Button_Login", false);
    InitVideoClip();
    const bool usesVideo = !_videoClipList.empty();
    Show("Video", usesVideo);
    Show("Group_Percent", !usesVideo);
    Show("Spine_BG", !usesVideo);
    if (usesVideo) StartVideo();
    ActivePublicVersion(GameSetting::Instance().fromRes == "CN");
    ui::ConsoleGesture::Attach(ui::RequirePart(GetTransform(), "Touch"));
    _hotfixController->Execute();
}

void HotfixView::Update() {
    if (!_hotfixController) return;
    _hotfixController->Update();
    if ((_timer += engine::Clock::Get().DeltaTime()) < HotfixSetting::Instance().updateInterval) return;
    _timer = 0;
    RefreshStatus();
}

void HotfixView::OnDisable() { engine::RenderTexture::ReleaseTemporary(std::exchange(_videoTexture, nullptr)); }

void HotfixView::InitVideoClip() {
    const HotfixController& controller = *_hotfixController;
    _videoClipList = LoadIntroClips(controller.videoList, controller.resManager->translateManager);
    if (!_videoClipList.empty()) return;
    _videoClipList = LoadIntroClips(controller.shortVideoList, controller.resManager->translateManager);
}

void HotfixView::StartVideo() {
    ui::SetPartClick(GetTransform(), "Button_Music", [self = Ref(*this)] { self->MuteVideo(); });
    if (engine::PlayerPrefs::Get().GetInt("music", 1) == 0) MuteVideo();
    auto& player = Part<VideoPlayer>("Video");
    player.loop = _videoClipList.size() == 1;
    if (!player.loop) player.endReached = [this] { Play(GetVideoClip(), false); };
    Play(GetVideoClip(), true);
}

void HotfixView::RefreshStatus() {
    std::optional<HotfixController::Progress> progress;
    if (DownloadModel& model = DownloadModel::Get(); model.State == BackgroundState::STATE_DOWNLOADING) {
        progress = {.info = model.GetDownloadStateTextType1(), .percent = model.Progress};
    } else {
        progress = _hotfixController->UpdateProcess();
    }
    // That poll may have ended the update, and with it the resources of this screen.
    if (!_hotfixController->IsRunning()) return;
    if (progress) {
        ui::SetPartText(GetTransform(), "Txt_State", progress->info);
        _currentPercent = progress->percent;
    }
    ShowProgress(_currentPercent);
}

void HotfixView::ShowDigits(float progress) {
    Show("Group_Percent/Img_P1", progress >= 1);
    Show("Group_Percent/Img_P2", progress >= 0.1f);
    const float percent = std::floor(progress * 100);
    const std::string sprites = Format("UI_jiazai_shuzi/SZ_{0}_", percent < _red2Yellwo     ? "r"
                                                                  : percent < _yellwo2Green ? "y"
                                                                                            : "g");
    SetSprite("Group_Percent/Img_P4", sprites + "%");
    int digits = static_cast<int>(percent);
    for (const char* place : {"Group_Percent/Img_P3", "Group_Percent/Img_P2", "Group_Percent/Img_P1"}) {
        SetSprite(place, sprites + std::to_string(std::exchange(digits, digits / 10) % 10));
    }
    CelebrateMilestone(percent);
}

void HotfixView::CelebrateMilestone(float percent) {
    for (unsigned i = 0; i < std::size(milestones); ++i) {
        if ((_reachedMilestones >> i & 1) != 0 || percent <= this->*milestones[i].threshold - 1) continue;
        _reachedMilestones |= 1u << i;
        SetSpine(milestones[i].animation);
        return PlaySound(milestones[i].color);
    }
}

void HotfixView::SetSprite(std::string_view part, const std::string& path) const {
    auto* sprite = _hotfixController->resManager->GetRes<engine::Sprite>("OriginPack/UI/Loading/" + path, spritesKey);
    Part<engine::Image>(part).SetSprite(Shared(sprite));
}

void HotfixView::Show(std::string_view part, bool isShown) const {
    ui::RequirePart(GetTransform(), part).Owner().SetActive(isShown);
}

}  // namespace rail::online
