/*
 * Gives the network tests a headless app, an owner for script closures, and raw TCP clients on
 * loopback. Handlers run while Until pumps the main queue, so a test acts first, then waits with
 * Until, and only then checks what its closures recorded.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/net/tcp_client.h"
#include "engine/testing/headless_app.h"
#include "engine/time/main_queue.h"
#include "script/access/typed_closures.h"
#include "script/net/socket.h"
#include "tests/engine/net/wait_until.h"

namespace rail::as3r {

// Loopback connections on a free port.
class NetworkTest : public testing::Test {
protected:
    // Runs frames until the condition holds, since network events arrive in frames.
    template <class Condition>
    static bool Until(const Condition& isMet) {
        return engine::WaitUntil([&] {
            engine::MainQueue::Get().Pump();
            return isMet();
        });
    }
    template <class... A, class Call>
    Shared<MethodClosure> Closure(const char* name, Call call) {
        return MakeShared<TypedClosure<void, A...>>(&owner, name, std::move(call));
    }
    static engine::TcpClient ConnectTo(std::int32_t port) {
        engine::TcpClient client;
        client.Connect("127.0.0.1", port);
        return client;
    }
    // Collects pieces until `count` bytes are in or Receive returns 0. A result shorter than
    // `count` thus means that the stream ended first. It pumps no frames itself.
    static std::string ReceiveBytes(engine::TcpClient& client, std::size_t count) {
        std::string received(count, '\0');
        std::size_t done = 0;
        while (done < count) {
            const std::size_t more = client.Receive(std::span(received).subspan(done));
            if (more == 0) break;
            done += more;
        }
        received.resize(done);
        return received;
    }

    engine::HeadlessApp app;
    Object owner;
};

}  // namespace rail::as3r
