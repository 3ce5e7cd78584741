#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/net/web_fault.h"

// libcurl wrappers. Internal to this folder.
namespace rail::engine {

struct CloseCurl {
    void operator()(void* handle) const;
};
struct CloseCurlMulti {
    void operator()(void* multi) const;
};

// Runs transfers concurrently and reuses their connections.
using CurlMulti = std::unique_ptr<void, CloseCurlMulti>;
CurlMulti NewCurlMulti();

using WebHeaders = std::vector<std::pair<std::string, std::string>>;

// A response's status and headers. Written line by line as they arrive; readable from any thread.
class ResponseHead {
public:
    void AddLine(std::string_view line);

    int Status() const;       // 0 until the server responds, and for local files
    bool IsComplete() const;  // true once the final response's headers are in, after redirects
    std::optional<std::string> Find(std::string_view name) const;  // case-insensitive

private:
    const std::string* FindHere(std::string_view name) const;

    mutable std::mutex _lock;
    WebHeaders _headers;
    int _status = 0;
    bool _hasEnded = false;
};

// One libcurl transfer. Follows redirects, but only to HTTP and HTTPS. The `ResponseHead` must outlive the handle.
class CurlHandle {
public:
    CurlHandle(const std::string& url, ResponseHead& head);

    void SetHeaders(const WebHeaders& headers);
    void* Get() const { return _handle.get(); }
    WebFault FaultOf(int result) const;
    std::string ReasonOf(int result) const;  // libcurl's error message

private:
    struct FreeList {
        void operator()(void* list) const;
    };

    std::unique_ptr<void, FreeList> _headers;
    std::unique_ptr<char[]> _reason;
    std::unique_ptr<void, CloseCurl> _handle;
};

}  // namespace rail::engine
