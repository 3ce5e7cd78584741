/*
 * Checks that audio sources and video players advance with the frames of a headless app and end on
 * time, without real playback. Sources are polled through IsPlaying and Time, while the video
 * player reports through callbacks that the test collects in order.
 */
#include <gtest/gtest.h>

#include "engine/media/audio.h"
#include "engine/media/video_player.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(AudioSources, EndAfterTheClipUnlessTheyLoop) {
    HeadlessApp app;
    auto& source = GameObject::Create("whistle").AddComponent<AudioSource>();
    source.Play();
    EXPECT_FALSE(source.IsPlaying()) << "there is no clip";
    source.clip = MakeShared<AudioClip>();
    source.clip->length = 1;
    source.loop = true;
    source.Play();
    // 5 * 0.25 = 1.25 wraps around the clip of length 1 and leaves 0.25.
    app.Frames(5, 0.25);
    EXPECT_FLOAT_EQ(source.Time(), 0.25f);
    source.loop = false;
    app.Frames(2, 0.25);
    EXPECT_TRUE(source.IsPlaying()) << "it finishes this round";
    source.Pause();
    // These frames would take the source past its end; as it is paused at 0.75, one more frame
    // after UnPause finishes it.
    app.Frames(4, 0.25);
    source.UnPause();
    EXPECT_TRUE(source.IsPlaying());
    app.Frame(0.25);
    EXPECT_FALSE(source.IsPlaying());
}

TEST(VideoPlayers, NotifyWhenPreparedAndFinished) {
    HeadlessApp app;
    std::vector<std::string> story;
    auto& player = GameObject::Create("cinema").AddComponent<VideoPlayer>();
    player.prepared = [&] { story.emplace_back("prepared"); };
    player.endReached = [&] { story.emplace_back("end"); };
    player.error = [&](const String&) { story.emplace_back("error"); };
    player.Play();
    app.Frames(2);
    // Without a clip the player reports the error and then still the end. The exchange empties the
    // story for the second part.
    EXPECT_EQ(std::exchange(story, {}), (std::vector<std::string>{"error", "end"}));

    player.clip = MakeShared<VideoClip>();
    player.clip->length = 0.5f;
    player.Play();
    EXPECT_FALSE(player.IsPlaying());
    // 0.75 in total is more than the clip's 0.5, yet the time stops at its length and the end is
    // reported once.
    app.Frames(3, 0.25);
    EXPECT_EQ(story, (std::vector<std::string>{"prepared", "end"}));
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(player.Time(), 0.5f);
}

}  // namespace
}  // namespace rail::engine
