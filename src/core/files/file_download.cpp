// FileTool's downloads.

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <random>

#include "base/error/exception.h"
#include "base/text/lower_case.h"
#include "core/files/file_tool.h"
#include "core/files/hash_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/net/web_request.h"

namespace rail {

using engine::NextFrame;
using engine::Routine;
using engine::WebMethod;
using engine::WebRequest;

namespace {

constexpr int nothingLeft = 416;  // HTTP: range not satisfiable

// Defeats proxy caches.
std::minstd_rand cacheBreaker(1);  // NOLINT: the same numbers in each run

template <class F, class... A>
void CallIfSet(const F& callback, const A&... arguments) {
    if (callback) callback(arguments...);
}

bool HasFailed(const WebRequest& request) { return request.IsHttpError() || request.IsNetworkError(); }

void Send(WebRequest& request) {
    request.SetStallTimeout(WebRequest::longestSilence);
    request.Send();
}

void Send(WebRequest& request, const DownloadLimit& limit) {
    request.SetSizeLimit(limit.bytes);
    request.SetTimeout(limit.seconds);
    Send(request);
}

bool HasCheckValue(const FileTool::Bytes& bytes, std::uint32_t crc) {
    return crc == 0 || HashTool::CreateOrivCRC(bytes) == crc;
}

void LogFault(const std::string& text) {
    if (GameSetting::Instance().logSwitch_hotfix) engine::Log::Error(text);
}

// An invalid URL fails the same way as an unreachable one.
bool IsAddress(const std::string& url) {
    try {
        const WebRequest unused(url);
        return true;
    } catch (const Exception& error) {
        LogFault(error.Message());
        return false;
    }
}

std::uint64_t SizeOf(const std::string& path) {
    std::error_code fault;
    const std::uint64_t size = std::filesystem::file_size(path, fault);
    return fault ? 0 : size;
}

// Returns 0 if the server doesn't send a length.
std::uint64_t AnnouncedLength(const WebRequest& head) {
    const String text = head.ResponseHeader("Content-Length");
    std::uint64_t length = 0;
    std::from_chars(text.View().data(), text.View().data() + text.View().size(), length);
    return length;
}

// `isWhole` verifies the written file's checksum.
Routine DownloadIntoFile(std::string path, std::string writePath, std::function<void()> done,
                         std::function<void()> failed, std::function<bool()> isWhole,
                         FileTool::SizedProgress setProgress, bool continues) {
    if (!IsAddress(path)) {
        CallIfSet(failed);
        co_return;
    }
    WebRequest head(path, WebMethod::Head);
    Send(head);
    co_await head;
    if (!head.Error().empty()) {
        CallIfSet(failed);
        co_return;
    }
    const std::uint64_t remote = AnnouncedLength(head);
    std::uint64_t local = continues ? SizeOf(writePath) : 0;
    if (remote > 0 && local >= remote) {
        if (isWhole()) {
            CallIfSet(done);
            co_return;
        }
        local = 0;  // complete but corrupt, so start over
    }

    while (true) {
        WebRequest request(path);
        request.SaveTo(writePath, local > 0 ? engine::FileMode::Continue : engine::FileMode::Replace);
        if (local > 0 || remote > 0) request.SetHeader("Range", "bytes=" + std::to_string(local) + "-");
        if (remote > 0) request.SetSizeLimit(static_cast<std::int64_t>(remote));
        Send(request);
        while (!request.IsDone() && !HasFailed(request)) {
            if (FileTool::isDownloadAbort) {
                request.Abort();
                co_return;
            }
            // A server without range support sends the whole file again.
            const std::uint64_t before = request.ResponseCode() == 200 ? 0 : local;
            const std::uint64_t received = before + static_cast<std::uint64_t>(request.DownloadedBytes());
            const float fraction = remote == 0 ? 0 : static_cast<float>(received) / static_cast<float>(remote);
            CallIfSet(setProgress, fraction, received);
            co_await NextFrame();
        }
        if (request.ResponseCode() != nothingLeft || local == 0) {
            CallIfSet(!HasFailed(request) && request.Error().empty() && isWhole() ? done : failed);
            co_return;
        }
        local = 0;  // the range is past the end of the remote file, so start over
    }
}

}  // namespace

Routine FileTool::Download(std::string path, std::string writePath, std::function<void()> sucessCallBack,
                           std::function<void()> failCallBack, std::uint32_t crc, SizedProgress setProgress,
                           bool isContinueDownload) {
    auto isWhole = [writePath, crc] { return crc == 0 || HashTool::CreateOrivCRCByFilePath(writePath) == crc; };
    return DownloadIntoFile(std::move(path), std::move(writePath), std::move(sucessCallBack), std::move(failCallBack),
                            std::move(isWhole), std::move(setProgress), isContinueDownload);
}

Routine FileTool::Download(std::string path, std::string writePath, std::function<void()> sucessCallBack,
                           std::function<void()> failCallBack, std::string md5, SizedProgress setProgress,
                           bool isContinueDownload) {
    auto isWhole = [writePath, md5 = std::move(md5)] {
        return md5.empty() || EqualsIgnoringCase(HashTool::CreateMD5ByFilePath(writePath), md5);
    };
    return DownloadIntoFile(std::move(path), std::move(writePath), std::move(sucessCallBack), std::move(failCallBack),
                            std::move(isWhole), std::move(setProgress), isContinueDownload);
}

Routine FileTool::Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack, std::uint32_t crc,
                           Progress setProgress, DownloadLimit limit) {
    if (!IsAddress(path)) {
        CallIfSet(failCallBack, "(02)");
        co_return;
    }
    WebRequest request(path);
    Send(request, limit);
    co_await request;
    if (isDownloadAbort) co_return;

    CallIfSet(setProgress, request.Progress());
    if (HasFailed(request)) LogFault("RequestError#" + path + "#" + request.Error());
    if (HasFailed(request) || !HasCheckValue(request.Body(), crc)) {
        LogFault("DownloadFail#" + path + "#CRC");
        CallIfSet(failCallBack, "(02)");
    } else {
        CallIfSet(sucessCallBack, request.Body());
    }
}

Routine FileTool::Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack, DownloadLimit limit) {
    return Download(std::move(path), std::move(sucessCallBack), std::move(failCallBack), 0u, nullptr, limit);
}

Routine FileTool::Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack, std::string md5,
                           Progress setProgress, DownloadLimit limit) {
    std::string address = HotfixSetting::Instance().GetAuthURL(path);
    if (address.find('?') == std::string::npos) address += "?" + std::to_string(cacheBreaker());
    if (!IsAddress(address)) {
        CallIfSet(failCallBack, "(00)");
        co_return;
    }
    WebRequest request(address);
    Send(request, limit);
    while (!request.IsDone()) {
        if (isDownloadAbort) {
            request.Abort();
            co_return;
        }
        CallIfSet(setProgress, request.Progress());
        co_await NextFrame();
    }
    const bool isRight = md5.empty() || EqualsIgnoringCase(HashTool::CreateMD5(request.Body()), md5);
    if (HasFailed(request) || !isRight) {
        CallIfSet(failCallBack, "(00)");
    } else {
        CallIfSet(sucessCallBack, request.Body());
    }
}

Routine FileTool::PrivateDownload(std::string path,
                                  std::function<void(const std::string& path, const Bytes& bytes)> sucessCallBack,
                                  std::function<void()> failCallBack, std::uint32_t crc,
                                  std::function<void(const std::string& path, float progress)> setProgress) {
    if (!IsAddress(path)) {
        CallIfSet(failCallBack);
        co_return;
    }
    WebRequest request(path);
    Send(request, {});
    while (!request.IsDone()) {
        if (isDownloadAbort) {
            request.Abort();
            co_return;
        }
        CallIfSet(setProgress, path, request.Progress());
        co_await NextFrame();
    }
    if (HasFailed(request) || !HasCheckValue(request.Body(), crc)) {
        CallIfSet(failCallBack);
    } else {
        CallIfSet(sucessCallBack, path, request.Body());
    }
}

Routine FileTool::GetDownloadResourceLengthLeft(
    std::string path, std::string writePath,
    std::function<void(std::uint64_t total, std::uint64_t left)> successCallback, std::function<void()> failCallback) {
    if (!IsAddress(path)) {
        CallIfSet(failCallback);
        co_return;
    }
    WebRequest head(path, WebMethod::Head);
    Send(head);
    co_await head;
    if (!head.Error().empty()) {
        CallIfSet(failCallback);
        co_return;
    }
    const std::uint64_t total = AnnouncedLength(head);
    CallIfSet(successCallback, total, total - std::min(total, SizeOf(writePath)));
}

}  // namespace rail
