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

// What becomes of a file that the answer goes to. A partial one is continued when the server sends
// the part that the "Range" header asked for; a whole answer replaces it.
enum class FileMode : std::uint8_t { Replace, Continue };

// A request for a web address or a local file ("file:///..."). It runs in the background from `Send`
// on; a routine waits for it with `co_await`, others look at `IsDone`. With the request goes what is
// still under way.
//
// An answer with an error status is an HTTP error; no answer at all, or a broken one, is a network error.
class WebRequest final : public Object, public Awaitable {
public:
    // Throws Format for what is no address.
    explicit WebRequest(std::string_view url, WebMethod method = WebMethod::Get);
    ~WebRequest() override;
    WebRequest(const WebRequest&) = delete;

    void SetHeader(std::string_view name, std::string_view value);
    void SetTimeout(int seconds);  // for the whole request; 0 for none
    void SetBody(std::string bytes, std::string_view contentType);
    void SetForm(const std::vector<std::pair<std::string, std::string>>& fields);
    void SaveTo(std::string path, FileMode mode = FileMode::Replace);  // instead of keeping the body

    void Send();
    void Abort();

    bool IsDone() const;
    bool IsOver() override { return IsDone(); }
    std::int64_t DownloadedBytes() const;
    float Progress() const;  // of the answer's body, 0 to 1; 0 while its length is unknown

    bool IsHttpError() const;
    bool IsNetworkError() const;
    const std::string& Error() const;  // "" when all went well
    int ResponseCode() const;
    String ResponseHeader(std::string_view name) const;  // null when there is none
    const std::string& Body() const;
    const std::string& SentBody() const;

private:
    std::shared_ptr<WebTransfer> _transfer;
    bool _isSent = false;
};

}  // namespace rail::engine
