/*
 * Runs a TCP connection through a `Link` that copies of the handle and pending callbacks share.
 * Connecting walks through the host's addresses, either in a blocking loop or as a chain of waits
 * on `SocketWatch` after a lookup on a background thread. `SendAsync` writes what the OS accepts
 * at once and queues the rest, which `SendWaiting` sends whenever the socket is writable again.
 * Closing only shuts the socket down, which wakes whoever is blocked or waiting on it.
 */
#include "engine/net/tcp_client.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include <atomic>
#include <cerrno>
#include <cstring>
#include <mutex>
#include <utility>

#include "base/error/exception.h"
#include "engine/net/socket_watch.h"
#include "engine/time/background_threads.h"

namespace rail::engine {

// Callbacks capture a shared pointer to the link, so it outlives the handles while a connect or a
// queued send is pending. This is why a link must be created by `make_shared`.
struct TcpClient::Link : std::enable_shared_from_this<TcpClient::Link> {
    explicit Link(std::shared_ptr<Socket> given) : socket(std::move(given)) { SetOptions(); }

    void SetOptions() const;
    void Renew(const std::string& rawAddress);
    // `done` receives 0, or the errno of the last address tried.
    void ConnectAsync(std::vector<std::string> addresses, std::size_t next, std::function<void(int reason)> done);
    std::size_t SendNow(std::string_view bytes) const;
    void SendLater();  // call with the lock held
    void SendWaiting();

    const std::shared_ptr<Socket> socket;
    std::atomic<bool> isConnected{false};
    std::atomic<bool> hasFoundHost{true};
    std::atomic<int> receiveBufferSize{0};  // 0 for the OS default

    std::mutex lock;  // guards the members below
    std::string waiting;
    std::size_t sent = 0;    // how much of it is sent
    // Also true while `ConnectAsync` is still connecting, so that early sends are queued.
    bool isSending = false;  // the network thread is sending the rest
    bool closesWhenSent = false;
};

namespace {

// Returns 0 or an errno value.
int StartConnect(const Socket& socket, const std::string& rawAddress) {
    // The string holds the bytes of a sockaddr, so its size is also the address length. On a
    // non-blocking socket, EINPROGRESS comes back as the result and isn't a failure yet.
    const auto* address = reinterpret_cast<const sockaddr*>(rawAddress.data());
    return ::connect(socket.Number(), address, static_cast<socklen_t>(rawAddress.size())) == 0 ? 0 : errno;
}

std::string FailureText(const std::string& host, int port, int reason) {
    return reason == 0 ? "" : "can't connect to " + host + ":" + std::to_string(port) + ": " + std::strerror(reason);
}

void SetWaits(const Socket& socket, bool waits) {
    const int flags = ::fcntl(socket.Number(), F_GETFL);
    ::fcntl(socket.Number(), F_SETFL, waits ? flags & ~O_NONBLOCK : flags | O_NONBLOCK);
}

}  // namespace

TcpClient::TcpClient(std::shared_ptr<Socket> connected) : _link(std::make_shared<Link>(std::move(connected))) {
    _link->isConnected = true;
}

void TcpClient::Link::SetOptions() const {
    // Disable Nagle's algorithm: the game sends small messages that can't wait 40 ms.
    const int yes = 1;
    ::setsockopt(socket->Number(), IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    const int size = receiveBufferSize;
    if (size > 0) ::setsockopt(socket->Number(), SOL_SOCKET, SO_RCVBUF, &size, sizeof size);
}

// A fresh socket starts with the OS defaults, so the options have to be set again for each
// address.
void TcpClient::Link::Renew(const std::string& rawAddress) {
    socket->Renew(rawAddress);
    SetOptions();
}

void TcpClient::Connect(const std::string& host, int port) {
    const std::vector<std::string> addresses = FindRawAddresses(host, port);
    const auto link = std::make_shared<Link>(std::make_shared<Socket>(addresses.front()));
    // Published before connecting, so that `Close` can reach the socket and interrupt the
    // attempts.
    _link = link;
    int failure = StartConnect(*link->socket, addresses.front());
    // Address 0 was tried above, so this starts at 1. A shutdown ends the loop, and the failure
    // thrown is that of the last address tried.
    for (std::size_t next = 1; failure != 0 && next < addresses.size() && !link->socket->IsShutDown(); ++next) {
        link->Renew(addresses[next]);
        failure = StartConnect(*link->socket, addresses[next]);
    }
    if (failure != 0) throw Exception(FailureText(host, port, failure));
    link->isConnected = true;
}

void TcpClient::ConnectAsync(const std::string& host, int port, std::function<void(const std::string& error)> done) {
    const auto link = _link = std::make_shared<Link>(std::make_shared<Socket>());
    link->hasFoundHost = false;
    // Makes `SendAsync` queue its bytes until the connect chain ends in `SendWaiting`.
    link->isSending = true;
    // A name server may take many seconds to answer.
    BackgroundThreads::Get().Start("Connect", ThreadPriority::Normal, [=](BackgroundThread&) {
        std::vector<std::string> addresses;
        try {
            addresses = FindRawAddresses(host, port);
            link->Renew(addresses.front());
        } catch (const Exception& error) {
            // Leaves `hasFoundHost` false, which is how callers can tell an unknown host from a
            // refused connection.
            return done(error.Message());
        }
        link->hasFoundHost = true;
        link->ConnectAsync(addresses, 0, [=](int reason) { done(FailureText(host, port, reason)); });
    });
}

void TcpClient::Link::ConnectAsync(std::vector<std::string> addresses, std::size_t next,
                                   std::function<void(int reason)> done) {
    // Has to be repeated for each attempt, since `Renew` brings in a new socket that blocks by
    // default.
    SetWaits(*socket, false);
    const int failure = StartConnect(*socket, addresses[next]);
    // An earlier shutdown acted on the socket that was replaced. Repeating it on the present one
    // makes the wait below end at once instead of lasting until the connect times out.
    if (socket->IsShutDown()) socket->ShutDown();  // it was closed before this attempt
    SocketWatch::Get().Wait(socket, SocketWatch::For::Writing, [=, link = shared_from_this()] {
        int reason = failure == EINPROGRESS ? 0 : failure;
        socklen_t size = sizeof reason;
        // Once a pending connect makes the socket writable, its outcome is in SO_ERROR: 0 for
        // success, otherwise the errno. An immediate failure is already in `failure`.
        if (failure == EINPROGRESS) ::getsockopt(link->socket->Number(), SOL_SOCKET, SO_ERROR, &reason, &size);
        if (link->socket->IsShutDown()) {
            // A connect that succeeded just before the shutdown still has to be reported as a
            // failure.
            reason = reason == 0 ? ECANCELED : reason;
        } else if (reason != 0 && next + 1 < addresses.size()) {
            link->Renew(addresses[next + 1]);
            // Returns without touching the queue, so bytes sent meanwhile are kept for the next
            // address. With two addresses, a refusal at next = 0 leads here, and one at next = 1
            // is final.
            return link->ConnectAsync(addresses, next + 1, done);
        }
        // `Send` and `Receive` rely on a blocking socket.
        SetWaits(*link->socket, true);
        link->isConnected = reason == 0;
        // Sends what was queued during the connect. After a failed one, `SendNow` counts the bytes
        // as sent, which empties the queue.
        link->SendWaiting();
        done(reason);
    });
}

void TcpClient::Send(std::string_view bytes) {
    if (!IsConnected()) throw InvalidOperationException("nothing can be sent without a connection");
    const auto link = _link;
    while (!bytes.empty()) {
        // The OS may take only a part: of 10 bytes it may accept 6, and the loop goes on with the
        // other 4. MSG_NOSIGNAL turns a broken connection into an error instead of a SIGPIPE that
        // would end the process.
        const ssize_t count = ::send(link->socket->Number(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) throw Exception(std::string("the connection is lost: ") + std::strerror(errno));
        bytes.remove_prefix(static_cast<std::size_t>(count));
    }
}

void TcpClient::SendAsync(std::string_view bytes) {
    if (_link == nullptr) throw InvalidOperationException("nothing can be sent without a connection");
    const std::lock_guard guard(_link->lock);
    // Sending directly while older bytes are queued would overtake them. If 6 of 10 bytes go out
    // here, the remaining 4 start the queue.
    if (!_link->isSending) bytes.remove_prefix(_link->SendNow(bytes));
    if (bytes.empty()) return;
    _link->waiting += bytes;
    if (!_link->isSending) _link->SendLater();
}

// Returns how many bytes were sent without blocking. On a lost connection, all count as sent.
std::size_t TcpClient::Link::SendNow(std::string_view bytes) const {
    // MSG_DONTWAIT applies to this call alone, so the socket stays blocking for the plain calls.
    const ssize_t count = ::send(socket->Number(), bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    if (count >= 0) return static_cast<std::size_t>(count);
    // Counting all bytes as sent on a lost connection empties the queue, so `SendWaiting` doesn't
    // retry forever.
    return errno == EINTR || errno == EAGAIN ? 0 : bytes.size();
}

void TcpClient::Link::SendLater() {
    isSending = true;
    SocketWatch::Get().Wait(socket, SocketWatch::For::Writing, [link = shared_from_this()] { link->SendWaiting(); });
}

void TcpClient::Link::SendWaiting() {
    const std::lock_guard guard(lock);
    sent += SendNow(std::string_view(waiting).substr(sent));
    // Erasing only once half is sent saves moving the rest after every small send. With 10 bytes
    // waiting, 4 sent are only counted; at 6, these are erased, 4 remain and `sent` restarts at 0.
    // A fully sent queue always passes this test and becomes empty.
    if (sent >= waiting.size() / 2) waiting.erase(0, std::exchange(sent, 0));
    isSending = !waiting.empty();
    if (isSending) return SendLater();
    if (closesWhenSent) socket->ShutDown();
}

std::size_t TcpClient::Receive(std::span<char> buffer) {
    if (_link == nullptr) throw InvalidOperationException("nothing can be received without a connection");
    const auto link = _link;
    ssize_t count = 0;
    do {
        count = ::recv(link->socket->Number(), buffer.data(), buffer.size(), 0);
    } while (count < 0 && errno == EINTR);
    if (count > 0) return static_cast<std::size_t>(count);
    // Saved first, since later calls may change errno.
    const int reason = errno;
    link->isConnected = false;
    // An error after our own shutdown is an ordinary end, not a lost connection.
    if (count == 0 || link->socket->IsShutDown()) return 0;
    throw Exception(std::string("the connection is lost: ") + std::strerror(reason));
}

void TcpClient::WhenReceived(std::function<void()> onReady) {
    if (_link == nullptr) throw InvalidOperationException("nothing can be received without a connection");
    // A shutdown or the peer's closing also triggers this, after which `Receive` returns 0.
    SocketWatch::Get().Wait(_link->socket, SocketWatch::For::Reading, std::move(onReady));
}

void TcpClient::Close() {
    if (_link == nullptr) return;
    _link->isConnected = false;
    _link->socket->ShutDown();
}

void TcpClient::CloseAfterSending() {
    if (_link == nullptr) return;
    // The lock keeps `SendWaiting` from emptying the queue between the check and the setting of
    // the flag. Otherwise nobody would shut the socket down.
    const std::lock_guard guard(_link->lock);
    // Must be read before `isConnected` is cleared. If it is true, `SendWaiting` does the shutdown
    // after the last byte.
    _link->closesWhenSent = _link->isSending && _link->isConnected;
    _link->isConnected = false;
    if (!_link->closesWhenSent) _link->socket->ShutDown();
}

bool TcpClient::IsConnected() const { return _link != nullptr && _link->isConnected; }

bool TcpClient::HasFoundHost() const { return _link != nullptr && _link->hasFoundHost; }

std::size_t TcpClient::UnreadBytes() const {
    int count = 0;
    if (_link != nullptr) ::ioctl(_link->socket->Number(), FIONREAD, &count);
    return static_cast<std::size_t>(count);
}

std::size_t TcpClient::ReceiveBufferSize() const {
    int bytes = 0;
    socklen_t size = sizeof bytes;
    if (_link != nullptr) ::getsockopt(_link->socket->Number(), SOL_SOCKET, SO_RCVBUF, &bytes, &size);
    return static_cast<std::size_t>(bytes);
}

void TcpClient::SetReceiveBufferSize(std::size_t bytes) {
    if (_link == nullptr) return;
    // Remembered as well as applied, because `Renew` needs it for the next socket. With 0,
    // `SetOptions` leaves the buffer as it is.
    _link->receiveBufferSize = static_cast<int>(bytes);
    _link->SetOptions();
}

EndPoint TcpClient::LocalEnd() const { return _link == nullptr ? EndPoint() : _link->socket->LocalEnd(); }

EndPoint TcpClient::RemoteEnd() const { return _link == nullptr ? EndPoint() : _link->socket->RemoteEnd(); }

}  // namespace rail::engine
