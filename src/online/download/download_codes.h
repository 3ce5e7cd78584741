#pragma once

#include <cstdint>
#include <string_view>

#include "base/error/exception.h"

namespace rail::online {

// The outcome of a download. The numbers appear in error reports.
enum class DownloadState : std::int32_t {
    None = -1,
    Ok,
    Canceled,
    Interrupted,
    Failed,        // a worker refused the target
    Exception,     // anything but a web error
    WebException,  // such as an HTTP error status
    FileSizeNotMatch,
    CheckCodeNotMatch,
    DecompressedFailed,
    MoveFileFailed,
    InvalidWriteBuffers,
    CopyBufferFailed,
    DownloadFileWriteFailed,
    NetworkErr = 20,
    NetworkConnectTimeout,
    NetworkConnectFailed,
    AllRetryFail,
    Partial,
    DownloadStreamTimeout,
};

// Bit flags. Only `Retry` and the size, CRC and MD5 checks have an effect.
struct DownloadOptions {
    enum : std::int32_t {
        None = 0,
        UseThread = 1,
        Retry = 2,
        SizeCheck = 4,
        DstDirExistCheck = 16,
        CrcCheck = 32,
        Md5Check = 64,
        Decompressed = 128,
        GenericDownload = Retry | SizeCheck | DstDirExistCheck,
        ResDownload = GenericDownload | UseThread | CrcCheck,
        ResMd5Download = GenericDownload | UseThread | Md5Check,
    };
};

enum class DownloadStatus : std::int32_t {
    None = 0,
    Downloading = 1,
    Downloaded = 2,
    Decompressing = 4,
    Decompressed = 8
};

struct DownloadSettings {
    std::int32_t retry = 2;          // attempts per file
    std::int32_t retryInterval = 3;  // in seconds
    std::int32_t threadNum = 3;
    std::int32_t timeout = 5;  // in seconds, until the server responds
    bool uploadErrReport = false;
    std::int32_t options = DownloadOptions::ResDownload;
};

class DownloadException : public Exception {
public:
    using Exception::Exception;
    DownloadException(const Exception& inner, const std::string& message)
        : Exception(message + "\n Type:" + std::string(inner.TypeName()) + " \n ExpMessage:" + inner.Message()) {}
    std::string_view TypeName() const override { return "DownloadException"; }
};

}  // namespace rail::online
