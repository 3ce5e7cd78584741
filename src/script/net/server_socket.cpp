/*
 * Accepts TCP clients one at a time and hands them to scripts on the main queue. After bind and
 * listen, AcceptNext asks for one client, and OnAccepted wraps it in a Socket, dispatches the
 * event and asks for the next. Replacing or clearing _server is what ends this chain.
 */
#include "script/net/server_socket.h"

#include "base/error/exception.h"
#include "engine/time/main_queue.h"
#include "script/dynamic/framework_log.h"
#include "script/net/socket.h"

namespace rail::as3r {

ServerSocketConnectEvent::ServerSocketConnectEvent(const String& givenType, bool givenBubbles, bool givenCancelable,
                                                   Shared<Socket> givenSocket)
    : Event(givenType), socket(std::move(givenSocket)) {
    bubbles = givenBubbles;
    cancelable = givenCancelable;
}

ServerSocketConnectEvent::~ServerSocketConnectEvent() = default;

void ServerSocket::bind(std::int32_t localPort, const String& localAddress) {
    close();
    try {
        auto server = std::make_shared<engine::TcpServer>();
        server->Bind(localAddress.Str(), localPort);
        // Stored only after Bind succeeds, so a failure leaves the object unbound.
        _server = std::move(server);
    } catch (const Exception& error) {
        TZKRLogDebugger::Log(error.Message());
    }
}

void ServerSocket::listen(std::int32_t backlog) {
    if (!bound() || _isListening) return;
    try {
        _server->Listen(backlog);
        _isListening = true;
        AcceptNext();
    } catch (const Exception& error) {
        TZKRLogDebugger::Log(error.Message());
    }
}

void ServerSocket::close() {
    _server = nullptr;
    _isListening = false;
}

void ServerSocket::AcceptNext() {
    // Identifies the server that was asked, without keeping it alive. A client that arrives after
    // close or another bind is dropped.
    const std::weak_ptr<engine::TcpServer> asked = _server;
    _server->AcceptAsync([self = Ref<ServerSocket>(*this), asked](const engine::TcpClient& client) {
        engine::MainQueue::Get().Post([=] {
            const bool isCurrent = self && self->_server != nullptr && self->_server == asked.lock();
            if (isCurrent) self->OnAccepted(client);
        });
    });
}

void ServerSocket::OnAccepted(engine::TcpClient client) {
    if (!client.IsConnected()) return close();
    const Value kept = this;  // keep alive: a listener may release it
    const std::shared_ptr<engine::TcpServer> server = _server;
    try {
        dispatchEvent(
            *MakeShared<ServerSocketConnectEvent>(Event::CONNECT, false, false, MakeShared<Socket>(std::move(client))));
    } catch (const Exception& error) {
        close();
        TZKRLogDebugger::CLog(error);
    }
    // A listener may have closed the socket or bound and started another server, which then has
    // its own accept pending. Asking again only for the same server avoids a second chain.
    if (_server == server) AcceptNext();
}

}  // namespace rail::as3r
