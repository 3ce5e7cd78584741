#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/object/object.h"
#include "base/text/string.h"
#include "engine/time/routine.h"

namespace rail::engine {

class WebTransfer;

enum class WebMethod : std::uint8_t { Get, Head, Post };

// How to treat an existing target file. Continue appends if the server honours the "Range" header; a full response
// replaces the file.
enum class FileMode : std::uint8_t { Replace, Continue };

// A request for a URL or a local file ("file:///..."). It runs in the background after `Send`; `co_await` it or poll
// `IsDone`. Destroying the request cancels it.
//
// An error status is an HTTP error. A missing or malformed response is a network error.
class WebRequest final : public Object, public Awaitable {
public:
    // The usual stall timeout of downloads, in seconds. Requests have none until `SetStallTimeout`.
    static inline int longestSilence = 30;
    // Fewer bytes a second count as silence, or a hostile server could hold a download up for ever.
    static constexpr long slowestBytes = 100;
    // The size limits of responses that are kept in memory and of those that are saved, unless a request sets its own.
    static constexpr std::int64_t largestBody = 16 << 20, largestFile = std::int64_t{4} << 30;

    // Throws FormatException for an invalid URL.
    explicit WebRequest(std::string_view url, WebMethod method = WebMethod::Get);
    ~WebRequest() override;
    WebRequest(const WebRequest&) = delete;

    void SetHeader(std::string_view name, std::string_view value);
    void SetTimeout(int seconds);           // for the whole request; 0 disables it
    void SetStallTimeout(int seconds);      // below `slowestBytes`; 0 disables it
    void SetSizeLimit(std::int64_t bytes);  // a longer response is a network error
    void SetBody(std::string bytes, std::string_view contentType);
    void SetForm(const std::vector<std::pair<std::string, std::string>>& fields);
    void SaveTo(std::string path, FileMode mode = FileMode::Replace);  // instead of keeping the body in memory

    void Send();
    void Abort();

    bool IsDone() const;
    bool IsOver() override { return IsDone(); }
    std::int64_t DownloadedBytes() const;
    float Progress() const;  // 0 to 1; 0 while the body's length is unknown

    bool IsHttpError() const;
    bool IsNetworkError() const;
    const std::string& Error() const;  // empty on success
    int ResponseCode() const;
    String ResponseHeader(std::string_view name) const;  // null if absent
    const std::string& Body() const;
    const std::string& SentBody() const;

private:
    std::shared_ptr<WebTransfer> _transfer;
    bool _isSent = false;
};

}  // namespace rail::engine
