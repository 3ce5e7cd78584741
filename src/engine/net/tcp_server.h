#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/net/tcp_client.h"

namespace rail::engine {

// Listens for TCP connections. Failures throw.
class TcpServer {
public:
    TcpServer() = default;
    ~TcpServer() { Close(); }
    TcpServer(const TcpServer&) = delete;
    TcpServer& operator=(const TcpServer&) = delete;

    void Bind(const std::string& address, int port);  // port 0 picks a free one; see `LocalEnd`
    void Listen(int mostWaiting);
    TcpClient Accept();  // blocks; returns an unconnected client once closed
    // Accepts one client on a network thread. A failure is logged and closes the server.
    void AcceptAsync(std::function<void(TcpClient client)> done);
    void Close();  // thread-safe

    bool IsOpen() const { return _socket != nullptr && !_socket->IsShutDown(); }
    EndPoint LocalEnd() const { return _socket == nullptr ? EndPoint() : _socket->LocalEnd(); }

private:
    static void AcceptAt(std::shared_ptr<Socket> socket, std::function<void(TcpClient client)> done);
    static TcpClient TakeClient(const Socket& socket);

    std::shared_ptr<Socket> _socket;
};

}  // namespace rail::engine
