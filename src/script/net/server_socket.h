#pragma once

#include <memory>

#include "engine/net/tcp_server.h"
#include "script/events/event_dispatcher.h"

namespace rail::as3r {

class Socket;

class ServerSocketConnectEvent : public Event {
public:
    ServerSocketConnectEvent(const String& givenType, bool givenBubbles, bool givenCancelable,
                             Shared<Socket> givenSocket);
    ~ServerSocketConnectEvent() override;

    Shared<Socket> socket;
};

// Turns each connection to an address of this machine into a `Socket`, which it hands to the listeners
// of "connect". One that nobody keeps is closed.
class ServerSocket : public EventDispatcher {
public:
    // What fails is logged and shows in `bound` and `listening`. Port 0 takes any that is free.
    void bind(std::int32_t localPort, const String& localAddress);
    void listen(std::int32_t backlog);  // does nothing before it is bound
    void close();

    bool bound() const { return _server != nullptr; }
    bool listening() const { return _isListening; }
    std::int32_t localPort() const { return _server == nullptr ? 0 : _server->LocalEnd().port; }

private:
    void AcceptNext();
    void OnAccepted(engine::TcpClient client);

    std::shared_ptr<engine::TcpServer> _server;
    bool _isListening = false;
};

}  // namespace rail::as3r
