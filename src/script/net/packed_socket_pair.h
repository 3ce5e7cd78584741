#pragma once

#include "script/access/closures.h"
#include "script/net/packed_server_socket.h"
#include "script/net/packed_socket_reader.h"

namespace rail::as3r {

// A two-way link to another program: it listens at one address while it connects to the other, and keeps
// whichever connection stands first. Only programs of this machine and of the remote address that it was
// given may connect. A link that was lost isn't made again.
class PackedSocketPair : public AirObject {
public:
    // An address may have its port behind a colon instead.
    struct Settings {
        String localIp;
        std::int32_t localPort = 0;
        String remoteIp;  // empty: it only listens
        std::int32_t remotePort = 0;
        Shared<MethodClosure> onConnected;
        Shared<MethodClosure> dealCallback;  // takes each packet's value and its length
        // What the value is. "tzq": decoded from the packet. With "socket", "reader" (this link's) or null
        // (the pair itself) the callback reads the packet itself.
        String encoding = "binObject";
        String endian = Endian::littleEndian;
        Shared<MethodClosure> echoCallback;  // takes lines about what happens; without one they are traced
        std::int32_t retry = 0;
        Shared<MethodClosure> bindFailCallback;
    };

    explicit PackedSocketPair(Settings settings);
    ~PackedSocketPair() override { destroy(); }

    void sendObject(const Value& data, bool flushNow);
    void destroy();

    bool connected() const { return _socket && _socket->connected(); }
    String endian() const { return _buffer.getEndian(); }
    void SetEndian(const String& order);
    const Settings& Given() const { return _settings; }
    PackedServerSocket& Server() const { return *_serverSocket; }
    PackedSocketReader* Link() const { return _socket.Get(); }

    String name = "PackedSocketPair";  // begins its lines
    bool debugEchoOn = false;          // a line for each packet
    bool allowReconnect = false;       // a newcomer replaces the link that stands, instead of being refused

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

    const Settings _settings;
    const engine::EndPoint _local;
    std::string _remoteAddress;  // as the machine writes it
    Shared<PackedServerSocket> _serverSocket;
    Shared<PackedSocketReader> _socket;
    Shared<Socket> _outgoing;  // an incoming one may have taken its place as the link
    ByteArray _buffer;
    ByteArray _baBuffer;
};

}  // namespace rail::as3r
