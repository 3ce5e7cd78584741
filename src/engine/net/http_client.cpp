/*
 * Downloads one file at a time over libcurl, on the calling thread. Open and Read wait in WaitFor,
 * which lets Advance drive libcurl; that calls back into the header collector and Take, which fill
 * the head and the buffer that Read empties. Only Cancel is meant for another thread. The multi
 * handle outlives each download, so the next Open can reuse its connection.
 */
#include "engine/net/http_client.h"

#include <curl/curl.h>

#include <algorithm>
#include <cstring>

#include "base/text/number_text.h"
#include "engine/net/curl_handle.h"
#include "engine/net/url.h"
#include "engine/net/web_request.h"

namespace rail::engine {

namespace {

// The transfer pauses at this many unread bytes.
constexpr std::size_t maxBufferedBytes = 1 << 20;

}  // namespace

// The order of the members matters: curl is built from url and head, and is destroyed before them.
struct HttpClient::Download {
    explicit Download(const Request& request) : url(request.url), readTimeout(request.readTimeout), curl(url, head) {
        WebHeaders headers = request.headers;
        if (request.firstByte > 0) headers.emplace_back("Range", "bytes=" + std::to_string(request.firstByte) + "-");
        curl.SetHeaders(headers);
        // Staying below this rate for that long ends the transfer as a timeout.
        curl_easy_setopt(curl.Get(), CURLOPT_LOW_SPEED_LIMIT, WebRequest::slowestBytes);
        curl_easy_setopt(curl.Get(), CURLOPT_LOW_SPEED_TIME, static_cast<long>(WebRequest::longestSilence));
        curl_easy_setopt(curl.Get(), CURLOPT_BUFFERSIZE, 256L * 1024);
        curl_easy_setopt(curl.Get(), CURLOPT_WRITEFUNCTION, Take);
        curl_easy_setopt(curl.Get(), CURLOPT_WRITEDATA, this);
    }

    static std::size_t Take(char* bytes, std::size_t, std::size_t size, void* self) {
        auto& download = *static_cast<Download*>(self);
        // The check precedes the append, so the buffer may exceed the limit by up to one chunk.
        // libcurl keeps a refused chunk and delivers it again after the pause.
        download.isPaused = download.waiting.size() - download.taken >= maxBufferedBytes;
        if (download.isPaused) return CURL_WRITEFUNC_PAUSE;
        download.waiting.append(bytes, size);
        return size;
    }

    std::string url;
    std::chrono::milliseconds readTimeout;
    ResponseHead head;
    CurlHandle curl;
    std::string waiting;
    std::size_t taken = 0;  // bytes consumed from `waiting`
    bool isPaused = false;
    std::optional<CURLcode> result;  // set when the transfer ends
};

HttpClient::HttpClient() : _connections(NewCurlMulti()) {}

HttpClient::~HttpClient() { Close(); }

void HttpClient::Open(const Request& request) {
    Close();
    if (RequestUrl(request.url).starts_with("file:")) throw FormatException("not on a web server: " + request.url);
    _download = std::make_unique<Download>(request);
    curl_multi_add_handle(_connections.get(), _download->curl.Get());
    WaitForHead(request);
    if (Status() < 400) return;
    // The download stays open after this throw, so Status and Header can still be queried.
    throw WebException(WebFault::Status,
                       request.url + ": the server responded with status " + std::to_string(Status()));
}

int HttpClient::Status() const { return _download == nullptr ? 0 : _download->head.Status(); }

std::int64_t HttpClient::Length() const {
    return TryParse<std::int64_t>(Header("Content-Length").value_or("")).value_or(-1);
}

std::optional<std::string> HttpClient::Header(std::string_view name) const {
    return _download == nullptr ? std::nullopt : _download->head.Find(name);
}

std::size_t HttpClient::Read(std::span<char> buffer) {
    if (_download == nullptr) throw InvalidOperationException("nothing is being downloaded");
    Download& download = *_download;
    // Also returns without data when the body has ended, which makes the count 0.
    WaitFor([&] { return download.taken < download.waiting.size(); }, download.readTimeout);

    const std::size_t count = std::min(buffer.size(), download.waiting.size() - download.taken);
    std::memcpy(buffer.data(), download.waiting.data() + download.taken, count);
    download.taken += count;
    if (download.taken == download.waiting.size()) {
        download.waiting.clear();
        download.taken = 0;
    }
    // Continuing only below half the limit, 512 KiB, avoids a pause after nearly every read. The
    // flag is cleared first, since curl_easy_pause may call Take at once, which may set it again.
    if (download.isPaused && download.waiting.size() - download.taken < maxBufferedBytes / 2) {
        download.isPaused = false;
        curl_easy_pause(download.curl.Get(), CURLPAUSE_CONT);
    }
    return count;
}

void HttpClient::Close() {
    // The easy handle must leave the multi handle before it's destroyed.
    if (_download != nullptr) curl_multi_remove_handle(_connections.get(), _download->curl.Get());
    _download.reset();
}

void HttpClient::Cancel() {
    // The flag comes before the wakeup, so that the woken thread finds it.
    _isCanceled = true;
    curl_multi_wakeup(_connections.get());
}

void HttpClient::WaitForHead(const Request& request) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + request.answerTimeout;
    const auto countBytes = [&] {
        long size = 0;
        curl_easy_getinfo(_download->curl.Get(), CURLINFO_HEADER_SIZE, &size);
        return size;
    };
    // Each round lasts until more header bytes arrive. With 100 seconds for the answer and 10 for
    // a stall, a line every 5 seconds is accepted until the 100 are over. An unset result differs
    // from CURLE_OK, so the loop goes on; a failed one makes WaitFor throw.
    while (!_download->head.IsComplete() && _download->result != CURLE_OK) {
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now());
        const long before = countBytes();
        WaitFor([&] { return _download->head.IsComplete() || countBytes() != before; },
                std::min(left, request.stallTimeout));
    }
}

// Also returns if the transfer ends successfully.
template <class Condition>
void HttpClient::WaitFor(const Condition& isMet, std::chrono::milliseconds timeout) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + timeout;
    while (true) {
        if (_isCanceled) throw WebException(WebFault::Canceled, _download->url + ": canceled");
        // Checked before the result, so that data received before a failure is still read first.
        if (isMet()) return;
        if (_download->result) {
            const WebFault fault = _download->curl.FaultOf(*_download->result);
            if (fault == WebFault::None) return;
            throw WebException(fault, _download->url + ": " + _download->curl.ReasonOf(*_download->result));
        }
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now()).count();
        if (left <= 0) {
            throw WebException(WebFault::Timeout, _download->url + ": the server took too long");
        }
        Advance();
        // The poll sleeps until there's network activity, a wakeup or at most one second has
        // passed; it's skipped if Advance has already settled the matter.
        if (!isMet() && !_download->result) {
            curl_multi_poll(_connections.get(), nullptr, 0, static_cast<int>(std::min<long>(left, 1000)), nullptr);
        }
    }
}

void HttpClient::Advance() {
    int count = 0;
    curl_multi_perform(_connections.get(), &count);
    // Only the current download is attached, so a finished transfer is this one.
    while (const CURLMsg* message = curl_multi_info_read(_connections.get(), &count)) {
        if (message->msg == CURLMSG_DONE) _download->result = message->data.result;
    }
}

}  // namespace rail::engine
