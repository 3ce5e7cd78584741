/*
 * Carries one request from its settings to a finished response through libcurl. `Prepare` copies
 * the settings into the curl handle; while curl runs, it passes each piece of the body to `Take`,
 * and `Keep` stores it in memory or in the target file. Either `Finish` or `Cancel` ends the
 * transfer: both check `IsDone` under the lock, so the first one wins and the other changes
 * nothing. `End` publishes the outcome, and only then do the getters show the body and the error.
 */
#include "engine/net/web_transfer.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>

#include "base/text/number_text.h"

namespace rail::engine {

namespace {

// Stands in for the body and the error until the transfer is done, as the real strings may still
// change on the transfer thread while a caller holds the reference.
const std::string none;

}  // namespace

// The handle gets the member `url`, because `givenUrl` has already been moved from.
WebTransfer::WebTransfer(std::string givenUrl, WebMethod givenMethod)
    : url(std::move(givenUrl)), method(givenMethod), _curl(url, _head) {}

// `End` resets `_file` to -1, so this closes only a file whose transfer never ended.
WebTransfer::~WebTransfer() {
    if (_file >= 0) ::close(_file);
}

void WebTransfer::Prepare() {
    CURL* curl = _curl.Get();
    if (method == WebMethod::Head) curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    if (method == WebMethod::Post) {
        // curl doesn't copy the bytes given as CURLOPT_POSTFIELDS, so `sentBody` must stay
        // unchanged until the transfer is over. The explicit size lets the body contain zero
        // bytes.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(sentBody.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, sentBody.data());
    }
    // A limit of 0 becomes 16 MiB for a body in memory and 4 GiB for a file.
    if (sizeLimit == 0) sizeLimit = filePath.empty() ? WebRequest::largestBody : WebRequest::largestFile;
    _curl.SetHeaders(headers);
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, static_cast<long>(timeoutSeconds));
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, WebRequest::slowestBytes);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, static_cast<long>(stallSeconds));
    curl_easy_setopt(curl, CURLOPT_BUFFERSIZE, 128L * 1024);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, Take);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    // `WebTransfers::FinishEnded` reads this pointer back to find the transfer that belongs to a
    // curl handle.
    curl_easy_setopt(curl, CURLOPT_PRIVATE, this);
}

std::size_t WebTransfer::Take(char* bytes, std::size_t, std::size_t size, void* transfer) try {
    return static_cast<WebTransfer*>(transfer)->Keep({bytes, size}) ? size : CURL_WRITEFUNC_ERROR;
} catch (const std::bad_alloc&) {
    return CURL_WRITEFUNC_ERROR;  // libcurl can't pass exceptions on
}

bool WebTransfer::Keep(std::string_view bytes) {
    const std::lock_guard lock(_lock);
    // curl may still deliver data after a cancellation. Refusing it here keeps the file and the
    // body untouched and makes curl stop the transfer.
    if (IsDone()) return false;
    _receivedBytes += static_cast<std::int64_t>(bytes.size());
    // The limit itself is still allowed: with a limit of 1000 and 990 bytes received, a piece of
    // 10 bytes is kept and one of 11 ends the transfer.
    if (_receivedBytes > sizeLimit) {
        _error = "the response is longer than the " + std::to_string(sizeLimit) + " bytes that are allowed";
        return false;
    }
    // Don't write an error page into the file.
    if (filePath.empty() || _head.Status() >= 400) {
        _body += bytes;
        return true;
    }
    // The file is opened with the first piece because `OpenFile` needs the status and the headers,
    // which precede the body.
    if (_file < 0) OpenFile();
    // `write` may take only some of the bytes or be interrupted by a signal, so the loop goes on
    // with the rest until nothing is left or an error is set.
    while (_error.empty() && !bytes.empty()) {
        const ssize_t count = ::write(_file, bytes.data(), bytes.size());
        if (count < 0 && errno != EINTR) _error = "can't write " + filePath + ": " + std::strerror(errno);
        if (count > 0) bytes.remove_prefix(static_cast<std::size_t>(count));
    }
    return _error.empty();
}

void WebTransfer::OpenFile() {
    std::error_code error;
    const std::filesystem::path path(filePath);
    std::filesystem::create_directories(path.parent_path(), error);
    // A server that ignores the range answers with 200 and the whole file, which then replaces the
    // old one.
    const bool isPart = continuesFile && _head.Status() == 206;
    const std::uintmax_t size = isPart ? std::filesystem::file_size(path, error) : 0;
    const std::string range = _head.Find("Content-Range").value_or("");
    // The part must start where the file ends: 500 bytes on disk require "bytes 500-". Appending a
    // part with another start would repeat or skip data. A file whose size can't be read counts as
    // empty.
    const std::string expected = "bytes " + std::to_string(error ? 0 : size) + "-";
    if (isPart && !range.starts_with(expected)) {
        _error = "the server sent \"" + range + "\" where \"" + expected + "\" was to go on in " + filePath;
        return;
    }
    _file = ::open(filePath.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | (isPart ? O_APPEND : O_TRUNC), 0666);
    if (_file < 0) _error = "can't write " + filePath + ": " + std::strerror(errno);
}

void WebTransfer::Finish(int result) {
    {
        const std::lock_guard lock(_lock);
        if (IsDone()) return;
        WebFault fault = _curl.FaultOf(result);
        const int status = _head.Status();
        if (fault == WebFault::None && status >= 400) {
            fault = WebFault::Status;
            _error = "the server responded with status " + std::to_string(status);
        } else if (fault == WebFault::None && !filePath.empty() && _file < 0) {
            OpenFile();  // in case the response had no body
        }
        // `OpenFile` reports failure only through `_error`, so a transfer that curl considers
        // successful can still end with a fault here.
        if (fault == WebFault::None && !_error.empty()) fault = WebFault::Other;
        // A message that `Keep` has set, such as the one about the size limit, says more than
        // curl's own reason and stays.
        if (fault != WebFault::None && _error.empty()) _error = _curl.ReasonOf(result);
        End(fault);
    }
    // Called without the lock, which isn't recursive, so that the callback may call `Cancel`. The
    // response can already be read by then.
    if (finished) finished();
}

void WebTransfer::Cancel(std::string_view reason) {
    const std::lock_guard lock(_lock);
    if (IsDone()) return;
    _error = reason;
    End(WebFault::Canceled);
}

// The caller holds the lock. `_isDone` has to be stored last: its release pairs with the acquire
// in `IsDone`, so a thread that sees true also sees the final body, fault and error.
void WebTransfer::End(WebFault fault) {
    if (_file >= 0) ::close(_file);
    _file = -1;
    _fault = fault;
    _isDone.store(true, std::memory_order_release);
}

float WebTransfer::Progress(std::int64_t earlierBytes) const {
    if (IsDone() && _fault == WebFault::None) return 1;
    const auto length = TryParse<std::int64_t>(_head.Find("Content-Length").value_or(""));
    if (!length || *length <= 0) return 0;
    // The length of a partial response covers only the rest of the file. With 300 bytes on disk, a
    // length of 700 and 200 received, the share is (300 + 200) / (300 + 700) = 0.5.
    const double earlier = _head.Status() == 206 ? static_cast<double>(earlierBytes) : 0;
    const double share = (earlier + static_cast<double>(_receivedBytes)) / (earlier + static_cast<double>(*length));
    return static_cast<float>(std::min(share, 1.0));
}

const std::string& WebTransfer::Error() const { return IsDone() ? _error : none; }

const std::string& WebTransfer::Body() const { return IsDone() ? _body : none; }

}  // namespace rail::engine
