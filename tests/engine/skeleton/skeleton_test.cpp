/*
 * Plays small motions on a hand-built three-bone figure and checks poses, completion events,
 * crossfades and skins. The player builds its skeleton from the data in Initialize; after that,
 * tracks choose the motions and Update moves time and applies the result to the bones. Most tests
 * read the place of the flag bone, which depends on body and arm too, so one short string shows
 * the whole chain. The last test puts the same data on a game object and looks at the renderer's
 * bounds.
 */
#include "engine/skeleton/skeleton.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

using Story = std::vector<std::string>;

Shared<Attachment> MakePicture(std::string_view name) {
    auto picture = MakeShared<Attachment>();
    picture->name = name;
    picture->size = {2, 2};
    return picture;
}

// A signalman whose arm, at height 1, holds a flag at 1 to the right.
Shared<SkeletonData> MakeSignalman() {
    auto data = MakeShared<SkeletonData>();
    data->name = "signalman";
    data->bones = {{.name = "body", .parent = ""},
                   {.name = "arm", .parent = "body", .position = {0, 1}},
                   {.name = "flag", .parent = "arm", .position = {1, 0}}};
    // Skins refer to slots by their index here: 0 is the hand, 1 the head, which starts with
    // nothing attached.
    data->slots = {{.name = "hand", .bone = "flag", .attachment = "flag"},
                   {.name = "head", .bone = "body", .attachment = ""}};
    const auto common = MakeShared<Skin>("default");
    common->Set(0, "flag", MakePicture("flag"));
    common->Set(0, "lamp", MakePicture("lamp"));
    // Winter replaces the flag but has no lamp, so a lookup of the lamp has to fall back to the
    // default skin.
    const auto winter = MakeShared<Skin>("winter");
    winter->Set(0, "flag", MakePicture("snowy flag"));
    data->skins = {common, winter};

    // Turns the arm from 0 to 90 degrees within a second and swaps the flag for the lamp half way.
    // At the end the flag bone lies above the arm, at (0, 2) instead of (1, 1).
    const auto wave = MakeShared<SkeletonMotion>();
    wave->name = "wave";
    wave->length = 1;
    wave->bones = {{.bone = "arm",
                    .move = BoneMove::Rotate,
                    .keys = {{.time = 0, .value = {0, 0}}, {.time = 1, .value = {90, 0}}}}};
    wave->slots = {{.slot = "hand", .keys = {{.time = 0.5f, .attachment = "lamp"}}}};
    const auto step = MakeShared<SkeletonMotion>();
    step->name = "step";
    step->length = 0.5f;
    step->bones = {{.bone = "body", .move = BoneMove::Translate, .keys = {{.time = 0, .value = {4, 0}}}}};
    // Has neither a length nor keys, for the case where a motion is over as soon as it starts.
    const auto pose = MakeShared<SkeletonMotion>();
    pose->name = "pose";
    data->motions = {wave, step, pose};
    return data;
}

class Signalman : public testing::Test {
protected:
    Signalman() {
        player.data = MakeSignalman();
        player.Initialize(Overwrite::No);
    }
    // Gives the position of bone 2, the flag, in hundredths, so (1, 1) reads "100 100".
    std::string Flag() {
        const Vector2 place = player.GetSkeleton().PoseOf(2).position;
        return std::to_string(std::lround(place.x * 100)) + " " + std::to_string(std::lround(place.y * 100));
    }

    SkeletonPlayer player;
};

TEST_F(Signalman, AdvancesOnlyOnUpdateInEitherDirection) {
    EXPECT_EQ(Flag(), "100 100");
    player.Tracks().Set(0, "wave", false);
    player.Update(1);
    EXPECT_EQ(Flag(), "0 200");
    player.Update(-1);
    EXPECT_EQ(Flag(), "100 100");
    // A deferred update leaves the pose alone but its time is kept: this half second and the next
    // one together bring the wave to its end. The switch is static, so it has to be turned off
    // again for the other tests.
    SkeletonPlayer::deferUpdates = true;
    player.Update(0.5f);
    EXPECT_EQ(Flag(), "100 100");
    SkeletonPlayer::deferUpdates = false;
    player.Update(0.5f);
    EXPECT_EQ(Flag(), "0 200");
    EXPECT_THROW(player.Tracks().Set(0, "fly", true), ArgumentException);
    // The new scale shows in the pose only after the next Update, which also takes the wave back
    // to its start, giving (-1, 1).
    player.GetSkeleton().scale = {-1, 1};
    EXPECT_EQ(Flag(), "0 200");
    player.Update(-1);
    EXPECT_EQ(Flag(), "-100 100") << "turned round";
}

TEST_F(Signalman, CompletesEachLoopAndPlaysTheQueuedAnimation) {
    Story story;
    SkeletonTracks& tracks = player.Tracks();
    tracks.complete = [&](const Shared<TrackEntry>& entry) { story.push_back(entry->motion->name.Str()); };
    tracks.Set(0, "step", true);
    // With a length of 0.5, 1.6 seconds pass the ends at 0.5, 1.0 and 1.5, and one update reports
    // all three.
    player.Update(1.6f);
    EXPECT_EQ(std::exchange(story, {}), (Story{"step", "step", "step"}));
    tracks.Add(0, "wave", false);
    // Time reaches 2.1, so the round that ends at 2.0 completes once more before the wave takes
    // over.
    player.Update(0.5f);
    EXPECT_EQ(std::exchange(story, {}), (Story{"step"}));
    EXPECT_EQ(tracks.Current(0)->motion->name, "wave") << "after the round that was under way";
    player.Update(5);
    // A motion that does not loop stays on its last pose and must not complete a second time.
    player.Update(5);
    EXPECT_EQ(story, (Story{"wave"}));
}

TEST_F(Signalman, CompletesWhatHasNoLengthOnce) {
    int ends = 0;
    SkeletonTracks& tracks = player.Tracks();
    tracks.complete = [&](const Shared<TrackEntry>&) { ++ends; };
    // A looping motion without length could complete endlessly within one update, and an empty
    // entry has no motion to measure, yet one completion is expected from each start.
    const std::function<void()> starts[] = {
        [&] { tracks.Set(0, "pose", false); },
        [&] { tracks.Set(0, "pose", true); },
        [&] { tracks.SetEmpty(0, 1); },
        [&] { tracks.Add(0, "pose", false); },
    };
    for (const auto& start : starts) {
        start();
        player.Update(0.1f);
        player.Update(0.1f);
        EXPECT_EQ(std::exchange(ends, 0), 1);
    }
}

TEST_F(Signalman, LoopsForDays) {
    const Shared<TrackEntry> entry = player.Tracks().Set(0, "wave", true);
    // A million seconds is a whole number of rounds of this one-second motion. Floats of that size
    // are 1/16 apart and would swallow steps of 1/60, so the time needs a finer type.
    entry->time = 1e6;
    for (int i = 0; i < 60; ++i) player.Update(1 / 60.0f);
    player.Update(1 / 3.0f);
    EXPECT_NEAR(entry->Progress(), 1 / 3.0f, 1e-4);
}

TEST_F(Signalman, CrossfadesBetweenAnimations) {
    player.Tracks().Set(0, "wave", false);
    player.Update(1);
    // Fades over one second from the wave's 90 degrees to the setup pose. Half way the arm stands
    // at 45 degrees, so the flag is at (0.71, 1.71).
    player.Tracks().SetEmpty(0, 1);
    player.Update(0.5f);
    EXPECT_EQ(Flag(), "71 171") << "the arm has come down half the way";
    player.Update(0.5f);
    EXPECT_EQ(Flag(), "100 100");
}

TEST_F(Signalman, SkinsOverrideTheDefaultSkin) {
    Skeleton& figure = player.GetSkeleton();
    EXPECT_EQ(figure.GetAttachment(0)->name, "flag");
    figure.SetSkin("winter");
    EXPECT_EQ(figure.GetAttachment(0)->name, "snowy flag");
    EXPECT_EQ(figure.GetAttachment(1), nullptr);
    EXPECT_THROW(figure.SetSkin("summer"), ArgumentException);

    player.Tracks().Set(0, "wave", false);
    // The key at 0.5 is still ahead, so the slot shows its setup attachment "flag" as the winter
    // skin draws it; at 0.8 the key has named the lamp.
    player.Update(0.4f);
    EXPECT_EQ(figure.GetAttachment(0)->name, "snowy flag");
    player.Update(0.4f);
    EXPECT_EQ(figure.GetAttachment(0)->name, "lamp") << "from the default skin";
}

TEST_F(Signalman, StandsStillOnceItsDataIsUnloadedAndIsNotBuiltFromIt) {
    player.Tracks().Set(0, "wave", true);
    // Ends the data while a motion is playing: the next update has to cope without it, and
    // building again leaves the player invalid.
    player.data->End();
    player.Update(0.7f);
    EXPECT_EQ(player.Find(), nullptr);
    player.Initialize(Overwrite::Yes);
    EXPECT_FALSE(player.IsValid() || player.data);
}

TEST(SkeletonAnimations, GiveTheRendererTheirShape) {
    const HeadlessApp app;
    GameObject& object = GameObject::Create("signalman");
    auto& renderer = object.AddComponent<MeshRenderer>();
    object.AddComponent<SkeletonAnimation>().player.data = MakeSignalman();
    object.GetComponent<SkeletonAnimation>()->player.Initialize(Overwrite::Yes);
    // The flag bone rests at (1, 1) and carries a picture of 2 by 2, which gives that centre and
    // half sizes of 1. No frame has run, so the shape is there right after Initialize.
    EXPECT_EQ(renderer.GetBounds(), (Bounds{{1, 1, 0}, {1, 1, 0}}));
}

}  // namespace
}  // namespace rail::engine
