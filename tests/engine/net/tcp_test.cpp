/*
 * Checks TCP at two levels: clients and servers with blocking and callback calls, and a link that
 * reports its events through the main queue. Both ends of a connection live in the same test, so
 * whatever may block gets its own thread or a callback. Results from other threads are awaited
 * with WaitUntil. The link's events arrive while the test pumps the main queue.
 */
#include <gtest/gtest.h>

#include <optional>
#include <thread>

#include "base/error/exception.h"
#include "engine/net/socket_watch.h"
#include "engine/net/tcp_link.h"
#include "engine/net/tcp_server.h"
#include "engine/testing/headless_app.h"
#include "engine/time/background_threads.h"
#include "engine/time/main_queue.h"
#include "tests/engine/net/wait_until.h"

namespace rail::engine {
namespace {

// The copy stands for the same connection as the caller's client: a test passes its client here
// and then finds the original closed as well. Receive returns 0 once the other side has closed,
// which ends the loop.
std::string ReceiveAll(TcpClient client) {
    std::string received;
    char buffer[4096];
    while (const std::size_t count = client.Receive(buffer)) received.append(buffer, count);
    return received;
}

class Tcp : public testing::Test {
protected:
    Tcp() {
        // Port 0 lets the system choose a free port, which LocalEnd then tells. Tests can so run
        // side by side.
        server.Bind("127.0.0.1", 0);
        server.Listen(10);
    }

    // Declared before the server, so these two exist before it and outlive it.
    SocketWatch watch;
    BackgroundThreads threads;
    TcpServer server;
};

TEST_F(Tcp, CarriesBytesBothWaysUntilOneSideCloses) {
    TcpClient client;
    // Connects before anyone accepts, on the same thread. This works because the listening socket
    // queues the connection.
    client.Connect("localhost", server.LocalEnd().port);
    TcpClient accepted = server.Accept();
    EXPECT_EQ(accepted.RemoteEnd().port, client.LocalEnd().port);

    accepted.Send("go");
    // TCP may deliver the two bytes apart. Waiting for both makes the single Receive below return
    // 2.
    ASSERT_TRUE(WaitUntil([&] { return client.UnreadBytes() == 2; }));
    char buffer[10];
    EXPECT_EQ(client.Receive(buffer), 2u);

    const std::string much(3'000'000, 'x');
    // So many bytes may not fit into the socket's buffers, and Send may then block until the other
    // side reads. Sending on this thread could wait forever.
    std::thread sender([&] {
        client.Send(much);
        client.Close();
    });
    EXPECT_EQ(ReceiveAll(accepted).size(), much.size());
    sender.join();
    EXPECT_FALSE(client.IsConnected());
    EXPECT_FALSE(accepted.IsConnected());
    EXPECT_THROW(accepted.Send("late"), InvalidOperationException);
}

TEST_F(Tcp, ClosingInterruptsBlockedCalls) {
    TcpClient client;
    client.Connect("127.0.0.1", server.LocalEnd().port);
    TcpClient accepted = server.Accept();
    std::thread receiving([&] { EXPECT_EQ(ReceiveAll(client), ""); });
    std::thread accepting([&] { EXPECT_FALSE(server.Accept().IsConnected()); });
    // Lets both threads block in their calls first. The closing then has to wake them: Receive
    // gives nothing, and Accept gives a client that isn't connected.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    client.Close();
    server.Close();
    receiving.join();
    accepting.join();

    TcpServer next;
    // The port is free again right after Close, and the closed server still knows its number.
    next.Bind("127.0.0.1", server.LocalEnd().port);
    next.Listen(1);
    EXPECT_THROW(server.Bind("127.0.0.1", next.LocalEnd().port), Exception);
}

TEST_F(Tcp, AsyncCallsDoNotBlock) {
    const std::string much(3'000'000, 'y');
    std::string received;
    // Atomic because this thread polls them while callbacks write. The string isn't, so it is read
    // after isOver is set, which follows the last append.
    std::atomic<std::size_t> receivedSize = 0;
    std::atomic<bool> isOver = false;
    std::function<void(TcpClient)> receive = [&](TcpClient client) {
        char buffer[65536];
        const std::size_t count = client.Receive(buffer);
        received.append(buffer, count);
        receivedSize += count;
        if (count == 0) {
            isOver = true;
        } else {
            // A callback serves for one arrival, so each round asks for the next. The client is
            // captured by value because the parameter is gone when the callback runs.
            client.WhenReceived([&, client] { receive(client); });
        }
    };
    server.AcceptAsync([&](TcpClient client) { client.WhenReceived([&, client] { receive(client); }); });

    TcpClient client;
    std::atomic<bool> isConnected = false;
    client.ConnectAsync("localhost", server.LocalEnd().port, [&](const std::string& error) {
        EXPECT_EQ(error, "");
        isConnected = true;
    });
    client.SendAsync(much);  // at once: it waits for the connection
    ASSERT_TRUE(WaitUntil([&] { return isConnected.load(); }));
    client.SendAsync("end");
    // Waits for all 3,000,003 bytes before closing.
    ASSERT_TRUE(WaitUntil([&] { return receivedSize == much.size() + 3; }));
    client.Close();
    ASSERT_TRUE(WaitUntil([&] { return isOver.load(); }));
    EXPECT_TRUE(received == much + "end");

    std::atomic<bool> hasFailed = false;
    // The closed client is used again. A refused connection is reported to the callback and isn't
    // thrown.
    client.ConnectAsync("127.0.0.1", 1, [&](const std::string& error) {
        EXPECT_EQ(error, "can't connect to 127.0.0.1:1: Connection refused");
        hasFailed = true;
    });
    ASSERT_TRUE(WaitUntil([&] { return hasFailed.load(); }));
}

// Records a link's callbacks.
struct LinkRecorder final : TcpLink::Owner {
    // The space separates this from what OnEnded adds: a normal course reads "connected ended".
    void OnConnected() override { said += "connected "; }
    void OnReceived() override { ++news; }
    void OnEnded(const std::string& reason) override { said += reason.empty() ? "ended" : reason; }

    std::string said;
    // Counts the calls, not the bytes.
    int news = 0;
};

TEST(TcpLink, DeliversEventsOnTheMainThread) {
    const HeadlessApp app;
    // Without the pumping the events would stay in the queue and each wait would time out.
    const auto until = [](const auto& isMet) {
        return WaitUntil([&] {
            MainQueue::Get().Pump();
            return isMet();
        });
    };
    TcpServer server;
    server.Bind("127.0.0.1", 0);
    server.Listen(1);
    // Declared before the links, so the recorders outlive them.
    LinkRecorder ours, theirs;
    // Optionals let the test destroy one link midway. They build it in place, so it needn't be
    // moved.
    std::optional<TcpLink> out(std::in_place, ours, "127.0.0.1", server.LocalEnd().port);
    std::optional<TcpLink> in(std::in_place, theirs, server.Accept());
    ASSERT_TRUE(until([&] { return ours.said == "connected "; }));

    const std::string much(20'000'000, 'x');
    out->Send(much);
    out->Send("end");
    in->Receive(1000);
    ASSERT_TRUE(until([&] { return theirs.news == 1; }));
    std::string received;
    in->TakeInto(received);
    // The reader asked for 1000 bytes. It may get up to 65,536 more, but far from the 20,000,003
    // that were sent.
    EXPECT_LE(received.size(), 1000u + 65536u) << "the sender has to wait";
    ASSERT_TRUE(until([&] {
        // Each round allows another 1,000,000 bytes and then appends what has come.
        in->Receive(1'000'000);
        in->TakeInto(received);
        return received.size() >= much.size() + 3;
    }));
    EXPECT_TRUE(received == much + "end");

    in.reset();
    // This link has only sent so far. It now asks for a byte and gets the end, with an empty
    // reason.
    out->Receive(1);
    ASSERT_TRUE(until([&] { return ours.said == "connected ended"; }));
    LinkRecorder refused;
    server.Close();
    // The constructor doesn't throw on a refused connection: the reason comes later, through
    // OnEnded.
    const TcpLink toNobody(refused, "127.0.0.1", server.LocalEnd().port);
    ASSERT_TRUE(until([&] { return refused.said.ends_with("Connection refused"); }));
}

}  // namespace
}  // namespace rail::engine
