/*
 * Runs PackedSocketPair against a second pair and against raw clients that see the exact bytes.
 * The pairs listen on a port the system picks, and their callbacks write to the fixture's counters
 * and vectors, which both pairs of a test share. A test sends something, waits until those records
 * change, then compares them or reads the raw stream.
 */
#include "script/net/packed_socket_pair.h"

#include <arpa/inet.h>
#include <sys/socket.h>

#include "script/access/f_ref.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "tests/script/net/network_test.h"

namespace rail::as3r {
namespace {

class PackedSocketPairTest : public NetworkTest {
protected:
    // A pair that listens and, if a port is given, connects to it. Events are recorded in `lines` and `values`.
    Shared<PackedSocketPair> Pair(std::int32_t remotePort = 0, const char* localIp = "127.0.0.1:0") {
        return MakeShared<PackedSocketPair>(PackedSocketPair::Settings{
            .localIp = localIp,
            .remoteIp = remotePort == 0 ? "" : "127.0.0.1",
            .remotePort = remotePort,
            .onConnected = Closure<>("onConnected", [this] { ++connects; }),
            .dealCallback = Closure<Value, std::int32_t>("deal",
                                                         [this](const Value& value, std::int32_t length) {
                                                             // Value and length are added together, so the same
                                                             // index in both vectors belongs to the same packet.
                                                             values.push_back(value);
                                                             lengths.push_back(length);
                                                         }),
            .encoding = "tzq",
            .echoCallback = Closure<String>("echo", [this](const String& line) { lines.push_back(line.Str()); }),
        });
    }
    static std::int32_t PortOf(const Shared<PackedSocketPair>& pair) {
        return pair->Server().GetServerSocket().localPort();
    }
    // Compares only the end of a line, so a prefix doesn't matter. `lines` is not cleared, so a
    // text that was echoed once goes on matching.
    bool Says(const char* text) {
        return Until([=, this] {
            return std::ranges::any_of(lines, [&](const std::string& line) { return line.ends_with(text); });
        });
    }

    int connects = 0;
    std::vector<Value> values;
    std::vector<std::int32_t> lengths;
    std::vector<std::string> lines;
};

TEST_F(PackedSocketPairTest, CarriesNestedObjectsBothWays) {
    const auto listening = Pair();
    const auto connecting = Pair(PortOf(listening));
    // One link counts twice, once for the pair at each end.
    ASSERT_TRUE(Until([&] { return connects == 2; }));

    const auto train = MakeShared<AS3DynamicObject>();
    const auto coach = MakeShared<AS3DynamicObject>();
    coach->Set("seats", 40);
    train->Set("name", "夜行列车");
    train->Set("coaches", AS3Array::Of({coach, 2.5, nullptr}));
    connecting->sendObject(train, false);
    connecting->sendObject(7, true);
    ASSERT_TRUE(Until([&] { return values.size() == 2; }));
    EXPECT_EQ(values[1], Value(7));
    // One type byte and a four-byte integer make 5; the length prefix itself isn't counted.
    EXPECT_EQ(lengths[1], 5);
    EXPECT_EQ(FRef::getProperty(values[0], "name"), Value("夜行列车"));
    const Value coaches = FRef::getProperty(values[0], "coaches");
    EXPECT_EQ(FRef::getProperty(FRef::getProperty(coaches, 0), "seats"), Value(40));

    listening->sendObject(values[0], true);
    ASSERT_TRUE(Until([&] { return values.size() == 3; }));
    // Encoding the decoded object again must give the same size, so a property lost on the way
    // would show here.
    EXPECT_EQ(lengths[2], lengths[0]);
    listening->destroy();
    EXPECT_TRUE(Until([&] { return !connecting->connected(); }));
}

TEST_F(PackedSocketPairTest, KeepsOneLink) {
    const auto pair = Pair();
    engine::TcpClient first = ConnectTo(PortOf(pair));
    ASSERT_TRUE(Says("(远端连入)成功建立连接！"));
    pair->sendObject(7, true);
    // Length 5 with its low byte first, type 2, then the integer 7. The explicit size 9 is needed
    // because a plain literal would end at its first zero.
    EXPECT_EQ(ReceiveBytes(first, 9), std::string("\5\0\0\0\2\7\0\0\0", 9));

    engine::TcpClient second = ConnectTo(PortOf(pair));
    ASSERT_TRUE(Says("PackedSocketPair已建立连接，因此拒绝了远端请求"));
    // Asking for one byte and getting none shows that the stream was ended.
    EXPECT_EQ(ReceiveBytes(second, 1), "");
    // From here on a newcomer replaces the current link, so `first` is the one to lose its stream.
    pair->allowReconnect = true;
    engine::TcpClient third = ConnectTo(PortOf(pair));
    ASSERT_TRUE(Says("根据策略已放弃原本连接，重新建立连接！"));
    EXPECT_EQ(ReceiveBytes(first, 1), "");
    pair->sendObject(true, true);
    EXPECT_EQ(ReceiveBytes(third, 6), std::string("\2\0\0\0\1\1", 6));
    // The first and the third client count, the refused second doesn't.
    EXPECT_EQ(connects, 2);
}

// A non-loopback address of this machine, or empty if there is none. Sends nothing.
std::string OutsideAddress() {
    engine::Socket socket(::socket(AF_INET, SOCK_DGRAM, 0));
    const std::string somewhere = engine::FindRawAddress("192.0.2.1", 9);
    const auto* address = reinterpret_cast<const sockaddr*>(somewhere.data());
    // Connecting a datagram socket only makes the system pick a route, and with it the local
    // address that is read below.
    if (::connect(socket.Number(), address, static_cast<socklen_t>(somewhere.size())) != 0) return "";
    return socket.LocalEnd().address;
}

TEST_F(PackedSocketPairTest, RefusesOtherMachines) {
    const std::string outside = OutsideAddress();
    if (outside.empty()) GTEST_SKIP() << "this machine has no network";
    // Listens on every interface, because a loopback listener couldn't be reached through the
    // outside address.
    const auto pair = Pair(0, "0.0.0.0:0");
    engine::TcpClient stranger;
    stranger.Connect(outside, PortOf(pair));
    // Makes sure that the client really comes from the outside address; from loopback the refusal
    // would not be tested.
    EXPECT_EQ(stranger.LocalEnd().address, outside);
    ASSERT_TRUE(Says("Refused: connections from that address are not allowed"));
    EXPECT_EQ(ReceiveBytes(stranger, 1), "");
    EXPECT_FALSE(pair->connected());
    EXPECT_EQ(connects, 0);
}

}  // namespace
}  // namespace rail::as3r
