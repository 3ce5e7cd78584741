// The same replay string must give the same battle in every build, with every compiler and on every machine. When a
// change of the rules or of the sample tables is meant to alter these battles, copy the new values from the failures.

#include <gmock/gmock.h>

#include <algorithm>
#include <random>

#include "battle/flow/battle_data.h"
#include "battle/teams/team_data.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "tests/battle/determinism/battle_digest.h"
#include "tests/battle/determinism/random_buffs.h"
#include "tests/battle/sample_battle.h"
#include "tests/battle/view/touched_battle.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

// One replay string and the text that Outcome must give for it. The tests also pick recordings by
// index, so their order matters.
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
         "zVVLstMwEDyM1qma/+cCnIALsHg7VlDcn7GDYymWjVc8kjhVkqY1rZ4eubXWBE0aanA0AoT6YPvy7fvPj4atFgCeUw+sMdejDdZv"
         "Tfyzv+dvI0PLYKHyP5CRZUArnfx0MvosE9Xjn0cG2vo8TbTYSvTPYK3bgxXB2kNWX+0r6y6Fo+R9ctmXvDY5DWfIfbL2pwh9RsMm"
         "iyFOcKY97sFCgVuarbh+xBlxfxoGNykT8JpwEl6Lfbi4c61qz89RJ0CzfbIMRsL2Rk/jCHOyXj3WAIVzehHeZ0FxXix9JnYij6RY"
         "Ce6cBqE3QfFidXjJ9kLKBImEfaHIOAzPKSIKDYYAE7dzBVB6vtLUOa8KWvGDwipU1jk4blIaVB68oCG4eHXQIGjiVdTEXne1kio2"
         "3Sfx1itZ8aHl04PaOUNSp15mpSqS9lbiqKIfoVHW+/rj1zA5icrhNjAQ8QuDYupgHHWBjPP4eocN8UEe2/Wx8Ufoe/iFRPce6UCr"
         "RauD9pabeZtIvXdc1PZ7ylm8DxJ4FqG8RZFi6D/XNLyH5JDhcAFpesFRIsZ4pXeXn2QyioGjr7lvIXtrlPfc6oKRC5J19Q5CmiLC"
         "RXyq9IVyj8hb1BjGd5irL4162oCMjn/vBWbujCPNJcXu8VHpLgRdjIAVdweZ0J3EmnNlzVPNfgM=",
     .outcome = "lost in 4168 steps, course 7344565137815666654, AI stream 16951971239750609584"},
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

// Starts the digest anew before each battle loads, so one fixture can play several battles in a
// row without mixing their steps.
class RecordedBattles : public testing::Test, public SampleBattle {
protected:
    RecordedBattles() {
        beforeLoading = [this] { digest.Start(); };
    }

    // Plays on to the end and describes the battle in the very wording of Recording::outcome. The
    // two are compared as whole strings, so a change of this format needs the same change in the
    // table.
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
    // The one battle here that is played without a replay string, so its expected text stands in
    // the test.
    StartAutomatic();
    EXPECT_EQ(Outcome(), "won in 2965 steps, course 5091413490424350110, AI stream 2343310110015369490");
}

TEST_F(RecordedBattles, AreTheSameFromTheFirstToTheTenthInAProcessAndAtEverySpeed) {
    // The ten battles go round the three recordings: each is played at speed 1 first, then at 2, 3
    // and 7, then at 60, 1000 and 4. The last entry plays the first recording again and leaves the
    // global setting at 1.
    const std::int32_t speeds[] = {1, 1, 1, 2, 3, 7, 60, 1000, 4, 1};
    for (std::size_t i = 0; i < std::size(speeds); ++i) {
        const Recording& recording = recordings[i % std::size(recordings)];
        GameSetting::Instance().processSpeed = speeds[i];
        // Stops at the first difference, since the later battles run in the same process.
        ASSERT_EQ(OutcomeOf(recording), recording.outcome) << recording.name << ", at speed " << speeds[i];
    }
}

TEST_F(RecordedBattles, AreTheSameWhenNoProductIsEverReused) {
    for (const Recording& recording : recordings) {
        StartPlayback(recording.replayInfo);
        // The condition is asked again and again during the battle, so it also serves to empty the
        // pools all along. Outcome then finds the battle over and only has to read its result.
        RunUntil([] {
            EmptyPools();
            return IsOver();
        });
        EXPECT_EQ(Outcome(), recording.outcome) << recording.name;
    }
}

TEST_F(RecordedBattles, AreTheSameWhenEveryProductIsSetUpAgain) {
    // Called once, ahead of all three battles, unlike EmptyPools above, which has to be repeated.
    ClosePools();
    for (const Recording& recording : recordings) EXPECT_EQ(OutcomeOf(recording), recording.outcome) << recording.name;
}

TEST(RecordedBattlesOnTheScreen, AreTheSameOnEverySize) {
    // Each size plays the recording of the same index, so there must not be more sizes than
    // recordings.
    const std::pair<int, int> sizes[] = {{1024, 768}, {2400, 1080}, {1920, 1080}};
    for (std::size_t i = 0; i < std::size(sizes); ++i) {
        SCOPED_TRACE(sizes[i].first);
        TouchedBattle game;
        game.ResizeScreen(sizes[i].first, sizes[i].second);
        BattleDigest digest;
        game.EnterPlayback(recordings[i].replayInfo, [&] { digest.Start(); });
        EXPECT_TRUE(game.RunUntil(SampleBattle::IsOver));
        // Compares only the step count and the course, for instance "3083 steps, course
        // 6288952547557776659". The winner and the AI stream of the recording are not checked
        // here.
        EXPECT_THAT(recordings[i].outcome,
                    testing::HasSubstr(Format("{0} steps, course {1}", digest.StepCount(), digest.Course())));
        EXPECT_EQ(game.faults, "");
    }
}

// The tables are full of mistakes, which are reported.
TEST(ShownBattleFuzz, BuffsOfEveryKindDoTheSameOnEverySizeOfScreenAsWithoutViews) {
    // Undisturbed, the recording used below lasts 4168 steps, so the limit of 800 cuts it short
    // unless the buffs end it sooner.
    constexpr std::size_t kindsPerBattle = 50, longest = 800;
    std::mt19937 random(rail::Damage::Seed());
    std::vector<std::string> kinds;
    // The kinds are still unknown in the first round, hence the extra condition. With 120 kinds
    // the rounds would start at 0, 50 and 100, and the last would take 20.
    for (std::size_t first = 0; first == 0 || first < kinds.size(); first += kindsPerBattle) {
        SCOPED_TRACE(first);
        // Drawn once per round and outside startRain, so that both battles get the same rows and
        // the same casts.
        const auto rowSeed = static_cast<std::uint32_t>(random()), rainSeed = static_cast<std::uint32_t>(random());
        BuffRain rain;
        // Writes the rows at once and returns the callback for beforeLoading. It is called once
        // for each battle, because each has its own tables.
        const auto startRain = [&](BattleRows& tables, BattleDigest& digest) {
            RandomRows rows(tables, rowSeed);
            rows.Write({kinds.begin() + first, kinds.begin() + std::min(first + kindsPerBattle, kinds.size())});
            // The ids are copied into the callback, since the rows object is gone when it runs.
            // The rain and the digest are held by reference and have to outlive the battle.
            return [&rain, &digest, rainSeed, buffs = rows.Written("BuffFactory")] {
                digest.Start();
                rain.Start(buffs, rainSeed);
            };
        };
        BattleDigest silent, shown;
        {
            // The block ends this battle before the one with views begins. The digest stands
            // outside it, to be compared later.
            SampleBattle battle;
            // Filled only in the first round, once a battle has been set up. The later rounds must
            // go on through the same shuffled order, or kinds would be missed or repeated.
            if (kinds.empty()) {
                for (const String& name : CBus::Instance().GetFactory("BuffFactory")->ModNames())
                    kinds.push_back(name.Str());
                std::ranges::shuffle(kinds, random);
            }
            battle.beforeLoading = startRain(battle, silent);
            battle.StartPlayback(recordings[1].replayInfo);
            battle.RunUntil([&] { return SampleBattle::IsOver() || silent.StepCount() >= longest; });
        }
        TouchedBattle game;
        // The width alternates between rounds: 1024 for the kinds from 0, 2400 for those from 50,
        // 1024 again for those from 100.
        game.ResizeScreen(first % (2 * kindsPerBattle) == 0 ? 1024 : 2400, 900);
        BattleRows tables;
        game.EnterPlayback(recordings[1].replayInfo, startRain(tables, shown));
        // Runs as many steps as the battle without views did, so that the two digests cover the
        // same stretch.
        game.RunUntil([&] { return SampleBattle::IsOver() || shown.StepCount() >= silent.StepCount(); });
        // Ends the test at the first round that differs, and the trace names the index of its
        // first kind.
        ASSERT_EQ(shown.Difference(silent), "");
    }
}

}  // namespace
}  // namespace rail::battle
