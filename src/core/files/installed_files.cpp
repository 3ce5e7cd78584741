#include "core/files/installed_files.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"

namespace rail {

using engine::Log;

namespace {

using List = InstalledFiles::List;

constexpr std::size_t signatureLength = 64;

std::string PackageListPath() { return GameSetting::Instance().GetPatchPath().Str() + "/package.files"; }
std::string PatchListPath() { return GameSetting::Instance().GetPatchPath().Str() + "/patch.files"; }

// Returns null for the list of another version, whose update was interrupted.
List ReadList(const std::string& path, std::string_view version) {
    try {
        const std::optional<std::string> stored = FileTool::Read(path);
        if (!stored) return nullptr;
        const std::string_view signature = std::string_view(*stored).substr(0, signatureLength);
        auto list = std::make_shared<const SignedFiles>(signature, std::string_view(*stored).substr(signature.size()));
        return list->Version() == version ? list : nullptr;
    } catch (const Exception& error) {
        Log::Error(Format("{0} is ignored: {1}", path, error.Message()));
        return nullptr;
    }
}

}  // namespace

InstalledFiles& InstalledFiles::Get() { return OneInstance<InstalledFiles>::Get(); }

void InstalledFiles::Reload() {
    const InstalledFiles* current = OneInstance<InstalledFiles>::Find();
    if (current != nullptr && current->_hasKey) OneInstance<InstalledFiles>::Release();
}

InstalledFiles::InstalledFiles() : _hasKey(HotfixSetting::HasSignKey()) {
    if (!_hasKey) return;
    const std::string versions = FileTool::Read(HotfixSetting::Instance().versionFilePath.Str()).value_or("");
    const std::vector<std::string_view> lines = Lines(versions);
    if (lines.size() < 3) return;
    _installed = {.package = ReadList(PackageListPath(), lines[1]), .patch = ReadList(PatchListPath(), lines[2])};
    _usable = {_installed.package, _installed.patch};
    std::erase(_usable, nullptr);
}

bool InstalledFiles::MayUse(const std::string& path) {
    if (!_hasKey) {
        if (!std::exchange(_hasWarned, true)) {
            Log::Warning("Downloaded files are used unchecked, because the build has no public key");
        }
        return true;
    }
    if (path.ends_with('/')) return !_usable.empty();
    const bool isListed = std::ranges::any_of(_usable, [&](const List& list) { return list->Lists(path); });
    return isListed && (path.starts_with("Asset/") || IsWhole(path));
}

bool InstalledFiles::Matches(std::string_view path, std::string_view bytes) const {
    return std::ranges::any_of(_usable, [&](const List& list) { return list->Matches(path, bytes); });
}

List InstalledFiles::ReadNext(std::string_view place, std::string_view signature, std::string_view text) const {
    const auto files = std::make_shared<SignedFiles>(signature, text);
    if (files->Place() != place) throw FormatException(Format("{0} is the list of {1}", place, files->Place()));
    if (_isUpdating) return files;  // an earlier attempt has replaced some files
    for (const List& list : _usable) files->NoteInstalled(*list);
    return files;
}

void InstalledFiles::Expect(const Lists& lists) {
    if (!_hasKey || (lists.package == _installed.package && lists.patch == _installed.patch)) return;
    _isUpdating = true;
    for (const auto& [path, list] : {std::pair(PatchListPath(), lists.patch), {PackageListPath(), lists.package}}) {
        if (list == nullptr) continue;
        FileTool::Write(path, list->SignatureAndText());
        _usable.push_back(list);
    }
}

bool InstalledFiles::IsWhole(const std::string& path) {
    if (const bool* known = _isWhole.Find(path)) return *known;
    const std::optional<std::string> bytes = FileTool::Read(HotfixSetting::Instance().localPatchPath_l.Str() + path);
    const bool isWhole = bytes && Matches(path, *bytes);
    if (!isWhole) {
        Log::Error(
            Format("The packaged {0} is used, and the next start repairs the installed one: it isn't what the "
                   "publisher signed",
                   path));
        const bool isPatched = _installed.patch != nullptr && _installed.patch->Lists(path);
        std::filesystem::remove(isPatched ? PatchListPath() : PackageListPath());
    }
    return _isWhole[path] = isWhole;
}

}  // namespace rail
