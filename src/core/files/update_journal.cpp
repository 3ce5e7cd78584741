#include "core/files/update_journal.h"

#include <algorithm>
#include <filesystem>

#include "base/text/format.h"
#include "base/text/split.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/platform/mapped_file.h"
#include "framework/encryption/signature.h"
#include "framework/io/make_room.h"
#include "framework/io/relative_path.h"

namespace rail {

using engine::Files;

namespace {

constexpr std::string_view versionName = "Version.cfg", damagedName = "damaged.txt", staleName = "stale.txt";
// The versions whose files the last update has left in the patch folder. Older builds of the game don't write it.
constexpr std::string_view originName = "Patch.cfg";
// The files that repairs have replaced, each with the digest of its new content.
constexpr std::string_view repairedName = "repaired.txt";
constexpr std::string_view listEnding = ".files";

std::string DataPath(std::string_view name) { return UpdateJournal::PathOf(name); }
std::string NextPath(std::string_view name) { return UpdateJournal::PathOf("Next/" + std::string(name)); }

// The lines of "Version.cfg" after the app's version.
std::string_view PartsIn(std::string_view versions) { return versions.substr(versions.find('\n') + 1); }

std::vector<std::string> ReadPaths(std::string_view name) {
    const std::string text = Files::Find(NextPath(name)).value_or("");
    std::vector<std::string> paths;
    for (const std::string_view line : Lines(text)) {
        if (StaysInFolder(line)) paths.emplace_back(line);
    }
    return paths;
}

void WritePaths(std::string_view name, const std::vector<std::string>& paths) {
    std::string text;
    for (const std::string& path : paths) text += path + "\n";
    Files::Write(NextPath(name), text, Files::Flush::Later);
}

void DeleteFromPatch(const std::vector<std::string>& paths) {
    std::error_code ignored;  // another version may have a folder there
    for (const std::string& path : paths) std::filesystem::remove(DataPath("Patch/" + path), ignored);
}

// The file's line in "repaired.txt". If there is no such file after the repair, the installed versions' names stand in
// for its content, so that the next version may try again.
std::string RepairOf(const std::string& file, std::string_view parts) {
    std::string digest;
    try {
        digest = Sha256(engine::MappedFile(DataPath("Patch/" + file)).Bytes());
    } catch (const Exception&) {
        digest = Sha256(parts);
    }
    return Format("{0}  {1}\n", digest, file);
}

void PutInPlace(std::string_view name) {
    const std::string from = NextPath(name), to = DataPath(name);
    if (!std::filesystem::is_regular_file(from)) return;
    MakeRoomFor(to, DataPath(""));
    if (std::filesystem::file_size(from) > 0) {
        std::filesystem::rename(from, to);
    } else {
        std::filesystem::remove(to);
    }
}

// Keeps the list of an earlier update, whose files may already be in place.
void SetAside(const std::string& list, const std::string& next) {
    const std::string earlier = Files::Find(NextPath(list)).value_or("");
    if (earlier.empty() || earlier == next) return;
    std::filesystem::rename(NextPath(list), NextPath(Sha256(earlier).append(listEnding)));
}

}  // namespace

std::string DescriptionOf(std::string_view part) { return std::string(part) + ".bin"; }

std::string SignedListOf(std::string_view part) { return std::string(part).append(listEnding); }

// "Version.cfg" comes last: once it is in place, the others are, too.
std::vector<std::string> UpdateJournal::RecordNames() {
    return {SignedListOf(packageName), SignedListOf(patchName), DescriptionOf(packageName), DescriptionOf(patchName),
            std::string(repairedName), std::string(originName), std::string(versionName)};
}

std::string UpdateJournal::PathOf(std::string_view record) {
    return Format("{0}/{1}", GameSetting::Instance().GetPatchPath(), record);
}

bool UpdateJournal::IsMixed() { return std::filesystem::exists(NextPath(staleName)); }

bool UpdateJournal::KnowsOrigin() { return std::filesystem::exists(DataPath(originName)); }

bool UpdateJournal::HasWork() { return IsMixed() || std::filesystem::exists(NextPath(damagedName)); }

void UpdateJournal::Begin(const Records& records, const std::vector<std::string>& staleFiles) {
    // All known files stay on the list until the records name those of the new version.
    std::vector<std::string> known = StaleFiles();
    known.insert(known.end(), staleFiles.begin(), staleFiles.end());
    WritePaths(staleName, known);
    for (const std::string& name : RecordNames()) {
        const auto record = records.find(name);
        if (name.ends_with(listEnding)) SetAside(name, record == records.end() ? "" : record->second);
        if (record != records.end()) {
            // The download's end syncs them. Without one, a power failure only makes the next start compare again.
            Files::Write(NextPath(name), record->second, Files::Flush::Later);
        } else {
            std::filesystem::remove(NextPath(name));  // of an update that didn't finish
        }
    }
    WritePaths(staleName, staleFiles);
}

void UpdateJournal::Finish(std::string_view versions) {
    std::string repaired = Files::Find(DataPath(repairedName)).value_or("");
    for (const std::string& path : ReadPaths(damagedName)) repaired += RepairOf(path, PartsIn(versions));
    Files::Write(NextPath(repairedName), repaired, Files::Flush::Later);
    Files::Write(NextPath(originName), PartsIn(versions), Files::Flush::Later);
    Files::Write(NextPath(versionName), versions);
    Resume();
}

void UpdateJournal::Resume() {
    if (!std::filesystem::is_regular_file(NextPath(versionName))) return;
    DeleteFromPatch(ReadPaths(staleName));
    for (const std::string& name : RecordNames()) PutInPlace(name);
    std::filesystem::remove_all(NextPath(""));
}

void UpdateJournal::CheckOrigin(std::string_view versions) {
    const std::optional<std::string> known = Files::Find(DataPath(originName));
    const bool isFirstStart = !known && !std::filesystem::exists(DataPath(versionName));
    if (IsMixed() || isFirstStart || known == PartsIn(versions)) return;
    if (!FilesInPatchFolder().empty()) WritePaths(staleName, {});
}

void UpdateJournal::ForgetOrigin() { std::filesystem::remove(DataPath(originName)); }

void UpdateJournal::NoteDamage(std::string_view file) {
    std::vector<std::string> damaged = ReadPaths(damagedName);
    if (std::ranges::count(damaged, file) > 0) return;
    engine::Log::Error(Format("The installed {0} is damaged or lost. An update check repairs it", file));
    damaged.emplace_back(file);
    try {
        WritePaths(damagedName, damaged);
    } catch (const std::exception& error) {  // the game must start even from a full disk
        engine::Log::Error(Format("The next update won't know what to repair: {0}", error.what()));
    }
}

bool UpdateJournal::WasRepaired(const std::string& file) {
    const std::string repair = RepairOf(file, Files::Find(DataPath(originName)).value_or(""));
    return Files::Find(DataPath(repairedName)).value_or("").find(repair) != std::string::npos;
}

void UpdateJournal::DeleteDamagedFiles() { DeleteFromPatch(ReadPaths(damagedName)); }

void UpdateJournal::DeleteRecordsOf(std::string_view part) {
    std::filesystem::remove(DataPath(SignedListOf(part)));
    std::filesystem::remove(DataPath(DescriptionOf(part)));
}

void UpdateJournal::DeleteEverything() {
    for (const std::string_view part : {packageName, patchName}) DeleteRecordsOf(part);
    std::filesystem::remove_all(NextPath(""));
    std::filesystem::remove_all(DataPath("Patch"));
}

std::string UpdateJournal::BegunRecord(std::string_view name) { return Files::Find(NextPath(name)).value_or(""); }

std::vector<std::string> UpdateJournal::BegunLists() {
    std::vector<std::string> lists;
    if (!std::filesystem::is_directory(NextPath(""))) return lists;
    for (const auto& entry : std::filesystem::directory_iterator(NextPath(""))) {
        if (entry.path().extension() == listEnding && entry.file_size() > 0) lists.push_back(Files::Read(entry.path()));
    }
    return lists;
}

std::set<std::string> UpdateJournal::FilesInPatchFolder() {
    const std::string folder = DataPath("Patch/");
    std::set<std::string> paths;
    if (!std::filesystem::is_directory(folder)) return paths;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) paths.insert(entry.path().native().substr(folder.size()));
    }
    return paths;
}

std::vector<std::string> UpdateJournal::StaleFiles() { return ReadPaths(staleName); }

}  // namespace rail
