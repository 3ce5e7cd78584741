#pragma once

#include "script/dynamic/air_object.h"
#include "script/net/server_socket.h"

namespace rail::as3r {

// Listens at a local address from its construction on, and hands over who connects.
class PackedServerSocket : public AirObject {
public:
    struct Settings {
        String localIp;
        std::int32_t localPort = 0;
        Shared<MethodClosure> onConnectCallback;  // takes the socket
        Shared<MethodClosure> echoCallback;       // takes a text; without one it is traced
        std::int32_t maxRetry = 0;                // without effect
        Shared<MethodClosure> bindFailCallback;   // may take this object
    };

    explicit PackedServerSocket(Settings settings);

    void relisten();  // after a failure
    void destroy();
    static void Write(const Shared<MethodClosure>& echoCallback, const Value& line);

    std::int32_t retry() const { return _retry; }  // how often it failed
    const Settings& Given() const { return _settings; }
    ServerSocket& GetServerSocket() const { return *_serverSocket; }

private:
    void onConnect(ServerSocketConnectEvent& event);
    void echo(const std::string& data);

    const Settings _settings;
    const Shared<ServerSocket> _serverSocket;
    std::int32_t _retry = 0;
};

}  // namespace rail::as3r
