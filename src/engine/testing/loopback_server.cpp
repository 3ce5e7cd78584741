/*
 * Answers HTTP requests on a local port from tables of pages and handlers. One thread accepts
 * clients and gives each a thread of its own, which reads, records and answers requests in turn
 * until the connection ends. One lock guards the tables, the recorded requests and the shutdown
 * flag. Simulated delays go through `Sleep`, so the destructor can cut them short before it joins
 * the threads.
 */
#include "engine/testing/loopback_server.h"

#include <algorithm>
#include <optional>

#include "base/error/exception.h"
#include "base/text/number_text.h"
#include "engine/log/log.h"
#include "engine/net/url.h"

namespace rail::engine {

namespace {

std::string HeaderIn(const std::string& head, const std::string& name) {
    // The line break in front keeps "Range" from matching within "X-Range". Together with the
    // colon and space it makes up the 4 characters skipped below.
    const std::size_t start = head.find("\r\n" + name + ": ");
    if (start == std::string::npos) return "";
    const std::size_t value = start + name.size() + 4;
    return head.substr(value, head.find("\r\n", value) - value);
}

// Returns nullopt when the connection ends.
std::optional<LoopbackServer::Request> ReadRequest(TcpClient& client, std::string& received) {
    char buffer[16384];
    const auto readMore = [&] {
        const std::size_t count = client.Receive(buffer);
        received.append(buffer, count);
        return count > 0;
    };
    std::size_t end = 0;
    // The text outlives this call, since one read may bring the end of a request and the start of
    // the next. Only what this request uses is erased.
    while ((end = received.find("\r\n\r\n")) == std::string::npos) {
        if (!readMore()) return std::nullopt;
    }
    LoopbackServer::Request request{.head = received.substr(0, end + 2)};
    // In "GET /a?b HTTP/1.1" the path starts at 4, so the method is the 3 characters before the
    // space and the path runs up to the next space.
    const std::size_t path = request.head.find(' ') + 1;
    request.method = request.head.substr(0, path - 1);
    request.path = request.head.substr(path, request.head.find(' ', path) - path);

    // A missing or unreadable length counts as 0, so the request has no body.
    const auto length = TryParse<std::uint64_t>(HeaderIn(request.head, "Content-Length")).value_or(0);
    received.erase(0, end + 4);
    while (received.size() < length) {
        if (!readMore()) return std::nullopt;
    }
    request.body = received.substr(0, length);
    received.erase(0, length);
    return request;
}

}  // namespace

LoopbackServer::LoopbackServer() {
    // Port 0 lets the system pick a free port, which `Url` reads back.
    _server.Bind("127.0.0.1", 0);
    _server.Listen(100);
    _thread = std::thread([this] { AcceptClients(); });
}

LoopbackServer::~LoopbackServer() {
    for (const std::string& host : _hosts) RedirectHost(host, "");
    {
        // Set under the lock, so that a thread about to wait in `Sleep` can't miss the
        // notification.
        const std::lock_guard lock(_lock);
        _isEnding = true;
    }
    _end.notify_all();
    _server.Close();
    // While it runs, this thread changes the list of connections, so the list is read only after
    // the join.
    _thread.join();
    // All clients are closed before the first join, because a thread may be waiting in
    // `ReadRequest` for a client that sends nothing more.
    for (Connection& connection : _connections) connection.client.Close();
    for (Connection& connection : _connections) connection.thread.join();
}

void LoopbackServer::Serve(std::string path, Page page) {
    const std::lock_guard lock(_lock);
    // Replaces an earlier page for the same path.
    _pages.insert_or_assign(std::move(path), std::move(page));
}

void LoopbackServer::Handle(std::string path, Handler handler) {
    const std::lock_guard lock(_lock);
    _handlers.insert_or_assign(std::move(path), std::move(handler));
}

std::string LoopbackServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(_server.LocalEnd().port) + path;
}

void LoopbackServer::AnswerFor(const std::string& host) {
    // Cuts off the scheme, leaving host and port. The stored name lets the destructor redirect the
    // host again.
    RedirectHost(_hosts.emplace_back(host), Url("").substr(std::string_view("http://").size()));
}

std::vector<LoopbackServer::Request> LoopbackServer::Requests() const {
    const std::lock_guard lock(_lock);
    return _requests;
}

void LoopbackServer::AcceptClients() {
    // A failed attempt uses up its number too.
    for (int number = 1;; ++number) {
        try {
            const TcpClient client = _server.Accept();
            if (!client.IsConnected()) return;
            std::erase_if(_connections, [](Connection& connection) {
                if (connection.client.IsConnected()) return false;
                // `ServeClient` closes the client as its last act, so this join is short.
                connection.thread.join();
                return true;
            });
            std::thread thread([this, client, number] { ServeClient(client, number); });
            _connections.push_back({.client = client, .thread = std::move(thread)});
        } catch (const std::exception& error) {
            Log::Exception(error);
            Sleep(std::chrono::milliseconds(100));  // until there are sockets and threads again
        }
    }
}

void LoopbackServer::ServeClient(TcpClient client, int number) {
    try {
        std::string received;
        while (auto request = ReadRequest(client, received)) {
            request->connection = number;
            {
                // Recorded before the answer is sent, so a test that has its response also finds
                // the request in `Requests`.
                const std::lock_guard lock(_lock);
                _requests.push_back(*request);
            }
            if (!Answer(client, *request)) break;
        }
    } catch (const std::exception&) {
        // The client has disconnected. If a handler failed, the client sees that the connection ends.
    }
    client.Close();
}

// Call it without holding the lock, which it takes itself. Waiting releases the lock, so other
// connections carry on.
void LoopbackServer::Sleep(std::chrono::milliseconds time) {
    std::unique_lock lock(_lock);
    _end.wait_for(lock, time, [this] { return _isEnding; });
}

// Returns whether to keep the connection open.
bool LoopbackServer::Answer(TcpClient& client, const Request& request) {
    Page page{.status = 404, .body = "not here"};
    {
        const std::lock_guard lock(_lock);
        // Pages and handlers are found without the query string: "/a?x=1" gets what is registered
        // for "/a". The handler still sees the full path.
        const std::string path = request.path.substr(0, request.path.find('?'));
        if (const auto found = _pages.find(path); found != _pages.end()) page = found->second;
        // A handler wins over a page for the same path. It runs under the lock, so a call from it
        // to `Serve` or `Requests` would deadlock.
        if (const auto found = _handlers.find(path); found != _handlers.end()) page = found->second(request);
    }
    Sleep(page.delay);

    std::string extra;
    const std::string range = HeaderIn(request.head, "Range");
    if (page.knowsRanges && page.status == 200 && range.starts_with("bytes=")) {
        // For "bytes=100-" and a body of 250 bytes, the status becomes 206, the header says "bytes
        // 100-249/250" and the last 150 bytes are sent. Both numbers in the header need the full
        // size, so the body is shortened afterwards.
        const std::size_t first = TryParse<std::uint64_t>(range.substr(6, range.find('-') - 6)).value_or(0);
        const std::string size = std::to_string(page.body.size());
        page.status = first < page.body.size() ? 206 : 416;
        extra = "Content-Range: bytes " + std::to_string(first) + "-" + std::to_string(page.body.size() - 1) + "/" +
                size + "\r\n";
        page.body.erase(0, first);
    }
    // Counts the body before `cutAfter` shortens it, so the client can tell that bytes are
    // missing.
    if (page.saysLength) extra += "Content-Length: " + std::to_string(page.body.size()) + "\r\n";
    for (const auto& [name, value] : page.headers) extra += name + ": " + value + "\r\n";
    client.Send("HTTP/1.1 " + std::to_string(page.status) + " Answer\r\n" + extra + "\r\n");
    // A HEAD request gets the headers alone.
    if (request.method == "HEAD") return true;

    const std::string_view body = std::string_view(page.body).substr(0, page.cutAfter);
    if (page.pausePerByte.count() > 0) {
        for (const char& byte : body) {
            client.Send({&byte, 1});
            Sleep(page.pausePerByte);
        }
        return page.saysLength;
    }
    // A body of 5 bytes goes out as 2 and then 3, with the pause between them.
    client.Send(body.substr(0, body.size() / 2));
    Sleep(page.pause);
    client.Send(body.substr(body.size() / 2));
    // Without a length, only closing the connection marks the end of the body. After a cut,
    // closing it is the simulated fault.
    return page.saysLength && page.cutAfter == std::string::npos;
}

}  // namespace rail::engine
