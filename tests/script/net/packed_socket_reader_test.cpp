/*
 * Sends raw bytes over loopback to a PackedSocketReader and checks which packets its listeners
 * get. A packet is a four-byte length followed by that many bytes. Connect starts a server whose
 * CONNECT listener wraps the accepted socket in `reader`, while the test keeps the other end as
 * `peer`. Tests then send from `peer` and pump frames until `packets` has grown or the connection
 * has closed.
 */
#include "script/net/packed_socket_reader.h"

#include "engine/log/log.h"
#include "engine/net/tcp_server.h"
#include "script/access/f_ref.h"
#include "script/dynamic/script_error.h"
#include "script/net/server_socket.h"
#include "tests/script/net/network_test.h"

namespace rail::as3r {
namespace {

class PackedSocketReaderTest : public NetworkTest {
protected:
    // Connects a little-endian reader to the peer. Each packet's text is added to `packets`.
    void Connect(const char* endian = "littleEndian") {
        const auto server = MakeShared<ServerSocket>();
        server->addEventListener(Event::CONNECT, Closure<ServerSocketConnectEvent&>("accept", [&](auto& event) {
                                     reader = MakeShared<PackedSocketReader>(event.socket, nullptr, endian);
                                     reader->addEventListener(ProgressEvent::SOCKET_DATA, Listener("first"));
                                 }));
        server->bind(0, "127.0.0.1");
        server->listen(1);
        peer = ConnectTo(server->localPort());
        ASSERT_TRUE(Until([this] { return static_cast<bool>(reader); }));
    }
    Shared<MethodClosure> Listener(const char* name) {
        // Copies the bytes out of the reader's buffer, so what is recorded doesn't depend on later
        // packets.
        return Closure<Event&>(name, [this](Event&) { packets.emplace_back(reader->Buffer().Bytes()); });
    }

    engine::TcpClient peer;
    Shared<PackedSocketReader> reader;
    std::vector<std::string> packets;
};

TEST_F(PackedSocketReaderTest, ReassemblesPacketsFromAnyFragmentation) {
    Connect();
    // Three packets of 4+5, 4+2 and 4+1 bytes, 20 in all.
    const std::string stream("\5\0\0\0hello\2\0\0\0ab\1\0\0\0c", 20);
    for (const char byte : stream) {
        peer.Send({&byte, 1});
        // A frame after each byte lets the reader meet lengths and contents in pieces. The whole
        // stream sent afterwards brings several packets at once instead, for six in total.
        engine::MainQueue::Get().Pump();
    }
    peer.Send(stream);
    ASSERT_TRUE(Until([&] { return packets.size() == 6; }));
    EXPECT_THAT(packets, testing::ElementsAre("hello", "ab", "c", "hello", "ab", "c"));

    // Far more than a socket buffers by default.
    const std::string longest(PackedSocketReader::longestPacket, 'x');
    // The prefix is 0xFFFFFF, or 16777215, with its low byte first, and has to equal
    // `longestPacket`. The zero is added as a string of its own because it would end a literal.
    peer.SendAsync("\xFF\xFF\xFF" + std::string(1, '\0') + longest);
    peer.SendAsync({"\3\0\0\0end", 7});
    ASSERT_TRUE(Until([&] { return packets.size() == 8; }));
    // Compared inside EXPECT_TRUE, so that a failure doesn't print millions of characters.
    EXPECT_TRUE(packets[6] == longest);
    EXPECT_EQ(packets[7], "end");
}

TEST_F(PackedSocketReaderTest, ScriptsReadTheLastPacketAndWriteToTheSocket) {
    Connect();
    // The octal \12 is 10: four bytes for the integer 7, four for the text length 2, and two for
    // the text.
    peer.Send({"\12\0\0\0\7\0\0\0\2\0\0\0ab", 14});
    ASSERT_TRUE(Until([&] { return packets.size() == 1; }));
    const auto call = [&](const char* method, std::vector<Value> arguments = {}) {
        return FRef::callProperty(reader, method, arguments);
    };
    EXPECT_EQ(call("readInt"), Value(7));
    EXPECT_EQ(call("readUTFWithIntLength"), Value("ab"));
    EXPECT_EQ(FRef::getProperty(reader, "bytesAvailable"), Value(0u));
    // The reads above used up the packet. After going back to its start, a count of -1 reads all
    // of it.
    reader->Buffer().SetPosition(0);
    EXPECT_EQ(call("readUTFBytes", {-1}), Value(packets[0]));

    call("writeInt", {1});
    call("writeUTF", {"c"});
    call("flush");
    call("sendTZQ", {7});
    // Four bytes for the integer, a two-byte length and "c", then a packet of 4+5 bytes: 16. The
    // integer leaves low byte first.
    EXPECT_EQ(ReceiveBytes(peer, 16), std::string("\1\0\0\0\1\0c\5\0\0\0\2\7\0\0\0", 16));
}

TEST_F(PackedSocketReaderTest, ClosesTheConnectionOnAnInvalidLength) {
    struct Case {
        const char* name;
        const char* endian;
        std::string stream;
        std::string error;
    };
    const std::string tooLong = "PackedSocketReader读取极长长度(0x";
    const std::string why = ")，通常因协议或ENDIAN出错导致，如果修改ENDIAN会读出长度";
    const std::string tooShort = "PackedSocketReader读取出0长度或者负长度数据，通常因协议或ENDIAN出错导致";
    // A length of 5 sent low byte first reads as 0x5000000 in the other order; swapped back it is
    // 5, just what is left in the stream. In the second case the swapped length is 1 while 2 bytes
    // are left, so the message differs. FE FF FF FF is -2.
    const Case cases[] = {
        {"wrong order", "bigEndian", {"\5\0\0\0abcde", 9}, tooLong + "5000000" + why + "5，正好符合包内剩余字节数量"},
        {"too long", "littleEndian", {"\0\0\0\1ab", 6}, tooLong + "1000000" + why + "1，包内剩余字节数量2"},
        {"nothing", "littleEndian", {"\0\0\0\0ab", 6}, tooShort},
        {"negative", "littleEndian", {"\xFE\xFF\xFF\xFF", 4}, tooShort},
    };
    std::string error;
    const auto subscription = engine::Log::Subscribe([&](const engine::LogLine& line) {
        if (line.level == engine::LogLevel::Error) error = line.text;
    });
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Connect waits until `reader` is set, so the one from the previous case has to go first.
        reader = nullptr;
        Connect(c.endian);
        peer.Send(c.stream);
        EXPECT_TRUE(Until([&] { return !reader->connected(); }));
        EXPECT_THAT(error, testing::HasSubstr("as3R.Error: " + c.error + "\n"));
    }
    EXPECT_TRUE(packets.empty());
}

TEST_F(PackedSocketReaderTest, HasEitherACallbackOrListeners) {
    Connect();
    reader->addEventListener(ProgressEvent::SOCKET_DATA, Listener("second"));
    // This closure is a new one. It shares owner and name with the one that Connect registered,
    // and that has to be enough to remove it.
    reader->removeEventListener(ProgressEvent::SOCKET_DATA, *Listener("first"));
    peer.Send({"\1\0\0\0a", 5});
    ASSERT_TRUE(Until([&] { return packets.size() == 1; })) << "the second one hears on";
    reader->removeEventListener(ProgressEvent::SOCKET_DATA, *Listener("second"));
    peer.Send({"\1\0\0\0b", 5});
    // All five bytes, prefix included, stay in the socket while nobody listens for packets.
    ASSERT_TRUE(Until([&] { return reader->GetSocket().getBytesAvailable() == 5; })) << "it waits for a listener";

    const auto called = MakeShared<PackedSocketReader>(nullptr, Listener("callback"));
    called->addEventListener(Event::CONNECT, Listener("connect"));
    // The callback rules out listeners for packets only; the CONNECT listener above is accepted.
    EXPECT_THROW(called->addEventListener(ProgressEvent::SOCKET_DATA, Listener("third")), Error);
}

TEST_F(PackedSocketReaderTest, WhatWasFlushedArrivesAfterClosing) {
    Connect();
    const std::string bytes(8 << 20, 'x');
    reader->sendTZQ(bytes);
    reader->close();
    // Asks for twice as much, so reading goes on until the stream ends. The framing makes the
    // result longer than the text, and no frames are pumped meanwhile, so 8 MiB must get through
    // after close().
    EXPECT_GT(ReceiveBytes(peer, 2 * bytes.size()).size(), bytes.size());
}

TEST_F(PackedSocketReaderTest, ANewConnectionOfItsSocketDropsAHalfReadPacket) {
    engine::TcpServer server;
    server.Bind("127.0.0.1", 0);
    server.Listen(2);
    const auto socket = MakeShared<Socket>();
    reader = MakeShared<PackedSocketReader>(socket, nullptr, "littleEndian");
    reader->addEventListener(ProgressEvent::SOCKET_DATA, Listener("first"));
    socket->connect("127.0.0.1", server.LocalEnd().port);
    peer = server.Accept();
    peer.Send({"\11\0\0\0half", 8});
    // The prefix has been read, promising nine bytes, and the four of "half" are waiting.
    ASSERT_TRUE(Until([&] { return socket->getBytesAvailable() == 4; }));
    socket->connect("127.0.0.1", server.LocalEnd().port);
    peer = server.Accept();
    // This message is nine bytes long with its prefix. A reader that still remembered the old
    // length would deliver all of it as one packet, instead of "whole".
    peer.Send({"\5\0\0\0whole", 9});
    ASSERT_TRUE(Until([&] { return !packets.empty(); }));
    EXPECT_EQ(packets[0], "whole");
}

}  // namespace
}  // namespace rail::as3r
