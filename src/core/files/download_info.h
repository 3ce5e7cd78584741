#pragma once

#include <cstdint>

#include "base/text/string.h"

namespace rail {

// A file listed in a patch manifest.
class IDownloadInfo {
public:
    virtual ~IDownloadInfo() = default;

    virtual String FileName() const = 0;
    virtual std::int64_t CrcCheckCode() const = 0;
    virtual std::int64_t Size() const = 0;
    virtual bool Decompression() const = 0;   // true for an archive to extract
    virtual bool IsSmallFileTag() const = 0;  // also contained in a merged file
    virtual bool IsMergeFileTag() const = 0;
};

// The expected properties of a downloaded file.
struct VerificationFileInfo {
    String path;
    std::uint32_t crc;
    std::int64_t size;
};

}  // namespace rail
