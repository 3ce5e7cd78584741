#pragma once

#include "script/access/closures.h"
#include "script/net/packed_server_socket.h"
#include "script/net/packed_socket_reader.h"

namespace rail::as3r {

// A two-way link to another program. It listens on one address while connecting to the other, and keeps whichever
// connection is established first. Only local peers and the configured remote address may connect. A lost link isn't
// re-established.
class PackedSocketPair : public AirObject {
public:
    // An address may also include its port after a colon.
    struct Settings {
        String localIp;
        std::int32_t localPort = 0;
        String remoteIp;  // if empty, it only listens
        std::int32_t remotePort = 0;
        Shared<MethodClosure> onConnected;
        Shared<MethodClosure> dealCallback;  // receives each packet's value and length
        // Selects the callback's value. "tzq" decodes the packet. "socket", "reader" and null pass the socket, the
        // reader and the pair itself, and the callback reads the packet.
        String encoding = "binObject";
        String endian = Endian::littleEndian;
        Shared<MethodClosure> echoCallback;  // receives log messages; if null they are traced
        std::int32_t retry = 0;
        Shared<MethodClosure> bindFailCallback;
    };

    explicit PackedSocketPair(Settings settings);
    ~PackedSocketPair() override { destroy(); }

    void sendObject(const Value& data, bool flushNow);
    void destroy();  // releases the callbacks too

    bool connected() const { return _socket && _socket->connected(); }
    String endian() const { return _buffer.getEndian(); }
    void SetEndian(const String& order);
    const Settings& Given() const { return _settings; }
    PackedServerSocket& Server() const { return *_serverSocket; }
    PackedSocketReader* Link() const { return _socket.Get(); }

    String name = "PackedSocketPair";  // the log prefix
    bool debugEchoOn = false;          // logs every packet
    bool allowReconnect = false;       // a new connection replaces the current one instead of being refused

private:
    void Connect(const engine::EndPoint& remote);
    void onRemoteConnectedIn(const Shared<Socket>& rawSocket);
    void onLocalConntedSuccess(Event&);
    void onPositiveConnectError(Event&) { echo("主动连接失败"); }
    void onClose(Event&) { echo("连接已断开！"); }
    void defaultBindFailCallback() { echo("中止连接"); }
    void onPackageData(const Shared<Socket>& rawSocket, std::int32_t length);
    Value ValueOf(const Shared<Socket>& rawSocket, std::int32_t length);
    bool MayConnect(const engine::EndPoint& remote) const;
    void TakeLink(const Shared<Socket>& socket);
    void echo(const std::string& data);

    Settings _settings;
    const engine::EndPoint _local;
    std::string _remoteAddress;  // in the OS's canonical form
    Shared<PackedServerSocket> _serverSocket;
    Shared<PackedSocketReader> _socket;
    Shared<Socket> _outgoing;  // may have been superseded by an incoming connection
    ByteArray _buffer;
    ByteArray _baBuffer;
};

}  // namespace rail::as3r
