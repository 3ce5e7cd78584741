#include "core/files/installed_files.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/update_journal.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"

namespace rail {

using engine::Log;

namespace {

using List = InstalledFiles::List;

constexpr std::size_t signatureLength = 64;

// Returns null if it isn't the list of this version.
List ReadList(std::string_view name, std::string_view version) {
    const std::string path = Format("{0}/{1}", GameSetting::Instance().GetPatchPath(), name);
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
    _installed = {.package = ReadList("package.files", lines[1]), .patch = ReadList("patch.files", lines[2])};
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

void InstalledFiles::ReportBroken(const std::string& path) {
    if (!_hasKey) return UpdateJournal::NoteDamage(path);
    IsWhole(path);
}

bool InstalledFiles::Matches(std::string_view path, std::string_view bytes) const {
    if (std::ranges::any_of(_usable, [&](const List& list) { return list->Matches(path, bytes); })) return true;
    const bool isListed = std::ranges::any_of(_usable, [&](const List& list) { return list->Lists(path); });
    // An update that hasn't finished may have brought it.
    if (isListed && !UpdateJournal::HasBegun()) UpdateJournal::NoteDamage(path);
    return false;
}

List InstalledFiles::ReadNext(std::string_view place, std::string_view signature, std::string_view text) const {
    const auto files = std::make_shared<SignedFiles>(signature, text);
    if (files->Place() != place) throw FormatException(Format("{0} is the list of {1}", place, files->Place()));
    if (UpdateJournal::HasBegun()) return files;  // an earlier attempt has replaced some files
    // The patch comes last, since its files are on top of the package's.
    for (const List& list : {_installed.package, _installed.patch}) {
        if (list != nullptr) files->NoteInstalled(*list);
    }
    return files;
}

void InstalledFiles::Expect(const Lists& lists) {
    for (const List& list : {lists.package, lists.patch}) {
        if (list != nullptr) _usable.push_back(list);
    }
}

bool InstalledFiles::IsWhole(const std::string& path) {
    if (const bool* known = _isWhole.Find(path)) return *known;
    const std::optional<std::string> bytes = FileTool::Read(HotfixSetting::Instance().localPatchPath_l.Str() + path);
    return _isWhole[path] = bytes && Matches(path, *bytes);
}

}  // namespace rail
