#pragma once

#include <cstddef>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "base/object/object.h"
#include "base/text/string.h"
#include "engine/net/tcp_client.h"

namespace rail::battle {

// The plain TCP text link to the lock-step server. A background thread receives until the connection closes; the
// messages wait until the main thread calls `Poll`.
//
// The protocol has no framing, so one read is one message. A server may end its messages with a line break: from the
// first one on they are split there, however TCP cuts or joins them.
class Client : public Object {
public:
    using ReceiveCallback = std::function<void(const String& message)>;

    ~Client() override { Disconnnect(); }

    void Connect();  // blocks; throws when the server can't be reached
    void Disconnnect();
    void Destroy();
    void Send(std::string_view msg);  // throws without a connection
    void SetReceiveCallBack(ReceiveCallback callback) { _receiveCallBack = std::move(callback); }
    void Poll();  // calls the callback for each message that has arrived; without a callback they are dropped

    String ip = "127.0.0.1";
    int port = 8321;

private:
    void Receive();
    void Deliver(std::string_view message);

    engine::TcpClient _clientSocket;
    std::thread _receiveThread;
    ReceiveCallback _receiveCallBack;

    std::mutex _lock;  // guards `_messages`
    std::vector<std::string> _messages;
};

}  // namespace rail::battle
