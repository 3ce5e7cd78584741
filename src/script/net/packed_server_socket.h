#pragma once

#include "script/dynamic/air_object.h"
#include "script/net/server_socket.h"

namespace rail::as3r {

// Listens on a local address from construction, and passes each new connection to a callback.
class PackedServerSocket : public AirObject {
public:
    struct Settings {
        String localIp;
        std::int32_t localPort = 0;
        Shared<MethodClosure> onConnectCallback;  // receives the socket
        Shared<MethodClosure> echoCallback;       // receives log messages; if null they are traced
        std::int32_t maxRetry = 0;                // unused
        Shared<MethodClosure> bindFailCallback;   // may receive this object
    };

    explicit PackedServerSocket(Settings settings);

    void relisten();  // retries after a failure
    void destroy();   // releases the callbacks too
    // Takes the callback by value, since it may destroy its owner.
    static void Write(Shared<MethodClosure> echoCallback, const Value& line);

    std::int32_t retry() const { return _retry; }  // the number of failures
    const Settings& Given() const { return _settings; }
    ServerSocket& GetServerSocket() const { return *_serverSocket; }

private:
    void onConnect(ServerSocketConnectEvent& event);
    void echo(const std::string& data);

    Settings _settings;
    const Shared<ServerSocket> _serverSocket;
    std::int32_t _retry = 0;
};

}  // namespace rail::as3r
