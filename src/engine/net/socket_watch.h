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

// Calls back when a socket can go on, or has been shut, on a thread of its own.
class SocketWatch : public Service<SocketWatch> {
public:
    enum class For : std::uint8_t { Reading, Writing };

    SocketWatch();
    ~SocketWatch();  // what still waits is dropped

    void Wait(std::shared_ptr<Socket> socket, For what, std::function<void()> goOn);  // from any thread

private:
    struct Waiting {
        std::shared_ptr<Socket> socket;
        For what;
        std::function<void()> goOn;
    };

    void Run();
    void Wake();

    int _bell;         // rings when something changes for the thread
    std::mutex _lock;  // guards what follows
    std::vector<Waiting> _waiting;
    bool _isEnding = false;
    std::thread _thread;  // started by the first wait
};

}  // namespace rail::engine
