/*
 * Writes the list of SHA-256 digests for an update's files. RunListCommand takes one of two ways:
 * a folder with desc.bin goes through ListVersion, which checks the folder's name and hands its
 * files to ListFiles, while other folders are listed by SampleUpdate. An exception ends in exit
 * code 1.
 */
#include "app/commands/list_command.h"

#include <cstdio>
#include <exception>
#include <filesystem>

#include "app/sample/sample_update.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/signed_files.h"
#include "engine/engine.h"
#include "engine/platform/files.h"
#include "framework/encryption/signature.h"
#include "online/download/hotfix_desc.h"
#include "resources/archives/jab_packer.h"

namespace rail {

namespace {

namespace fs = std::filesystem;
using online::VO_hotfixDesc;

// The folder lies as on the content server: region/platform/version.
std::string ListVersion(const fs::path& folder) {
    std::map<std::string, std::string> files;
    for (JabContent::File& file : ReadJabContent(folder).files) {
        // An old list must not list itself, so files whose path starts with its name are left out.
        if (!file.path.starts_with(SignedFiles::fileName)) files[file.path] = std::move(file.bytes);
    }
    const auto desc = VO_hotfixDesc::Deserilize("patch", VO_hotfixDesc::Uncompress(files["desc.bin"]));
    // The list's place takes its version from the folder's name, so that has to agree with the
    // description.
    if (folder.filename() != desc->patchVersion.Str()) {
        throw ArgumentException(
            Format("{0} describes version {1}. Its folder must be named as on the server, "
                   "REGION/PLATFORM/{1}",
                   folder.string(), desc->patchVersion));
    }
    const fs::path platform = folder.parent_path(), region = platform.parent_path();
    // A folder /srv/cn/ios/1.2 gives the place cn/ios/1.2.
    return ListFiles(folder.lexically_relative(region.parent_path()), files);
}

}  // namespace

std::string ListFiles(const std::string& place, const std::map<std::string, std::string>& files) {
    std::map<std::string, std::string> digests;
    for (const auto& [path, bytes] : files) {
        digests[path] = Sha256(bytes);
        if (!online::IsArchivePath(path)) continue;
        // emplace keeps a digest that is already there, and the assignment above replaces one, so
        // a file outside the archives wins over one with the same path inside.
        for (const JabContent::File& file : UnpackJab(bytes).files) digests.emplace(file.path, Sha256(file.bytes));
    }
    return SignedFiles::Write(Format("{0}/{1}", place, SignedFiles::fileName), digests);
}

int RunListCommand(std::span<char* const> arguments) {
    if (arguments.size() != 1) {
        std::fputs("list FOLDER: lists the files of an update, for the publisher to sign\n", stderr);
        return 2;
    }
    const engine::Engine engine;
    try {
        // Resolves dots and links, since ListVersion reads the parent folders' names from the
        // path.
        const fs::path folder = fs::canonical(arguments[0]);
        const bool isDescribed = fs::exists(folder / "desc.bin");  // the sample's server describes its files itself
        engine::Files::Write(folder / SignedFiles::fileName,
                             isDescribed ? ListVersion(folder) : SampleUpdate(folder).List());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
