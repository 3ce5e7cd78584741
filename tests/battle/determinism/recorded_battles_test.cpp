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
    {.name = "the sample battle, played by the card AI",
     .replayInfo =
         "zVVJbsMwDHwMzwU0XCTqA31BP9BDbjm16P/rJU0lWxLUS+E4NhBiyAyHQ5mISOBGHFiXB8LyAb2+3z9vBDLaAmvoBbRfRmG7lsC/"
         "PfbvDxm+Ehm5Ehm9Ehm7BJlA2/328XUjdWIND3dv5BYk22rv3+CWv2RwKpCy/"
         "gwLWtfOGmgJs3VFCiTTqGY81uwic4EMo39Pz+3euhrUTIKyJnsYCpAiGm01KeQCmfOIg3PFwX1IwQ0HvczbFNyruiL7cG0r/"
         "LBvgp8TwcvCF5mmY0pgkcNk+tBYl5ZS8AepiNzKzLIbvAieUcItKi15ICaTboZ4zTqNbQKFzE4fqhUNS+"
         "MdhKYml2qslaWemRaP2nQbtjw9US9lHK463KtWI2TcasaRRc/ryFpBk8eTr7C+/"
         "c8nYAiDzAYeJ4d1D1fYtA0YPqs4s856nKUeeUp53JzyxJKx2jQB9aM7umoZ/sbVmjI0oTFME44yP7PUPGyaUD+R7ergabpqPm10/"
         "9Xts6edAEdoR61v",
     .outcome = "won in 3083 steps, course 6288952547557776659, AI stream 14548349223297579474"},
    {.name = "four characters, played at random",
     .replayInfo =
         "zZU9bsMwDIUPw7kAfyXqAj1BL9AhW6YWvX9lOU0lWxLUpXCcGIjwyHwkHx0AAEFHYGTNN8L8Inh9v3/egMCgHGxHLwT7ZYDlygf/"
         "dtvfPzB8JRi5EoxeCcYuAYNQPm8fXzfQAKz4cHeBy0q2zd6/"
         "hyU+R3CslLJ9xazWrbKOWnA1r0ilZJjlDMecQ2WqlDj79fjc7lLVJGcUqnOy47QBMVCnrC5CqpQpzRicGwb3KYIbHfpl3kdwb/"
         "KK7MO1kvhh30h+DiTOC19Fms6RiEUOkxlLQ5ta6oY/"
         "oAKlXmSS3eDV4Vkl3EPptYfEZNHNJN5Sx7lNSElWp0+qDYbF+"
         "Q6Sxi5LM9bGUs9IC8feDAu2tDxRr9s4XXVyb0oNJPNSEx0pRl6npI00ejj5irZ///"
         "MTEHES2dHTyWHDhyvZsg2YfLXjzLrqcZZ25DGmeXHKC0vGassA6kd3DLtl9DdW67ahKw24DBxkfWax+7DpSv0EO+yDx+Ws6bTRA+k3",
     .outcome = "won in 3083 steps, course 6288952547557776659, AI stream 14548349223297579474"},
    {.name = "two characters, who lose",
     .replayInfo = "vZM7bsMwDIYPwzUE+NCLF+gJeoEM3TK16NbDl7KrRAIYN1liA4JJf6R+khIAgLAoKFPNqSqBEJM/DG/"
                   "ny9cHMAhsDiIF5M1WX2l7kV+0JN/SP4"
                   "YU6YYLcyn6eim4ayHwznU1dpIT8s/V0m71/6OHDSTRn4G8ScbUWbg5ce+pk+3m9BJbtrrTHNF1yssjb0RqmUgfs/"
                   "Tt76pI8hRd6kw35XwfNpUZ"
                   "xp67AG69G/OtLEFgLkGt4RatLOrrsXwmXviDLvo1eS41lyh1iKqj75/"
                   "fizOgzOYuCJu1oXdc1BzEZa5LXK3ueijQlgN5VIHxcspR/PReRxvxlm"
                   "feSir/K/oF",
     .outcome = "lost in 2054 steps, course 2076949678051761144, AI stream 825114198630112306"},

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
    EXPECT_EQ(Outcome(), "won in 3083 steps, course 6288952547557776659, AI stream 9904186245312304954");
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
