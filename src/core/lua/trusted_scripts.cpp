/*
 * Decides whether a script's text comes from the hot update or from the package.
 * `ReadTrustedScript` finds the file and asks the shared `DownloadedScripts` about a downloaded
 * one. That object judges the whole folder at the first question and keeps the verdict. It judges
 * again only when a script doesn't match a list that it had accepted.
 */
#include "core/lua/trusted_scripts.h"

#include <filesystem>

#include "base/containers/ordered_map.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "framework/encryption/signature.h"

namespace rail {

namespace {

class DownloadedScripts {
public:
    // `Unchecked` and `Refused` stay as they are once reached. Under `Signed`, each text is still
    // compared with its own digest.
    bool MayRun(std::string_view path, std::string_view text) {
        // A download during the game may have replaced the scripts together with their list.
        if (_verdict == Verdict::Open || (_verdict == Verdict::Signed && !IsListed(path, text))) Judge();
        return _verdict == Verdict::Unchecked || (_verdict == Verdict::Signed && IsListed(path, text));
    }

private:
    enum class Verdict : std::uint8_t { Open, Unchecked, Signed, Refused };

    bool IsListed(std::string_view path, std::string_view text) const {
        const std::string* digest = _digests.Find(path);
        return digest != nullptr && *digest == Sha256(text);
    }

    void Judge() {
        if (!HotfixSetting::HasSignKey()) {
            _verdict = Verdict::Unchecked;
            return engine::Log::Warning("Downloaded scripts run unchecked, because the build has no public key");
        }
        const std::string fault = FindFault(HotfixSetting::Instance().localPatchPath_l.Str() + "Script/");
        _verdict = fault.empty() ? Verdict::Signed : Verdict::Refused;
        if (!fault.empty()) engine::Log::Error("The packaged scripts run instead of the downloaded ones: " + fault);
    }

    std::string FindFault(const std::string& folder) {
        constexpr std::size_t digestLength = 64, pathStart = digestLength + 2;
        const std::string listPath = folder + "digests.txt";
        const std::optional<std::string> list = FileTool::Read(listPath);
        if (!list || !HotfixSetting::IsSigned(*list, FileTool::Read(listPath + ".sig"))) {
            return listPath + " is missing or has no valid signature";
        }
        // A second judgement may follow a new download, whose list may lack some of the old paths.
        _digests.Clear();
        for (const std::string_view line : Lines(*list)) {
            // The digest takes 64 characters and the separator two, so the path starts at offset
            // 66. A line of 66 characters or fewer has no path and is skipped.
            if (line.size() > pathStart) _digests[line.substr(pathStart)] = line.substr(0, digestLength);
        }
        // The signature covers only the list, so the scripts themselves are compared with it here.
        // One altered or unlisted script is enough to refuse the folder.
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            const std::string path = entry.path();
            if (!entry.is_regular_file() || !path.ends_with(".lua")) continue;
            // The list's paths are relative: "Script/UI/Bag.lua" is looked up as "UI/Bag.lua". An
            // unreadable file counts as empty text.
            if (!IsListed(path.substr(folder.size()), FileTool::Read(path).value_or(""))) {
                return Format("{0} doesn't cover {1}", listPath, path);
            }
        }
        return {};
    }

    Verdict _verdict = Verdict::Open;
    OrderedMap<std::string, std::string> _digests;  // by path
};

}  // namespace

std::optional<std::string> ReadTrustedScript(std::string_view path) {
    const HotfixSetting::FilePath found = HotfixSetting::Instance().FindFile(FileType::Lua, path);
    std::optional<std::string> text = FileTool::Read(found.path);
    // With `isOnlyRead` the text is returned without a check, even if it is absent. Otherwise a
    // missing or refused script falls through to the packaged copy.
    if (found.isOnlyRead || (text && OneInstance<DownloadedScripts>::Get().MayRun(path, *text))) return text;
    return FileTool::Read(HotfixSetting::PackagedPath(FileType::Lua, path));
}

}  // namespace rail
