#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "core/files/signed_files.h"

namespace rail {

// Decides which files of the patch folder the game may use: only those in the signed lists of the installed package and
// patch, and of the updates that have begun. A build without a public key uses every file, after a warning.
//
// An update checks each file's digest before it puts the file in place. The game checks it again at the first use,
// except for bundles, which it never reads whole. That is no loss: whoever can replace a bundle after the update can
// write to the game's folder anyway.
class InstalledFiles {
public:
    using List = std::shared_ptr<const SignedFiles>;
    struct Lists {
        List package, patch;  // null if nothing of it was downloaded
    };

    static InstalledFiles& Get();
    static void Reload();  // after "Version.cfg" has changed

    InstalledFiles();

    const Lists& Installed() const { return _installed; }
    // Returns whether the game may use this file below the patch folder. Notes damage, which the next start repairs.
    bool CheckFile(const std::string& path);
    // Call this for a file that can't be read. If it isn't what its version lists, the next start repairs it. Returns
    // true if the packaged file replaces it from now on.
    bool ReportBroken(const std::string& path);
    // Whether a list names the file with this content. False without a public key.
    bool Matches(std::string_view path, std::string_view bytes) const;

    // Reads the list of a version that an update will install. Throws unless the publisher signed it for this place on
    // the content server.
    List ReadNext(std::string_view place, std::string_view signature, std::string_view text) const;

    void Expect(const Lists& lists);  // of an update that begins

private:
    bool CheckContent(const std::string& path);

    const bool _hasKey;
    bool _hasWarned = false;
    Lists _installed;
    std::vector<List> _usable;
    OrderedMap<std::string, bool> _isWhole;  // the files that were checked or reported
};

}  // namespace rail
