/*
 * Splits a Socket's byte stream into length-prefixed packets and frames outgoing values the same
 * way. Incoming bytes reach onSocketData, which alternates between ReadLength and Deliver, each
 * run once enough bytes have arrived. Deliver lets the constructor's callback read the payload
 * from the socket, or copies it to _buffer and dispatches an event. Queue only buffers a packet in
 * the socket, while sendTZQ also flushes it.
 */
#include "script/net/packed_socket_reader.h"

#include "base/text/format.h"
#include "script/access/typed_closures.h"
#include "script/bytes/tzq_encoder.h"
#include "script/dynamic/script_error.h"

namespace rail::as3r {

namespace {

[[noreturn]] void RefuseLength(std::int32_t length, std::uint32_t left) {
    if (length <= 0) {
        throw Error("PackedSocketReader读取出0长度或者负长度数据，通常因协议或ENDIAN出错导致");
    }
    // A length sent in the other byte order looks huge: 16 is read as 0x10000000, which swaps back
    // to 16. If 16 bytes are left, the message says that the swapped length fits. The 64-bit
    // comparison keeps a negative swapped value from matching a large `left`.
    const std::int32_t reversed = std::bit_cast<std::int32_t>(__builtin_bswap32(std::bit_cast<std::uint32_t>(length)));
    const bool fits = reversed == static_cast<std::int64_t>(left);
    throw Error(
        Format("PackedSocketReader读取极长长度(0x{0:X})，通常因协议或ENDIAN出错导致，如果修改ENDIAN会读出长度{1}{2}",
               length, reversed, fits ? "，正好符合包内剩余字节数量" : Format("，包内剩余字节数量{0}", left)));
}

}  // namespace

PackedSocketReader::PackedSocketReader(const Shared<Socket>& socket, const Shared<MethodClosure>& onPackageDataCallback,
                                       const String& endian)
    : _socket(socket ? socket : MakeShared<Socket>()),
      _onPackageDataCallback(onPackageDataCallback),
      _onSocketData(MakeClosure(*this, "onSocketData", &PackedSocketReader::onSocketData)),
      _buffer(MakeShared<ByteArray>()) {
    SetEndian(endian.IsNullOrEmpty() ? _socket->getEndian() : endian);
    if (_onPackageDataCallback) _socket->addEventListener(ProgressEvent::SOCKET_DATA, _onSocketData);
}

PackedSocketReader::~PackedSocketReader() { _socket->removeEventListener(ProgressEvent::SOCKET_DATA, *_onSocketData); }

void PackedSocketReader::connect(const String& host, std::int32_t port) { _socket->connect(host, port); }

void PackedSocketReader::close() { _socket->close(); }

bool PackedSocketReader::connected() const { return _socket->connected(); }

void PackedSocketReader::SetEndian(const String& name) {
    _socket->setEndian(name);
    _buffer->setEndian(name);
    _sharedBa.setEndian(name);
}

// Encodes before writing, so an oversized value throws with nothing queued and the stream stays in
// step. A packet of exactly 16777215 bytes still passes.
void PackedSocketReader::Queue(const Value& value, ByteArray& scratch) {
    scratch.clear();
    TZQEncoder::getInstance().encodeToBa(value, scratch);
    if (scratch.Length() > longestPacket) {
        throw Error(Format("a packet of {0} bytes is too long: the peer would close the connection", scratch.Length()));
    }
    _socket->writeInt(scratch.Length());
    _socket->Put(scratch.Bytes());
}

void PackedSocketReader::sendTZQ(const Value& value) {
    Queue(value, _sharedBa);
    _socket->flush();
}

void PackedSocketReader::addEventListener(const String& type, const Shared<MethodClosure>& listener, bool useCapture,
                                          std::int32_t priority, bool useWeakReference) {
    if (type != ProgressEvent::SOCKET_DATA) {
        return _socket->addEventListener(type, listener, useCapture, priority, useWeakReference);
    }
    if (_onPackageDataCallback) {
        throw Error("无法在已设置onPackageDataCallback回调的PackedSocketReader上继续添加SOCKET_DATA事件监听");
    }
    // The reader listens to the socket's chunks, and the caller's listener is kept on the reader,
    // so it hears about whole packets.
    _socket->addEventListener(type, _onSocketData);
    EventDispatcher::addEventListener(type, listener, useCapture, priority, useWeakReference);
}

void PackedSocketReader::removeEventListener(const String& type, const MethodClosure& listener, bool useCapture) {
    if (type != ProgressEvent::SOCKET_DATA) return _socket->removeEventListener(type, listener, useCapture);
    EventDispatcher::removeEventListener(type, listener, useCapture);
    // Without listeners, packets stay in the socket.
    if (!HasListeners(type)) _socket->removeEventListener(type, *_onSocketData);
}

void PackedSocketReader::onSocketData(Event&) {
    const Value kept = this;  // keep alive: a listener may release the reader
    // A new connection drops the packet that the old one left half read.
    if (std::exchange(_connectCount, _socket->ConnectCount()) != _socket->ConnectCount())
        Await(State::Length, lengthSize);
    // One event may complete several packets or none. If 21 bytes hold payloads of 10 and 3, the
    // loop reads a length, delivers 10 bytes, reads a length, delivers 3 and stops. _nextLength is
    // at least 1, so a listener that closes the socket, and so empties it, also ends the loop.
    while (_socket->getBytesAvailable() >= static_cast<std::uint32_t>(_nextLength)) {
        _state == State::Length ? ReadLength() : Deliver();
    }
}

void PackedSocketReader::Await(State state, std::int32_t length) {
    _state = state;
    _nextLength = length;
    // Without this the socket would pause at 1048576 unread bytes, and a longer payload would
    // never be complete.
    _socket->Expect(static_cast<std::uint32_t>(length));
}

void PackedSocketReader::ReadLength() {
    const std::int32_t length = _socket->readInt();
    if (length <= 0 || length > longestPacket) RefuseLength(length, _socket->getBytesAvailable());
    Await(State::Payload, length);
}

void PackedSocketReader::Deliver() {
    const std::int32_t length = _nextLength;
    // `length` is copied first because this overwrites _nextLength.
    Await(State::Length, lengthSize);
    if (_onPackageDataCallback) {
        // The payload is still in the socket, so any bytes that the callback leaves unread would
        // be taken for the next length.
        const Value arguments[] = {_socket, length};
        _onPackageDataCallback->call({}, arguments);
        return;
    }
    _buffer->clear();
    _socket->readBytes(*_buffer, 0, static_cast<std::uint32_t>(length));
    _buffer->SetPosition(0);
    dispatchEvent(*MakeShared<ProgressEvent>(ProgressEvent::SOCKET_DATA));
    _buffer->SetPosition(0);
}

}  // namespace rail::as3r
