#include "resources/archives/jab_extraction.h"

#include <zlib.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "framework/io/make_room.h"
#include "framework/io/utils_io.h"

namespace rail {

namespace fs = std::filesystem;

namespace {

constexpr std::int64_t maxCompressionRatio = 1032;  // zlib's maximum compression ratio
constexpr std::string_view stagingPrefix = ".unpacking_";

// Reads one file's stored data in chunks, inflating it if needed.
class StoredFile {
public:
    StoredFile(std::string_view stored, bool isPacked, std::size_t partSize) : _left(stored), _isPacked(isPacked) {
        if (!isPacked) return;
        _part.resize(partSize);
        // zlib doesn't modify its input.
        _stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(stored.data()));
        _stream.avail_in = static_cast<uInt>(stored.size());
        if (::inflateInit(&_stream) != Z_OK) throw Exception("zlib is out of memory");
    }
    ~StoredFile() {
        if (_isPacked) ::inflateEnd(&_stream);
    }
    StoredFile(const StoredFile&) = delete;
    StoredFile& operator=(const StoredFile&) = delete;

    // Returns fewer than `size` bytes only at the end.
    std::string_view Next(std::size_t size) {
        if (!_isPacked) {
            const std::string_view next = _left.substr(0, size);
            _left.remove_prefix(next.size());
            return next;
        }
        _stream.next_out = reinterpret_cast<Bytef*>(_part.data());
        _stream.avail_out = static_cast<uInt>(size);
        const int result = ::inflate(&_stream, Z_NO_FLUSH);
        _hasEnded = result == Z_STREAM_END;
        if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) {
            throw FormatException(_stream.msg == nullptr ? "not a zlib stream" : _stream.msg);
        }
        return {_part.data(), size - _stream.avail_out};
    }
    // True if all data is consumed and the stream's checksum was valid.
    bool IsOver() { return !_isPacked ? _left.empty() : Next(1).empty() && _hasEnded; }

private:
    std::string_view _left;
    const bool _isPacked;
    bool _hasEnded = false;
    z_stream _stream{};
    std::string _part;
};

// A staging folder for extracted files. It is deleted with any remaining contents.
class StagingFolder {
public:
    explicit StagingFolder(fs::path folder) : _folder(std::move(folder)) {
        fs::remove_all(_folder);  // left over from a killed process
        fs::create_directory(_folder);
    }
    ~StagingFolder() {
        std::error_code ignored;
        fs::remove_all(_folder, ignored);
    }
    StagingFolder(const StagingFolder&) = delete;
    StagingFolder& operator=(const StagingFolder&) = delete;

    std::string File(std::size_t index) const { return _folder / std::to_string(index); }

private:
    const fs::path _folder;
};

class Extraction {
public:
    explicit Extraction(const JabExtraction& given)
        : _given(given),
          _children(given.header.children),
          _stagingFolder(fs::path(given.folder) /
                         (std::string(stagingPrefix) + fs::path(NameOf(given)).filename().string())) {}

    void Run() {
        CheckTable();
        const StagingFolder waiting(_stagingFolder);
        for (std::size_t i = 0; i < _children.size(); ++i) {
            Unpack(_children[i], waiting.File(i));
            if (_given.onUnpacked) _given.onUnpacked(_children[i]);
        }
        // Do everything that can fail before replacing the first file.
        for (const fs::path target : _targets) {
            if (_given.makesRoom) MakeRoomFor(target, _given.folder);
            fs::create_directories(target.parent_path());
            if (fs::is_directory(target)) throw FormatException(target.string() + " already exists as a folder");
        }
        for (std::size_t i = 0; i < _children.size(); ++i) fs::rename(waiting.File(i), _targets[i]);
    }

private:
    static std::string NameOf(const JabExtraction& given) {
        return given.header.children.empty() ? "" : given.header.children.front().jabName.Str();
    }
    std::int32_t SizeOf(const JabChildFile& child) const { return _given.header.compress ? child.uncSize : child.size; }

    std::string TargetOf(const JabChildFile& child) const { return fs::path(_given.folder) / child.path.View(); }

    template <class... More>
    [[noreturn]] void Fail(std::string_view what, const JabChildFile& child, const More&... more) const {
        throw FormatException(Format(what, child.jabName, TargetOf(child), SizeOf(child), more...));
    }

    void CheckNoFileIsAFolder() const {
        std::vector<std::string_view> sorted(_targets.begin(), _targets.end());
        std::ranges::sort(sorted);
        for (const std::string& target : _targets) {
            const std::string folder = target + "/";
            const auto below = std::ranges::lower_bound(sorted, std::string_view(folder));
            if (below != sorted.end() && below->starts_with(folder)) {
                throw FormatException(Format("{0} has {1} both as a file and as a folder", NameOf(_given), target));
            }
        }
    }

    void CheckTable() {
        std::int64_t total = 0;
        for (const JabChildFile& child : _children) {
            const fs::path place = fs::path(child.path.View()).lexically_normal();
            const bool isInside = place.is_relative() && place.has_filename() && place != "." &&
                                  *place.begin() != ".." && *place.begin() != _stagingFolder.filename() &&
                                  child.path.View().find('\0') == std::string_view::npos;
            if (!isInside) Fail("ExpendStream():Child path leaves the folder!!(Jab:{0} Child:{1} Size:{2})", child);
            _targets.push_back(_given.folder / place);

            const std::uint64_t end = std::uint64_t{StartOf(child)} + static_cast<std::uint32_t>(child.size);
            if (child.size < 0 || SizeOf(child) < 0 || end > _given.archive.size()) {
                Fail("ExpendStream():Child data is cut off!!(Jab:{0} Child:{1} Size:{2})", child);
            }
            total += SizeOf(child);
        }
        CheckNoFileIsAFolder();
        // Entries may share data, but the total output is bounded.
        const bool isPossible = total <= maxCompressionRatio * std::ssize(_given.archive);
        if (!isPossible || static_cast<std::uint64_t>(total) > fs::space(_given.folder).available) {
            throw FormatException(Format("ExpendStream():{0} of {1} bytes can't unpack to {2} bytes", NameOf(_given),
                                         _given.archive.size(), total));
        }
    }

    // The format uses 32-bit addition here.
    std::uint32_t StartOf(const JabChildFile& child) const {
        return _given.header.dataSectionGOffset + child.dataLocalOffset;
    }

    void Unpack(const JabChildFile& child, const std::string& path) const {
        const std::string_view stored = _given.archive.substr(StartOf(child), static_cast<std::size_t>(child.size));
        const auto partSize = static_cast<std::size_t>(std::max(_given.bufferSize, 0));
        StoredFile data(stored, _given.header.compress, std::max<std::size_t>(partSize, 1));
        std::ofstream file(path, std::ios::binary);
        for (std::size_t left = static_cast<std::size_t>(SizeOf(child)); left > 0;) {
            const std::string_view part = Read(child, data, std::min(left, partSize));
            if (part.empty()) Fail("ExpendStream():read Zero Bytes!!(Jab:{0} Child:{1} Size:{2})", child);
            if (!UtilsIo::WriteToFile(file, part, false)) {
                Fail("ExpendStream():UtilsIo.WriteToFile() Failed!!(Jab:{0} Child:{1} Size:{2})", child);
            }
            left -= part.size();
        }
        file.close();
        if (!stored.empty() && !data.IsOver()) {
            Fail("ExpendStream():Child file size is not match!!(Jab:{0} Child:{1} Size:{2})", child);
        }
        CheckFile(child, path);
    }

    std::string_view Read(const JabChildFile& child, StoredFile& data, std::size_t size) const try {
        return data.Next(size);
    } catch (const FormatException& error) {
        Fail("ExpendStream():inputStream.Read Failed!!(Jab:{0} Child:{1} Size:{2}) {3}", child, error.Message());
    }

    void CheckFile(const JabChildFile& child, const std::string& path) const {
        const std::int64_t size = UtilsIo::GetFileSize(path);
        if (size != SizeOf(child))
            Fail("ExpendStream():Child file size is not match!!(Jab:{0} Child:{1} Size:{2}/{3})", child, size);
        if (!child.CrcValid()) return;
        std::int64_t readSize = 0;
        const std::uint32_t crc = UtilsIo::GenerateCRCByFile(path, readSize);
        if (crc != child.crc) {
            throw FormatException(Format("ExpendStream():Child file crc is not match!!(Jab:{0} Child:{1} Crc:{2}/{3})",
                                         child.jabName, TargetOf(child), child.crc, crc));
        }
    }

    const JabExtraction& _given;
    const std::vector<JabChildFile>& _children;
    const fs::path _stagingFolder;
    std::vector<std::string> _targets;
};

}  // namespace

void ExtractJab(const JabExtraction& extraction) { Extraction(extraction).Run(); }

void DeleteUnfinishedExtractions(const std::string& folder) {
    std::error_code ignored;
    std::vector<fs::path> found;
    for (const auto& entry : fs::directory_iterator(folder, ignored)) {
        if (entry.path().filename().native().starts_with(stagingPrefix)) found.push_back(entry.path());
    }
    for (const fs::path& path : found) fs::remove_all(path, ignored);
}

}  // namespace rail
