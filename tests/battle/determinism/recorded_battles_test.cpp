// The same replay string must give the same battle in every build, with every compiler and on every machine. When a
// change of the rules or of the sample tables is meant to alter these battles, copy the new values from the failures.

#include <gmock/gmock.h>

#include "battle/flow/battle_data.h"
#include "battle/teams/team_data.h"
#include "core/settings/game_setting.h"
#include "tests/battle/determinism/battle_digest.h"
#include "tests/battle/sample_battle.h"
#include "tests/core/started_game.h"

namespace rail::battle {
namespace {

struct Recording {
    const char* name;
    const char* replayInfo;
    const char* outcome;
};

constexpr Recording recordings[] = {
{"a","",""},//RECORDINGS
};

class RecordedBattles : public testing::Test, public SampleBattle {
protected:
    RecordedBattles() {
        beforeLoading = [this] { digest.Start(); };
    }

    std::string Outcome() {
        const bool isWin = RunToEnd().isWin;
        EXPECT_EQ(errors, "");
        return Format("{0} in {1} steps, course {2}, AI stream {3}", isWin ? "won" : "lost", digest.StepCount(),
                      digest.Course(), digest.AiStream());
    }
    std::string OutcomeOf(const Recording& recording) {
        StartPlayback(recording.replayInfo);
        return Outcome();
    }

    BattleDigest digest;
};

TEST_F(RecordedBattles, TheCardAIPlaysTheSameBattleFromTheSameSeed) {
    StartAutomatic();
    EXPECT_EQ(Outcome(), "LIVE");
    std::cout << "REC " << replays().replay.Serialize() << "\n";
}

TEST_F(RecordedBattles, AreTheSameFromTheFirstToTheTenthInAProcessAndAtEverySpeed) {
    const std::int32_t speeds[] = {1, 1, 1, 2, 3, 7, 60, 1000, 4, 1};
    for (std::size_t i = 0; i < std::size(speeds); ++i) {
        const Recording& recording = recordings[i % std::size(recordings)];
        GameSetting::Instance().processSpeed = speeds[i];
        EXPECT_EQ(OutcomeOf(recording), recording.outcome) << recording.name << ", at speed " << speeds[i];
    }
}

TEST_F(RecordedBattles, AreTheSameWhenNoProductIsEverReused) {
    for (const Recording& recording : recordings) {
        StartPlayback(recording.replayInfo);
        RunUntil([] {
            EmptyPools();
            return IsOver();
        });
        EXPECT_EQ(Outcome(), recording.outcome) << recording.name;
    }
}

TEST(RecordedBattleInTheScene, HasTheResultThatItHasWithoutViews) {
    const auto result = [] { return BattleFixture::team().battleData().result().GetJson(); };
    std::string withoutViews;
    {
        SampleBattle battle;
        battle.StartPlayback(recordings[0].replayInfo);
        battle.RunToEnd();
        withoutViews = result();
    }
    StartedGame game;
    CBus& bus = game.Start("require('BattleFormula') require('CommonTips') require('PlayerData') return '1'");
    bus.Get<ReplayManager>("ReplayManager").SetReplay(recordings[0].replayInfo, nullptr);
    bus.ChangeScene("Battle");
    ASSERT_TRUE(game.Reach("Battle"));
    for (int frame = 0; frame < 20000 && !SampleBattle::IsOver(); ++frame) game.app.Frames(1);
    EXPECT_EQ(result(), withoutViews);
    EXPECT_EQ(game.faults, "");
}

}  // namespace
}  // namespace rail::battle
