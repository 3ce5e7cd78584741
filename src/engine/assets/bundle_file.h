#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/open_file.h"

namespace rail::engine {

// An archive of asset files: a table of contents, then the uncompressed files. Numbers are little-endian and strings
// have a 16-bit length prefix.
//
//     "RAILPACK", version, table size, table checksum
//     table: the bundle's name, its dependencies, the entries sorted by name, ignoring case
//     the file contents, at the entries' offsets
//
// Opening a bundle reads only the table.
class BundleFile {
public:
    struct Entry {
        std::string_view name;       // the file name without folder and extension
        std::string_view className;  // a file has one entry per asset class
        std::string_view path;       // the project path, which references use
        std::uint64_t offset = 0;
        std::uint64_t size = 0;
        std::uint32_t checksum = 0;
    };

    // Another copy of the bundle, for files that are damaged in this one.
    struct Spare {
        std::string path;                // empty if there is none
        std::function<void()> onDamage;  // called on any thread, each time
    };

    // Throws if the file is missing or corrupt.
    explicit BundleFile(const std::string& path, Spare spare = {});
    BundleFile(const BundleFile&) = delete;

    const std::string& Path() const { return _path; }
    std::string_view Name() const { return _name; }
    std::span<const std::string_view> Dependencies() const { return _dependencies; }
    std::span<const Entry> Entries() const { return _entries; }
    std::span<const Entry> Find(std::string_view name) const;  // case-insensitive
    std::string Read(const Entry& entry) const;  // thread-safe; throws if the data is corrupt and there is no spare

private:
    void ReadTable(std::uint64_t start);
    std::optional<std::string> TryRead(const Entry& entry) const;
    std::optional<std::string> ReadSpare(const Entry& entry) const;

    const std::string _path;
    const Spare _spare;
    const OpenFile _file;  // kept open, since an update may replace the file on disk
    std::string _table;    // backs the string views below
    std::string_view _name;
    std::vector<std::string_view> _dependencies;
    std::vector<Entry> _entries;
};

// The input of `WriteBundle`.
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
