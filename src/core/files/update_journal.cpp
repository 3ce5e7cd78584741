#include "core/files/update_journal.h"

#include <algorithm>
#include <filesystem>

#include "base/text/format.h"
#include "base/text/split.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "framework/io/make_room.h"
#include "framework/io/relative_path.h"

namespace rail {

using engine::Files;

namespace {

constexpr std::string_view recordNames[] = {"package.files", "patch.files", "package.bin", "patch.bin"};
constexpr std::string_view versionName = "Version.cfg", damagedName = "damaged.txt", staleName = "stale.txt";

std::string DataPath(std::string_view name) { return Format("{0}/{1}", GameSetting::Instance().GetPatchPath(), name); }
std::string NextPath(std::string_view name) {
    return Format("{0}/Next/{1}", GameSetting::Instance().GetPatchPath(), name);
}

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

}  // namespace

bool UpdateJournal::HasWork() { return std::filesystem::exists(NextPath("")); }

bool UpdateJournal::HasBegun() { return std::filesystem::exists(NextPath(staleName)); }

void UpdateJournal::Begin(const Records& records, const std::vector<std::string>& staleFiles) {
    WritePaths(staleName, staleFiles);
    for (const std::string_view name : recordNames) {
        const auto record = records.find(std::string(name));
        if (record != records.end()) {
            // The download's end syncs them. Without one, a power failure only makes the next start compare again.
            Files::Write(NextPath(name), record->second, Files::Flush::Later);
        } else {
            std::filesystem::remove(NextPath(name));  // of an update that didn't finish
        }
    }
}

void UpdateJournal::Finish(std::string_view versions) {
    Files::Write(NextPath(versionName), versions);
    Resume();
}

void UpdateJournal::Resume() {
    if (!std::filesystem::is_regular_file(NextPath(versionName))) return;
    DeleteFromPatch(ReadPaths(staleName));
    for (const std::string_view name : recordNames) PutInPlace(name);
    PutInPlace(versionName);
    std::filesystem::remove_all(NextPath(""));
}

void UpdateJournal::NoteDamage(std::string_view file) {
    std::vector<std::string> damaged = ReadPaths(damagedName);
    if (std::ranges::count(damaged, file) > 0) return;
    engine::Log::Error(Format("The installed {0} is damaged. The next update check repairs it", file));
    damaged.emplace_back(file);
    WritePaths(damagedName, damaged);
}

void UpdateJournal::DeleteDamagedFiles() { DeleteFromPatch(ReadPaths(damagedName)); }

UpdateJournal::Records UpdateJournal::BegunRecords() {
    Records records;
    for (const std::string_view name : recordNames) {
        if (auto bytes = Files::Find(NextPath(name))) records.emplace(name, std::move(*bytes));
    }
    return records;
}

std::vector<std::string> UpdateJournal::StaleFiles() { return ReadPaths(staleName); }

}  // namespace rail
