#include "online/download/download_desc.h"

#include <algorithm>

#include "base/text/format.h"
#include "core/hotpatch/breaks_at.h"

namespace rail::online {

DownloadFileDesc DownloadFileDesc::Create(const String& iPath, std::uint32_t iCrc, std::int64_t iSize) {
    DownloadFileDesc file;
    file.path = iPath;
    file.crc = iCrc;
    file.size = iSize;
    return file;
}

bool DownloadFileDesc::ApplyData(const JsonData& iData, bool iImport) {
    if (BreaksAt("DownloadFileDesc", "beforeApplyData", nullptr, path, iImport)) return SuppliedByPatch<bool>();
    return JsonData::ApplyData(iData, iImport);
}

std::optional<DownloadDesc> DownloadDesc::Create(const String& iDate, const String& iOriginVer, const String& iPatchVer,
                                                 std::uint8_t iDescVer, std::int32_t iTotalCount,
                                                 std::int64_t iTotalSize, std::uint32_t iCrc, const String& iAuthor) {
    if (BreaksAt("DownloadDesc", "beforeCreate", nullptr, iDate, iOriginVer, iPatchVer, iDescVer, iTotalCount,
                 iTotalSize, iCrc, iAuthor)) {
        return BDHUManager::SaveRt().GetObject() == nullptr ? std::nullopt
                                                            : std::optional(SuppliedByPatch<DownloadDesc>());
    }
    if (iDate.IsNull() || iOriginVer.IsNull() || iPatchVer.IsNull()) return std::nullopt;
    DownloadDesc desc;
    desc.dateTxt = iDate;
    desc.author = iAuthor;
    desc.patchVer = SAssetVersion::Decode(iPatchVer);
    desc.originVer = SAssetVersion::Decode(iOriginVer);
    desc.descVer = iDescVer;
    desc.totalSize = iTotalSize;
    desc.crc = iCrc;
    desc.totalCount = iTotalCount;
    return desc;
}

void DownloadDesc::AddDownloadFileDesc(const DownloadFileDesc& file) {
    if (!file.Valid()) throw DownloadDescException(Format("The desc of file is invalid!(Desc:{0})", file.ToString()));
    if (std::ranges::any_of(list, [&](const DownloadFileDesc& known) { return known.Equals(file); })) {
        throw DownloadDescException(Format("The desc of file had been exist!(Desc:{0})", file.ToString()));
    }
    list.push_back(file);
}

bool DownloadDesc::ApplyData(const JsonData& iData, bool iImport) {
    if (BreaksAt("DownloadDesc", "beforeApplyData", nullptr, *this, iImport)) return SuppliedByPatch<bool>();
    return JsonData::ApplyData(iData, iImport);
}

}  // namespace rail::online
