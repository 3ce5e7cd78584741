#pragma once

#include <set>
#include <string>
#include <string_view>

#include "core/files/installed_files.h"
#include "online/download/hotfix_desc.h"

namespace rail::online {

// All of these are thread-safe.

// Throws if it is damaged, or if there is a list of signed files that doesn't contain it.
Shared<VO_hotfixDesc> ReadDesc(std::string_view name, const std::string& bytes,
                               const InstalledFiles::List& signedFiles);
// Reads the one that the last update saved. Returns null if there is none, and throws as above.
Shared<VO_hotfixDesc> ReadSavedDesc(std::string_view name, const InstalledFiles::List& signedFiles);

// The descriptions of the installed version. One is null if it is unknown, or if all of its files are the app's own.
struct InstalledDescs {
    static InstalledDescs Read(const InstalledFiles::Lists& signedFiles);

    bool AreKnown() const;  // false if one is damaged, or if an older build of the game didn't save it

    // Returns a file that the patch folder lacks, or an empty string. In the guide phase of a split package, it need
    // only have the guide's files.
    std::string FindLostFile(bool isGuidePhase) const;

    // Whether files of the installed package must return, because `next` no longer replaces them.
    bool IsPackageMissedBy(const VO_hotfixDesc& next) const;

    // What the installed patch and unfinished updates have put into the patch folder, by its paths there.
    std::set<std::string> FilesOnTop() const;

    Shared<VO_hotfixDesc> package, patch;
};

}  // namespace rail::online
