#pragma once

#include "script/bytes/byte_array.h"
#include "script/events/event_dispatcher.h"
#include "script/net/socket.h"

namespace rail::as3r {

// Cuts what a socket receives into packets, and sends packets. On the wire each is a signed 32-bit
// length and then so many bytes. A packet goes to the callback, which reads it from the socket, or else
// into `buffer`, and the reader's own listeners of "socketData" are told.
class PackedSocketReader : public EventDispatcher {
public:
    static constexpr std::int32_t longestPacket = 0xFFFFFF;

    // The callback takes the socket and the packet's length, and must read exactly that.
    explicit PackedSocketReader(const Shared<Socket>& socket = nullptr,
                                const Shared<MethodClosure>& onPackageDataCallback = nullptr,
                                const String& endian = {});
    ~PackedSocketReader() override;

    void connect(const String& host, std::int32_t port);
    void close();
    bool connected() const;
    void Queue(const Value& value, ByteArray& scratch);  // as TZQ data in one packet
    void sendTZQ(const Value& value);

    String endian() const { return _buffer->getEndian(); }
    void SetEndian(const String& name);
    Socket& GetSocket() const { return *_socket; }
    ByteArray& Buffer() const { return *_buffer; }

    // Listeners of all but "socketData" join those of the socket. With a callback there are no packets
    // for listeners: to add one throws `Error`.
    void addEventListener(const String& type, const Shared<MethodClosure>& listener, bool useCapture = false,
                          std::int32_t priority = 0, bool useWeakReference = false) override;
    void removeEventListener(const String& type, const MethodClosure& listener, bool useCapture = false) override;

private:
    enum class State : std::uint8_t { Length, Payload };  // what comes next
    static constexpr std::int32_t lengthSize = sizeof(std::int32_t);

    void onSocketData(Event&);
    void ReadLength();
    void Deliver();
    void Await(State state, std::int32_t length);

    Shared<Socket> _socket;
    Shared<MethodClosure> _onPackageDataCallback;
    Shared<MethodClosure> _onSocketData;
    State _state = State::Length;
    std::int32_t _nextLength = lengthSize;  // how many bytes that takes
    std::uint32_t _connectCount = 0;        // the socket's, when it last delivered bytes
    Shared<ByteArray> _buffer;
    ByteArray _sharedBa;
};

}  // namespace rail::as3r
