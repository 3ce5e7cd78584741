/*
 * Runs SoundManager on generated clips and records and measures in frames, at 60 a second, how
 * long sounds last. Assets supplies the clips and Rows the records that refer to them by address;
 * SoundTest builds a game from both, and its Play helper counts finished sounds in ends. Sounds
 * and sources are pooled, so the tests also check that a stop hands them back and that nothing of
 * one use leaks into the next.
 */
#include "ui/audio/sound.h"

#include <gtest/gtest.h>

#include "core/platform/device_helper.h"
#include "engine/tween/tweens.h"
#include "tests/ui/media_game.h"
#include "ui/audio/music.h"
#include "ui/audio/sound_behaviours.h"

namespace rail::ui {
namespace {

enum SoundId : std::int32_t {
    click = 30000001,
    cut,
    everyThird,
    bound,
    missing,
    positional,
    voice,
    randomClick,
    randomRandom,
    randomEmpty,
    randomSelf,
    delayed,
    timedLoop,
    theme,
    themeWithIntro,
    album,
    otherAlbum,
    missingAlbum,
    withoutRanges,
};

class SoundTest : public testing::Test {
protected:
    static PackedGame::Sources Assets() {
        PackedGame::Sources sources;
        MediaGame::AddSound(sources, "Click", 0.5f);
        MediaGame::AddSound(sources, "CV_Hello", 0.5f);
        MediaGame::AddSound(sources, "Horn", 4, R"("spatialBlend": 1, )");
        // Intro loops in its template while Theme doesn't. Music has to turn this round: it leaves
        // the intro after 1 s and repeats the theme.
        MediaGame::AddSound(sources, "Intro", 1, R"("loop": true, )");
        MediaGame::AddSound(sources, "Theme", 2);
        sources["Plain.prefab"] =
            R"({"components": [{"class": "Engine.AudioSource", "clip": {"asset": "Click.asset"}}]})";
        sources["Mixer.asset"] = R"({"class": "Engine.AudioMixer", "parameters": {"Music": 0}})";
        return sources;
    }
    static std::string Rows() {
        const auto row = MediaGame::Row;
        // A list of one entry makes the random choice predictable: randomRandom leads to
        // randomClick and on to click, randomSelf back to itself.
        const auto random = [&](int id, int entry) {
            return row(id, "随机音效", Format("<list><_item><sound>{0}</sound></_item></list>", entry));
        };
        // The second argument is the record's kind: 基础音效 is a basic sound, 随机音效 a random one and
        // 图鉴音乐 album music, which needs CreateBookMusic. An intervalFrame of 0 lets a test create
        // the same sound repeatedly within one frame.
        return row(click, "基础音效", "<resUrl>Click</resUrl><intervalFrame>0</intervalFrame>") +
               row(cut, "基础音效", "<resUrl>Horn</resUrl><startTime>1.5</startTime><endTime>3</endTime>") +
               row(everyThird, "基础音效", "<resUrl>Click</resUrl><intervalFrame>3</intervalFrame>") +
               row(bound, "基础音效", "<resUrl>Click</resUrl><isBindAction>True</isBindAction>") +
               row(missing, "基础音效", "<resUrl>Nothing</resUrl>") +
               row(positional, "基础音效", "<resUrl>Horn</resUrl>") +
               row(voice, "基础音效", "<resUrl>CV_Hello</resUrl><intervalFrame>0</intervalFrame>") +
               random(randomClick, click) + random(randomRandom, randomClick) + row(randomEmpty, "随机音效", "") +
               random(randomSelf, randomSelf) +
               row(delayed, "Loop音效", "<resUrl>Click</resUrl><delayStart>0.5</delayStart>") +
               row(timedLoop, "Loop音效", "<resUrl>Click</resUrl><isLoop>True</isLoop><duration>2</duration>") +
               row(theme, "BGM", "<resUrl>Theme</resUrl>") +
               row(themeWithIntro, "BGM", "<introUrl>Intro</introUrl><resUrl>Theme</resUrl>") +
               row(album, "图鉴音乐", "<resUrl>Horn</resUrl>") + row(otherAlbum, "图鉴音乐", "<resUrl>Theme</resUrl>") +
               row(missingAlbum, "图鉴音乐", "<resUrl>Nothing</resUrl>") +
               row(withoutRanges, "基础音效", "<resUrl>Plain</resUrl>");
    }

    // Needs an id for which CreateSound gives a sound. The callback is set before the start so
    // that no end goes uncounted.
    Sound& Play(std::int32_t id) {
        Sound& sound = *Ref(sounds.CreateSound(id));
        sound.SetEndCallBack([this] { ++ends; });
        sound.Play();
        return sound;
    }
    int FramesUntilEnd() {
        int frames = 0;
        // Returns at the end of whichever sound finishes first, so just one should be playing. A
        // sound that never ends gives 1000 and fails the comparison instead of hanging the run.
        for (const int before = ends; ends == before && frames < 1000; ++frames) game.app.Frame();
        return frames;
    }
    float MusicLength() { return Ref(sounds.GetBgmSource())->clip->length; }

    // Members are built in this order and destroyed in reverse: sounds needs a finished game, and
    // ends must still exist if a callback fires while game is torn down.
    int ends = 0;
    MediaGame game{Assets(), Rows()};
    SoundManager& sounds = game.sounds();
};

TEST_F(SoundTest, EndsOnItsRecordsClockAndReturnsItsSource) {
    // The 0.5 s click takes 30 frames, cut plays from 1.5 s to 3 s of the 4 s horn (90), delayed
    // waits 0.5 s before its click (60), and timedLoop repeats the click for 2 s (120).
    const std::pair<SoundId, int> cases[] = {
        {click, 30}, {cut, 90}, {delayed, 60}, {timedLoop, 120}, {randomRandom, 30}};
    for (const auto& [id, frames] : cases) {
        SCOPED_TRACE(id);
        Play(id);
        EXPECT_NEAR(FramesUntilEnd(), frames + 1, 2);
        EXPECT_EQ(sounds.BusySourceCount(), 0u);
    }
    // Sources hang under mainGO, so a single child means that one source served all five sounds in
    // turn.
    EXPECT_EQ(CBus::Instance().mainGO->GetTransform().ChildCount(), 1);
}

TEST_F(SoundTest, IsSilentUntilPlayedAndWaitsWhilePaused) {
    Sound& sound = *sounds.CreateSound(click);
    EXPECT_FALSE(sound.audioSource->IsPlaying());
    sound.Play();
    sound.Pause(true);
    game.app.Frames(100);
    EXPECT_FALSE(sound.IsStop());
    sound.Pause(false);
    game.app.Frames(35);
    EXPECT_TRUE(sound.IsStop());
}

TEST_F(SoundTest, ReturnsNullForWhatCannotBeHeard) {
    // The plus turns the enumerators into plain integers; mixed with 0 and -1, the list would have
    // no single type to deduce.
    for (const std::int32_t id : {0, -1, +missing, +randomEmpty, +album, +voice})
        EXPECT_EQ(sounds.CreateSound(id), nullptr) << id;
    // A record that leads back to itself throws instead of recursing for ever. An unknown id
    // throws too, whereas 0 and -1 give null.
    EXPECT_THROW(sounds.CreateSound(randomSelf), InvalidOperationException);
    EXPECT_THROW(sounds.CreateSound(30009999), MissingKeyException);
    GameSetting::Instance().isPlayCurrentLanguageCVOnly = false;
    EXPECT_NE(sounds.CreateSound(voice), nullptr);
}

TEST_F(SoundTest, ATemplateWithoutRangesPlaysAtVolumeAndPitchOneAndIsReportedOnce) {
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Play(withoutRanges).GetVolume(), 1);
        // Pitch isn't read directly: at 1, the 0.5 s clip ends after about 30 frames.
        EXPECT_NEAR(FramesUntilEnd(), 31, 2);
    }
    const std::size_t report = game.said.find("SoundRandomValue");
    EXPECT_NE(report, std::string::npos);
    EXPECT_EQ(game.said.find("SoundRandomValue", report + 20), std::string::npos);
}

TEST_F(SoundTest, IntervalLimitsHowOftenARecordSounds) {
    std::string heard;
    // Nothing is played here, so creating a sound is enough to start the interval: frames 0, 3 and
    // 6 get one.
    for (int frame = 0; frame < 7; ++frame, game.app.Step()) heard += sounds.CreateSound(everyThird) ? 'x' : '.';
    EXPECT_EQ(heard, "x..x..x");
}

TEST_F(SoundTest, PoolIsBoundedAndLosesNoSources) {
    std::vector<Sound*> made;
    while (Sound* sound = sounds.CreateSound(click)) made.push_back(sound);
    ASSERT_EQ(made.size(), 16u);
    made[0]->Recycle();  // never played
    // A source destroyed from outside must give its place back just like a recycled sound, so two
    // of the 16 places are free again.
    engine::GameObject::DestroyImmediate(&made[1]->audioSource->Owner());
    EXPECT_NE(sounds.CreateSound(click), nullptr);
    EXPECT_NE(sounds.CreateSound(click), nullptr);
    EXPECT_EQ(sounds.CreateSound(click), nullptr);
}

TEST_F(SoundTest, AReusedSoundForgetsItsLoopAndCallback) {
    Sound& first = Play(click);
    first.SetIsLoop(true);
    game.app.Frames(100);
    EXPECT_EQ(ends, 0);
    first.Stop();
    // The second stop must not call back again, and the reused sound is given no callback, so ends
    // stays at 1.
    first.Stop();
    game.app.Frames(2);

    Sound& second = *sounds.CreateSound(click);
    ASSERT_EQ(&second, &first);
    second.Play();
    game.app.Frames(35);
    EXPECT_TRUE(second.IsStop());
    EXPECT_EQ(ends, 1);
}

TEST_F(SoundTest, FadesOnceEvenIfTheClipEndsOrTheTweenIsKilled) {
    Sound& sound = Play(click);
    sound.delayDuration = 1;
    sound.Stop();
    game.app.Frames(20);
    EXPECT_GT(sound.GetVolume(), 0);
    EXPECT_LT(sound.GetVolume(), 1);
    // A 1 s fade takes 60 frames, 20 of them gone. The clip runs out at frame 30, yet the end must
    // come once, when the fade is done.
    EXPECT_NEAR(FramesUntilEnd(), 40, 2);
    game.app.Frames(2);

    Play(click).SetIsLoop(true);
    game.app.Frames(120);
    ASSERT_FALSE(sound.IsStop()) << "a leftover fade stopped the next use";
    sound.delayDuration = 1;
    sound.Stop();
    // No frame follows, so killing the tween must itself complete the stop and return the source.
    engine::Tweens::Get().KillAll();
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(sounds.BusySourceCount(), 0u);
}

TEST_F(SoundTest, APositionalSourceReturnsFromItsEmitter) {
    Sound& sound = Play(positional);
    engine::Transform& source = sound.audioSource->GetTransform();
    source.SetParent(&engine::GameObject::Create("Locomotive").GetTransform());
    source.SetLocalPosition({1, 2, 3});
    // Stop must take the source off the locomotive and clear its offset, or the pooled source
    // would carry both into its next use.
    sound.Stop();
    EXPECT_EQ(source.Parent(), &CBus::Instance().mainGO->GetTransform());
    EXPECT_EQ(source.LocalPosition(), engine::Vector3());
}

TEST_F(SoundTest, BindsToAnOwnerThatItMayOutlive) {
    struct Owner final : Object, SoundOwner {
        void AddBindSound(Sound&) override { ++count; }
        void RemoveBindSound(Sound&) override { --count; }
        int count = 0;
    };
    auto owner = std::make_unique<Owner>();
    Play(click).SetOwner(owner.get());
    Play(bound).SetOwner(owner.get());
    EXPECT_EQ(owner->count, 1);
    game.app.Frames(35);
    EXPECT_EQ(owner->count, 0);

    Play(bound).SetOwner(owner.get());
    // The bound sound plays on without its owner and must not call RemoveBindSound on it when it
    // ends.
    owner.reset();
    game.app.Frames(35);
    EXPECT_EQ(ends, 3);
}

TEST_F(SoundTest, TheBuiltInRecordPlaysAnyAddress) {
    sounds.PlayUISound(UISoundType::Null);
    EXPECT_EQ(sounds.BusySourceCount(), 0u);
    sounds.PlayUISound(UISoundType::BtnConfirm, -1, true, "Click");
    EXPECT_EQ(sounds.BusySourceCount(), 1u);
}

TEST_F(SoundTest, AListPlaysInTurnAndIsEmptiedAtItsEnd) {
    constexpr int unknown = 30009999;
    const auto list = MakeShared<ValueList>(std::vector<Value>{+click, unknown, +click, +click});
    sounds.PlaySoundList(list);
    // Three clips of 30 frames take about 90, so the third is sounding at 80. Had the unknown id
    // ended the list, there would be silence by then. The player empties the caller's own list,
    // hence the refill below.
    game.app.Frames(80);
    EXPECT_TRUE(sounds.IsPlayTrainSound);
    EXPECT_EQ(sounds.BusySourceCount(), 1u);
    game.app.Frames(20);
    EXPECT_FALSE(sounds.IsPlayTrainSound);
    EXPECT_TRUE(list->items.empty());

    list->items = {+click, +click};
    sounds.PlaySoundList(list);
    sounds.PlaySoundList(nullptr);
    EXPECT_EQ(sounds.BusySourceCount(), 0u);
}

TEST_F(SoundTest, MusicMovesFromItsIntroToALoop) {
    Play(themeWithIntro);
    game.app.Frames(55);
    EXPECT_EQ(MusicLength(), 1);
    game.app.Frames(10);
    EXPECT_EQ(MusicLength(), 2);
    game.app.Frames(150);
    // 215 frames are 3.58 s. Less the 1 s intro, that is 2.58 s into the 2 s theme, or 0.58 s into
    // its second round.
    EXPECT_NEAR(sounds.GetBgmSource()->Time(), 0.55, 0.05);
}

TEST_F(SoundTest, TheCurrentMusicResumesAndOtherMusicReplacesIt) {
    Sound& first = Play(theme);
    sounds.PauseBGM(true);
    game.app.Frames(5);
    EXPECT_FALSE(sounds.GetBgmSource()->IsPlaying());
    // Asking for the current music resumes it but returns null, so null is no failure here.
    EXPECT_EQ(sounds.CreateSound(theme), nullptr);
    EXPECT_TRUE(sounds.GetBgmSource()->IsPlaying());

    first.delayDuration = 0.2f;  // its fade must not silence the new music
    Play(themeWithIntro);
    game.app.Frames(30);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(sounds.GetBgmSource()->IsPlaying());
    EXPECT_EQ(sounds.GetBgmSource()->volume, 1);
}

TEST_F(SoundTest, MusicThatFadesOutCanBeAskedForAgain) {
    Sound& music = Play(theme);
    music.delayDuration = 0.2f;
    music.Stop();
    game.app.Frames(5);
    // 5 of the fade's 12 frames have passed. Music that is stopping no longer counts as current,
    // so a sound is created, and the old fade must not touch it.
    Play(theme);
    game.app.Frames(30);
    EXPECT_TRUE(sounds.GetBgmSource()->IsPlaying());
    EXPECT_EQ(sounds.GetBgmSource()->volume, 1);
}

TEST_F(SoundTest, AlbumMusicPlaysFromAGivenTimeOnePieceAtATime) {
    BookMusic& piece = *Ref(sounds.CreateBookMusic(album));
    EXPECT_EQ(piece.GetLength(), 4);
    // 500 s lies beyond the 4 s piece, so it starts at 0.
    piece.Play(500);
    EXPECT_EQ(piece.audioSource->Time(), 0);
    piece.Pause(true);
    EXPECT_FALSE(piece.audioSource->IsPlaying());
    piece.Pause(false, 3);
    EXPECT_EQ(piece.audioSource->Time(), 3);
    // Null because this piece is current already; the next is null because click is no album
    // record.
    EXPECT_EQ(sounds.CreateBookMusic(album), nullptr);
    EXPECT_EQ(sounds.CreateBookMusic(click), nullptr);

    sounds.CreateBookMusic(otherAlbum)->Play();
    EXPECT_TRUE(piece.isRecycled);
    // Unlike CreateSound, this gives an object even if the clip can't be found; Play then recycles
    // it.
    BookMusic& silent = *sounds.CreateBookMusic(missingAlbum);
    silent.Play();
    EXPECT_TRUE(silent.isRecycled);
}

TEST_F(SoundTest, ClearStopsEverythingAndDestroyRemovesTheSources) {
    for (const SoundId id : {click, delayed, timedLoop, theme}) Play(id);
    sounds.CreateBookMusic(album)->Play();
    sounds.Clear();
    EXPECT_EQ(ends, 4);
    game.app.Frames(2);
    EXPECT_EQ(CBus::Instance().GetFactory("SoundFactory")->productList().count, 0);
    sounds.Destroy();
    game.app.Frame();
    EXPECT_EQ(CBus::Instance().mainGO->GetTransform().ChildCount(), 0);
}

TEST_F(SoundTest, VolumeIsAnOffsetFromTheConfiguredLevel) {
    // The first entry names a mixer that doesn't exist and must not keep the second from being
    // applied.
    MediaGame::AddTable(
        "ConfigFactory", Make<FactoryBase>(&tables::ConfigFactory),
        MediaGame::Row(99900001, "默认设置",
                       "<bgmList><_item><audioMixerPath>Nothing</audioMixerPath></_item>"
                       "<_item><audioMixerPath>Mixer</audioMixerPath><param>Music</param><maxVolume>-7</"
                       "maxVolume></_item></bgmList>"));
    sounds.SetBGMVolumePercent(-20);
    game.Collect();
    // The argument is added to maxVolume, despite the word percent: -7 + -20 = -27.
    EXPECT_EQ(sounds.GetAudioMixer("Mixer")->GetFloat("Music"), -27);
}

TEST_F(SoundTest, ADeviceSnapshotIsPreferredToThePlatforms) {
    const auto mixer = MakeShared<engine::AudioMixer>();
    const auto snapshot = [&](const String& name) {
        auto made = MakeShared<engine::AudioMixerSnapshot>();
        made->name = name;
        made->audioMixer = mixer;
        return made;
    };
    engine::Application::Get().platform = engine::Platform::Android;
    // The name contains the model but isn't equal to it, so the match can't be a plain comparison.
    const std::string forThisDevice = "For " + DeviceHelper::GetDeviceModel();
    for (const std::string& listed : {std::string("?"), forThisDevice}) {
        auto& chooser = engine::GameObject::Create("Mix").AddComponent<SoundByDevice>();
        chooser.android = snapshot("Android");
        chooser.otherDevices = {nullptr, snapshot(listed)};
        game.app.Frame();
        EXPECT_EQ(mixer->ActiveSnapshot().Str(), listed == forThisDevice ? listed : "Android");
    }
}

TEST_F(SoundTest, HomeSoundsFadeWithDistance) {
    struct Home final : ManagerBase, HomeListener {
        const engine::Transform* ListenerTransform() const override { return &CBus::Instance().mainGO->GetTransform(); }
    };
    CBus::Instance().RegManager(Make<Home>());
    engine::GameObject& stove = engine::GameObject::Create("Stove");
    const auto& source = stove.AddComponent<engine::AudioSource>();
    stove.AddComponent<SoundDistanceAttenuation>();
    // A straight fall from 1 at distance 1 to 0 at distance 100 gives these values: (100 - 50.5) /
    // 99 = 0.5, with both ends clamped.
    for (const auto& [distance, volume] : {std::pair{50.5f, 0.5f}, {0.5f, 1}, {200, 0}}) {
        stove.GetTransform().SetPosition({distance, 0, 0});
        game.app.Frame();
        EXPECT_FLOAT_EQ(source.volume, volume);
    }
}

}  // namespace
}  // namespace rail::ui
