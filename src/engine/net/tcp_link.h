#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

#include "engine/net/tcp_client.h"

namespace rail::engine {

// A TCP connection for the main thread. The network thread buffers incoming data, and the owner is notified in order
// during the frame.
class TcpLink {
public:
    // Called on the main thread, never after the link is destroyed. A callback may destroy the link.
    class Owner {
    public:
        virtual void OnConnected() = 0;  // only for outgoing connections
        virtual void OnReceived() = 0;   // data is ready for `TakeInto`
        // The connection ended or failed. `reason` is empty if the peer closed it.
        virtual void OnEnded(const std::string& reason) = 0;

    protected:
        ~Owner() = default;
    };

    TcpLink(Owner& owner, const std::string& host, int port);
    TcpLink(Owner& owner, TcpClient connected);
    ~TcpLink();  // closes the connection once all that was sent has gone out

    void Send(std::string_view bytes);
    // Keeps receiving until `room` bytes are buffered; then the peer has to wait.
    void Receive(std::size_t room);
    void TakeInto(std::string& bytes);  // appends the data received since the last call

    TcpClient& Client();

private:
    struct State;

    std::shared_ptr<State> _state;  // shared with the network thread
};

}  // namespace rail::engine
