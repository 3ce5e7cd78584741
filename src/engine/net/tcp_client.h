#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/net/socket.h"

namespace rail::engine {

// A handle to one end of a TCP connection. Copies are cheap and share the connection.
//
// The plain calls block. The asynchronous ones return immediately and call back on a network thread. Closing interrupts
// both kinds, from any thread. Failures throw.
class TcpClient {
public:
    TcpClient() = default;
    explicit TcpClient(std::shared_ptr<Socket> connected);

    // Tries each of the host's addresses in turn.
    void Connect(const std::string& host, int port);
    void Send(std::string_view bytes);
    std::size_t Receive(std::span<char> buffer);  // at least one byte; 0 once either side has closed
    void Close();
    void CloseAfterSending();  // returns at once; what `SendAsync` has queued still goes out

    // `done` receives the error message, or "" on success. What is sent meanwhile goes out once it is connected.
    void ConnectAsync(const std::string& host, int port, std::function<void(const std::string& error)> done);
    // Sends in call order. A lost connection is reported on the receiving side.
    void SendAsync(std::string_view bytes);
    // Calls back once, when `Receive` would no longer block.
    void WhenReceived(std::function<void()> onReady);

    bool IsConnected() const;
    bool HasFoundHost() const;        // false while `ConnectAsync` looks it up, and if it is unknown
    std::size_t UnreadBytes() const;  // received but not yet read
    // The OS receive buffer. The OS may grant more than requested.
    std::size_t ReceiveBufferSize() const;
    void SetReceiveBufferSize(std::size_t bytes);
    EndPoint LocalEnd() const;
    EndPoint RemoteEnd() const;

private:
    struct Link;

    std::shared_ptr<Link> _link;  // null before the first connect
};

}  // namespace rail::engine
