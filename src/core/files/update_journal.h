#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// A version has two parts, the package and the patch on top of it. For each, the data folder keeps the description and
// the signed list of what is installed, such as "patch.bin" and "patch.files".
inline constexpr std::string_view packageName = "package", patchName = "patch";
std::string DescriptionOf(std::string_view part);
std::string SignedListOf(std::string_view part);

// Knows in what the patch folder may differ from the installed version, and keeps that in the folder "Next" of the data
// folder. An update replaces files one by one, so while it is unfinished, the patch folder mixes versions. A folder of
// unknown origin counts as mixed, too: an older build of the game left it, or the installed version has changed without
// an update. Single files may be damaged. Until an update has finished:
//
// - The game may use the files of the installed version and of all updates that have begun (see `InstalledFiles`).
// - Each start compares the patch folder with the versions that the publisher offers then, and fetches only from those.
//   If he offers an older version than the installed one, that one is restored as far as he still has it.
// - Damaged files are deleted at once, all others only when everything has arrived: then what the new version doesn't
//   list goes. Writing the new "Version.cfg" here decides that: even a killed game finishes the update at its next
//   start.
class UpdateJournal {
public:
    // By name, such as "patch.bin". They replace those in the data folder; an empty one deletes it.
    using Records = std::map<std::string, std::string>;

    static std::vector<std::string> RecordNames();  // of the files that describe what is installed

    static bool IsMixed();
    static bool HasWork();  // it is mixed, or has damaged files

    // `staleFiles` are deleted at the end. All files are named by their paths below the patch folder.
    static void Begin(const Records& records, const std::vector<std::string>& staleFiles);
    static void Finish(std::string_view versions);  // the text of "Version.cfg"
    static void Resume();                           // at the start of the game

    // Call this at the start with the text of "Version.cfg". If no update has finished with these versions, the patch
    // folder counts as mixed.
    static void CheckOrigin(std::string_view versions);
    static void NoteDamage(std::string_view file);  // main thread only
    static void DeleteDamagedFiles();
    static void DeleteRecordsOf(std::string_view part);
    static void DeleteEverything();  // that updates have brought

    static std::string BegunRecord(std::string_view name);  // empty if there is none
    static std::vector<std::string> BegunLists();           // the signed lists of all updates that have begun
    static std::vector<std::string> StaleFiles();
};

}  // namespace rail
