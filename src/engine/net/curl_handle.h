#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/net/web_fault.h"

// Only sources of this folder include this: what their transfers have in common.
namespace rail::engine {

struct CloseCurl {
    void operator()(void* handle) const;
};
struct CloseCurlMulti {
    void operator()(void* multi) const;
};

// Runs transfers side by side and keeps their connections for the next ones.
using CurlMulti = std::unique_ptr<void, CloseCurlMulti>;
CurlMulti NewCurlMulti();

using WebHeaders = std::vector<std::pair<std::string, std::string>>;

// An answer's status and headers, written line by line while they come and read from any thread.
class ResponseHead {
public:
    void AddLine(std::string_view line);

    int Status() const;                                            // 0 until the server answers, and for local files
    bool IsComplete() const;                                       // of the answer that counts, behind all redirects
    std::optional<std::string> Find(std::string_view name) const;  // in any letter case

private:
    const std::string* FindHere(std::string_view name) const;

    mutable std::mutex _lock;
    WebHeaders _headers;
    int _status = 0;
    bool _hasEnded = false;
};

// One transfer by the curl library, which follows redirects but never leaves the web for another
// protocol. The head must live as long as the handle.
class CurlHandle {
public:
    CurlHandle(const std::string& url, ResponseHead& head);

    void SetHeaders(const WebHeaders& headers);
    void* Get() const { return _handle.get(); }
    WebFault FaultOf(int result) const;
    std::string ReasonOf(int result) const;  // the library's words for what went wrong

private:
    struct FreeList {
        void operator()(void* list) const;
    };

    std::unique_ptr<void, FreeList> _headers;
    std::unique_ptr<char[]> _reason;
    std::unique_ptr<void, CloseCurl> _handle;
};

}  // namespace rail::engine
