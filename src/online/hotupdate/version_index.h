#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace rail::online {

// One line of the content server's index: which builds it serves, and what it tells them. The fields are separated by
// commas, in this order; those from `packageMD5` on are optional.
struct IndexData {
    // "*" matches any build.
    std::string platform;
    std::string channel;
    std::string clientAppVersion;
    std::string clientPackageVersion;

    std::string serverPackageVersion;
    std::string serverPatchVersion;
    std::string serverIpPort;  // of the game server
    std::string noticeURL_l;   // these two end with "/"
    std::string staticURL_l;
    std::string packageMD5;  // of the two "desc.bin" files as they are served
    std::string patchMD5;
    bool isResetApp = false;
    std::string bdhu;  // a patch package in Base64

    std::string rawString;  // the line without its whitespace
};

struct ClientBuild {
    std::string_view platform;
    std::string_view channel;
    std::string_view appVersion;
    std::string_view packageVersion;
};

// Skips comments, lines with too few fields, and lines whose server versions aren't numbers.
std::vector<IndexData> AnalysisIndex(std::string_view text);
const IndexData* MatchIndex(const std::vector<IndexData>& lines, const ClientBuild& build);  // the first, or null

bool IsVersionText(std::string_view text);  // whole numbers separated by dots

}  // namespace rail::online
