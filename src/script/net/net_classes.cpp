#include "script/net/net_classes.h"

#include "base/registry/class_builder.h"
#include "script/access/closures.h"
#include "script/bytes/data_classes.h"
#include "script/net/packed_socket_pair.h"
#include "script/net/socket.h"
#include "script/net/url_request.h"

namespace rail::as3r {

namespace {

// Null if not connected.
String AddressOf(const engine::EndPoint& end) { return end.address.empty() ? nullptr : String(end.address); }

void DescribeSockets(ClassRegistry& classes) {
    auto socket = classes.Add<Socket, EventDispatcher>("as3R.flash.net.Socket");
    socket.Constructor<>().Constructor<const String&, std::int32_t>();
    DescribeData(socket);
    socket.Method("connect", &Socket::connect)
        .Method("close", &Socket::close)
        .Method("dispose", &Socket::close)
        .Method("flush", &Socket::flush)
        .Method("writeUTFWithUIntLength", &Socket::writeUTFWithUIntLength)
        .Property("connected", &Socket::connected)
        .Property("bytesPending", &Socket::bytesPending)
        .Property("objectEncoding", &Socket::getObjectEncoding, &Socket::setObjectEncoding)
        .Property(
            "localAddress", +[](const Socket& s) { return AddressOf(s.Local()); })
        .Property(
            "localPort", +[](const Socket& s) { return s.Local().port; })
        .Property(
            "remoteAddress", +[](const Socket& s) { return AddressOf(s.Remote()); })
        .Property(
            "remotePort", +[](const Socket& s) { return s.Remote().port; });

    classes.Add<ServerSocketConnectEvent, Event>("as3R.flash.events.ServerSocketConnectEvent")
        .Constructor<const String&, bool, bool, Shared<Socket>>()
        .Field("socket", &ServerSocketConnectEvent::socket);
    classes.Add<ServerSocket, EventDispatcher>("as3R.flash.net.ServerSocket")
        .Constructor<>()
        .Method("bind", &ServerSocket::bind)
        .Method("listen", &ServerSocket::listen)
        .Method("close", &ServerSocket::close)
        .Property("bound", &ServerSocket::bound)
        .Property("listening", &ServerSocket::listening)
        .Property("localPort", &ServerSocket::localPort);

    classes.Add<URLRequest>("as3R.flash.net.URLRequest")
        .Constructor<const String&>()
        .Field("url", &URLRequest::url)
        .Field("route", &URLRequest::route)
        .Field("authenticate", &URLRequest::authenticate)
        .Field("data", &URLRequest::data)
        .Field("cacheResponse", &URLRequest::cacheResponse)
        .Field("contentType", &URLRequest::contentType)
        .Field("method", &URLRequest::method);
}

// Reads come from the last packet; writes go to the socket.
void DescribeReader(ClassRegistry& classes) {
    using Reader = PackedSocketReader;
    using Function = Shared<Callable>;
    classes.Add<Reader, EventDispatcher>("as3R.tarnwick.net.PackedSocketReader")
        .Constructor(
            +[](const Shared<Socket>& socket, const Function& callback, const String& endian) {
                return MakeShared<Reader>(socket, DelegateClosure::From(callback), endian);
            },
            {nullptr, nullptr, nullptr})
        .Property("socket", &Reader::GetSocket)
        .Property("endian", &Reader::endian, &Reader::SetEndian)
        .Property("connected", &Reader::connected)
        .Property(
            "bytesAvailable", +[](const Reader& r) { return r.Buffer().getBytesAvailable(); })
        .Method("connect", &Reader::connect)
        .Method("close", &Reader::close)
        .Method("destroy", &Reader::close)
        .Method("sendTZQ", &Reader::sendTZQ)
        .Method(
            "getBuffer_shared", +[](Reader& r) { return &r.Buffer(); })
        .Method(
            "readInt", +[](Reader& r) { return r.Buffer().readInt(); })
        .Method(
            "readBoolean", +[](Reader& r) { return r.Buffer().readBoolean(); })
        .Method(
            "readUTF", +[](Reader& r) { return r.Buffer().readUTF(); })
        .Method(
            "readUTFWithIntLength", +[](Reader& r) { return r.Buffer().readUTFBytes(r.Buffer().readUnsignedInt()); })
        .Method(
            "readUTFBytes",
            +[](Reader& r, std::int32_t length) {
                return r.Buffer().readUTFBytes(static_cast<std::uint32_t>(length == -1 ? r.Buffer().Length() : length));
            })
        .Method(
            "writeInt", +[](Reader& r, std::int32_t value) { r.GetSocket().writeInt(value); })
        .Method(
            "writeUint", +[](Reader& r, std::uint32_t value) { r.GetSocket().writeUnsignedInt(value); })
        .Method(
            "writeBytes", +[](Reader& r, ByteArray& bytes, std::uint32_t offset,
                              std::uint32_t length) { r.GetSocket().writeBytes(bytes, offset, length); })
        .Method(
            "writeUTF", +[](Reader& r, const String& value) { r.GetSocket().writeUTF(value); })
        .Method(
            "writeUTFWithUIntLength",
            +[](Reader& r, const String& value) { r.GetSocket().writeUTFWithUIntLength(value); })
        .Method(
            "flush", +[](Reader& r) { r.GetSocket().flush(); });
}

void DescribeLinks(ClassRegistry& classes) {
    using Function = Shared<Callable>;
    classes.Add<PackedServerSocket, AirObject>("as3R.tarnwick.net.PackedServerSocket")
        .Constructor(
            +[](const String& localIp, std::int32_t localPort, const Function& onConnect, const Function& echo,
                std::int32_t retry, const Function& bindFail) {
                return MakeShared<PackedServerSocket>(PackedServerSocket::Settings{
                    .localIp = localIp,
                    .localPort = localPort,
                    .onConnectCallback = DelegateClosure::From(onConnect),
                    .echoCallback = DelegateClosure::From(echo),
                    .maxRetry = retry,
                    .bindFailCallback = DelegateClosure::From(bindFail),
                });
            },
            {nullptr, 0, nullptr})
        .Property("serverSocket", &PackedServerSocket::GetServerSocket)
        .Property("retry", &PackedServerSocket::retry)
        .Property(
            "maxRetry", +[](const PackedServerSocket& s) { return s.Given().maxRetry; })
        .Property(
            "localIp", +[](const PackedServerSocket& s) { return s.Given().localIp; })
        .Property(
            "localPort", +[](const PackedServerSocket& s) { return s.Given().localPort; })
        .Method("relisten", &PackedServerSocket::relisten)
        .Method("destroy", &PackedServerSocket::destroy);

    classes.Add<PackedSocketPair, AirObject>("as3R.tarnwick.net.PackedSocketPair")
        .Constructor(
            +[](const String& localIp, std::int32_t localPort, const String& remoteIp, std::int32_t remotePort,
                const Function& onConnected, const Function& deal, const String& encoding, const String& endian,
                const Function& echo, std::int32_t retry, const Function& bindFail) {
                return MakeShared<PackedSocketPair>(PackedSocketPair::Settings{
                    .localIp = localIp,
                    .localPort = localPort,
                    .remoteIp = remoteIp,
                    .remotePort = remotePort,
                    .onConnected = DelegateClosure::From(onConnected),
                    .dealCallback = DelegateClosure::From(deal),
                    .encoding = encoding,
                    .endian = endian,
                    .echoCallback = DelegateClosure::From(echo),
                    .retry = retry,
                    .bindFailCallback = DelegateClosure::From(bindFail),
                });
            },
            {"binObject", Endian::littleEndian, nullptr, 0, nullptr})
        .Field("name", &PackedSocketPair::name)
        .Field("debugEchoOn", &PackedSocketPair::debugEchoOn)
        .Field("allowReconnect", &PackedSocketPair::allowReconnect)
        .Property("serverSocket", &PackedSocketPair::Server)
        .Property("socket", &PackedSocketPair::Link)
        .Property("connected", &PackedSocketPair::connected)
        .Property("endian", &PackedSocketPair::endian, &PackedSocketPair::SetEndian)
        .Property(
            "encoding", +[](const PackedSocketPair& p) { return p.Given().encoding; })
        .Property(
            "localIp", +[](const PackedSocketPair& p) { return p.Given().localIp; })
        .Property(
            "localPort", +[](const PackedSocketPair& p) { return p.Given().localPort; })
        .Property(
            "remoteIp", +[](const PackedSocketPair& p) { return p.Given().remoteIp; })
        .Property(
            "remotePort", +[](const PackedSocketPair& p) { return p.Given().remotePort; })
        .Method("sendObject", &PackedSocketPair::sendObject)
        .Method("destroy", &PackedSocketPair::destroy);
}

}  // namespace

void DescribeNet(ClassRegistry& classes) {
    DescribeSockets(classes);
    DescribeReader(classes);
    DescribeLinks(classes);
}

}  // namespace rail::as3r
