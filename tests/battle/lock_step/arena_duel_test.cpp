// Two games, each in a process of its own, fight an arena battle against each other.

#include <gmock/gmock.h>

#include <array>
#include <cstdlib>
#include <memory>
#include <sstream>

#include "battle/levels/level_manager.h"
#include "battle/lock_step/client.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "battle/units/unit_manager.h"
#include "engine/net/tcp_server.h"
#include "tests/battle/battle_fixture.h"
#include "tests/battle/determinism/battle_digest.h"
#include "tests/child_process.h"
#include "tests/engine/net/wait_until.h"

namespace rail::battle {
namespace {

// Treats what one Receive brings, up to 1024 bytes, as one message. This works because the two
// sides take turns and the messages are short. An empty string stands for a closed connection and
// ends the game's loop.
std::string NextMessage(engine::TcpClient& link) {
    char buffer[1024];
    return {buffer, link.Receive(buffer)};
}

// One of the games. It plays to the frames that the duel names, so that neither game runs ahead, and tries to play a
// card at each.
TEST(ArenaGame, DISABLED_RunsOnlyInAProcessOfTheDuel) {
    // ArenaDuel sets this variable before it starts the process; the test cannot run without it.
    std::istringstream arguments(std::getenv("ARENA_GAME"));
    std::int32_t teamNO = 0;
    int relayPort = 0, duelPort = 0;
    arguments >> teamNO >> relayPort >> duelPort;

    BattleFixture game;
    BattleDigest digest;
    game.setup.playerTeamNO = teamNO;
    const std::int32_t damage = game.Damage();
    const std::int32_t hero =
        game.Hero("atk_SN=20 skillList=[{0} num=8] controllerId={1}", game.CardSkill(damage), game.AttacksWith(damage));
    // Both games run this same code, so each builds the same two heroes. The digest starts only
    // when the second one exists.
    game.beforeLoading = [&] {
        Peers().units->CreatePlayer({.id = hero}, {.side = Enum_Unit::Side::Team2}, {}, true);
        digest.Start();
    };
    game.Start(game.Level({game.Wave({game.Enemy()})}, "", "ArenaLevel"), {hero});
    Peers().lockStep->client().port = relayPort;
    Peers().lockStep->Connect();
    Peers().lockStep->StartBattle();

    engine::TcpClient duel;
    duel.Connect("127.0.0.1", duelPort);
    for (std::string order = NextMessage(duel); !order.empty(); order = NextMessage(duel)) {
        std::istringstream words(order);
        std::int32_t frame = 0;
        std::string lastLine;  // of the relay, a damaged one that the log quotes
        words >> frame >> lastLine;
        // Once the log quotes this line, all that the relay sent before it has arrived too. A game
        // that was cut off gets an empty word, which is found at once, so it does not wait for a
        // line that cannot come.
        engine::WaitUntil([&] {
            Peers().lockStep->client().Poll();
            return game.errors.find(lastLine) != std::string::npos;
        });
        game.RunUntil([&] { return game.control().GetBattleFrame() >= frame || Peers().levels->IsGameOver(); });
        const bool isOver = Peers().levels->IsGameOver();
        // Emptied so that a "not connected" found below can only come from the card tried now.
        game.errors = "";
        if (!isOver) game.team(teamNO).AddOperation(0, 0, 0, "", false, -1);
        const bool isRefused = game.errors.find("not connected") != std::string::npos;
        // Refusal goes before the other states. A finished game tries no card, so it is never
        // refused and reports won or lost.
        const char* state = isRefused ? "refused" : !isOver ? "fights" : game.replays().replay.isWin ? "won" : "lost";
        duel.Send(Format("{0} {1} {2}", state, digest.Course(), game.replays().replay.operationLogList.size()));
    }
}

// Starts the games and relays what they play, to both for the same frame.
class ArenaDuel : public testing::Test {
protected:
    struct Answer {
        std::string state;
        std::uint64_t course = 0;
        int playedCards = 0;
    };

    ArenaDuel() {
        engine::TcpServer relay, whistle;
        for (engine::TcpServer* server : {&relay, &whistle}) {
            // Port 0 lets the system choose a free one, which is why the ports are read back
            // before the games are started.
            server->Bind("127.0.0.1", 0);
            server->Listen(1);
        }
        for (std::size_t i = 0; i < 2; ++i) {
            const int relayPort = relay.LocalEnd().port, whistlePort = whistle.LocalEnd().port;
            // The child inherits the environment as it is when it starts, so this has to come
            // first and is written anew for each game.
            setenv("ARENA_GAME", Format("{0} {1} {2}", i + 1, relayPort, whistlePort).c_str(), 1);
            _games[i] = std::make_unique<ChildProcess>(std::vector<std::string>{
                "/proc/self/exe", "--gtest_also_run_disabled_tests", "--gtest_filter=ArenaGame.*"});
            // Waits for this game before the next is started, so index 0 is surely team 1 and
            // index 1 team 2.
            links[i] = relay.Accept();
            _whistles[i] = whistle.Accept();
            links[i].Send(Format("end#{0}\n", _lastLine));
        }
    }

    // Plays one round: sends both games to the next frame, collects their answers and cards, and
    // relays these as one line. Cards played at frame 40 are set for frame 50. The games stand
    // still at 40 until the next order, and then wait for the relayed line, so both have it in
    // time.
    std::array<Answer, 2> PlayOn() {
        _frame += 40;
        std::array<Answer, 2> answers;
        for (std::size_t i = 0; i < 2; ++i) {
            _whistles[i].Send(Format("{0} {1}", _frame, links[i].IsConnected() ? _lastLine : ""));
        }
        std::string line = Format("0#{0}", _frame + 10);
        for (std::size_t i = 0; i < 2; ++i) {
            std::istringstream(NextMessage(_whistles[i])) >> answers[i].state >> answers[i].course >>
                answers[i].playedCards;
            // Only a game that is still fighting has sent a card; waiting for one from any other
            // would block the duel.
            const bool hasPlayed = links[i].IsConnected() && answers[i].state == "fights";
            const std::string sent = hasPlayed ? NextMessage(links[i]) : "0#0#False#-1#-1#0";
            // Cuts up to the second '#', so the empty move "0#0#False#-1#-1#0" leaves
            // "#False#-1#-1#0". Team 1 comes first, then team 2.
            line += sent.substr(sent.find('#', sent.find('#') + 1));  // without the frame and the team
        }
        // The dot ends the number, so that "after40." is not found within "after400.".
        _lastLine = Format("after{0}.", _frame);
        for (engine::TcpClient& link : links) {
            if (link.IsConnected()) link.Send(Format("{0}\nend#{1}\n", line, _lastLine));
        }
        return answers;
    }

    std::array<engine::TcpClient, 2> links;

private:
    std::array<std::unique_ptr<ChildProcess>, 2> _games;
    std::array<engine::TcpClient, 2> _whistles;
    std::int32_t _frame = 0;
    std::string _lastLine = "ready.";
};

TEST_F(ArenaDuel, BothGamesShowTheSameBattleAndOnePlayerWins) {
    std::array<Answer, 2> answers;
    do {
        // The digests are compared in each round, so a difference shows within 40 frames of its
        // start.
        answers = PlayOn();
        ASSERT_EQ(answers[0].course, answers[1].course);
    } while (answers[0].state == "fights");
    EXPECT_THAT((std::array{answers[0].state, answers[1].state}), testing::UnorderedElementsAre("won", "lost"));
    EXPECT_GT(answers[0].playedCards, 4);
}

TEST_F(ArenaDuel, AGameThatIsCutOffRefusesCardsAndBothFightOnToTheEnd) {
    while (PlayOn()[0].playedCards < 4) continue;
    // Cuts only the relay's link. The duel's own link stays, so the second game still takes orders
    // and answers.
    links[1].Close();
    std::array<Answer, 2> answers;
    do answers = PlayOn();
    while (answers[1].state == "fights");  // until it notices
    EXPECT_EQ(answers[0].state, "fights");
    EXPECT_EQ(answers[1].state, "refused");
    // The first game's cards must still be played after the cut, so the count has to grow from
    // here. The digests are not compared, since the second game no longer gets these cards.
    const int playedBefore = answers[0].playedCards;
    while (answers[0].state == "fights" || answers[1].state == "refused") answers = PlayOn();
    EXPECT_GT(answers[0].playedCards, playedBefore);
}

}  // namespace
}  // namespace rail::battle
