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

// Accepts connections on a local address and passes each `Socket` to the "connect" listeners. A socket that nobody
// keeps is closed.
class ServerSocket : public EventDispatcher {
public:
    // Failures are logged and reflected in `bound` and `listening`. Port 0 picks a free one.
    void bind(std::int32_t localPort, const String& localAddress);
    void listen(std::int32_t backlog);  // does nothing unless bound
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
