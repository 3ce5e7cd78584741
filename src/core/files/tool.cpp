#include "core/files/tool.h"

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/files/hotfix_setting.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"

namespace rail {

namespace {

bool IsNewerVersion(std::string_view targetVersion, std::string_view currentVersion, std::size_t comparedCount,
                    std::string_view whose) {
    const auto target = Split(targetVersion, ".");
    const auto current = Split(currentVersion, ".");
    if (target.size() != HotfixSetting::versionLength || current.size() != HotfixSetting::versionLength) {
        engine::Log::Error(Format("{0}版本号长度异常:\ntargetVersion: {1}\ncurrentVersion: {2}\n版本号位数应为:{3}",
                                  whose, targetVersion, currentVersion, HotfixSetting::versionLength));
        return false;
    }
    for (std::size_t i = 0; i < comparedCount; ++i) {
        const auto wanted = Parse<std::int32_t>(target[i]);
        const auto installed = Parse<std::int32_t>(current[i]);
        if (wanted != installed) return wanted > installed;
    }
    return false;
}

}  // namespace

bool Tool::CheckVersion(std::string_view targetVersion, std::string_view currentVersion) {
    return IsNewerVersion(targetVersion, currentVersion, HotfixSetting::versionLength, "");
}

bool Tool::IsUpdateClient(std::string_view targetVersion, std::string_view currentVersion) {
    return IsNewerVersion(targetVersion, currentVersion, HotfixSetting::versionLength - 1, "客户端");
}

std::int32_t Tool::CheckNetwork() {
    switch (engine::Application::Get().networkReachability) {
        case engine::NetworkReachability::Local: return 0;
        case engine::NetworkReachability::Carrier: return 1;
        default: return -1;
    }
}

}  // namespace rail
