/*
 * Reads and writes the bundle format: a fixed head, a table of names and entries, then the data of
 * the files. Opening a bundle checks and parses the head and table only, and `Read` fetches an
 * entry's bytes on demand and compares their checksum. Damaged data is replaced from the spare
 * bundle if there is one. `WriteBundle` and `ReadTable` must agree on the order and width of the
 * fields, and both sides depend on the sorting by `IsBefore`.
 */
#include "engine/assets/bundle_file.h"

#include <fcntl.h>
#include <zlib.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>
#include <limits>

#include "base/error/exception.h"
#include "base/text/lower_case.h"
#include "engine/assets/asset_file.h"
#include "engine/platform/files.h"

namespace rail::engine {

namespace {

// Numbers are copied between memory and file unchanged, so the byte order of the machine is that
// of the format.
static_assert(std::endian::native == std::endian::little);

constexpr std::string_view mark = "RAILPACK";
constexpr std::uint32_t version = 1;

// Stored as it lies in memory. Its 8 + 3 × 4 = 20 bytes have no padding, which a new field must
// preserve.
struct Head {
    char mark[8];
    std::uint32_t version;
    std::uint32_t tableSize;
    std::uint32_t tableChecksum;
};

std::uint32_t ChecksumOf(std::string_view bytes) {
    return static_cast<std::uint32_t>(::crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

// Reads numbers and strings sequentially. Throws at the end of the data.
class TableReader {
public:
    explicit TableReader(std::string_view bytes) : _left(bytes) {}

    template <class T>
    T Number() {
        T number;
        // Numbers in the table aren't aligned, so they are copied rather than read through a cast
        // pointer.
        std::memcpy(&number, Take(sizeof number).data(), sizeof number);
        return number;
    }
    std::string_view Text() { return Take(Number<std::uint16_t>()); }
    // Reads a count and checks it against the remaining bytes, given the smallest item size.
    std::size_t Count(std::size_t smallest) {
        const auto count = Number<std::uint32_t>();
        // Keeps a wrong count from causing a huge allocation. With 100 bytes left and items of at
        // least 26, a count of 3 passes and 4 throws. Dividing avoids the overflow that
        // multiplying could cause.
        if (count > _left.size() / smallest) throw EndOfDataException("its table is truncated");
        return count;
    }

private:
    // Returns a view into the table, not a copy.
    std::string_view Take(std::size_t size) {
        if (size > _left.size()) throw EndOfDataException("its table is truncated");
        const std::string_view taken = _left.substr(0, size);
        _left.remove_prefix(size);
        return taken;
    }

    std::string_view _left;
};

template <class T>
void AppendNumber(std::string& out, T number) {
    out.append(reinterpret_cast<const char*>(&number), sizeof number);
}

void AppendText(std::string& out, std::string_view text) {
    // The length is stored in two bytes, so 65535 is the longest text.
    if (text.size() > std::numeric_limits<std::uint16_t>::max()) {
        throw ArgumentException("name too long for a bundle: " + std::string(text.substr(0, 100)) + "...");
    }
    AppendNumber(out, static_cast<std::uint16_t>(text.size()));
    out += text;
}

// The case-insensitive order of entry names.
bool IsBefore(std::string_view a, std::string_view b) {
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
        const char letter = ToLowerAscii(a[i]), other = ToLowerAscii(b[i]);
        if (letter != other) return letter < other;
    }
    // If one name begins with the other, the shorter comes first: "Car" is before "cart". "CAR"
    // and "car" are equal, since neither is before the other.
    return a.size() < b.size();
}

}  // namespace

BundleFile::BundleFile(const std::string& path, Spare spare)
    : _path(path), _spare(std::move(spare)), _file(path, O_RDONLY) {
    if (!_file.IsOpen()) throw Exception(path + " can't be opened: " + std::strerror(errno));
    Head head{};
    const std::size_t size = _file.ReadAt(0, {reinterpret_cast<char*>(&head), sizeof head});
    // The size is checked first, because a short file leaves part of the head zeroed.
    if (size < sizeof head || std::string_view(head.mark, mark.size()) != mark) {
        throw FormatException(path + " is not a bundle");
    }
    if (head.version != version) {
        throw FormatException(path + " has the bundle version " + std::to_string(head.version) + ", expected " +
                              std::to_string(version));
    }
    // Added in 64 bits, since a table size near the 32-bit limit would wrap around.
    const std::uint64_t start = sizeof head + std::uint64_t{head.tableSize};
    // A damaged size could be enormous, so it is compared with the file before memory is reserved.
    // If it is too large, the table stays empty and the next check throws.
    if (start <= _file.Size()) {
        _table.resize(head.tableSize);
        _file.ReadAt(sizeof head, _table);
    }
    if (_table.size() != head.tableSize || ChecksumOf(_table) != head.tableChecksum) {
        throw FormatException(path + " is damaged: its table fails the checksum");
    }
    ReadTable(start);
}

// The names, classes and paths are views into `_table`, which must not change afterwards.
void BundleFile::ReadTable(std::uint64_t start) {
    TableReader table(_table);
    _name = table.Text();
    for (std::size_t left = table.Count(sizeof(std::uint16_t)); left > 0; --left) _dependencies.push_back(table.Text());

    const std::uint64_t end = _file.Size();
    // The smallest entry has three empty texts of 2 bytes each, two 8-byte numbers and a 4-byte
    // checksum: 6 + 16 + 4 = 26.
    _entries.resize(table.Count(26));
    for (Entry& entry : _entries) {
        entry.name = table.Text();
        entry.className = table.Text();
        entry.path = table.Text();
        // Stored offsets count from the end of the table.
        entry.offset = start + table.Number<std::uint64_t>();
        entry.size = table.Number<std::uint64_t>();
        entry.checksum = table.Number<std::uint32_t>();
        // An offset below `start` means that the addition wrapped around. The size is compared
        // with the space left, because adding it to the offset could overflow. With `end` at 1000
        // and the offset at 900, a size of 100 passes and 101 throws.
        if (entry.offset < start || entry.offset > end || entry.size > end - entry.offset) {
            throw FormatException(_path + " is damaged: " + std::string(entry.path) + " is cut off");
        }
    }
}

// A binary search, which works only because the entries were written in this order. Returns all
// entries with the name, ignoring case, or an empty span.
std::span<const BundleFile::Entry> BundleFile::Find(std::string_view name) const {
    return {std::ranges::lower_bound(_entries, name, IsBefore, &Entry::name),
            std::ranges::upper_bound(_entries, name, IsBefore, &Entry::name)};
}

std::string BundleFile::Read(const Entry& entry) const {
    if (auto bytes = TryRead(entry)) return std::move(*bytes);
    // Called before the spare is tried, whether or not there is one. Asynchronous loads read on a
    // worker thread, so the callback must cope with running there.
    if (_spare.onDamage) _spare.onDamage();
    if (auto bytes = ReadSpare(entry)) return std::move(*bytes);
    throw FormatException(_path + " is damaged: " + std::string(entry.path) + " fails the checksum");
}

std::optional<std::string> BundleFile::TryRead(const Entry& entry) const {
    std::string bytes(entry.size, '\0');
    const std::size_t size = _file.ReadAt(entry.offset, bytes);
    // A short read counts as damage, just like a wrong checksum.
    if (size != bytes.size() || ChecksumOf(bytes) != entry.checksum) return std::nullopt;
    return bytes;
}

std::optional<std::string> BundleFile::ReadSpare(const Entry& entry) const {
    if (_spare.path.empty()) return std::nullopt;
    try {
        // Opened without a spare of its own, and read with `TryRead`, so a damaged spare can't
        // lead to a further one.
        const BundleFile spare(_spare.path);
        for (const Entry& other : spare.Find(entry.name)) {
            // The spare may be laid out differently, so the entry is found by path and class and
            // read at the spare's own offset.
            if (other.path == entry.path && other.className == entry.className) return spare.TryRead(other);
        }
    } catch (const Exception&) {  // it is missing or damaged, too
    }
    return std::nullopt;
}

void WriteBundle(const std::string& path, const BundleContent& content) {
    // The texts are views into `content`, apart from which nothing needs to outlive the call.
    struct Row {
        std::string_view name, className, path;
        std::uint64_t offset, size;
        std::uint32_t checksum;
    };
    std::string data;
    std::vector<Row> rows;
    for (const BundleContent::File& file : content.files) {
        for (const std::string& className : file.classNames) {
            // A file with several classes gets a row for each, all pointing to the same bytes. If
            // a 100-byte image comes first and is both texture and sprite, both rows have offset 0
            // and the next file starts at 100.
            rows.push_back({.name = AssetNameOf(file.path),
                            .className = className,
                            .path = file.path,
                            .offset = data.size(),
                            .size = file.bytes.size(),
                            .checksum = ChecksumOf(file.bytes)});
        }
        data += file.bytes;
    }
    // Stable, so equal names keep the order of `content`, which decides the asset that a load
    // without a type returns.
    std::ranges::stable_sort(rows, IsBefore, &Row::name);

    std::string table;
    AppendText(table, content.name);
    AppendNumber(table, static_cast<std::uint32_t>(content.dependencies.size()));
    for (const std::string& dependency : content.dependencies) AppendText(table, dependency);
    AppendNumber(table, static_cast<std::uint32_t>(rows.size()));
    for (const Row& row : rows) {
        for (const std::string_view text : {row.name, row.className, row.path}) AppendText(table, text);
        AppendNumber(table, row.offset);
        AppendNumber(table, row.size);
        AppendNumber(table, row.checksum);
    }
    Head head{.mark = {},
              .version = version,
              .tableSize = static_cast<std::uint32_t>(table.size()),
              .tableChecksum = ChecksumOf(table)};
    // Copies the 8 characters without a terminating zero, for which the field has no room.
    mark.copy(head.mark, sizeof head.mark);
    // The row offsets don't include the head and table, so they could be computed before the
    // table's size was known.
    Files::Write(path, std::string(reinterpret_cast<const char*>(&head), sizeof head) + table + data,
                 Files::Flush::Later);
}

}  // namespace rail::engine
