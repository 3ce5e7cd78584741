#pragma once

#include <memory>
#include <string>

#include "engine/net/tcp_link.h"
#include "script/bytes/data_input.h"
#include "script/bytes/data_output.h"
#include "script/events/event_dispatcher.h"

namespace rail::as3r {

// Reads follow the byte order that was chosen, writes always have the same.
class SocketInput : public IDataInput {
protected:
    ~SocketInput() = default;
    bool IsBigEndian() const final { return _isBigEndian; }
    bool _isBigEndian = true;
};
class SocketOutput : public IDataOutput {
protected:
    ~SocketOutput() = default;
    bool IsBigEndian() const final { return false; }
};

// A TCP connection for scripts. It raises "connect" when it stands and "socketData" when bytes have
// come, both on the main thread; what the listeners don't read stays for the next time. The end of a
// connection raises nothing: who depends on it looks at `connected`.
// What is written waits for `flush`.
class Socket : public EventDispatcher, public SocketInput, public SocketOutput, engine::TcpLink::Owner {
public:
    static constexpr std::uint32_t defaultBufferSize = 65536;  // asked of the machine
    // So many unread bytes make the other side wait, unless more are needed at once.
    static constexpr std::uint32_t maxExpendSize = 1048576;
    static constexpr std::uint32_t maxBufferSize = 4194304;  // a larger buffer goes once it is empty

    Socket() = default;
    Socket(const String& host, std::int32_t port);  // throws if there is no such host; doesn't connect yet
    explicit Socket(engine::TcpClient connected);

    // Nothing of an earlier connection reaches the new one. A failure is only logged.
    void connect(const String& host, std::int32_t port);
    void close();
    void flush();  // before there is a connection, what was written waits for it
    // Listeners can do nothing before so many bytes are there.
    void Expect(std::uint32_t bytes) { _expected = bytes; }

    std::uint32_t ConnectCount() const { return _connectCount; }  // tells one connection from the next
    bool connected() const { return _isConnected; }
    std::uint32_t getBytesAvailable() const override { return static_cast<std::uint32_t>(_received.size() - _readPtr); }
    std::int32_t bytesPending() const;  // how many the machine can take while we read nothing
    engine::EndPoint Local() const { return _link == nullptr ? engine::EndPoint() : _link->Client().LocalEnd(); }
    engine::EndPoint Remote() const { return _isConnected ? _link->Client().RemoteEnd() : engine::EndPoint(); }

    String getEndian() const override { return _endian; }
    void setEndian(const String& name) override;  // an unknown name changes nothing but what `getEndian` says
    std::uint32_t getObjectEncoding() const override { return _objectEncoding; }  // which has no effect
    void setObjectEncoding(std::uint32_t encoding) override { _objectEncoding = encoding; }

    Value readObject() override;  // always throws
    // Both write four bytes: the other sides expect it.
    void writeByte(std::int32_t value) override { writeInt(value); }
    void writeShort(std::int32_t value) override { writeInt(value); }
    void writeUTFWithUIntLength(const String& value);
    void writeMultiByte(const String& value, const String& charSet) override;  // throws for an unknown set
    void writeObject(const Value& value) override;                             // as TZQ data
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
    bool _isFull = false;  // the other side has to wait
    std::string _sendBufferList;
    String _endian = Endian::bigEndian;
    std::uint32_t _objectEncoding = 0;
};

}  // namespace rail::as3r
