/*
 * Checks the script's Socket byte for byte against a raw client, and against a second Socket when
 * reconnecting. The fixture's server puts each socket it accepts into `accepted`, and Peer
 * connects a client and waits for that. A test then writes at one end, pumps frames until the
 * expected number of bytes is available, and reads at the other.
 */
#include "script/net/socket.h"

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "script/bytes/byte_array.h"
#include "script/net/server_socket.h"
#include "tests/script/net/network_test.h"

namespace rail::as3r {
namespace {

class SocketTest : public NetworkTest {
protected:
    SocketTest() {
        server->addEventListener(Event::CONNECT, Closure<ServerSocketConnectEvent&>(
                                                     "accept", [this](auto& event) { accepted = event.socket; }));
        server->bind(0, "127.0.0.1");
        server->listen(5);
    }
    // Only the test holds the other end.
    engine::TcpClient Peer() {
        // Cleared first, so that the wait below can't end with the socket of an earlier
        // connection.
        accepted = nullptr;
        engine::TcpClient peer = ConnectTo(server->localPort());
        EXPECT_TRUE(Until([this] { return static_cast<bool>(accepted); }));
        return peer;
    }
    // Waits for exactly this many unread bytes, including what earlier sends left behind.
    bool Has(std::uint32_t bytes) {
        return Until([=, this] { return accepted->getBytesAvailable() == bytes; });
    }

    Shared<ServerSocket> server = MakeShared<ServerSocket>();
    Shared<Socket> accepted;
};

TEST_F(SocketTest, ReadsInTheSelectedByteOrderAndWritesInAFixedOne) {
    engine::TcpClient peer = Peer();
    // The first 5 has its high byte first, which is the order before any is selected; the other
    // two integers have their low byte first.
    peer.Send({"\0\0\0\5\5\0\0\0\6\0\0\0", 12});
    ASSERT_TRUE(Has(12));
    EXPECT_EQ(accepted->readInt(), 5);
    accepted->setEndian("littleEndian");
    EXPECT_EQ(accepted->readInt(), 5);
    // An unknown name is kept as it is and reads low byte first, so the last integer is 6.
    accepted->setEndian("middle");
    EXPECT_EQ(accepted->readInt(), 6);
    EXPECT_EQ(accepted->getEndian(), "middle");
    EXPECT_THROW(accepted->readByte(), EndOfDataException);

    // The selected order doesn't affect writing: 5 still leaves low byte first. Bytes and shorts
    // take four bytes each, writeUTF puts a two-byte length before its text and the other a
    // four-byte one, so 4+4+4+5+5 is 22.
    accepted->setEndian("bigEndian");
    accepted->writeInt(5);
    accepted->writeByte(1);
    accepted->writeShort(-2);
    accepted->writeUTF("abc");
    accepted->writeUTFWithUIntLength("d");
    accepted->flush();
    EXPECT_EQ(ReceiveBytes(peer, 22), std::string("\5\0\0\0\1\0\0\0\xFE\xFF\xFF\xFF\3\0abc\1\0\0\0d", 22));
}

TEST_F(SocketTest, KeepsUnreadBytesForTheNextEvent) {
    engine::TcpClient peer = Peer();
    std::vector<std::uint32_t> seen;
    accepted->addEventListener(ProgressEvent::SOCKET_DATA,
                               Closure<Event&>("see", [&](Event&) { seen.push_back(accepted->getBytesAvailable()); }));
    peer.Send("ab");
    // Waiting here gives "ab" an event of its own before "cd" is sent.
    ASSERT_TRUE(Has(2));
    peer.Send("cd");
    ASSERT_TRUE(Has(4));
    EXPECT_EQ(seen.front(), 2u);
    EXPECT_EQ(seen.back(), 4u);

    ByteArray all;
    accepted->readByte();
    // A length of 0 reads all that is left.
    accepted->readBytes(all, 0, 0);
    EXPECT_EQ(all.Bytes(), "bcd");
    peer.Close();
    ASSERT_TRUE(Until([&] { return !accepted->connected(); }));
}

TEST_F(SocketTest, AppliesBackpressureWhenNobodyReads) {
    engine::TcpClient peer = Peer();
    std::string much(20'000'000, '\0');
    // The value changes every 1000 bytes, so pieces lost or swapped would show in the final
    // comparison.
    for (std::size_t i = 0; i < much.size(); ++i) much[i] = static_cast<char>(i / 1000);
    peer.SendAsync(much);
    ASSERT_TRUE(Until([&] { return accepted->getBytesAvailable() >= Socket::maxExpendSize; }));
    // More frames, in which a socket that ignored its limit would go on filling its buffer.
    for (int i = 0; i < 100; ++i) engine::MainQueue::Get().Pump();
    EXPECT_LT(accepted->getBytesAvailable(), 2 * Socket::maxExpendSize);

    ByteArray received;
    ASSERT_TRUE(Until([&] {
        // Appends at the current end. Taking bytes out makes room, so each round lets more of the
        // stream in.
        accepted->readBytes(received, static_cast<std::uint32_t>(received.Length()));
        return received.Length() == static_cast<std::int32_t>(much.size());
    }));
    EXPECT_TRUE(received.Bytes() == much) << "and nothing is lost";
}

TEST_F(SocketTest, ReconnectingDiscardsOldData) {
    const auto socket = MakeShared<Socket>();
    int connects = 0;
    socket->addEventListener(Event::CONNECT, Closure<Event&>("count", [&](Event&) { ++connects; }));
    const auto connect = [&] {
        accepted = nullptr;
        const int before = connects;
        socket->connect("127.0.0.1", server->localPort());
        // Both ends have to be ready, since the tests below use `accepted` at once.
        return Until([&] { return connects > before && accepted; });
    };
    socket->writeInt(1);
    socket->flush();
    ASSERT_TRUE(connect());
    socket->flush();
    ASSERT_TRUE(Has(4)) << "what was written before waits for the connection";

    accepted->writeInt(7);
    accepted->flush();
    ASSERT_TRUE(Until([&] { return socket->getBytesAvailable() == 4; }));
    // Left unflushed. Together with the unread 7 it belongs to the old connection and must not
    // reach the new one.
    socket->writeInt(2);
    const Shared<Socket> old = accepted;
    ASSERT_TRUE(connect());
    EXPECT_EQ(socket->getBytesAvailable(), 0u);
    socket->writeInt(3);
    socket->flush();
    // Exactly four bytes: had the 2 survived, there would be eight.
    ASSERT_TRUE(Has(4));
    accepted->setEndian("littleEndian");
    EXPECT_EQ(accepted->readInt(), 3);
    EXPECT_TRUE(Until([&] { return !old->connected(); }));
}

TEST_F(SocketTest, ClosesWhenAListenerThrows) {
    std::vector<std::string> errors;
    const auto subscription = engine::Log::Subscribe([&](const engine::LogLine& line) {
        // Keeps the first line of each error and drops what follows it.
        if (line.level == engine::LogLevel::Error) errors.push_back(line.text.substr(0, line.text.find('\n')));
    });
    engine::TcpClient peer = Peer();
    accepted->addEventListener(ProgressEvent::SOCKET_DATA,
                               Closure<Event&>("read", [&](Event&) { accepted->readInt(); }));
    // Three bytes are too few for readInt, so the listener throws. One error is expected, and the
    // connection closes.
    peer.Send("abc");
    EXPECT_TRUE(Until([&] { return !accepted->connected(); }));
    EXPECT_THAT(errors, testing::ElementsAre(testing::StartsWith(
                            "Tarnwick(R)::发生致命错误：因如下原因关闭Socket: EndOfDataException: ")));
}

TEST_F(SocketTest, ReportsFailures) {
    const auto second = MakeShared<ServerSocket>();
    // The port is taken. That shows in listening() and not as an exception, and the same object
    // can bind to another port later.
    second->bind(server->localPort(), "127.0.0.1");
    second->listen(1);
    EXPECT_FALSE(second->listening());
    server->close();
    EXPECT_FALSE(server->bound());
    second->bind(0, "127.0.0.1");
    second->listen(1);
    EXPECT_TRUE(second->listening());

    const std::string nowhere(300, 'x');  // too long for a DNS query
    const auto socket = MakeShared<Socket>();
    socket->connect(nowhere, 1);
    EXPECT_FALSE(socket->connected());
    // The constructor throws where connect() above just leaves the socket unconnected.
    EXPECT_THROW(Socket(nowhere, 1), Exception);
}

}  // namespace
}  // namespace rail::as3r
