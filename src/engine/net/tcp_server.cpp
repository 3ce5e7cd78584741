/*
 * Binds a listening socket and hands out accepted connections as `TcpClient`s. `Bind` has to come
 * first, then `Listen`, then the accepting calls. `Accept` polls on the caller's thread, while
 * `AcceptAsync` waits through `SocketWatch`; both fetch the connection with `TakeClient` and try
 * again if the peer has gone. `Close` shuts the socket down, which ends either kind of wait.
 */
#include "engine/net/tcp_server.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iterator>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "engine/net/socket_watch.h"

namespace rail::engine {

void TcpServer::Bind(const std::string& address, int port) {
    Close();
    const std::string raw = FindRawAddress(address, port);
    auto socket = std::make_shared<Socket>(raw);
    // Allow rebinding a port that is still in TIME_WAIT.
    const int yes = 1;
    ::setsockopt(socket->Number(), SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const auto* wanted = reinterpret_cast<const sockaddr*>(raw.data());
    if (::bind(socket->Number(), wanted, static_cast<socklen_t>(raw.size())) != 0) {
        throw Exception("can't listen at " + address + ":" + std::to_string(port) + ": " + std::strerror(errno));
    }
    ::fcntl(socket->Number(), F_SETFL, O_NONBLOCK);  // a client may disconnect between poll and accept
    // Stored only after success. After a failed bind the server keeps its former socket, which
    // `Close` has already shut down.
    _socket = std::move(socket);
}

void TcpServer::Listen(int mostWaiting) {
    if (_socket == nullptr) throw InvalidOperationException("a server needs an address before it can listen");
    if (::listen(_socket->Number(), mostWaiting) != 0) {
        throw Exception(std::string("can't listen: ") + std::strerror(errno));
    }
}

TcpClient TcpServer::Accept() {
    if (_socket == nullptr) throw InvalidOperationException("can't accept: the server isn't listening");
    // Keeps the socket alive for the whole wait, even if the server gets another one.
    const std::shared_ptr<Socket> socket = _socket;
    while (!socket->IsShutDown()) {
        pollfd waiting{.fd = socket->Number(), .events = POLLIN, .revents = 0};
        ::poll(&waiting, 1, -1);
        // An unconnected client means that the peer gave up or the server was closed; the loop
        // condition tells which.
        if (TcpClient client = TakeClient(*socket); client.IsConnected()) return client;
    }
    return {};
}

void TcpServer::AcceptAsync(std::function<void(TcpClient client)> done) {
    if (_socket == nullptr) throw InvalidOperationException("can't accept: the server isn't listening");
    AcceptAt(_socket, std::move(done));
}

void TcpServer::AcceptAt(std::shared_ptr<Socket> socket, std::function<void(TcpClient client)> done) {
    // Captures the socket and the callback but not the server, which may be destroyed during the
    // wait. That shuts the socket down, and `done` then receives an unconnected client.
    SocketWatch::Get().Wait(socket, SocketWatch::For::Reading, [socket, done = std::move(done)] {
        TcpClient client;
        try {
            client = TakeClient(*socket);
        } catch (const Exception& error) {
            Log::Exception(error);
            // Makes the test below true, so a failure is passed to `done` instead of being
            // retried.
            socket->ShutDown();
        }
        if (client.IsConnected() || socket->IsShutDown()) {
            done(std::move(client));
        } else {
            // A wait fires only once, so it has to be registered again.
            AcceptAt(socket, done);
        }
    });
}

// Returns an unconnected client if the peer gave up meanwhile.
TcpClient TcpServer::TakeClient(const Socket& socket) {
    // On Linux the accepted socket doesn't inherit O_NONBLOCK from the listening one, so it
    // blocks, as `TcpClient::Send` and `Receive` expect.
    const int number = ::accept4(socket.Number(), nullptr, nullptr, SOCK_CLOEXEC);
    if (number >= 0) return TcpClient(std::make_shared<Socket>(number));
    constexpr int passing[] = {EINTR, EAGAIN, ECONNABORTED};
    // The shutdown is tested too because accept then fails with an errno outside this list, which
    // would be thrown as an error.
    if (socket.IsShutDown() || std::ranges::find(passing, errno) != std::end(passing)) return {};
    throw Exception(std::string("can't accept a connection: ") + std::strerror(errno));
}

void TcpServer::Close() {
    // Leaves `_socket` set, so that a thread inside `Accept` can go on using the pointer.
    if (_socket != nullptr) _socket->ShutDown();
}

}  // namespace rail::engine
