/*
 * Feeds recorded battles to the verification server and compares what it reports. The fixture
 * builds one record; Verify starts it, steps the server until the run is done, and returns the
 * result text that the finish callback has left in json. Since the runs share one server, anything
 * that a run leaves behind can show up as a difference between two texts that should be equal. The
 * later tests use this to check bad, abandoned and damaged records.
 */
#include "battle/scene/verification_server_main.h"

#include <gmock/gmock.h>
#include <malloc.h>

#include "base/text/number_text.h"
#include "battle/flow/battle_data.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "tests/battle/battle_fixture.h"
#include "tests/battle/thrown.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

class Verification : public testing::Test, public BattleFixture {
protected:
    // Makes a battle of two like heroes against two waves, with a card use logged for frame 250
    // and a discard for frame 260. The finish callback is registered once and serves all runs of a
    // test. It appends the frame number, so that two runs of different length differ even when
    // their results agree.
    Verification() {
        const std::int32_t attacks = AttacksWith(Row("BuffDamage", "type=Physic source=Atk"));
        const std::int32_t card = CardSkill(Damage());
        const std::int32_t hero =
            Hero("atk_SN=50 crit_SN=0.5 critDMG_SN=1 controllerId={0} skillList=[{1} num=3]", attacks, card);
        const std::int32_t wave = Wave({Enemy("hp_SN=400 controllerId={0}", attacks)});
        record.levelId = Level({wave, wave}, "timeLimit=3000");
        record.randomSeed = 5;
        record.unitInfoListTeam1 = {{.id = hero}, {.id = hero}};
        record.operationLogList = {{.frame = 250, .team1 = {.cardIndex = 0, .xSN = 10000}},
                                   {.frame = 260, .team1 = {.isRefreshCard = true}}};
        replays().RegBattleFinishCallback(
            [this](bool) { json = team().battleData().result().GetJson() + ToText(control().GetBattleFrame()); });
    }

    // The result, as a host gets it.
    std::string Verify(const std::string& replayInfo) {
        // Cleared first, so that a run that throws leaves an empty text and not the one from the
        // run before.
        json.clear();
        bool isDone = false;
        server().Start(replayInfo, [&] { isDone = true; });
        // The limit makes a run that hangs fail at the check below instead of blocking the test.
        for (int step = 0; step < 5000 && !isDone; ++step) server().Update();
        EXPECT_TRUE(isDone);
        return json;
    }

    // The tests alter this record, or a copy of it, before they turn it into text.
    Replay record;
    std::string json;
};

TEST_F(Verification, RunsReplaysOneAfterAnotherAlikeAndInTheSameMemory) {
    // This run gets the compressed form and the later ones the plain text; both must give the same
    // result.
    const std::string first = Verify(Replay::Compress(record.PlainText()));
    EXPECT_THAT(first, HasSubstr("\"isWin\": true"));
    EXPECT_THAT(first, HasSubstr("\"use\": 1"));
    const std::string replayInfo = record.PlainText();
    // Another seed has to change the result, or else the equal texts below would prove little.
    record.randomSeed = 6;
    EXPECT_NE(Verify(record.PlainText()), first);

    // The full collection comes before the measurement, so that Lua garbage waiting to be freed
    // isn't counted as memory in use.
    const auto bytesAfter = [&](int runs) {
        for (int i = 0; i < runs; ++i) EXPECT_EQ(Verify(replayInfo), first);
        CBus::Instance().luaEnv().FullGc();
        return static_cast<std::int64_t>(mallinfo2().uordblks);
    };
    const std::int64_t warm = bytesAfter(100);      // fills the log that the tests keep for a failure's report
    constexpr int runs = 500;                       // so many that the allocator's own caches don't matter
    // One block of 32 bytes left behind by each run would add 500 * 32 = 16000 bytes, which is
    // already too much for this check.
    EXPECT_LT(bytesAfter(runs) - warm, runs * 32);  // less than the smallest allocation in each
    EXPECT_EQ(errors, "");
}

TEST_F(Verification, TakesFiveCharactersWithTheirSkillLevelsOnly) {
    // Seven entries are given and five are taken. The skill level 4 arrives at the unit, while the
    // level 50 must not.
    record.unitInfoListTeam1.assign(7, {.id = record.unitInfoListTeam1[0].id, .skill2Lv = 4, .lv = 50});
    server().Start(record.PlainText(), nullptr);
    ASSERT_EQ(team().roleList().size(), 5u);
    EXPECT_EQ(Ally().property().GetSkillLv(2), 4);
    EXPECT_NE(Ally().lv, 50);
}

TEST_F(Verification, GoesByWhatAScreenWouldShowOfTheFirstFight) {
    // The centre is given in units of 1/10000, so 500000 is position 50. It must count as in sight
    // right after the start, before the first update.
    record.levelId = Level({Wave({Enemy()})}, "isExtraFightCenter=true FightAreaCenterList=[500000]");
    server().Start(record.PlainText(), nullptr);
    EXPECT_TRUE(Peers().levels->IsInSight(500000));
}

TEST_F(Verification, ABadOrAbandonedReplayLeavesNoTraceInTheNext) {
    const std::string good = record.PlainText();
    const std::string expected = Verify(good);
    // Changes a copy, so that the record itself stays good for the next case.
    const auto changed = [&](const std::function<void(Replay&)>& change) {
        Replay copy = record;
        change(copy);
        return copy.PlainText();
    };
    // Each case pairs a bad text with words that the error must contain, so that a failure for
    // some other reason doesn't pass.
    const std::pair<std::string, const char*> cases[] = {
        {"", "empty"},
        {good.substr(0, 40), "size of team 1"},
        {changed([](Replay& bad) { bad.levelId = 20100777; }), "20100777"},
        {changed([](Replay& bad) { bad.unitInfoListTeam1[1].id = 10000777; }), "10000777"},
        {changed([](Replay& bad) { bad.unitInfoListTeam1[1].id = 10000001; }), "10000001"},  // the system unit
        {changed([](Replay& bad) { bad.unitInfoListTeam1.clear(); }), "no characters"},
    };
    for (const auto& bad : cases) {
        EXPECT_THAT(Thrown([&] { Verify(bad.first); }), HasSubstr(bad.second));
        // An update after the failed start must neither throw nor produce a result. The good
        // replay that follows must then come out as if nothing had happened.
        server().Update();
        EXPECT_EQ(json, "");
        EXPECT_EQ(Verify(good), expected);
    }

    // This run is given up midway without any call to end it, so the next start has to clear it
    // away. Its callback fails the test if it is called after all.
    server().Start(good, [] { FAIL() << "an abandoned run must not report"; });
    for (int step = 0; step < 270; ++step) server().Update();
    EXPECT_EQ(Verify(good), expected);
}

TEST_F(Verification, AScriptCanBeTheHost) {
    const std::string expected = Verify(record.PlainText());
    json.clear();
    const auto globals = CBus::Instance().luaEnv().Global();
    // The script drives the same server object that Verify uses, and the finish callback of the
    // fixture fills json here as well.
    globals->Set("server", &server());
    globals->Set("replay", record.PlainText());
    RunLua(R"(
        local isDone
        server:Start(replay, function() isDone = true end)
        while not isDone do server:Update() end)");
    EXPECT_EQ(json, expected);
    EXPECT_THAT(Thrown([&] { RunLua("Game.VerificationServerMain()"); }), HasSubstr("beside a running game"));
}

using VerificationFuzz = Verification;

TEST_F(VerificationFuzz, ADamagedReplayRunsOrThrows) {
    // Adds a field for extra cards, so that the damage can hit that one too.
    record.extraCards = Format("{0},1", CardSkill(Damage()));
    const std::string good = record.PlainText();
    const std::string expected = Verify(good);
    // The namespace is needed because the plain name means the fixture's Damage() in here.
    rail::Damage damage(good);
    // Seeded from the first damaged string, so the same damage brings the same choice of hostile
    // numbers.
    std::mt19937 random(static_cast<std::uint32_t>(std::hash<std::string>()(damage.Next())));
    // Most damage stops at the reader, so every second string is well-formed, with a hostile number in one field.
    const auto withHostileNumber = [&] {
        constexpr const char* numbers[] = {"-1", "0", "3", "99", "2147483647", "-2147483648", "10000001", "12300001"};
        // The search starts at or after the first '#', so it finds one even when the random
        // position lies past the end. In "a#b#c" with a random part of 2 it starts at index 3,
        // finds the '#' there, and picks the field "c". For a last field the find below returns
        // npos, and replace then stops at the end of the string.
        const std::size_t start = good.rfind('#', good.find('#') + random() % good.size()) + 1;
        return std::string(good).replace(start, good.find('#', start) - start, numbers[random() % std::size(numbers)]);
    };
    for (int i = 0; i < 300; ++i) {
        try {
            // A refusal has to be an Exception; anything else that is thrown ends the test. A
            // replay that is accepted must still finish within Verify's limit of steps.
            Verify(i % 2 == 0 ? damage.Next() : withHostileNumber());
        } catch (const Exception&) {
        }
    }
    EXPECT_EQ(Verify(good), expected);
}

}  // namespace
}  // namespace rail::battle
