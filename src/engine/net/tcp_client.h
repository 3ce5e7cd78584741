#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/net/socket.h"

namespace rail::engine {

// One end of a connection, as cheap to copy as a link: all copies are the same end.
//
// The plain calls wait until they have something to answer. The others return at once and call back
// on a thread of the network. Closing ends both from any thread. What fails throws.
class TcpClient {
public:
    TcpClient() = default;
    explicit TcpClient(std::shared_ptr<Socket> connected);

    // Tries all addresses of the host, one after the other.
    void Connect(const std::string& host, int port);
    void Send(std::string_view bytes);
    std::size_t Receive(std::span<char> buffer);  // at least one byte; 0 when either side has closed
    void Close();
    void CloseAfterSending();  // returns at once; what `SendAsync` has queued still goes out

    // `done` gets the reason if it failed, else "".
    void ConnectAsync(const std::string& host, int port, std::function<void(const std::string& error)> done);
    // In the order of the calls. That the connection is lost is seen by who receives.
    void SendAsync(std::string_view bytes);
    // Calls back once when `Receive` won't wait any more.
    void WhenReceived(std::function<void()> goOn);

    bool IsConnected() const;
    std::size_t UnreadBytes() const;  // that have come and wait to be received
    // How many the machine keeps until they are received. It may give more than it is asked for.
    std::size_t ReceiveBufferSize() const;
    void SetReceiveBufferSize(std::size_t bytes);
    EndPoint LocalEnd() const;
    EndPoint RemoteEnd() const;

private:
    struct Link;

    std::shared_ptr<Link> _link;  // none before the first connect
};

}  // namespace rail::engine
