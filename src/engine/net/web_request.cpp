/*
 * Offers a one-time web request as a thin handle over a shared `WebTransfer`. The setters write
 * straight into the transfer, so they belong before `Send`, which prepares it and hands it to
 * `WebTransfers`. After that the handle only reads progress and results from it, or cancels it.
 */
#include "engine/net/web_request.h"

#include "base/error/exception.h"
#include "base/text/url_escape.h"
#include "engine/net/web_transfer.h"
#include "engine/net/web_transfers.h"

namespace rail::engine {

WebRequest::WebRequest(std::string_view url, WebMethod method)
    : _transfer(std::make_shared<WebTransfer>(std::string(url), method)) {}

// Destroying the handle cancels an unfinished request, so it has to be kept until `IsDone`.
WebRequest::~WebRequest() { Abort(); }

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
    // Appends without looking for the name, so setting it twice gives two entries.
    _transfer->headers.emplace_back(name, value);
}

void WebRequest::SetTimeout(int seconds) { _transfer->timeoutSeconds = seconds; }

void WebRequest::SetStallTimeout(int seconds) { _transfer->stallSeconds = seconds; }

void WebRequest::SetSizeLimit(std::int64_t bytes) { _transfer->sizeLimit = bytes; }

void WebRequest::SetBody(std::string bytes, std::string_view contentType) {
    _transfer->sentBody = std::move(bytes);
    SetHeader("Content-Type", contentType);
}

void WebRequest::SetForm(const std::vector<std::pair<std::string, std::string>>& fields) {
    std::string body;
    for (const auto& [name, value] : fields) {
        // Tells the first field from later ones: {a, 1} and {b, 2} give "a=1&b=2". Even an empty
        // name and value leave "=", so the test holds from the second field on.
        if (!body.empty()) body += '&';
        body += EscapeFormField(name) + '=' + EscapeFormField(value);
    }
    SetBody(std::move(body), "application/x-www-form-urlencoded");
}

void WebRequest::SaveTo(std::string path, FileMode mode) {
    _transfer->filePath = std::move(path);
    _transfer->continuesFile = mode == FileMode::Continue;
}

void WebRequest::Send() {
    if (_isSent) throw InvalidOperationException("a web request can be sent only once: " + _transfer->url);
    // Set before `Prepare`, so a request whose preparation throws can't be sent again either.
    _isSent = true;
    _transfer->Prepare();
    WebTransfers::Get().Add(_transfer);
}

void WebRequest::Abort() {
    if (IsDone()) return;
    // Canceled before the wake, so that the woken side finds it. `Find` may return null, and then
    // there is nobody to wake.
    _transfer->Cancel("aborted");
    if (WebTransfers* transfers = WebTransfers::Find()) transfers->Wake();
}

bool WebRequest::IsDone() const { return _transfer->IsDone(); }

std::int64_t WebRequest::DownloadedBytes() const { return _transfer->ReceivedBytes(); }

float WebRequest::Progress() const { return _transfer->Progress(); }

bool WebRequest::IsHttpError() const { return ResponseCode() >= 400; }

bool WebRequest::IsNetworkError() const {
    const WebFault fault = _transfer->Fault();
    // A status of 400 or above is left to `IsHttpError`; timeouts and cancellations do count here.
    return fault != WebFault::None && fault != WebFault::Status;
}

const std::string& WebRequest::Error() const { return _transfer->Error(); }

int WebRequest::ResponseCode() const { return _transfer->Head().Status(); }

String WebRequest::ResponseHeader(std::string_view name) const {
    const std::optional<std::string> value = _transfer->Head().Find(name);
    return value ? String(*value) : String();
}

const std::string& WebRequest::Body() const { return _transfer->Body(); }

const std::string& WebRequest::SentBody() const { return _transfer->sentBody; }

}  // namespace rail::engine
