#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/open_file.h"

namespace rail::engine {

// One file that holds many: a table of what is inside, then their bytes as they were. Numbers are
// little-endian, texts have a length of 16 bits before them.
//
//     "RAILPACK", version, size of the table, its checksum
//     table: the bundle's name, the names of those it depends on, the entries in the order of `LookUpKey`
//     the files' bytes, where the entries say
//
// Opening reads only the table.
class BundleFile {
public:
    struct Entry {
        std::string_view name;       // the file's, without folder and extension
        std::string_view className;  // of what it becomes; one file may become several things
        std::string_view path;       // in the project, by which files link to each other
        std::uint64_t offset = 0;
        std::uint64_t size = 0;
        std::uint32_t checksum = 0;
    };

    // Throws when there is no such file or it is damaged.
    explicit BundleFile(const std::string& path);
    BundleFile(const BundleFile&) = delete;

    const std::string& Path() const { return _path; }
    std::string_view Name() const { return _name; }
    std::span<const std::string_view> Dependencies() const { return _dependencies; }
    std::span<const Entry> Entries() const { return _entries; }
    std::span<const Entry> Find(std::string_view name) const;  // whatever its letter case
    std::string Read(const Entry& entry) const;                // on any thread; throws when the bytes are damaged

private:
    void ReadTable(std::uint64_t start);

    const std::string _path;
    const OpenFile _file;  // kept: the game may put another file in its place meanwhile
    std::string _table;    // the texts below lie in it
    std::string_view _name;
    std::vector<std::string_view> _dependencies;
    std::vector<Entry> _entries;
};

// What `WriteBundle` packs.
struct BundleContent {
    struct File {
        std::string path;
        std::vector<std::string> classNames;
        std::string bytes;
    };

    std::string name;
    std::vector<std::string> dependencies;
    std::vector<File> files;
};

void WriteBundle(const std::string& path, const BundleContent& content);

}  // namespace rail::engine
