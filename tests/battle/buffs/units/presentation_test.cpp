/*
 * Runs buffs that show or play something in a duel and compares what was shown, played and asked
 * of the screen with literal text. Records are built from column strings, Give puts a buff on the
 * foe and Take on the hero, and TakeShown hands over the log gathered so far and empties it.
 * Screen writes the calls it receives into asked, so the order of plays, fades and closes can be
 * read back, and a video lasts until the test itself calls finishVideo.
 */
#include "battle/buffs/units/presentation.h"

#include <gmock/gmock.h>

#include <set>

#include "battle/levels/level_manager.h"
#include "battle/view/battle_screen.h"
#include "core/frame/oef.h"
#include "engine/platform/player_prefs.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class PresentationBuffs : public BuffDuel {
protected:
    struct Screen final : BattleScreen {
        // Only a call that brings a callback replaces finishVideo, so a later play without one
        // leaves the earlier callback for the test to run.
        bool PlaySkillVideo(const String& path, bool, std::function<void()> onComplete) override {
            asked += Format("play {0} ", path);
            if (onComplete) finishVideo = std::move(onComplete);
            return true;
        }
        // The fade completes inside the call, so whatever waits for it follows in the same step.
        void SkillVideoFade(std::int32_t frames, float to, float, std::function<void()> onComplete) override {
            asked += Format("fade({0},{1}) ", frames, to);
            if (onComplete) onComplete();
        }
        void CloseSkillVideo() override { asked += "close "; }
        void AddEnergyBarEffectTop(EffectBase&) override { asked += "top "; }

        std::string asked;
        std::function<void()> finishVideo;
    };

    // The battle has to end in this body, because screen is destroyed right after it while the
    // peers may still point to it.
    ~PresentationBuffs() override { End(); }
    void UseScreen() { const_cast<BattlePeers&>(Peers()).screen = &screen; }
    // Five entries of 10 points, of which the tests expect four to hit: those of frames 1, 3, 3
    // and 10, 40 points in all. The entry of frame 0 adds nothing, and the two of frame 3 must
    // both arrive. The fade-in of -1 frames reaches the screen as 0.
    std::int32_t Video() {
        return Lasting("BuffSkillVideo",
                       "videoPath=cut loopVideoPath=still fadeInFrame=-1 fadeOutFrame=4 buffList=[{0} frame=0; "
                       "{0} frame=1; {0} frame=3; {0} frame=3; {0} frame=10]",
                       Points(10));
    }

    Screen screen;
};

TEST_F(PresentationBuffs, AnEffectIsPlacedByItsPointAndTurnedByTheUnitOrTheAttack) {
    const std::int32_t spark = Effect("spark");
    const double centre = static_cast<double>(Peers().levels->GetFightAreaCenterX_SN()) / 10000;
    // The foe stands at x = 5 facing left, so an offset of 1 gives 4, or 6 when the attack's
    // direction to the right is used. GetHit and Top raise the offset of 0.5 by 1 and 2 metres.
    // Effect ignores both the unit and the offsets, and BattleCenter starts from the level instead
    // of the unit.
    const std::pair<const char*, std::string> cases[] = {
        {"effectPointType=Origin", "4 0.5 -3"}, {"effectPointType=Origin isUseSnapshotDirection=true", "6 0.5 -3"},
        {"effectPointType=GetHit", "4 1.5 -3"}, {"effectPointType=Top", "4 2.5 -3"},
        {"effectPointType=Effect", "0 0 0"},    {"effectPointType=BattleCenter", Format("{0} -2 0", centre + 1)},
    };
    for (const auto& [columns, place] : cases) {
        Give(Row("BuffEffect", "effectId={0} offsetX=1 offsetY=0.5 {1}", spark, columns));
        EXPECT_EQ(TakeShown(), Format("spark at {0} owned\n", place)) << columns;
    }

    // The pick must not touch the counted random stream, hence 0 draws over 60 uses, and the set
    // shows that both entries came up with their own offsets.
    const std::int32_t any = Row("BuffRandomEffect", "randomEffectList=[{0} offsetX=1; {1}]", spark, Effect("dust"));
    std::set<std::string> shown;
    EXPECT_EQ(DrawsIn([&] {
                  for (int i = 0; i < 60; ++i) Give(any), shown.insert(TakeShown());
              }),
              0);
    EXPECT_THAT(shown, testing::ElementsAre("dust at 5 0 -3 owned\n", "spark at 6 0 -3 owned\n"));
}

TEST_F(PresentationBuffs, AGrowingEffectLeavesItsFinalScaleForLaterBuffs) {
    Snapshot& snapshot = NewSnapshot();
    Give(Lasting("BuffScaleEffect", "initScale=1 scalePreFrame=0.01 tag=Size"), snapshot);
    // The value is read without a Step in between, so the final scale is stored when the buff is
    // given and not when the growth ends. 2'0000 is a scale of 2: growing from 1 by 0.01 takes 100
    // frames.
    EXPECT_EQ(snapshot.GetValueSN("Size", true), 2'0000);
}

TEST_F(PresentationBuffs, TheBarEffectRestartsWhenRenewedAndEndsWithTheBuff) {
    UseScreen();
    const std::int32_t glow =
        Row("BuffPowerEffect", "durationFrame=2 isAbovePowerBar=true effectId={0}", Effect("glow"));
    // Renewing ends the first glow before the second starts, and each start is attached to the bar
    // anew, hence two of everything in the expected texts.
    Take(glow), Take(glow);
    Step(4);
    EXPECT_EQ(TakeShown(), "glow\nglow ends\nglow\nglow ends\n");
    EXPECT_EQ(screen.asked, "top top ");
}

TEST_F(PresentationBuffs, AnotherBuffsLastingEffectIsReplacedAtOnce) {
    const std::int32_t burn = Lasting("BuffSustain", "buffEffectByLevel=[level=1 effectIdFirst={0}]", Effect("red"));
    Give(burn);
    TakeShown();
    // No step passes before the check: the red effect ends and the blue one starts inside this
    // call.
    Give(Lasting("BuffChangeSustainEffect", "buffId={0} sustainEffectId={1}", burn, Effect("blue")));
    EXPECT_THAT(TakeShown(), testing::StartsWith("red ends\nblue at"));

    const std::int32_t tint = Lasting("BuffChangeUnitColor", "r=255 g=0 b=0 aNormalize=0.5");
    Give(tint);
    // The colour is multiplied by its alpha: red 255 is 1, times 0.5 gives 0.5.
    EXPECT_EQ(dynamic_cast<BuffChangeUnitColor&>(*Held(tint)).Tint(), engine::Color(0.5f, 0, 0, 0.5f));
}

TEST_F(PresentationBuffs, ALoopingSoundIsStoppedAtTheEndOnlyWhenItsRecordSays) {
    for (const bool isStop : {false, true}) {
        Give(Row("BuffSoundLoop", "durationFrame=2 soundId=7 duration=0.5 isStop={0}", isStop));
        Step(5);
        EXPECT_EQ(TakeShown(), isStop ? "sound 7\nsound 7 fades for 0.5 s\n" : "sound 7\n");
    }
}

TEST_F(PresentationBuffs, AVideoHoldsTheBattleAndGivesEachTimedBuffOnce) {
    UseScreen();
    const std::int32_t video = Video();
    // The second round shows that nothing of the first use is left in the buff, the screen or the
    // hold.
    for (int use = 0; use < 2; ++use) {
        const std::int32_t frame = control().GetBattleFrame();
        const std::int64_t before = Hp(*hero);
        Take(video);
        // Buffs are given by the video's own count of frames while the battle frame stands still;
        // the remaining one follows after finishVideo.
        EXPECT_THAT(HitSteps(*hero, 5), testing::ElementsAre(1, 3, 3));
        EXPECT_EQ(control().GetBattleFrame(), frame);
        screen.finishVideo();
        Step(20);
        EXPECT_EQ(before - Hp(*hero), 40);
        EXPECT_EQ(control().GetBattleFrame(), frame + 20);
        EXPECT_EQ(std::exchange(screen.asked, {}), "play cut fade(0,1) play still fade(4,0) close ");
    }
}

TEST_F(PresentationBuffs, AVideoGivesTheSameBuffsWithoutAScreenButNoneWhenSwitchedOff) {
    Take(Video());
    EXPECT_EQ(HitSteps(*hero, 20).size(), 4u);
    EXPECT_FALSE(OEF::Instance().isEffectPause);
    // The setting stays at 1 for the rest of the test, so the arena battle below runs with videos
    // switched off too.
    engine::PlayerPrefs::Get().SetInt("battleVideo", 1);
    Take(Video());
    EXPECT_EQ(HitSteps(*hero, 20).size(), 0u);

    // The other phone of an arena battle may show it.
    Start(Level({Wave({Enemy()})}, "", "ArenaLevel"), {Hero()});
    RunTo(BattleControlManager::State::Fight);
    // Start has set up another battle, so the hero has to be fetched again before it is used.
    hero = &Ally();
    UseScreen();
    Take(Video());
    EXPECT_EQ(HitSteps(*hero, 20).size(), 4u);
    EXPECT_EQ(screen.asked, "");
}

TEST_F(PresentationBuffs, AVideoInBulletTimeWaitsUntilTheUnitsHaveTakenTheirPartOfTheStep) {
    control().SetBulletTimeActive(true);
    RunUntil([&] { return control().IsStepSkipped(); });
    const std::int64_t before = Hp(*hero);
    Take(Video());
    // The loop condition is checked before every step, so it covers just the skipped steps of
    // bullet time, in which no part of the video's damage may arrive.
    for (; control().IsStepSkipped(); Step()) ASSERT_EQ(Hp(*hero), before);
    Step(2);
    EXPECT_EQ(before - Hp(*hero), 40);
}

TEST_F(PresentationBuffs, ASecondVideoGivesItsBuffsAtOnceAndLeavesTheHoldToTheFirst) {
    UseScreen();
    const std::int64_t before = Hp(*hero);
    Take(Video());
    Take(Video());
    // The second video does not wait for its frames: all 40 points fall within Take. The first
    // still holds the battle and pays its own 40 on finishing, which makes 80.
    EXPECT_EQ(before - Hp(*hero), 40);
    EXPECT_TRUE(OEF::Instance().isEffectPause);
    screen.finishVideo();
    EXPECT_EQ(before - Hp(*hero), 80);
    EXPECT_FALSE(OEF::Instance().isEffectPause);
}

TEST_F(PresentationBuffs, TheBattleEndsBehindTheVideoOfTheFinishingBlow) {
    UseScreen();
    Take(Video());
    Kill(*foe);
    screen.finishVideo();
    RunToEnd();
    // Neither the fade-out nor close is asked for, so the looping picture is still up when the
    // battle ends.
    EXPECT_EQ(screen.asked, "play cut fade(0,1) play still ");
}

}  // namespace
}  // namespace rail::battle
