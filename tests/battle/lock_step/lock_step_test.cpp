/*
 * Plays the server's part against a battle client over a real loopback socket. The fixture
 * listens, lets a Lua snippet connect the LockStepManager and start the battle, and keeps the
 * accepted end in `link`. A card dropped through team().AddOperation goes out as a line that
 * ServerReceives reads; an answer written by ServerSends is taken in by polling and played when
 * Step brings the battle to its frame. What was played is read back from the replay log. Further
 * tests cut, damage and delay lines, or take the connection away.
 */
#include <gmock/gmock.h>

#include "battle/cards/card_property.h"
#include "battle/levels/level_manager.h"
#include "battle/lock_step/client.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/teams/team_data.h"
#include "engine/net/tcp_server.h"
#include "tests/battle/battle_fixture.h"
#include "tests/battle/thrown.h"
#include "tests/damage.h"
#include "tests/engine/net/wait_until.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

// An arena fight whose client is connected to the test, which plays the server.
class LockStep : public testing::Test, public BattleFixture {
protected:
    LockStep() {
        // Port 0 lets the system pick a free port, so the snippet below has to ask LocalEnd() for
        // the real one after Bind.
        listener.Bind("127.0.0.1", 0);
        listener.Listen(1);
        const std::int32_t hero = Hero("atk_SN=100 skillList=[{0} num=8]", CardSkill(Damage()));
        Start(Level({Wave({Enemy("hitAreaHalfWidth_SN=100")})}, "", "ArenaLevel"), {hero});
        RunLua(Format(R"(lockStep = Game.CBus.Instance:GetManager("LockStepManager")
                         lockStep.client.port = {0}
                         lockStep:Connect()
                         lockStep:StartBattle())",
                      listener.LocalEnd().port));
        // Accepting after Connect on the same thread works because the listening socket's queue
        // completes the handshake by itself.
        link = listener.Accept();
        RunTo(BattleControlManager::State::Fight);
    }

    std::string ServerReceives() {
        // One Receive call, so at most 1024 bytes; its count sets the string's length, as nothing
        // terminates the buffer.
        char buffer[1024];
        return {buffer, link.Receive(buffer)};
    }
    // Returns once the client has passed on a damaged line sent after `bytes`, and so everything before it.
    void ServerSends(const std::string& bytes) {
        // The search starts at the old length of `errors`, so the marker of an earlier call can't
        // end the wait.
        const std::string before = errors;
        link.Send(bytes + "\nend#of test\n");
        ASSERT_TRUE(engine::WaitUntil([&] {
            // Polling without Step takes lines in while the battle stays at its frame, so a `now`
            // read beforehand still holds afterwards.
            Peers().lockStep->client().Poll();
            return errors.find("of test", before.size()) != std::string::npos;
        }));
    }
    std::vector<std::int32_t> PlayedFrames() const {
        std::vector<std::int32_t> frames;
        for (const OperationLog& entry : replays().replay.operationLogList) frames.push_back(entry.frame);
        return frames;
    }

    engine::TcpServer listener;
    engine::TcpClient link;
};

TEST_F(LockStep, ACardIsPlayedOnceAtTheFrameThatTheServerReturns) {
    const std::int32_t now = control().GetBattleFrame();
    team().AddOperation(2, 35000, -30000, "", false, -1);
    // After the frame and a 1 come refresh flag, team-card index, card index and x; the -30000
    // passed as z isn't sent.
    EXPECT_EQ(ServerReceives(), Format("{0}#1#False#-1#2#35000", now));
    Step(3);
    EXPECT_THAT(PlayedFrames(), testing::IsEmpty());

    ServerSends(Format("0#{0}#False#-1#2#35000#False#-1#-1#0", now + 10));
    Step(200);
    EXPECT_THAT(PlayedFrames(), testing::ElementsAre(now + 10));
    EXPECT_EQ(Hp(Foe()), 900);
    EXPECT_EQ(link.UnreadBytes(), 0u);  // it wasn't sent back

    // The playback has no server to answer it, so equal hp at the same frame shows that the log
    // alone carries the card.
    const std::int32_t end = control().GetBattleFrame();
    StartPlayback(replays().replay.Serialize());
    RunUntil([&] { return control().GetBattleFrame() == end; });
    EXPECT_EQ(Hp(Foe()), 900);
}

TEST_F(LockStep, TwoCardsThatAreDroppedBeforeTheServerAnswersAreBothPlayed) {
    // `hand` is a reference and follows the play, while `dealt` keeps the three cards as they were
    // at the start.
    const CardPile& hand = team().cardSystem().hand;
    const std::vector<const CardProperty*> dealt(hand.begin(), hand.end());
    ASSERT_EQ(dealt.size(), 3u);
    const auto drop = [&](std::int32_t cardIndex) { team().AddOperation(cardIndex, 0, 0, "", false, -1); };
    const std::int32_t now = control().GetBattleFrame();
    drop(0);
    EXPECT_EQ(ServerReceives(), Format("{0}#1#False#-1#0#0", now));
    ServerSends(Format("0#{0}#False#-1#99#0#False#-1#-1#0", now));  // the leader card answers for no other
    Step();
    drop(0);  // it is on its way
    drop(1);
    // Just one line arrives, so the repeated drop of card 0 was held back. Card 1 is sent as index
    // 0 because the card before it will have left the hand by then: 1 - 1 = 0.
    EXPECT_EQ(ServerReceives(), Format("{0}#1#False#-1#0#0", now + 1));
    ServerSends(Format("0#{0}#False#-1#0#0#False#-1#-1#0\n0#{1}#False#-1#0#0#False#-1#-1#0", now + 2, now + 3));
    Step(10);
    EXPECT_THAT(std::vector<const CardProperty*>(hand.begin(), hand.end()), testing::ElementsAre(dealt[2]));

    // Both answers are in, so index 0, now the third card, may be sent again.
    drop(0);
    EXPECT_THAT(ServerReceives(), HasSubstr("#-1#0#0"));
}

TEST_F(LockStep, KeepsReceivingMessagesWithoutLineBreaks) {
    for (std::size_t count = 1; count <= 3; ++count) {
        // Frame 0 is long past, yet the card is still played. The next message waits for that,
        // since without a line break two of them could run together.
        link.Send("0#0#False#-1#0#0#False#-1#-1#0");
        ASSERT_TRUE(engine::WaitUntil([&] {
            Step();
            return PlayedFrames().size() == count;
        }));
    }
}

TEST_F(LockStep, LinesMayBeCutJoinedLateDamagedOrOutOfOrder) {
    const std::int32_t now = control().GetBattleFrame();
    ServerSends("0#2000000000#False#-1#0#0#False#-1#-1#0");
    // The first line is complete but due last (now + 9); the second (now + 4) breaks off inside
    // "False" and is finished by the next send.
    link.Send(Format("0#{0}#False#-1#0#0#False#-1#-1#0\n0#{1}#False#-1#0#0#Fal", now + 9, now + 4));
    // "maybe" is no boolean and costs its line. The last line is late, in lower case and one field
    // too long, but is still played, at frame `now`.
    ServerSends("se#-1#-1#0\n0#5#maybe#-1#0#0#False#-1#-1#0\n0#5#false#-1#0#0#false#-1#-1#0#more");
    Step(20);
    EXPECT_THAT(errors, HasSubstr(Format("for frame 5 arrives at frame {0}", now)));
    EXPECT_THAT(PlayedFrames(), testing::ElementsAre(now, now + 4, now + 9));
    EXPECT_THAT(errors, HasSubstr("lock-step line, field 3 (isRefreshCard)"));
}

TEST_F(LockStep, LeavesAServerThatSendsOnlyJunk) {
    for (int i = 0; i < 200; ++i) link.Send("junk\n");
    EXPECT_TRUE(engine::WaitUntil([&] {
        Peers().lockStep->client().Poll();
        return errors.find("nothing but damaged lines") != std::string::npos;
    }));
    team().AddOperation(0, 0, 0, "", false, -1);
    EXPECT_THAT(errors, HasSubstr("not connected"));
}

TEST_F(LockStep, ReportsAConnectionThatIsGone) {
    RunLua("lockStep:Disconnect() lockStep:Disconnect()");
    EXPECT_EQ(ServerReceives(), "");
    const auto refuses = [&] {
        // Cleared first, so that the message found belongs to this attempt and not to an earlier
        // one.
        errors = "";
        team().AddOperation(0, 0, 0, "", false, -1);
        return errors.find("not connected") != std::string::npos;
    };
    EXPECT_TRUE(refuses());
    listener.Close();
    Peers().lockStep->Connect();
    // The refusal turns up some time after Connect has returned, so the log is pumped until it
    // shows.
    EXPECT_TRUE(engine::WaitUntil([&] {
        engine::Log::Pump();
        return errors.find("Connection refused") != std::string::npos;
    })) << errors;
    EXPECT_TRUE(refuses());
}

// Nothing answers, as behind a firewall.
TEST_F(LockStep, NeverWaitsForTheServer) {
    engine::TcpServer silent;
    silent.Bind("127.0.0.1", 0);
    silent.Listen(0);
    std::vector<engine::TcpClient> crowd(8);  // fills the queue, so that further connections stay unanswered
    for (engine::TcpClient& client : crowd) client.ConnectAsync("127.0.0.1", silent.LocalEnd().port, [](auto&) {});
    Peers().lockStep->client().port = silent.LocalEnd().port;
    const auto start = std::chrono::steady_clock::now();
    Peers().lockStep->Connect();
    team().AddOperation(0, 0, 0, "", false, -1);
    Step(3);
    Peers().lockStep->Disconnect();
    // Generous for three frames on a slow machine, yet a connect that blocked until the system
    // gave up would overrun it.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST(LockStepLine, IsReadFieldByFieldAndChecked) {
    const OperationLog read = LockStepManager::ReceiveHandler("x#30#False#-1#1#20000#true#2#-1#-5");
    EXPECT_EQ(std::tie(read.frame, read.team1.cardIndex, read.team1.xSN), std::tuple(30, 1, 20000));
    EXPECT_EQ(std::tie(read.team2.isRefreshCard, read.team2.getTeamCardIndex, read.team2.xSN), std::tuple(true, 2, -5));

    // In order: the tenth field is absent, the frame is negative, the card index lies below the -1
    // that means no card, and x is too large.
    const std::pair<const char*, const char*> cases[] = {
        {"0#30#False#-1#1#20000#False#-1#-1", "field 10 (xSN): the text ends"},
        {"0#-1#False#-1#1#0#False#-1#-1#0", "(frame): -1 is not between"},
        {"0#30#False#-1#-2#0#False#-1#-1#0", "(cardIndex)"},
        {"0#30#False#-1#1#9223372036854775807#False#-1#-1#0", "(xSN)"},
    };
    for (const auto& bad : cases) {
        EXPECT_THAT(Thrown([&] { LockStepManager::ReceiveHandler(bad.first); }), HasSubstr(bad.second));
    }
}

using LockStepFuzz = LockStep;

TEST_F(LockStepFuzz, TheBattleOutlivesDamagedLines) {
    rail::Damage damage("0#30#False#-1#1#20000#True#2#99#-12345\n0#31#True#0#99#-70000#False#-1#0#0");
    // At most 12 rounds of 30 lines, 360 in all; a battle that ends earlier ends the loop too.
    for (int round = 0; round < 12 && !Peers().levels->IsGameOver(); ++round) {
        std::string lines = "\n";
        for (int i = 0; i < 30; ++i) lines += damage.Next() + '\n';
        ServerSends(lines);
        Step(10);
    }
    EXPECT_THAT(errors, testing::Not(HasSubstr("connection")));
}

}  // namespace
}  // namespace rail::battle
