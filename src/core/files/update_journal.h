#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// A version has two parts, the package and the patch on top of it. For each, the data folder keeps the description and
// the signed list of what is installed, such as "patch.bin" and "patch.files".
inline constexpr std::string_view packageName = "package", patchName = "patch";
std::string DescriptionOf(std::string_view part);
std::string SignedListOf(std::string_view part);

// Records how the patch folder may differ from the installed version, in the folder "Next" of the data folder.
//
// An update replaces files one by one, so the patch folder mixes versions until the update has finished. It also counts
// as mixed if its origin is unknown: an older build of the game may have left it, or the installed version has changed
// without an update. Besides, single files may be damaged or lost. Repairing them mixes versions only if the publisher
// has uploaded the installed one again. Meanwhile, this holds:
//
// - Use: the game uses the files of the installed version and of all updates that have begun (see `InstalledFiles`).
// - Fetch: each start compares the whole folder with the version that the publisher offers then, and fetches what
//   differs. If that version is older than the installed one, it restores the installed one, as far as the server still
//   has it. No start needs a version that the publisher has taken back.
// - Delete: damaged files go at once. All others stay until everything has arrived; then those go that the new version
//   doesn't list. Writing the new "Version.cfg" here decides that: from then on, even a killed game finishes the update
//   at its next start.
// - Another app: what is older than its own files goes before the game starts, since it would hide them.
class UpdateJournal {
public:
    // By name, such as "patch.bin". They replace those in the data folder; an empty one deletes it.
    using Records = std::map<std::string, std::string>;

    static std::vector<std::string> RecordNames();  // of the files that describe what is installed
    static std::string PathOf(std::string_view record);

    static bool IsMixed();
    static bool HasWork();      // it is mixed, or has damaged or lost files
    static bool KnowsOrigin();  // false until this or a newer build of the game has finished an update

    // `staleFiles` are deleted at the end. All files are named by their paths below the patch folder.
    static void Begin(const Records& records, const std::vector<std::string>& staleFiles);
    static void Finish(std::string_view versions);  // the text of "Version.cfg"
    static void Resume();                           // at the start of the game

    // Call this at the start with the text of "Version.cfg". If no update has finished with these versions, the patch
    // folder counts as mixed.
    static void CheckOrigin(std::string_view versions);
    static void ForgetOrigin();                     // `KnowsOrigin` is false until the next update has finished
    static void NoteDamage(std::string_view file);  // or its loss. Main thread only
    // Whether a repair has left the file just as it is, or missing. Another one wouldn't help.
    static bool WasRepaired(const std::string& file);
    static void DeleteDamagedFiles();
    static void DeleteRecordsOf(std::string_view part);
    static void DeleteEverything();  // that updates have brought

    static std::string BegunRecord(std::string_view name);  // empty if there is none
    static std::vector<std::string> BegunLists();           // the signed lists of all updates that have begun
    static std::vector<std::string> StaleFiles();
    static std::set<std::string> FilesInPatchFolder();
};

}  // namespace rail
