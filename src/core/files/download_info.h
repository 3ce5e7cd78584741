#pragma once

#include <cstdint>

#include "base/text/string.h"

namespace rail {

// A file that a patch description lists.
class IDownloadInfo {
public:
    virtual ~IDownloadInfo() = default;

    virtual String FileName() const = 0;
    virtual std::int64_t CrcCheckCode() const = 0;
    virtual std::int64_t Size() const = 0;
    virtual bool Decompression() const = 0;   // an archive to unpack
    virtual bool IsSmallFileTag() const = 0;  // a merged file carries it too
    virtual bool IsMergeFileTag() const = 0;
};

// What a downloaded file must be.
struct VerificationFileInfo {
    String path;
    std::uint32_t crc;
    std::int64_t size;
};

}  // namespace rail
