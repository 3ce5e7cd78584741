#pragma once

#include <cstdint>
#include <string>

#include "framework/settings/sasset_version.h"
#include "framework/utils/utils_time.h"

namespace rail {

// Bit flags for where an asset's data files live: in the config folder, or next to the packaged asset.
enum class SAssetMode : std::int32_t { None = 0, Static = 1, Editor = 2 };

// The metadata of a settings asset.
class SAssetHeader final : public JsonDataOf<SAssetHeader> {
public:
    // A creation time below 1 means now.
    static SAssetHeader Create(bool iStatic, bool iEditor, std::int64_t iCreateTime = 0);

    bool ApplyData(const JsonData& iData, bool iImport = false) override;
    void Refresh() { updateTime = UtilsTime::GetCurDateTimeTicks(); }

    bool Has(SAssetMode flag) const;
    void Set(SAssetMode flag, bool isOn);
    std::string Dir() const;
    std::string CreateTimeTxt() const { return UtilsTime::ConvertByFormat(createTime); }
    std::string UpdateTimeTxt() const { return UtilsTime::ConvertByFormat(updateTime); }

    std::int32_t mode = static_cast<std::int32_t>(SAssetMode::Static);
    SAssetVersion version;
    std::int64_t createTime = UtilsTime::GetCurDateTimeTicks();
    std::int64_t updateTime = createTime;
};

}  // namespace rail
