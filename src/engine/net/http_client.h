#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/net/web_fault.h"

namespace rail::engine {

// Blocking downloads for worker threads, one at a time. The connection is kept for the next one.
// What goes wrong throws a WebException that says what kind of fault it was.
class HttpClient {
public:
    struct Request {
        std::string url;
        std::int64_t firstByte = 0;  // above 0 the server is asked for the rest from there on
        std::vector<std::pair<std::string, std::string>> headers;
        std::chrono::milliseconds answerTimeout{100'000};  // until the answer's headers are there
        std::chrono::milliseconds readTimeout{300'000};    // for each read
    };

    HttpClient();
    ~HttpClient();

    // Waits for the answer, whose status is below 400 on return.
    void Open(const Request& request);
    int Status() const;
    std::int64_t Length() const;  // of the body, -1 if the server doesn't say
    std::optional<std::string> Header(std::string_view name) const;
    // Waits for some bytes; 0 at the end of the body. A body that ends too early is a fault.
    std::size_t Read(std::span<char> buffer);
    void Close();

    // From any thread, for good: whoever waits here gets a WebException at once.
    void Cancel();

private:
    struct Download;

    template <class Condition>
    void WaitFor(const Condition& isMet, std::chrono::milliseconds timeout);
    void Advance();

    std::shared_ptr<void> _connections;
    std::unique_ptr<Download> _download;
    std::atomic<bool> _isCanceled{false};
};

}  // namespace rail::engine
