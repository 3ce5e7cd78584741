/*
 * Drives the transfers through one curl multi handle on a single thread. `Add` queues a transfer
 * under the lock and wakes the thread, whose loop moves it to `_running`, lets curl work, finishes
 * what has ended and drops what is done, canceled transfers included.
 */
#include "engine/net/web_transfers.h"

#include <curl/curl.h>

#include "engine/net/web_transfer.h"

namespace rail::engine {

namespace {

constexpr int longestSleep = 1000;  // milliseconds; new work and cancellations wake it earlier

}  // namespace

WebTransfers::~WebTransfers() {
    // The thread and the multi handle are created together, so without a thread there is nothing
    // to clean up.
    if (!_thread.joinable()) return;
    {
        const std::lock_guard lock(_lock);
        _isEnding = true;
    }
    Wake();
    // `_running` belongs to the thread, so it may be touched here only after the join.
    _thread.join();
    for (const auto* transfers : {&_running, &_new}) {
        for (const auto& transfer : *transfers) transfer->Cancel("the engine is shutting down");
    }
    DropDone();
}

void WebTransfers::Add(std::shared_ptr<WebTransfer> transfer) {
    {
        const std::lock_guard lock(_lock);
        _new.push_back(std::move(transfer));
        if (_multi == nullptr) {
            _multi = NewCurlMulti();
            _thread = std::thread([this] { Run(); });
        }
    }
    Wake();
}

void WebTransfers::Wake() { curl_multi_wakeup(_multi.get()); }

void WebTransfers::Run() {
    while (true) {
        {
            const std::lock_guard lock(_lock);
            if (_isEnding) return;
        }
        TakeNew();
        int running = 0;
        curl_multi_perform(_multi.get(), &running);
        FinishEnded();
        DropDone();
        // A wake-up that comes while the thread is busy makes the next poll return at once, so a
        // transfer added after `TakeNew` doesn't have to wait out the sleep.
        curl_multi_poll(_multi.get(), nullptr, 0, longestSleep, nullptr);
    }
}

void WebTransfers::TakeNew() {
    std::vector<std::shared_ptr<WebTransfer>> taken;
    {
        const std::lock_guard lock(_lock);
        taken.swap(_new);
    }
    for (auto& transfer : taken) {
        // A transfer canceled while it was queued never reaches curl.
        if (transfer->IsDone()) continue;
        curl_multi_add_handle(_multi.get(), transfer->Handle());
        _running.push_back(std::move(transfer));
    }
}

void WebTransfers::FinishEnded() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(_multi.get(), &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        void* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        // The handle stays in the multi handle until `DropDone`, as removing it would invalidate
        // the message.
        static_cast<WebTransfer*>(transfer)->Finish(message->data.result);
    }
}

void WebTransfers::DropDone() {
    std::erase_if(_running, [&](const auto& transfer) {
        if (!transfer->IsDone()) return false;
        curl_multi_remove_handle(_multi.get(), transfer->Handle());
        return true;
    });
}

}  // namespace rail::engine
