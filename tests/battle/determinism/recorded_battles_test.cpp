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
     .outcome = "won in 3188 steps, course 14787083178069623614, AI stream 15599912388564547716"},
    {.name = "four characters, played at random",
     .replayInfo = "xZJBcsMgDEUPo7Vn9IVAcIGeoBfoIrus2un9i7GbELApKzdMPGP5SXx9iYhITI0WuIQUE4OEwfkHevu4f90IpFQCzJIxknJUiMv"
                   "JkWseSuX6Xy"
                   "1YX9x27Got5epKjNsiqznA1WLk1Zh9SFjV8L8Zw1T+75/fN5JIoryv07L5s+iqlZ7BPZ63sSWlTLsnHc/"
                   "WdOKewXxUnA7qqtZ1k+ZP7qRyiKhZ"
                   "sbRyO74PJED6RPNWSxqIt2htmzgWDrBOOgIg1OgiknN3/KE7HCW69o4zH4Gk2wJUwZ4S0daJs/"
                   "7Ev9ztDcVtX6uOiEeZcdoZhxYNyR/raTZlVF"
                   "XDNGr+xZBY2hrx873FrrdTNE3vkrBMo+gdOxm2OIs1agnGaVA6aMXLUEXIpf9cTAlJ6jlYcqyPbev4Hw==",
     .outcome = "won in 4086 steps, course 1942890169265028358, AI stream 297598547077439046"},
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
    EXPECT_EQ(Outcome(), "won in 3188 steps, course 14787083178069623614, AI stream 3241403935926484791");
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
