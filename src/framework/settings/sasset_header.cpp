#include "framework/settings/sasset_header.h"

#include "core/files/hotfix_setting.h"
#include "framework/settings/utils_sassets.h"
#include "framework/utils/utils_bytes.h"

namespace rail {

SAssetHeader SAssetHeader::Create(bool iStatic, bool iEditor, std::int64_t iCreateTime) {
    SAssetHeader made;
    made.Set(SAssetMode::Static, iStatic);
    made.Set(SAssetMode::Editor, iEditor);
    if (iCreateTime >= 1) made.createTime = iCreateTime;
    return made;
}

bool SAssetHeader::ApplyData(const JsonData& iData, bool iImport) {
    const bool isChanged = JsonDataOf::ApplyData(iData, iImport);
    if (isChanged) Refresh();
    return isChanged;
}

bool SAssetHeader::Has(SAssetMode flag) const { return UtilsBytes::CheckBytes(mode, static_cast<std::int32_t>(flag)); }

void SAssetHeader::Set(SAssetMode flag, bool isOn) {
    mode = UtilsBytes::SetBytes(mode, static_cast<std::int32_t>(flag), isOn);
}

std::string SAssetHeader::Dir() const {
    if (Has(SAssetMode::Static)) return UtilsSAssets::GetAssetPath(Has(SAssetMode::Editor)) + "/Data";
    return HotfixSetting::Instance().GetFilePath(FileType::Config, "");
}

}  // namespace rail
