/*
 * Checks a blocking HTTP client against a loopback server whose pages can be slow, stop halfway or
 * break off. A test opens an address, which returns once the answer has begun, and then reads the
 * body until a read gives 0. Failures come as exceptions, and FaultOf turns them into values that
 * can be compared. Delays of 60s stand for a server that doesn't answer in time, so a test that
 * took them in full would show that a timeout or a cancel didn't work.
 */
#include "engine/net/http_client.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/error/exception.h"
#include "engine/testing/loopback_server.h"

namespace rail::engine {
namespace {

using namespace std::chrono_literals;

// Ends at the first Read that returns 0, so it must follow an Open. A body longer than 1000 bytes
// takes several calls.
std::string ReadAll(HttpClient& client) {
    std::string body;
    char buffer[1000];
    while (const std::size_t count = client.Read(buffer)) body.append(buffer, count);
    return body;
}

// None means that the work ended without a throw. Exceptions of other types pass through and fail
// the test.
WebFault FaultOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const WebException& error) {
        return error.Fault();
    }
    return WebFault::None;
}

TEST(HttpClient, ReadsLongBodiesInPiecesOverOneConnection) {
    LoopbackServer server;
    std::string body;
    // Running numbers make the pieces differ, so one that is lost, doubled or swapped shows up in
    // the comparison.
    for (int i = 0; body.size() < 5'000'000; ++i) body += std::to_string(i);
    server.Serve("/long", {.body = body});
    server.Serve("/endless", {.body = body, .saysLength = false});

    HttpClient client;
    client.Open({.url = server.Url("/long")});
    EXPECT_EQ(client.Length(), static_cast<std::int64_t>(body.size()));
    // Compared inside EXPECT_TRUE, since EXPECT_EQ would print both 5 MB strings on a failure.
    EXPECT_TRUE(ReadAll(client) == body);
    client.Open({.url = server.Url("/long"), .firstByte = 4'999'990});
    EXPECT_EQ(client.Status(), 206);
    EXPECT_EQ(ReadAll(client), body.substr(4'999'990));
    client.Open({.url = server.Url("/endless")});
    // Without a stated length the client reports -1, and the body still has to come to an end.
    EXPECT_EQ(client.Length(), -1);
    EXPECT_TRUE(ReadAll(client) == body);
    EXPECT_EQ(server.Requests().back().connection, 1);
}

TEST(HttpClient, ErrorsReportTheirKind) {
    LoopbackServer server;
    server.Serve("/slow", {.body = "x", .delay = 60s});
    server.Serve("/stuck", {.body = "ab", .pause = 60s});
    server.Serve("/cut", {.body = "abcd", .cutAfter = 2});
    HttpClient client;
    // The timeouts that a case doesn't set stay at 60s, so a short one is the one that runs out.
    const auto open = [&](const std::string& url, std::chrono::milliseconds answer = 60s,
                          std::chrono::milliseconds read = 60s) {
        return FaultOf([&] { client.Open({.url = url, .answerTimeout = answer, .readTimeout = read}); });
    };
    EXPECT_EQ(open(server.Url("/none")), WebFault::Status);
    EXPECT_EQ(open(server.Url("/slow"), 50ms), WebFault::Timeout);
    EXPECT_EQ(open("http://127.0.0.1:1/"), WebFault::NotConnected);
    // Open succeeds because the answer has begun. The pause falls into the body, where the read
    // timeout of 50ms counts.
    EXPECT_EQ(open(server.Url("/stuck"), 60s, 50ms), WebFault::None);
    EXPECT_EQ(FaultOf([&] { ReadAll(client); }), WebFault::Timeout);
    EXPECT_EQ(open(server.Url("/cut")), WebFault::None);
    EXPECT_EQ(FaultOf([&] { ReadAll(client); }), WebFault::NotConnected);
    // Not a WebException, so FaultOf wouldn't catch it.
    EXPECT_THROW(client.Open({.url = "file:///etc/hostname"}), FormatException);
}

TEST(HttpClient, WaitsLongerForAServerThatShowsLife) {
    LoopbackServer server;
    server.Serve("/silent", {.body = "x", .delay = 60s});
    server.Serve("/end", {.body = "x", .delay = 400ms});
    // Three redirects and the last page take 400ms each, 1600ms in all. That is longer than the
    // stall timeout of 1s, but no single silence is.
    for (const auto& [from, to] : {std::pair{"/first", "/second"}, {"/second", "/third"}, {"/third", "/end"}}) {
        server.Serve(from, {.status = 302, .headers = {{"Location", to}}, .delay = 400ms});
    }
    HttpClient client;
    const auto open = [&](const std::string& path, std::chrono::milliseconds answer) {
        return FaultOf([&] { client.Open({.url = server.Url(path), .answerTimeout = answer, .stallTimeout = 1s}); });
    };
    EXPECT_EQ(open("/silent", 10min), WebFault::Timeout);
    EXPECT_EQ(open("/first", 10min), WebFault::None);
    // Now the answer timeout of 500ms covers the whole chain: it runs out during the second wait,
    // at 800ms, though each reply comes within 400ms.
    EXPECT_EQ(open("/first", 500ms), WebFault::Timeout);
}

TEST(HttpClient, IsCanceledFromAnotherThread) {
    LoopbackServer server;
    server.Serve("/stuck", {.body = "ab", .pause = 60s});
    HttpClient client;
    client.Open({.url = server.Url("/stuck")});
    char buffer[10];
    // Takes the one byte sent before the pause, so that the next Read has to block.
    EXPECT_EQ(client.Read(buffer), 1u);
    std::thread other([&] {
        // Gives the Read below time to block before it is canceled.
        std::this_thread::sleep_for(20ms);
        client.Cancel();
    });
    EXPECT_EQ(FaultOf([&] { client.Read(buffer); }), WebFault::Canceled);
    other.join();
    // A cancel lasts: even a new Open on the same client fails.
    EXPECT_EQ(FaultOf([&] { client.Open({.url = server.Url("/stuck")}); }), WebFault::Canceled);
}

}  // namespace
}  // namespace rail::engine
