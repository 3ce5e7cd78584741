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

// Blocking downloads for worker threads, one at a time, reusing the connection. Failures throw WebException, and so
// does a server that sends almost nothing for `WebRequest::longestSilence`.
class HttpClient {
public:
    struct Request {
        std::string url;
        std::int64_t firstByte = 0;  // if positive, requests the range from this offset on
        std::vector<std::pair<std::string, std::string>> headers;
        std::chrono::milliseconds answerTimeout{100'000};  // until the response headers arrive
        std::chrono::milliseconds stallTimeout{100'000};   // without another line of them
        std::chrono::milliseconds readTimeout{300'000};    // for each read
    };

    HttpClient();
    ~HttpClient();

    // Waits for the response headers. Throws if the status is 400 or above.
    void Open(const Request& request);
    int Status() const;
    std::int64_t Length() const;  // the content length, or -1 if unknown
    std::optional<std::string> Header(std::string_view name) const;
    // Blocks until data arrives. Returns 0 at the end of the body; throws if the body is truncated.
    std::size_t Read(std::span<char> buffer);
    void Close();

    // Thread-safe and permanent. A blocked call throws WebException immediately.
    void Cancel();

private:
    struct Download;

    void WaitForHead(const Request& request);
    template <class Condition>
    void WaitFor(const Condition& isMet, std::chrono::milliseconds timeout);
    void Advance();

    std::shared_ptr<void> _connections;
    std::unique_ptr<Download> _download;
    std::atomic<bool> _isCanceled{false};
};

}  // namespace rail::engine
