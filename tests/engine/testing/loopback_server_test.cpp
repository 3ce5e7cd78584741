/*
 * Checks that the loopback server releases its sockets and outlasts a shortage of them. Each
 * request goes through a plain TcpClient, and the answer names no length, so the client reads
 * until the server closes the connection. An answer that arrives whole therefore also shows that
 * the server has hung up.
 */
#include "engine/testing/loopback_server.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>

namespace rail::engine {
namespace {

class LoopbackServerTest : public testing::Test {
protected:
    LoopbackServerTest() { server.Serve("/a", {.body = "abc", .saysLength = false}); }

    TcpClient Ask() const {
        const std::string url = server.Url("");
        TcpClient client;
        // The port is whatever follows the last colon of the server's address.
        client.Connect("127.0.0.1", std::stoi(url.substr(url.rfind(':') + 1)));
        client.Send("GET /a HTTP/1.1\r\n\r\n");
        return client;
    }
    static bool IsAnswered(TcpClient client) {
        std::string answer;
        char buffer[100];
        while (const std::size_t count = client.Receive(buffer)) answer.append(buffer, count);
        return answer.ends_with("abc");
    }
    static std::ptrdiff_t OpenFiles() {
        // The iterator holds a descriptor of its own, but it is counted before and after alike and
        // cancels out.
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    }

    LoopbackServer server;
};

TEST_F(LoopbackServerTest, ClosedConnectionsKeepNoSocket) {
    const std::ptrdiff_t before = OpenFiles();
    for (int i = 0; i < 50; ++i) ASSERT_TRUE(IsAnswered(Ask()));
    EXPECT_LE(OpenFiles(), before + 2);
}

TEST_F(LoopbackServerTest, AClientWaitsWhileThereAreNoSockets) {
    rlimit usual{};
    ::getrlimit(RLIMIT_NOFILE, &usual);
    // A duplicate takes the lowest free number, which shows where the next descriptor will go.
    const int next = ::dup(STDOUT_FILENO);
    ::close(next);
    // Descriptors must be below the limit, so next + 1 leaves room for one more. The client's
    // socket takes it and the server has none left to accept with; the system holds the connection
    // until the limit is raised. Keeping rlim_max allows that.
    const rlimit one{.rlim_cur = static_cast<rlim_t>(next) + 1, .rlim_max = usual.rlim_max};
    ::setrlimit(RLIMIT_NOFILE, &one);
    const TcpClient client = Ask();
    ::usleep(50'000);
    ::setrlimit(RLIMIT_NOFILE, &usual);
    EXPECT_TRUE(IsAnswered(client));
}

}  // namespace
}  // namespace rail::engine
