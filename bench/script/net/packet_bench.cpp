/*
 * Measures round trips of 100 messages at a time between two PackedSocketPairs, then echoes
 * packets of equal size through plain TCP sockets as a baseline. In the first part, `there` sends,
 * `back` answers each message with the same value, and `there` counts the answers, all driven by
 * pumping the main queue. In the second, one thread sends, another echoes and the benchmark's own
 * thread receives.
 */
#include <benchmark/benchmark.h>

#include <thread>

#include "base/registry/class_registry.h"
#include "engine/net/tcp_server.h"
#include "engine/testing/headless_app.h"
#include "engine/time/main_queue.h"
#include "script/access/typed_closures.h"
#include "script/bytes/tzq_encoder.h"
#include "script/describe.h"
#include "script/dynamic/dynamic_object.h"
#include "script/net/packed_socket_pair.h"
#include "script/net/socket.h"

// Packets over loopback, compared with the same bytes through plain sockets.

namespace rail::as3r {
namespace {

constexpr int windowSize = 100;  // packets in flight

Value Message(std::int64_t textSize) {
    const auto message = MakeShared<AS3DynamicObject>();
    message->Set("command", "show");
    message->Set("text", std::string(static_cast<std::size_t>(textSize), 'x'));
    return message;
}

// The plain-socket run builds its packets with this length, so both benchmarks report bytes on the
// same basis.
std::int64_t SizeOf(const Value& message) { return TZQEncoder::getInstance().encodeToBa(message)->Length() + 4; }

// Both ends in one process. The main thread decodes and replies for both.
struct Ends {
    // Builds the listening end first, because the other needs its port. The deal closure looks up
    // `back` only when a message arrives, by which time it is assigned. Construction ends once
    // both pairs have reported a connection.
    Ends() {
        const auto deal = [this](const Value& value) { back->sendObject(value, true); };
        back = Pair(0, MakeShared<ActionClosure1<Value>>(&owner, "answer", deal));
        there = Pair(back->Server().GetServerSocket().localPort(),
                     MakeShared<ActionClosure1<Value>>(&owner, "count", [this](const Value&) { ++answers; }));
        while (connects < 2) engine::MainQueue::Get().Pump();
    }
    // A remote port of 0 stands for no remote end, and leaves the address empty. The local port 0
    // lets the system choose a free one, so the caller must ask the server socket for it.
    Shared<PackedSocketPair> Pair(std::int32_t remotePort, const Shared<MethodClosure>& deal) {
        return MakeShared<PackedSocketPair>(PackedSocketPair::Settings{
            .localIp = "127.0.0.1:0",
            .remoteIp = remotePort == 0 ? "" : "127.0.0.1",
            .remotePort = remotePort,
            .onConnected = MakeShared<ActionClosure0>(&owner, "onConnected", [this] { ++connects; }),
            .dealCallback = deal,
            .encoding = "tzq",
            .echoCallback = MakeShared<ActionClosure1<String>>(&owner, "echo", [](const String&) {}),
        });
    }

    // Declared first, so it is built before the pairs and destroyed after them. The closures keep
    // `this` and the address of `owner`, so an Ends must stay where it was built.
    engine::HeadlessApp app;
    Object owner;
    int connects = 0;
    std::int64_t answers = 0;
    Shared<PackedSocketPair> back, there;
};

void EchoPackets(benchmark::State& state) {
    ClassRegistry::Get().Include(DescribeScript);
    Ends ends;
    const Value message = Message(state.range(0));
    for (auto _ : state) {
        for (int i = 0; i < windowSize; ++i) ends.there->sendObject(message, true);
        // The count runs on across iterations: after 300 answers, the next wait ends at 400.
        const std::int64_t awaited = ends.answers + windowSize;
        while (ends.answers < awaited) engine::MainQueue::Get().Pump();
    }
    state.SetItemsProcessed(state.iterations() * windowSize);
    // Counts each message once, although it travels there and back.
    state.SetBytesProcessed(state.iterations() * windowSize * SizeOf(message));
}
// Real time, because much of a round trip may be spent waiting or on other threads, which the CPU
// time of this thread would miss.
BENCHMARK(EchoPackets)->ArgName("text")->Arg(20)->Arg(100'000)->UseRealTime();

void EchoPackets_PlainSockets(benchmark::State& state) {
    engine::TcpServer server;
    server.Bind("127.0.0.1", 0);
    server.Listen(1);
    engine::TcpClient client;
    client.Connect("127.0.0.1", server.LocalEnd().port);
    // Accept runs here, in the capture, before the thread starts; the client's connection is
    // already waiting in the backlog. The thread then owns the peer, and its loop ends when
    // Receive returns 0.
    std::thread echo([peer = server.Accept()]() mutable {
        std::vector<char> buffer(1 << 20);
        while (const std::size_t count = peer.Receive(buffer)) peer.Send({buffer.data(), count});
    });

    const std::string packet(static_cast<std::size_t>(SizeOf(Message(state.range(0)))), 'x');
    std::thread sender;
    std::vector<char> buffer(1 << 20);
    for (auto _ : state) {
        // Send on another thread, or both ends would block on full buffers.
        std::jthread sending([&] {
            for (int i = 0; i < windowSize; ++i) client.Send(packet);
        });
        // Counts bytes and not packets, since TCP may join or split them. The sending thread is
        // joined at the end of each iteration, so two windows never overlap.
        for (std::size_t left = windowSize * packet.size(); left > 0;) left -= client.Receive(buffer);
    }
    // Must come before the join: closing makes the echo thread's Receive return 0, without which
    // it would wait for more data.
    client.Close();
    echo.join();
    state.SetItemsProcessed(state.iterations() * windowSize);
    state.SetBytesProcessed(state.iterations() * windowSize * static_cast<std::int64_t>(packet.size()));
}
BENCHMARK(EchoPackets_PlainSockets)->ArgName("text")->Arg(20)->Arg(100'000)->UseRealTime();

}  // namespace
}  // namespace rail::as3r
