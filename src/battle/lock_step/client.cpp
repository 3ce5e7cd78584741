#include "battle/lock_step/client.h"

#include <array>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"

namespace rail::battle {

namespace {

constexpr std::size_t maxMessageSize = 1024;
constexpr std::size_t maxWaitingMessages = 1 << 16;  // 18 minutes at one a frame

}  // namespace

void Client::Connect() {
    Disconnnect();
    engine::TcpClient socket;
    socket.Connect(ip.Str(), port);
    _clientSocket = std::move(socket);
    _messages.clear();
    _receiveThread = std::thread([this] { Receive(); });
}

void Client::Disconnnect() {
    if (!_receiveThread.joinable()) return;
    _clientSocket.Close();
    _receiveThread.join();
}

void Client::Destroy() {
    Disconnnect();
    _receiveCallBack = nullptr;
    _messages.clear();
}

void Client::Send(std::string_view msg) {
    if (!_clientSocket.IsConnected()) {
        throw InvalidOperationException(Format("Can't send \"{0}\": not connected to {1}:{2}", msg, ip, port));
    }
    _clientSocket.Send(msg);
}

void Client::Poll() {
    std::vector<std::string> messages;
    {
        const std::lock_guard guard(_lock);
        messages.swap(_messages);
    }
    for (const std::string& message : messages) {
        engine::Log::Info("receive from server: " + message);
        if (_receiveCallBack) _receiveCallBack(message);
    }
}

void Client::Receive() try {
    std::array<char, maxMessageSize> buffer;
    std::string pending;
    bool isLineBased = false;
    while (const std::size_t count = _clientSocket.Receive(buffer)) {
        pending.append(buffer.data(), count);
        for (std::size_t end; (end = pending.find('\n')) != std::string::npos; pending.erase(0, end + 1)) {
            isLineBased = true;
            Deliver(std::string_view(pending).substr(0, end));
        }
        if (!isLineBased) Deliver(std::exchange(pending, {}));
        if (pending.size() > maxMessageSize) throw OverflowException("a line is too long");
    }
} catch (const Exception& error) {
    engine::Log::Error("The connection to the lock-step server ends: " + error.Message());
    _clientSocket.Close();
}

void Client::Deliver(std::string_view message) {
    if (message.empty()) return;
    const std::lock_guard guard(_lock);
    if (_messages.size() >= maxWaitingMessages) throw OverflowException("too many messages wait for the battle");
    _messages.emplace_back(message);
}

}  // namespace rail::battle
