#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/net/tcp_client.h"

namespace rail::engine {

// Waits for connections at an address of this machine. What fails throws.
class TcpServer {
public:
    TcpServer() = default;
    ~TcpServer() { Close(); }
    TcpServer(const TcpServer&) = delete;
    TcpServer& operator=(const TcpServer&) = delete;

    void Bind(const std::string& address, int port);  // port 0: any that is free, see `LocalEnd`
    void Listen(int mostWaiting);
    TcpClient Accept();  // waits; not connected once the server is closed
    // The same for one client, on a thread of the network. A failure there is logged and closes the server.
    void AcceptAsync(std::function<void(TcpClient client)> done);
    void Close();  // from any thread

    bool IsOpen() const { return _socket != nullptr && !_socket->IsShut(); }
    EndPoint LocalEnd() const { return _socket == nullptr ? EndPoint() : _socket->LocalEnd(); }

private:
    static void AcceptAt(std::shared_ptr<Socket> socket, std::function<void(TcpClient client)> done);
    static TcpClient TakeClient(const Socket& socket);

    std::shared_ptr<Socket> _socket;
};

}  // namespace rail::engine
