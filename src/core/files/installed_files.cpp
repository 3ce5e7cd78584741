#include "core/files/installed_files.h"

#include <algorithm>
#include <filesystem>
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
#include "framework/encryption/signature.h"

namespace rail {

using engine::Log;

namespace {

using List = InstalledFiles::List;

// Returns null unless the publisher signed it.
List ReadList(std::string_view stored) {
    try {
        const std::string_view signature = stored.substr(0, signatureLength);
        return std::make_shared<const SignedFiles>(signature, stored.substr(signature.size()));
    } catch (const Exception& error) {
        Log::Error(Format("A stored list is ignored: {0}", error.Message()));
        return nullptr;
    }
}

// Returns null if it is missing or belongs to another version.
List ReadInstalled(std::string_view part, std::string_view version) {
    const std::optional<std::string> stored = FileTool::Read(UpdateJournal::PathOf(SignedListOf(part)));
    const List list = stored ? ReadList(*stored) : nullptr;
    return list != nullptr && list->Version() == version ? list : nullptr;
}

}  // namespace

InstalledFiles& InstalledFiles::Get() { return OneInstance<InstalledFiles>::Get(); }

void InstalledFiles::Reload() {
    InstalledFiles* current = OneInstance<InstalledFiles>::Find();
    if (current == nullptr) return;
    if (current->_hasKey) return OneInstance<InstalledFiles>::Release();
    current->_isWhole.Clear();
}

InstalledFiles::InstalledFiles() : _hasKey(HotfixSetting::HasSignKey()) {
    if (!_hasKey) return;
    const std::string versions = FileTool::Read(HotfixSetting::Instance().versionFilePath.Str()).value_or("");
    const std::vector<std::string_view> lines = Lines(versions);
    if (lines.size() < 3) return;
    _installed = {.package = ReadInstalled(packageName, lines[1]), .patch = ReadInstalled(patchName, lines[2])};
    Expect(_installed);
    for (const std::string& begun : UpdateJournal::BegunLists()) Expect({.package = ReadList(begun)});
}

bool InstalledFiles::CheckFile(const std::string& path) {
    if (!_hasKey) {
        if (!std::exchange(_hasWarned, true)) {
            Log::Warning("Downloaded files are used unchecked, because the build has no public key");
        }
    } else if (path.ends_with('/')) {
        return !_usable.empty();
    } else if (std::ranges::none_of(_usable, [&](const List& list) { return list->Lists(path); })) {
        return false;
    }
    // The sound parts of a damaged bundle are still of use.
    return path.starts_with("Asset/") || CheckContent(path);
}

bool InstalledFiles::ReportBroken(const std::string& path) {
    const bool isDownloaded = std::filesystem::is_regular_file(HotfixSetting::Instance().localPatchPath_l.Str() + path);
    // With a key, it is known to be what the publisher signed: another download wouldn't help.
    if (!isDownloaded || !CheckContent(path) || _hasKey) return false;
    if (!UpdateJournal::WasRepaired(path)) UpdateJournal::NoteDamage(path);
    _isWhole[path] = false;
    return true;
}

bool InstalledFiles::Matches(std::string_view path, std::string_view bytes) const {
    return std::ranges::any_of(_usable, [&](const List& list) { return list->Matches(path, bytes); });
}

List InstalledFiles::ReadNext(std::string_view place, std::string_view signature, std::string_view text) const {
    const auto files = std::make_shared<SignedFiles>(signature, text);
    if (files->Place() != place) throw FormatException(Format("{0} is the list of {1}", place, files->Place()));
    if (UpdateJournal::HasWork()) return files;  // the installed files may differ from their lists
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

// With a key, the first call reads the file, and notes if it is damaged.
bool InstalledFiles::CheckContent(const std::string& path) {
    if (const bool* known = _isWhole.Find(path)) return *known;
    if (!_hasKey) return true;
    const std::optional<std::string> bytes = FileTool::Read(HotfixSetting::Instance().localPatchPath_l.Str() + path);
    const bool isWhole = bytes && Matches(path, *bytes);
    if (!isWhole) UpdateJournal::NoteDamage(path);
    return _isWhole[path] = isWhole;
}

}  // namespace rail
