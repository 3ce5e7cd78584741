#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>

#include "engine/net/curl_handle.h"
#include "engine/net/web_request.h"

namespace rail::engine {

// The state of one request, shared between the requester and the transfer thread.
class WebTransfer {
public:
    WebTransfer(std::string url, WebMethod method);
    ~WebTransfer();

    // Set these before sending.
    const std::string url;
    const WebMethod method;
    WebHeaders headers;
    std::string sentBody;
    int timeoutSeconds = 0;          // 0 disables it
    int stallSeconds = 0;            // see `WebRequest::SetStallTimeout`
    std::int64_t sizeLimit = 0;      // of the body; 0 selects the general one
    std::string filePath;            // if set, the body is written to this file
    bool continuesFile = false;      // append a partial response; a full one replaces the file
    std::function<void()> finished;  // called on the transfer thread, unless canceled

    void Prepare();  // throws ArgumentException for invalid headers

    // Transfer thread only.
    void* Handle() const { return _curl.Get(); }
    void Finish(int result);

    // Any thread. The response doesn't change once `IsDone` is true.
    void Cancel(std::string_view reason);  // nothing is written after this returns
    bool IsDone() const { return _isDone.load(std::memory_order_acquire); }
    std::int64_t ReceivedBytes() const { return _receivedBytes; }
    float Progress(std::int64_t earlierBytes = 0) const;  // `earlierBytes` is the size of a resumed file
    const ResponseHead& Head() const { return _head; }
    WebFault Fault() const { return IsDone() ? _fault : WebFault::None; }
    const std::string& Error() const;  // empty on success
    const std::string& Body() const;   // empty until done

private:
    static std::size_t Take(char* bytes, std::size_t one, std::size_t size, void* transfer);
    bool Keep(std::string_view bytes);
    void OpenFile();
    void End(WebFault fault);

    ResponseHead _head;
    CurlHandle _curl;
    std::atomic<std::int64_t> _receivedBytes{0};
    std::atomic<bool> _isDone{false};

    std::mutex _lock;  // guards the members below until done
    std::string _body;
    int _file = -1;
    WebFault _fault = WebFault::None;
    std::string _error;
};

}  // namespace rail::engine
