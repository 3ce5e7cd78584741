#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/error/exception.h"
#include "framework/data/json_data.h"
#include "framework/settings/sasset_version.h"

// The framework's record of a set of files, for tools. Hot updates use `VO_hotfixDesc` instead.
namespace rail::online {

class DownloadDescException : public Exception {
public:
    using Exception::Exception;
    std::string_view TypeName() const override { return "DownloadDescException"; }
};

class DownloadFileDesc final : public JsonDataOf<DownloadFileDesc> {
public:
    static DownloadFileDesc Create(const String& iPath, std::uint32_t iCrc, std::int64_t iSize);
    bool ApplyData(const JsonData& iData, bool iImport = false) override;
    bool Valid() const override { return !path.IsNullOrEmpty() && crc != 0 && size > 0; }
    bool Equals(const DownloadFileDesc& other) const { return other.Valid() && IsSameData(*this, other); }

    String path;
    std::uint32_t crc = 0;
    std::int64_t size = 0;
};

class DownloadDesc final : public JsonDataOf<DownloadDesc> {
public:
    // Returns nullopt if the date or a version is null, and throws for a malformed version.
    static std::optional<DownloadDesc> Create(const String& iDate, const String& iOriginVer, const String& iPatchVer,
                                              std::uint8_t iDescVer, std::int32_t iTotalCount, std::int64_t iTotalSize,
                                              std::uint32_t iCrc, const String& iAuthor);
    void AddDownloadFileDesc(const DownloadFileDesc& file);  // throws for an invalid or repeated file
    bool ApplyData(const JsonData& iData, bool iImport = false) override;
    bool Valid() const override { return !dateTxt.IsNullOrEmpty() && crc != 0; }

    String dateTxt;
    String author;
    SAssetVersion patchVer;   // the version that the files make
    SAssetVersion originVer;  // the version that they apply to
    std::uint8_t descVer = 0;
    std::int64_t totalSize = 0;
    std::uint32_t crc = 0;
    std::int32_t totalCount = 0;
    std::vector<DownloadFileDesc> list;
};

}  // namespace rail::online
