#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/time/service.h"

namespace rail::engine {

class Socket;

// Polls sockets on its own thread, and calls back there when one is ready or shut down.
class SocketWatch : public Service<SocketWatch> {
public:
    enum class For : std::uint8_t { Reading, Writing };

    SocketWatch();
    ~SocketWatch();  // drops pending waits

    void Wait(std::shared_ptr<Socket> socket, For what, std::function<void()> onReady);  // thread-safe

private:
    struct Waiting {
        std::shared_ptr<Socket> socket;
        For what;
        std::function<void()> onReady;
    };

    void Run();
    void Wake();

    int _wakeDescriptor;  // wakes the polling thread
    std::mutex _lock;     // guards the members below
    std::vector<Waiting> _waiting;
    bool _isEnding = false;
    std::thread _thread;  // started by the first wait
};

}  // namespace rail::engine
