#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "base/object/object.h"
#include "base/text/string.h"

namespace rail::battle {

// The plain TCP text link to the lock-step server. The messages wait until the main thread calls `Poll`.
//
// The protocol has no framing, so one read is one message. A server may end its messages with a line break: from the
// first one on they are split there, however TCP cuts or joins them.
class Client : public Object {
public:
    using ReceiveCallback = std::function<void(const String& message)>;

    ~Client() override { Disconnnect(); }

    // Returns at once. What is sent meanwhile goes out once it is connected; a failure is logged.
    void Connect();
    void Disconnnect();
    void Destroy();
    void Send(std::string_view msg);  // throws without a connection
    void SetReceiveCallBack(ReceiveCallback callback) { _receiveCallBack = std::move(callback); }
    void Poll();  // calls the callback for each message that has arrived; without a callback they are dropped

    String ip = "127.0.0.1";
    int port = 8321;

private:
    class Connection;

    std::shared_ptr<Connection> _connection;  // shared with the network thread
    ReceiveCallback _receiveCallBack;
};

}  // namespace rail::battle
