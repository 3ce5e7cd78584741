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

// What one request does, shared by whoever asked for it and the thread that transfers it.
class WebTransfer {
public:
    WebTransfer(std::string url, WebMethod method);
    ~WebTransfer();

    // Before it is sent.
    const std::string url;
    const WebMethod method;
    WebHeaders headers;
    std::string sentBody;
    int timeoutSeconds = 0;          // 0: none
    std::string filePath;            // where the answer goes instead of the memory
    bool continuesFile = false;      // if the answer is the missing part; a whole one replaces the file
    std::function<void()> finished;  // on the transferring thread, unless canceled

    void Prepare();  // throws Argument for headers that no request can have

    // The transferring thread's.
    void* Handle() const { return _curl.Get(); }
    void Finish(int result);

    // Anyone's. What concerns the answer stays as it is from `IsDone` on.
    void Cancel(std::string_view reason);  // from then on nothing is written any more
    bool IsDone() const { return _isDone.load(std::memory_order_acquire); }
    std::int64_t ReceivedBytes() const { return _receivedBytes; }
    float Progress(std::int64_t earlierBytes = 0) const;  // of a file whose missing part is fetched
    const ResponseHead& Head() const { return _head; }
    WebFault Fault() const { return IsDone() ? _fault : WebFault::None; }
    const std::string& Error() const;  // "" when all went well
    const std::string& Body() const;   // "" until done

private:
    static std::size_t Take(char* bytes, std::size_t one, std::size_t size, void* transfer);
    bool Keep(std::string_view bytes);
    void OpenFile();
    void End(WebFault fault);

    ResponseHead _head;
    CurlHandle _curl;
    std::atomic<std::int64_t> _receivedBytes{0};
    std::atomic<bool> _isDone{false};

    std::mutex _lock;  // guards what follows until the end
    std::string _body;
    int _file = -1;
    WebFault _fault = WebFault::None;
    std::string _error;
};

}  // namespace rail::engine
