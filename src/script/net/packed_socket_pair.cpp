#include "script/net/packed_socket_pair.h"

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "script/access/typed_closures.h"
#include "script/bytes/tzq_encoder.h"
#include "script/net/socket.h"

namespace rail::as3r {

namespace {

engine::EndPoint EndPointIn(const String& ip, std::int32_t port) {
    if (port > 0) return {.address = ip.Str(), .port = port};
    const std::size_t colon = ip.View().rfind(':');
    if (colon == std::string_view::npos) throw FormatException("the address \"" + ip.Str() + "\" has no port");
    return {.address = std::string(ip.View().substr(0, colon)),
            .port = Parse<std::int32_t>(ip.View().substr(colon + 1))};
}

std::string TextOf(const engine::EndPoint& end) { return Format("{0}:{1}", end.address, end.port); }

// Returns the canonical address, or an empty string for an unknown host.
std::string ResolvedAddress(const engine::EndPoint& end) {
    try {
        return engine::EndPointOf(engine::FindRawAddress(end.address, end.port)).address;
    } catch (const Exception&) {
        return "";
    }
}

// Takes the callback by value, since it may destroy the pair.
void Call(Shared<MethodClosure> callback, std::span<const Value> arguments = {}) {
    if (callback) callback->call({}, arguments);
}

}  // namespace

PackedSocketPair::PackedSocketPair(Settings settings)
    : _settings(std::move(settings)),
      _local(EndPointIn(_settings.localIp, _settings.localPort)),
      _buffer(_settings.endian),
      _baBuffer(_settings.endian) {
    Shared<MethodClosure> bindFailCallback = _settings.bindFailCallback;
    if (!bindFailCallback) {
        bindFailCallback = MakeClosure(*this, "defaultBindFailCallback", &PackedSocketPair::defaultBindFailCallback);
    }
    _serverSocket = MakeShared<PackedServerSocket>(PackedServerSocket::Settings{
        .localIp = _local.address,
        .localPort = _local.port,
        .onConnectCallback = MakeClosure(*this, "onRemoteConnectedIn", &PackedSocketPair::onRemoteConnectedIn),
        .echoCallback = _settings.echoCallback,
        .maxRetry = _settings.retry,
        .bindFailCallback = bindFailCallback,
    });
    if (!_settings.remoteIp.IsNullOrEmpty()) Connect(EndPointIn(_settings.remoteIp, _settings.remotePort));
}

void PackedSocketPair::Connect(const engine::EndPoint& remote) {
    _outgoing = MakeShared<Socket>();
    _outgoing->addEventListener(Event::CONNECT,
                                MakeClosure(*this, "onLocalConntedSuccess", &PackedSocketPair::onLocalConntedSuccess));
    _outgoing->addEventListener(IOErrorEvent::IO_ERROR, MakeClosure(*this, "onPositiveConnectError",
                                                                    &PackedSocketPair::onPositiveConnectError));
    _outgoing->addEventListener(Event::CLOSE, MakeClosure(*this, "onClose", &PackedSocketPair::onClose));
    TakeLink(_outgoing);
    _outgoing->connect(remote.address, remote.port);
    _remoteAddress = ResolvedAddress(remote);
    echo(Format("本地{0}尝试主动连接{1}", TextOf(_local), TextOf(remote)));
}

void PackedSocketPair::TakeLink(const Shared<Socket>& socket) {
    _socket = MakeShared<PackedSocketReader>(
        socket, MakeClosure(*this, "onPackageData", &PackedSocketPair::onPackageData), _buffer.getEndian());
}

void PackedSocketPair::destroy() {
    _serverSocket->destroy();
    if (_socket) _socket->close();
    if (_outgoing) _outgoing->close();
    _settings.onConnected = _settings.dealCallback = _settings.echoCallback = _settings.bindFailCallback = nullptr;
}

void PackedSocketPair::SetEndian(const String& order) {
    _buffer.setEndian(order);
    if (_socket) _socket->GetSocket().setEndian(order);
}

void PackedSocketPair::sendObject(const Value& data, bool flushNow) {
    _socket->Queue(data, _buffer);
    if (flushNow) _socket->GetSocket().flush();
}

bool PackedSocketPair::MayConnect(const engine::EndPoint& remote) const {
    return remote.IsLoopback() || (!_remoteAddress.empty() && remote.address == _remoteAddress);
}

void PackedSocketPair::onRemoteConnectedIn(const Shared<Socket>& rawSocket) {
    const engine::EndPoint remote = rawSocket->Remote();
    echo(Format("远端{0}连接本地{1}", TextOf(remote), TextOf(_local)));
    if (!MayConnect(remote)) {
        echo("Refused: connections from that address are not allowed");
        return rawSocket->close();
    }
    if (connected() && !allowReconnect) {
        echo("PackedSocketPair已建立连接，因此拒绝了远端请求");
        return rawSocket->close();
    }
    if (connected()) {
        _socket->close();
        echo("根据策略已放弃原本连接，重新建立连接！");
    } else {
        echo("(远端连入)成功建立连接！");
    }
    TakeLink(rawSocket);
    Call(_settings.onConnected);
}

void PackedSocketPair::onLocalConntedSuccess(Event&) {
    if (&_socket->GetSocket() == _outgoing.Get()) {
        echo("(本地主动)成功建立连接！");
        Call(_settings.onConnected);
    } else {
        echo("PackedSocketPair已建立连接，因此放弃了本地主动请求");
        _outgoing->close();
    }
}

void PackedSocketPair::onPackageData(const Shared<Socket>& rawSocket, std::int32_t length) {
    if (debugEchoOn) echo(Format("PackedSocketPair::收到有效数据部分{0}", length));
    const Value arguments[] = {ValueOf(rawSocket, length), length};
    Call(_settings.dealCallback, arguments);
}

Value PackedSocketPair::ValueOf(const Shared<Socket>& rawSocket, std::int32_t length) {
    const String& encoding = _settings.encoding;
    if (encoding.IsNull()) return this;
    if (encoding == "tzq") {
        _baBuffer.clear();
        rawSocket->readBytes(_baBuffer, 0, static_cast<std::uint32_t>(length));
        _baBuffer.SetPosition(0);
        return TZQEncoder::getInstance().decodeFromBa(_baBuffer);
    }
    if (encoding == "socket") return rawSocket;
    if (encoding == "reader") return _socket;
    if (encoding == "amf") return rawSocket->readObject();
    return Value::Undefined();
}

void PackedSocketPair::echo(const std::string& data) {
    PackedServerSocket::Write(_settings.echoCallback, name.Str() + "::" + data);
}

}  // namespace rail::as3r
