#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// What an update still has to do, kept in the folder "Next" of the data folder. While that exists, the patch folder may
// differ from the installed version, so the next start compares the two.
//
// An update begins by noting the lists and descriptions of its versions, which count only once all files have arrived.
// Writing the new "Version.cfg" here decides that: from then on, even a killed game finishes the update at its next
// start.
class UpdateJournal {
public:
    // By name, such as "patch.bin". They replace those in the data folder; an empty one deletes it.
    using Records = std::map<std::string, std::string>;

    static bool HasWork();   // an update hasn't finished, or a file is damaged
    static bool HasBegun();  // an update has replaced some files

    // `staleFiles` are deleted at the end. All files are named by their paths below the patch folder.
    static void Begin(const Records& records, const std::vector<std::string>& staleFiles);
    static void Finish(std::string_view versions);
    static void Resume();  // at the start of the game

    static void NoteDamage(std::string_view file);  // main thread only
    static void DeleteDamagedFiles();

    static Records BegunRecords();
    static std::vector<std::string> StaleFiles();
};

}  // namespace rail
