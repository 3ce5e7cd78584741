/*
 * Wraps libcurl handles and collects response heads. CurlHandle sets up a transfer whose header
 * lines go through TakeHeaderLine into a ResponseHead, which another thread may query meanwhile
 * under its lock. Whoever drives the transfer passes its result code back to FaultOf and ReasonOf.
 * Both kinds of handles initialize the library first.
 */
#include "engine/net/curl_handle.h"

#include <curl/curl.h>

#include <algorithm>
#include <charconv>
#include <new>

#include "base/text/lower_case.h"
#include "base/text/trim.h"
#include "engine/net/url.h"

namespace rail::engine {

namespace {

constexpr long longestConnecting = 20;  // seconds; a server that is down often just doesn't respond

// libcurl calls this once per header line, and its first size is always 1. Returning anything but
// the full size would abort the transfer.
std::size_t TakeHeaderLine(char* bytes, std::size_t, std::size_t size, void* head) {
    static_cast<ResponseHead*>(head)->AddLine({bytes, size});
    return size;
}

void PrepareLibrary() {
    // Being static, this runs once even with several threads, and a failure is kept and thrown on
    // every later call.
    static const CURLcode result = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (result != CURLE_OK) throw Exception(std::string("no web requests: ") + curl_easy_strerror(result));
}

void* NewHandle() {
    PrepareLibrary();
    CURL* handle = curl_easy_init();
    if (handle == nullptr) throw std::bad_alloc();
    return handle;
}

}  // namespace

void CloseCurl::operator()(void* handle) const { curl_easy_cleanup(handle); }

void CloseCurlMulti::operator()(void* multi) const { curl_multi_cleanup(multi); }

CurlMulti NewCurlMulti() {
    PrepareLibrary();
    CurlMulti multi(curl_multi_init());
    if (multi == nullptr) throw std::bad_alloc();
    return multi;
}

void CurlHandle::FreeList::operator()(void* list) const { curl_slist_free_all(static_cast<curl_slist*>(list)); }

void ResponseHead::AddLine(std::string_view line) {
    const std::lock_guard lock(_lock);
    // Each response, including a redirect, resets the headers.
    if (line.starts_with("HTTP/")) {
        // "HTTP/1.1 404 Not Found" leaves "404 Not Found", and parsing stops at the space with
        // 404. Without a space the code is empty and the status stays 0.
        const std::string_view code = Trim(line.substr(std::min(line.find(' '), line.size())));
        _status = 0;
        std::from_chars(code.data(), code.data() + code.size(), _status);
        _headers.clear();
        _hasEnded = false;
        return;
    }
    const std::size_t colon = line.find(':');
    if (colon != line.npos) _headers.emplace_back(Trim(line.substr(0, colon)), Trim(line.substr(colon + 1)));
    _hasEnded = Trim(line).empty();
}

int ResponseHead::Status() const {
    const std::lock_guard lock(_lock);
    return _status;
}

bool ResponseHead::IsComplete() const {
    const std::lock_guard lock(_lock);
    // A redirect with a Location is followed by another response, and so is a 1xx status; a 304
    // without a Location is final.
    const bool isRedirect = _status >= 300 && _status < 400 && FindHere("Location") != nullptr;
    return _hasEnded && _status >= 200 && !isRedirect;
}

std::optional<std::string> ResponseHead::Find(std::string_view name) const {
    const std::lock_guard lock(_lock);
    const std::string* found = FindHere(name);
    // Copied under the lock, as the next response clears the headers.
    return found == nullptr ? std::nullopt : std::optional(*found);
}

// The first of several equal names wins. The caller must hold the lock, which isn't recursive.
const std::string* ResponseHead::FindHere(std::string_view name) const {
    const auto found =
        std::ranges::find_if(_headers, [&](const auto& header) { return EqualsIgnoringCase(header.first, name); });
    return found == _headers.end() ? nullptr : &found->second;
}

// The handle is declared last and so destroyed first, before the error buffer and the header list
// that it points to.
CurlHandle::CurlHandle(const std::string& url, ResponseHead& head)
    : _reason(std::make_unique<char[]>(CURL_ERROR_SIZE)), _handle(NewHandle()) {
    CURL* handle = _handle.get();
    curl_easy_setopt(handle, CURLOPT_URL, RequestUrl(url).c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https,file");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 20L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, longestConnecting);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, _reason.get());
    curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, TakeHeaderLine);
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, &head);
}

void CurlHandle::SetHeaders(const WebHeaders& headers) {
    curl_slist* list = nullptr;
    for (const auto& [name, value] : headers) {
        if ((name + value).find_first_of("\r\n") != std::string::npos) {
            curl_slist_free_all(list);
            throw ArgumentException("a header can't have several lines: " + name);
        }
        // For libcurl, "name;" sends an empty header, while "name:" would remove it.
        const std::string line = value.empty() ? name + ";" : name + ": " + value;
        list = curl_slist_append(list, line.c_str());
    }
    // libcurl doesn't copy the list, so it's kept until the next call or the end of the handle.
    _headers.reset(list);
    curl_easy_setopt(_handle.get(), CURLOPT_HTTPHEADER, list);
}

// NotConnected gathers failures that a new attempt may cure, including a body cut short;
// DownloadQueue::End reconnects for it and for Timeout.
WebFault CurlHandle::FaultOf(int result) const {
    switch (result) {
        case CURLE_OK: return WebFault::None;
        case CURLE_OPERATION_TIMEDOUT: return WebFault::Timeout;
        case CURLE_COULDNT_RESOLVE_PROXY:
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_CONNECT:
        case CURLE_GOT_NOTHING:
        case CURLE_PARTIAL_FILE:
        case CURLE_SEND_ERROR:
        case CURLE_RECV_ERROR:
        case CURLE_SSL_CONNECT_ERROR: return WebFault::NotConnected;
        default: return WebFault::Other;
    }
}

std::string CurlHandle::ReasonOf(int result) const {
    // The buffer starts zeroed, and when libcurl fills it, it holds more detail than the general
    // text.
    return _reason[0] != '\0' ? _reason.get() : curl_easy_strerror(static_cast<CURLcode>(result));
}

}  // namespace rail::engine
