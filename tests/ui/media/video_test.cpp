#include <gtest/gtest.h>

#include "engine/render/graphics.h"
#include "engine/ui/rect_transform.h"
#include "tests/ui/media_game.h"
#include "ui/audio/sound.h"
#include "ui/media/ui_video.h"
#include "ui/media/ui_visual_music.h"
#include "ui/media/video_manager.h"

namespace rail::ui {
namespace {

using engine::GameObject;

class VideoTest : public testing::Test {
protected:
    static constexpr int theme = 30000001, otherTheme = 30000002;

    VideoTest() {
        CBus::Instance().RegManager(Make<VideoManager>());
        CBus::Instance().InitParams();
        game.sounds().CreateSound(theme)->Play();
    }
    static PackedGame::Sources Assets() {
        PackedGame::Sources sources{
            {"Film.asset", R"({"class": "Engine.VideoClip", "width": 1280, "height": 720, "length": 2})"},
            {"UI/Guidance/videoImage.prefab", R"({"name": "Video", "components": [{"class": "Engine.RectTransform"},
                {"class": "Engine.RawImage"}, {"class": "Engine.VideoPlayer"}, {"class": "UIVideo"}]})"},
        };
        MediaGame::AddSound(sources, "Theme", 60);
        return sources;
    }
    static VideoManager& Videos() { return CBus::Instance().Get<VideoManager>(); }
    UIVideo& AddVideo() {
        const auto& prefab = *game.resources().GetRes<GameObject>("UI/Guidance/videoImage", canvas);
        return *GameObject::Instantiate(prefab, &canvas.GetTransform()).GetComponent<UIVideo>();
    }
    bool IsMusicPlaying() { return game.sounds().GetBgmSource()->IsPlaying(); }
    std::function<void()> Note(const char* what) {
        return [this, what] { calls += what; };
    }
    void ExpectNothingLeft() {
        game.app.Frames(2);
        EXPECT_EQ(canvas.GetTransform().ChildCount(), 0);
        EXPECT_EQ(engine::Graphics::Get().TemporariesInUse(), 0);
        EXPECT_TRUE(IsMusicPlaying());
    }

    std::string calls;
    MediaGame game{Assets(), MediaGame::Row(theme, "BGM", "<resUrl>Theme</resUrl>") +
                                 MediaGame::Row(otherTheme, "BGM", "<resUrl>Theme</resUrl>")};
    GameObject& canvas = GameObject::Create("Canvas");
};

TEST_F(VideoTest, PreparesPlaysAndHidesItselfWithTheMusicPausedBetween) {
    UIVideo& video = AddVideo();
    video.Play("Film", {.isStopBGM = true,
                        .completeCallBack = Note("over "),
                        .isActiveAfterPrepared = true,
                        .prepareCallBack = Note("ready ")});
    EXPECT_EQ(video.GetRawImg()->GetColor().a, 0);
    game.app.Frames(110);
    EXPECT_EQ(calls, "ready ");
    EXPECT_EQ(video.GetRawImg()->GetColor().a, 1);
    EXPECT_EQ(video.GetRawImg()->MainTexture()->Width(), 1280);
    EXPECT_FALSE(IsMusicPlaying());
    game.app.Frames(20);
    EXPECT_EQ(calls, "ready over ");
    EXPECT_FALSE(video.IsActive());
    EXPECT_TRUE(IsMusicPlaying());
}

TEST_F(VideoTest, PlayingAgainStartsOverUnlessTheVideoIsKept) {
    UIVideo& video = AddVideo();
    for (const bool isKept : {false, false, true}) {
        video.IsNotRelease = isKept;
        video.Play("Film", {.isLoop = true, .completeCallBack = Note("over "), .prepareCallBack = Note("ready ")});
        game.app.Frames(150);
    }
    EXPECT_EQ(calls, "ready ready ");
    EXPECT_EQ(engine::Graphics::Get().TemporariesInUse(), 1);
}

TEST_F(VideoTest, TheMusicReturnsWhenTheVideoIsHiddenBeforeItsEnd) {
    UIVideo& video = AddVideo();
    video.Play("Film", {.isLoop = true, .isStopBGM = true});
    game.app.Frames(10);
    EXPECT_FALSE(IsMusicPlaying());
    video.SetActive(false);
    EXPECT_TRUE(IsMusicPlaying());
    video.Play("Film", {.isLoop = true, .isStopBGM = true});
    EXPECT_TRUE(IsMusicPlaying()) << "it is still hidden";
    video.SetActive(true);
    game.app.Frames(5);
    EXPECT_FALSE(IsMusicPlaying());
}

TEST_F(VideoTest, TheMusicWaitsForTheLastVideoAndForNoHiddenOne) {
    UIVideo &first = AddVideo(), &second = AddVideo();
    first.IsNotRelease = true;
    for (UIVideo* video : {&first, &second}) video->Play("Film", {.isLoop = true, .isStopBGM = true});
    game.app.Frames(5);
    second.VideoOver();
    EXPECT_FALSE(IsMusicPlaying());
    game.sounds().CreateSound(otherTheme)->Play();
    EXPECT_FALSE(IsMusicPlaying());
    first.SetActive(false);
    EXPECT_TRUE(IsMusicPlaying());
    first.SetActive(true);
    game.app.Frames(5);
    EXPECT_FALSE(IsMusicPlaying()) << "the kept video goes on";

    Videos().Play("Film", {});
    CBus::Instance().IsClearing = true;  // the scene is left
    Videos().Clear();
    GameObject::DestroyImmediate(&first.Owner());
    CBus::Instance().IsClearing = false;
    EXPECT_TRUE(IsMusicPlaying());
}

TEST_F(VideoTest, AKeptVideoAnswersEachCallerOnce) {
    UIVideo& video = AddVideo();
    video.IsNotRelease = true;
    for (const char* caller : {"first ", "second "}) {
        video.SetActive(true);
        video.Play("Film", {.completeCallBack = Note(caller)});
        game.app.Frames(150);
    }
    EXPECT_EQ(calls, "first second ");
}

TEST_F(VideoTest, AVideoThatIsPausedWhileItPreparesWaits) {
    UIVideo& video = AddVideo();
    video.Play("Film", {.completeCallBack = Note("over ")});
    video.Pause();
    game.app.Frames(150);
    EXPECT_EQ(calls, "");
    video.PlayAgain();
    game.app.Frames(150);
    EXPECT_EQ(calls, "over ");
}

TEST_F(VideoTest, AMissingClipIsNamedAndCompletesAtOnce) {
    AddVideo().Play("Lost", {.isLoop = true, .completeCallBack = Note("over ")});
    EXPECT_EQ(calls, "over ");
    EXPECT_TRUE(game.Said("Lost"));
}

TEST_F(VideoTest, FadesInEqualStepsWhileTheGameIsPaused) {
    UIVideo& video = AddVideo();
    OEF::Instance().SetSysPause(true);
    video.DoFade(0, 0.5f, 1, Note("set "));
    video.DoFade(2, 1, -1, Note("faded "));
    std::vector<float> alphas;
    for (int i = 0; i < 4; ++i, game.app.Step()) alphas.push_back(video.GetRawImg()->GetColor().a);
    EXPECT_EQ(alphas, (std::vector<float>{0.5f, 0.75f, 1, 1}));
    EXPECT_EQ(calls, "set faded ");
}

TEST_F(VideoTest, ScalesThePictureAsItsTemplateAsks) {
    struct Battle final : ManagerBase, SkillVideoScreen {
        std::optional<engine::Vector2> BattleScreenSize() const override { return engine::Vector2{1920, 1440}; }
    };
    CBus::Instance().RegManager(Make<Battle>());
    GameSetting::Instance().sceneWidth = 640;
    GameSetting::Instance().sceneHeight = 1080;
    const std::pair<bool UIVideo::*, float> cases[] = {{&UIVideo::isSkip, 1},
                                                       {&UIVideo::IsResize, 0.5f},
                                                       {&UIVideo::IsResizeHeight, 1.5f},
                                                       {&UIVideo::IsBattleSkillVideo, 2}};
    for (const auto& [setting, scale] : cases) {
        UIVideo& video = AddVideo();
        video.*setting = true;
        video.Play("Film", {});
        EXPECT_EQ(video.Rect().GetRect().Size(), (engine::Vector2{1280, 720}));
        EXPECT_EQ(video.Rect().LocalScale().x, scale);
    }
}

TEST_F(VideoTest, AFullScreenVideoPausesTheGameForItsWindowAndEndsByCount) {
    Videos().Play("Film", {.callback = Note("over"),
                           .fadeInFrame = 1,
                           .fadeOutFrame = 1,
                           .duration = 6,
                           .pauseFrame = 3,
                           .pauseStartFrame = 2});
    game.app.Frame();  // prepares
    std::string steps;
    for (int i = 0; i < 10; ++i) {
        game.app.Step();
        steps += !calls.empty() ? 'e' : OEF::Instance().IsSysPause() ? 'P' : '.';
    }
    EXPECT_EQ(steps, "...PPP..ee");

    OEF::Instance().SetSysPause(true);
    ExpectNothingLeft();
    EXPECT_TRUE(OEF::Instance().IsSysPause()) << "somebody else's pause";
    EXPECT_EQ(calls, "over");
}

TEST_F(VideoTest, EveryFullScreenVideoCallsBackOnce) {
    Videos().Play("Lost", {.callback = Note("missing ")});
    Videos().Play("Film", {.callback = Note("replaced ")});
    Videos().Play("Film", {.callback = Note("ended "), .pauseFrame = 1000});
    game.app.Frames(130);
    EXPECT_FALSE(OEF::Instance().IsSysPause());
    canvas.name = "Gone";
    Videos().Play("Film", {.callback = Note("no canvas")});
    EXPECT_EQ(calls, "missing replaced ended no canvas");
    ExpectNothingLeft();
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("film.asset"));
}

TEST_F(VideoTest, MusicBarsFollowTheSpectrumAndRestAfterwards) {
    std::vector<engine::RectTransform*> bars;
    for (int i = 0; i < 8; ++i)
        bars.push_back(&GameObject::Create("Bar", canvas.GetTransform()).AddComponent<engine::RectTransform>());
    engine::AudioSource& source = *game.sounds().GetBgmSource();
    source.clip->frequency = 12800;  // 100 Hz per band
    source.clip->tones = {{600, 0.1f}};
    canvas.AddComponent<UIVisualMusic>().Visual(&source);
    game.app.Frames(3);
    EXPECT_EQ(bars[0]->SizeDelta().y, 10);
    EXPECT_NEAR(bars[6]->SizeDelta().y, 90.2, 0.1);
    game.sounds().PauseBGM(true);
    game.app.Frames(2);
    EXPECT_EQ(bars[6]->SizeDelta().y, 100);
}

}  // namespace
}  // namespace rail::ui
