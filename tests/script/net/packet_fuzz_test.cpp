/*
 * Sends 300 generated streams, each over its own connection, to one PackedSocketPair.
 * HostileStream encodes three valid packets and then spoils them in one of six ways, repeatably
 * for a seed. Whatever is logged above Info has to be a closed socket with an as3R.Error as its
 * reason. A memory limit exposes sizes that are believed unchecked, and two good packets at the
 * end prove that the pair still works.
 */
#include <random>

#include "engine/log/log.h"
#include "script/bytes/tzq_encoder.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/net/packed_socket_pair.h"
#include "tests/damage.h"
#include "tests/memory_limit.h"
#include "tests/script/net/network_test.h"

namespace rail::as3r {
namespace {

// Generates malformed or hostile streams, deterministically for a seed.
class HostileStream {
public:
    explicit HostileStream(unsigned seed) : _random(Damage::Seed(seed)) {}

    std::string Make() {
        std::string stream;
        for (int i = 0; i < 3; ++i) stream += Packet();
        // Three packets have at least twelve bytes of lengths, so the bound is above zero, and
        // four bytes written at `place` stay inside the stream.
        const std::size_t place = Below(stream.size() - 4);
        switch (Below(6)) {
            case 0: stream.resize(place); break;
            case 1: PutNumber(stream, place, Number()); break;
            // Sizes just below the largest signed 32-bit integer: adding 1000 to any of them would
            // overflow it.
            case 2: PutNumber(stream, place, 0x7FFFFFFF - Below(1000)); break;
            case 3: PutNumber(stream, 0, Number()); break;           // the first packet's length
            case 4: stream[4] = static_cast<char>(Number()); break;  // its value's type tag
            default:
                for (char& byte : stream) byte = static_cast<char>(Number());
        }
        return stream;
    }
    std::string Packet() {
        ByteArray packet(Endian::littleEndian);
        // Holds the place of the length, which is known only after encoding and then written over
        // it, less its own four bytes.
        packet.writeInt(0);
        TZQEncoder::getInstance().encodeToBa(Something(4), packet);
        packet.SetPosition(0);
        packet.writeInt(packet.Length() - 4);
        return std::string(packet.Bytes());
    }

private:
    std::uint32_t Number() { return static_cast<std::uint32_t>(_random()); }
    std::size_t Below(std::size_t end) { return Number() % end; }
    static void PutNumber(std::string& stream, std::size_t place, std::size_t number) {
        for (int i = 0; i < 4; ++i) stream[place + i] = static_cast<char>(number >> (8 * i));
    }
    Value Something(int levels) {
        // At level 0 only the four plain kinds are left, which ends the recursion: Something(4)
        // nests at most four containers.
        const std::size_t kind = Below(levels == 0 ? 4 : 7);
        if (kind == 0) return nullptr;
        if (kind == 1) return Number() % 2 == 0;
        if (kind == 2) return static_cast<double>(Number());
        if (kind == 3) return std::string(Below(300), 'x');
        const auto object = MakeShared<AS3DynamicObject>();
        const auto array = MakeShared<AS3Array>();
        // Fills both containers with the same values, up to four, and `kind` picks which one is
        // returned.
        for (std::size_t i = Below(5); i > 0; --i) {
            const Value inner = Something(levels - 1);
            object->Set(i, inner);
            array->Add(inner);
        }
        return kind == 4 ? Value(array) : Value(object);
    }

    std::mt19937 _random;
};

class PacketFuzz : public NetworkTest {};

TEST_F(PacketFuzz, CorruptStreamsOnlyCloseTheirConnection) {
    int connects = 0, packets = 0;
    const auto pair = MakeShared<PackedSocketPair>(PackedSocketPair::Settings{
        .localIp = "127.0.0.1:0",
        .onConnected = Closure<>("onConnected", [&] { ++connects; }),
        .dealCallback = Closure<Value>("deal", [&](const Value&) { ++packets; }),
        .encoding = "tzq",
        .echoCallback = Closure<String>("echo", [](const String&) {}),
    });
    int refusals = 0;
    const auto subscription = engine::Log::Subscribe([&](const engine::LogLine& line) {
        if (line.level == engine::LogLevel::Info) return;
        ++refusals;
        EXPECT_THAT(line.text, testing::HasSubstr("因如下原因关闭Socket: as3R.Error: "))
            << "scripts can't catch others";
    });
    const auto send = [&](const std::string& stream) {
        engine::TcpClient peer = ConnectTo(pair->Server().GetServerSocket().localPort());
        peer.SendAsync(stream);
        // `connects` changes only when frames are pumped, so reading it after connecting misses
        // nothing.
        const int before = connects;
        ASSERT_TRUE(Until([&] { return connects > before; }));
        peer.Close();
        // Without this wait the next client could be refused, since the pair keeps one link.
        ASSERT_TRUE(Until([&] { return !pair->connected(); }));
    };

    const MemoryLimit limit(300'000'000);
    for (unsigned seed = 1; seed <= 300; ++seed) {
        SCOPED_TRACE(seed);
        // An ASSERT inside `send` leaves only the lambda; this one stops the test at the seed that
        // failed.
        ASSERT_NO_FATAL_FAILURE(send(HostileStream(seed).Make()));
    }
    EXPECT_GT(refusals, 100);
    EXPECT_GT(packets, 100) << "what came before the damage is good";

    packets = 0;
    HostileStream good(1);
    ASSERT_NO_FATAL_FAILURE(send(good.Packet() + good.Packet()));
    EXPECT_EQ(packets, 2);
}

}  // namespace
}  // namespace rail::as3r
