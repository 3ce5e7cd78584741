/*
 * Gives scripts a buffered TCP stream on top of a TcpLink. The link reports through OnConnected,
 * OnReceived and OnEnded; arriving bytes are appended to _received, and Take consumes them by
 * moving _readPtr. After the listeners have run, ReceiveMore tells the link how much more to
 * fetch, which limits the unread data. Written bytes collect in _sendBufferList until flush.
 */
#include "script/net/socket.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "script/bytes/character_sets.h"
#include "script/bytes/tzq_encoder.h"
#include "script/dynamic/framework_log.h"

namespace rail::as3r {

Socket::Socket(const String& host, std::int32_t port) {
    if (!host.IsNull() && port != 0) engine::FindRawAddress(host.Str(), port);
}

// The client is already connected, so the flag is set and receiving starts here instead of in
// OnConnected.
Socket::Socket(engine::TcpClient connected)
    : _link(std::make_unique<engine::TcpLink>(Self(), std::move(connected))), _isConnected(true) {
    _link->Client().SetReceiveBufferSize(defaultBufferSize);
    ReceiveMore();
}

void Socket::connect(const String& host, std::int32_t port) {
    // Disconnect also clears the send buffer. Skipping it when there is no link keeps the bytes
    // that were written before connecting.
    if (_link != nullptr) Disconnect();
    ++_connectCount;
    _received.clear();
    _readPtr = 0;
    _link = std::make_unique<engine::TcpLink>(Self(), host.Str(), port);
    _link->Client().SetReceiveBufferSize(defaultBufferSize);
}

void Socket::close() {
    Disconnect();
    _received.clear();
    _readPtr = 0;
}

// Leaves _received alone, so data that arrived before the peer closed can still be read; connect
// and close clear it themselves.
void Socket::Disconnect() {
    _link = nullptr;
    _isConnected = false;
    _expected = 0;
    _sendBufferList.clear();
}

void Socket::flush() {
    if (!_isConnected) return;
    _link->Send(_sendBufferList);
    _sendBufferList.clear();
}

std::int32_t Socket::bytesPending() const {
    if (_link == nullptr) return 0;
    const engine::TcpClient& client = _link->Client();
    return static_cast<std::int32_t>(client.ReceiveBufferSize() - client.UnreadBytes());
}

void Socket::OnConnected() {
    _isConnected = true;
    const engine::EndPoint remote = Remote();
    TZKRLogDebugger::CLog(Format("Socket connected to {0}:{1}, Success!", remote.address, remote.port));
    Dispatch(*MakeShared<Event>(Event::CONNECT));
}

void Socket::OnReceived() {
    // Drops what was already read, so the buffer doesn't grow with the whole stream. This
    // invalidates views that Take returned earlier.
    _received.erase(0, _readPtr);
    _readPtr = 0;
    if (_received.empty() && _received.capacity() > maxBufferSize) _received = {};
    _link->TakeInto(_received);
    Dispatch(*MakeShared<ProgressEvent>(ProgressEvent::SOCKET_DATA));
}

// An exception in a listener closes the connection, since the stream position is then unknown.
void Socket::Dispatch(Event& event) {
    const Value kept = this;  // keep alive: a listener may release it
    try {
        dispatchEvent(event);
    } catch (const std::exception& error) {
        close();
        const auto* own = dynamic_cast<const Exception*>(&error);
        const std::string text =
            own == nullptr ? error.what() : Format("{0}: {1}\n{2}", own->TypeName(), own->Message(), own->Trace());
        TZKRLogDebugger::fatalError("因如下原因关闭Socket: " + text);
    }
    // Runs after the listeners because they change both the unread count and _expected. If one of
    // them closed the socket, _link is null and must not be used.
    if (_isConnected) ReceiveMore();
}

void Socket::ReceiveMore() {
    const std::uint32_t most = std::max(maxExpendSize, _expected);
    const std::uint32_t unread = getBytesAvailable();
    // With 300000 bytes unread and no larger need, 748576 more are requested. If a listener
    // expects 2000000 bytes, that becomes the limit instead. At the limit 0 is requested, and
    // _isFull makes the next Take resume receiving.
    _isFull = unread >= most;
    _link->Receive(_isFull ? 0 : most - unread);
}

void Socket::OnEnded(const std::string& reason) {
    // Saved before Disconnect resets it, as is the host check below, which needs the link.
    const bool wasConnected = _isConnected;
    if (!_link->Client().HasFoundHost()) TZKRLogDebugger::LogError("连接失败:" + reason);
    Disconnect();
    if (wasConnected && !reason.empty()) TZKRLogDebugger::fatalError("因如下原因关闭Socket: " + reason);
}

std::string_view Socket::Take(std::size_t count) {
    if (count > getBytesAvailable()) ThrowEnd(count, getBytesAvailable());
    const std::string_view taken = std::string_view(_received).substr(_readPtr, count);
    _readPtr += count;
    if (_isFull && _isConnected) ReceiveMore();
    return taken;
}

void Socket::setEndian(const String& name) {
    _endian = name;
    if (name == Endian::bigEndian || name == Endian::littleEndian) _isBigEndian = name == Endian::bigEndian;
}

void Socket::writeUTFWithUIntLength(const String& value) {
    writeUnsignedInt(static_cast<std::uint32_t>(value.Size()));
    Put(value);
}

void Socket::writeMultiByte(const String& value, const String& charSet) {
    character_sets::Decode({}, charSet.Str());  // throws for an unknown set
    SocketOutput::writeMultiByte(value, charSet);
}

// Adds no length, unlike PackedSocketReader::Queue, so the receiver must find the end of the value
// from the encoding.
void Socket::writeObject(const Value& value) {
    ByteArray bytes(Endian::littleEndian);
    TZQEncoder::getInstance().encodeToBa(value, bytes);
    Put(bytes.Bytes());
}

}  // namespace rail::as3r
