#include "core/files/tool.h"

#include <cstdint>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/files/hotfix_setting.h"
#include "engine/log/log.h"

namespace rail {

bool Tool::CheckVersion(std::string_view targetVersion, std::string_view currentVersion) {
    const auto target = Split(targetVersion, ".");
    const auto current = Split(currentVersion, ".");
    if (target.size() != HotfixSetting::versionLength || current.size() != HotfixSetting::versionLength) {
        engine::Log::Error(Format("版本号长度异常:\ntargetVersion: {0}\ncurrentVersion: {1}\n版本号位数应为:{2}",
                                  targetVersion, currentVersion, HotfixSetting::versionLength));
        return false;
    }
    for (std::size_t i = 0; i < target.size(); ++i) {
        const auto wanted = Parse<std::int32_t>(target[i]);
        const auto installed = Parse<std::int32_t>(current[i]);
        if (wanted != installed) return wanted > installed;
    }
    return false;
}

}  // namespace rail
