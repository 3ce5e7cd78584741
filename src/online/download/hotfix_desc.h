#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "core/files/signed_files.h"
#include "resources/archives/jab_records.h"
#include "script/dynamic/dynamic_object.h"

namespace rail::online {

struct VO_hotfixDescFileInfo {
    String path;
    std::uint32_t crc = 0;  // `HashTool::CreateOrivCRC`; 0 isn't compared
    std::int32_t size = 0;
};

// The content server's "desc.bin": the archives of a package version, or the files of a patch version.
//
// It is a zlib stream with the first byte scrambled. Inside, little-endian:
//
//     uint8 nested (then the payload is itself a stored description), uint8 format version, int32 has archives
//     TZQ object: patchVersion, baseVersion, date, overrideDic
//     int32 file count; each: a path as in jab_table.h, int32 size, uint32 checksum
//     if it has archives, int32 archive count; each:
//         uint16 length and name, uint8 kind, int32 unused, the archive's table unless kind is 1
class VO_hotfixDesc final : public Object {
public:
    static constexpr std::uint8_t MIN_DESC_VERSION = 3, MAX_DESC_VERSION = 4;

    // Both throw for damaged data. So does a path that would leave the patch folder.
    static std::string Uncompress(std::string bytes);
    static Shared<VO_hotfixDesc> Deserilize(std::string_view name, std::string_view payload);

    bool Overrides(std::string_view archive) const { return overrideDic && overrideDic->getBoolean(archive); }
    // Of its files, and of those inside its archives.
    bool Lists(std::string_view path) const {
        return files.Contains(path) || jabItemInfoDic.Contains(path) || (signedFiles && signedFiles->Lists(path));
    }
    bool ListsAll() const { return signedFiles || compressedJabNames.empty(); }
    void AddPaths(std::set<std::string>& paths) const;
    // Whether the patch folder already holds this version of the file. Thread-safe.
    bool IsInPlace(const std::string& patchFolder, std::string_view path, std::int64_t size, std::uint32_t crc) const;

    String date;
    String patchVersion;
    String baseVersion;                          // the package version that it builds on
    Shared<as3r::AS3DynamicObject> overrideDic;  // the package's archives that a patch replaces entirely
    OrderedMap<String, VO_hotfixDescFileInfo> files;
    OrderedMap<String, JabChildFile> jabItemInfoDic;  // the archives' contents by path; `size` is the extracted one
    std::vector<String> compressedJabNames;           // archives whose contents aren't listed
    std::shared_ptr<const SignedFiles> signedFiles;   // null without a public key
};

// What a publisher puts into one version's folder.
struct PublishedVersion {
    struct File {
        std::string path;
        std::string bytes;
        bool listsContents = true;  // only for archives
    };

    std::string version;
    std::string baseVersion;
    std::vector<File> files = {};
    std::vector<std::string> overriddenArchives = {};
    std::string date = {};
};

// Returns the version's "desc.bin".
std::string WriteHotfixDesc(const PublishedVersion& published);

bool IsArchivePath(std::string_view path);

}  // namespace rail::online
