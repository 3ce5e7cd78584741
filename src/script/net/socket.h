#pragma once

#include <memory>
#include <string>

#include "engine/net/tcp_link.h"
#include "script/bytes/data_output.h"
#include "script/bytes/socket_reader.h"
#include "script/events/event_dispatcher.h"

namespace rail::as3r {

// Writes are always little-endian, whichever byte order is selected for reads.
class SocketOutput : public IDataOutput {
protected:
    ~SocketOutput() = default;
    bool IsBigEndian() const final { return false; }
};

// A TCP connection for scripts. It dispatches "connect" when connected and "socketData" when data arrives, both on the
// main thread; unread data is kept. There is no event on disconnect, so check `connected`. Writes are buffered until
// `flush`.
class Socket : public EventDispatcher, public SocketInput, public SocketOutput, engine::TcpLink::Owner {
public:
    static constexpr std::uint32_t defaultBufferSize = 65536;  // requested from the OS
    // Receiving pauses at this many unread bytes, unless a single read needs more.
    static constexpr std::uint32_t maxExpendSize = 1048576;
    static constexpr std::uint32_t maxBufferSize = 4194304;  // a larger buffer is freed once empty

    Socket() = default;
    Socket(const String& host, std::int32_t port);  // throws for an unknown host; doesn't connect yet
    explicit Socket(engine::TcpClient connected);

    // Discards all data of any earlier connection. A failure is only logged.
    void connect(const String& host, std::int32_t port);
    void close();
    void flush();  // before connecting, the data stays queued
    // Declares that listeners need at least this many bytes.
    void Expect(std::uint32_t bytes) { _expected = bytes; }

    std::uint32_t ConnectCount() const { return _connectCount; }  // tells one connection from the next
    bool connected() const { return _isConnected; }
    std::uint32_t getBytesAvailable() const override { return static_cast<std::uint32_t>(_received.size() - _readPtr); }
    std::int32_t bytesPending() const;  // the OS receive buffer size
    engine::EndPoint Local() const { return _link == nullptr ? engine::EndPoint() : _link->Client().LocalEnd(); }
    engine::EndPoint Remote() const { return _isConnected ? _link->Client().RemoteEnd() : engine::EndPoint(); }

    String getEndian() const override { return _endian; }
    void setEndian(const String& name) override;  // an unknown name only changes what `getEndian` returns
    std::uint32_t getObjectEncoding() const override { return _objectEncoding; }  // has no effect
    void setObjectEncoding(std::uint32_t encoding) override { _objectEncoding = encoding; }

    // Both write four bytes, as peers expect.
    void writeByte(std::int32_t value) override { writeInt(value); }
    void writeShort(std::int32_t value) override { writeInt(value); }
    void writeUTFWithUIntLength(const String& value);
    void writeMultiByte(const String& value, const String& charSet) override;  // throws for an unknown set
    void writeObject(const Value& value) override;                             // TZQ-encoded
    void Put(std::string_view bytes) final { _sendBufferList += bytes; }

protected:
    std::string_view Take(std::size_t count) final;

private:
    engine::TcpLink::Owner& Self() { return *this; }
    void OnConnected() override;
    void OnReceived() override;
    void OnEnded(const std::string& reason) override;
    void Dispatch(Event& event);
    void ReceiveMore();
    void Disconnect();

    std::unique_ptr<engine::TcpLink> _link;
    bool _isConnected = false;
    std::uint32_t _connectCount = 0;
    std::string _received;
    std::size_t _readPtr = 0;
    std::uint32_t _expected = 0;
    bool _isFull = false;  // receiving is paused
    std::string _sendBufferList;
    String _endian = Endian::bigEndian;
    std::uint32_t _objectEncoding = 0;
};

}  // namespace rail::as3r
