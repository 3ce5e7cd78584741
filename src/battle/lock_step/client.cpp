/*
 * Carries text messages between the network thread, which receives them, and the battle, which
 * asks for them. Each Connect makes a new Connection, and the socket's callbacks share its
 * ownership, so it stays alive while one of them is pending even if the Client has let go of it.
 * Received bytes gather in `_pending`, are cut into messages and queued under the lock; Poll takes
 * the whole queue and hands it to the callback.
 */
#include "battle/lock_step/client.h"

#include <array>
#include <atomic>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/net/tcp_client.h"

namespace rail::battle {

namespace {

constexpr std::size_t maxMessageSize = 1024;
constexpr std::size_t maxWaitingMessages = 1 << 16;  // 18 minutes at one a frame

}  // namespace

// Connects and receives on the engine's network thread, until either side closes.
class Client::Connection : public std::enable_shared_from_this<Client::Connection> {
public:
    void Open(const String& ip, int port) {
        // `shared_from_this` needs an owner that already exists, so Open can't be called from the
        // constructor.
        _socket.ConnectAsync(ip.Str(), port, [self = shared_from_this()](const std::string& error) {
            error.empty() ? self->WaitForMore() : self->End(error);
        });
    }
    void Close() {
        _isOpen = false;
        _socket.Close();
    }

    bool IsOpen() const { return _isOpen; }
    void Send(std::string_view message) { _socket.SendAsync(message); }
    std::vector<std::string> TakeMessages() {
        const std::lock_guard guard(_lock);
        // Takes the queue in one swap, so the lock is free again before the callbacks run and they
        // never hold up the network thread.
        return std::exchange(_messages, {});
    }

private:
    void WaitForMore() {
        _socket.WhenReceived([self = shared_from_this()] { self->Receive(); });
    }

    void Receive() try {
        std::array<char, maxMessageSize> buffer;
        const std::size_t count = _socket.Receive(buffer);
        // Zero bytes mean that the other side has closed. An unfinished line in `_pending` is
        // dropped, while messages already queued can still be polled.
        if (count == 0) return Close();
        _pending.append(buffer.data(), count);
        // "a\nb\nc" delivers "a" and "b" and keeps "c" until the rest of its line arrives.
        for (std::size_t end; (end = _pending.find('\n')) != std::string::npos; _pending.erase(0, end + 1)) {
            _isLineBased = true;
            Deliver(std::string_view(_pending).substr(0, end));
        }
        // Applies only until the first line break has been seen; after that, an unfinished tail
        // has to wait here.
        if (!_isLineBased) Deliver(std::exchange(_pending, {}));
        if (_pending.size() > maxMessageSize) throw OverflowException("a line is too long");
        WaitForMore();
    } catch (const Exception& error) {
        End(error.Message());
    }

    void Deliver(std::string_view message) {
        if (message.empty()) return;
        const std::lock_guard guard(_lock);
        // Thrown inside Receive, whose handler then ends the connection.
        if (_messages.size() >= maxWaitingMessages) throw OverflowException("too many messages wait for the battle");
        _messages.emplace_back(message);
    }

    // An error that arrives after Close was called is expected and stays out of the log.
    void End(const std::string& reason) {
        const bool wasOpen = _isOpen;
        Close();  // first: once this is logged, nothing more can be sent
        if (wasOpen) engine::Log::Error("The connection to the lock-step server ends: " + reason);
    }

    engine::TcpClient _socket;
    // True from the start, so that Send accepts messages while the connection is still being made.
    std::atomic<bool> _isOpen = true;
    std::string _pending;
    bool _isLineBased = false;

    std::mutex _lock;  // guards `_messages`
    std::vector<std::string> _messages;
};

void Client::Connect() {
    Disconnnect();
    _connection = std::make_shared<Connection>();
    _connection->Open(ip, port);
}

// Keeps the pointer, so Poll can still fetch what arrived before the closing.
void Client::Disconnnect() {
    if (_connection != nullptr) _connection->Close();
}

void Client::Destroy() {
    Disconnnect();
    _connection = nullptr;
    _receiveCallBack = nullptr;
}

void Client::Send(std::string_view msg) {
    if (_connection == nullptr || !_connection->IsOpen()) {
        throw InvalidOperationException(Format("Can't send \"{0}\": not connected to {1}:{2}", msg, ip, port));
    }
    _connection->Send(msg);
}

void Client::Poll() {
    if (_connection == nullptr) return;
    for (const std::string& message : _connection->TakeMessages()) {
        engine::Log::Info("receive from server: " + message);
        if (_receiveCallBack) _receiveCallBack(message);
    }
}

}  // namespace rail::battle
