/*
 * Reads a folder of update content into memory and describes it as one published patch. The index
 * is set aside while the files are sorted, because it may come anywhere in the listing, and only
 * afterwards is it read for the version. Table sources, signed lists and other indexes are left
 * out of the patch.
 */
#include "app/sample/sample_update.h"

#include "app/commands/list_command.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/signed_files.h"
#include "online/download/hotfix_desc.h"
#include "online/hotupdate/version_index.h"
#include "resources/archives/jab_packer.h"

namespace rail {

SampleUpdate::SampleUpdate(const std::string& folder) {
    online::PublishedVersion patch;
    for (JabContent::File& file : ReadJabContent(folder).files) {
        const bool isTableSource = file.path.ends_with(".xml");  // the build converts it
        const bool isList = file.path.starts_with(SignedFiles::fileName);
        if (file.path == "index_Release.txt") {
            index = std::move(file.bytes);
        } else if (!isTableSource && !isList && !file.path.starts_with("index_")) {
            patch.files.push_back({.path = file.path, .bytes = std::move(file.bytes)});
        }
    }
    const std::vector<online::IndexData> lines = online::AnalysisIndex(index);
    if (lines.empty()) throw FormatException(folder + " has neither a desc.bin nor an index that names its version");
    patch.version = lines[0].serverPatchVersion;
    patch.baseVersion = lines[0].serverPackageVersion;
    place = Format("{0}/{1}/{2}", region, platform, patch.version);
    // The description must be written while the patch still holds its bytes, since the next line
    // moves them out into the map.
    files["desc.bin"] = WriteHotfixDesc(patch);
    for (auto& file : patch.files) files[file.path] = std::move(file.bytes);
}

std::string SampleUpdate::List() const { return ListFiles(place, files); }

}  // namespace rail
