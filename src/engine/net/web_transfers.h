#pragma once

#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/net/curl_handle.h"
#include "engine/time/service.h"

namespace rail::engine {

class WebTransfer;

// Runs all requests side by side on one thread, which starts with the first and sleeps while none is under way.
class WebTransfers : public Service<WebTransfers> {
public:
    ~WebTransfers();  // cancels what is under way

    void Add(std::shared_ptr<WebTransfer> transfer);  // from any thread
    void Wake();                                      // after a cancellation, so that its connection is closed at once

private:
    void Run();
    void TakeNew();
    void FinishEnded();
    void DropDone();

    CurlMulti _multi;
    std::vector<std::shared_ptr<WebTransfer>> _running;  // the thread's
    std::mutex _lock;                                    // guards what follows
    std::vector<std::shared_ptr<WebTransfer>> _new;
    bool _isEnding = false;
    std::thread _thread;
};

}  // namespace rail::engine
