#pragma once

#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/net/curl_handle.h"
#include "engine/time/service.h"

namespace rail::engine {

class WebTransfer;

// Runs all requests concurrently on one thread, which starts with the first request and sleeps when idle.
class WebTransfers : public Service<WebTransfers> {
public:
    ~WebTransfers();  // cancels running transfers

    void Add(std::shared_ptr<WebTransfer> transfer);  // thread-safe
    void Wake();                                      // call after canceling, to close the connection promptly

private:
    void Run();
    void TakeNew();
    void FinishEnded();
    void DropDone();

    CurlMulti _multi;
    std::vector<std::shared_ptr<WebTransfer>> _running;  // transfer thread only
    std::mutex _lock;                                    // guards the members below
    std::vector<std::shared_ptr<WebTransfer>> _new;
    bool _isEnding = false;
    std::thread _thread;
};

}  // namespace rail::engine
