#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

#include "engine/net/tcp_client.h"

namespace rail::engine {

// One end of a connection for the main thread. The network's thread waits and gathers what comes; the
// owner hears of it with the frame's other news, in the order in which it happened.
class TcpLink {
public:
    // Called on the main thread, and never after the link's end. Each call may end the link.
    class Owner {
    public:
        virtual void OnConnected() = 0;  // only if the link was made to connect
        virtual void OnReceived() = 0;   // there is something to take
        // The connection is over, or never was. There is no reason when the other side has closed it.
        virtual void OnEnded(const std::string& reason) = 0;

    protected:
        ~Owner() = default;
    };

    TcpLink(Owner& owner, const std::string& host, int port);  // throws if there is no such host
    TcpLink(Owner& owner, TcpClient connected);
    ~TcpLink();  // closes the connection once all that was sent has gone out

    void Send(std::string_view bytes);
    // Lets the other side send on until so many bytes wait here. Then it has to wait itself.
    void Receive(std::size_t room);
    void TakeInto(std::string& bytes);  // adds what has come since the last call

    TcpClient& Client();

private:
    struct State;

    std::shared_ptr<State> _state;  // with the network's thread
};

}  // namespace rail::engine
