#include "online/hotupdate/version_index.h"

#include <algorithm>

#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "core/files/hotfix_setting.h"

namespace rail::online {

namespace {

std::string AsFolderUrl(std::string url) { return url.ends_with('/') ? url : url + "/"; }

bool ServesVersion(std::string_view served, std::string_view version) {
    std::vector<std::string_view> wanted = Split(served, "."), own = Split(version, ".");
    if (wanted.front() == "*") return true;
    if (std::min(wanted.size(), own.size()) < HotfixSetting::versionLength) return false;
    return std::equal(wanted.begin(), wanted.begin() + HotfixSetting::versionLength, own.begin());
}

}  // namespace

std::vector<IndexData> AnalysisIndex(std::string_view text) {
    constexpr std::size_t requiredFields = 9;
    std::vector<IndexData> lines;
    for (const std::string_view line : Lines(text)) {
        const std::vector<std::string_view> fields = Split(line, ",");
        if (line.starts_with("//") || fields.size() < requiredFields) continue;
        const auto field = [&](std::size_t i) { return std::string(i < fields.size() ? Trim(fields[i]) : ""); };
        // The versions become folder names.
        if (!IsVersionText(field(4)) || !IsVersionText(field(5))) continue;
        lines.push_back({.platform = field(0),
                         .channel = field(1),
                         .clientAppVersion = field(2),
                         .clientPackageVersion = field(3),
                         .serverPackageVersion = field(4),
                         .serverPatchVersion = field(5),
                         .serverIpPort = field(6),
                         .noticeURL_l = AsFolderUrl(field(7)),
                         .staticURL_l = AsFolderUrl(field(8)),
                         .packageMD5 = field(9),
                         .patchMD5 = field(10),
                         .isResetApp = EqualsIgnoringCase(field(11), "true"),
                         .bdhu = field(12),
                         .rawString = std::string(line)});
        std::erase_if(lines.back().rawString, [](char letter) { return Trim({&letter, 1}).empty(); });
    }
    return lines;
}

const IndexData* MatchIndex(const std::vector<IndexData>& lines, const ClientBuild& build) {
    const auto found = std::ranges::find_if(lines, [&](const IndexData& line) {
        return (line.platform == "*" || line.platform == build.platform) &&
               (line.channel == "*" || line.channel == build.channel) &&
               ServesVersion(line.clientAppVersion, build.appVersion) &&
               ServesVersion(line.clientPackageVersion, build.packageVersion);
    });
    return found == lines.end() ? nullptr : &*found;
}

bool IsVersionText(std::string_view text) {
    return text.find_first_not_of("0123456789.") == text.npos &&
           std::ranges::all_of(Split(text, "."), [](auto part) { return TryParse<std::int32_t>(part).has_value(); });
}

}  // namespace rail::online
