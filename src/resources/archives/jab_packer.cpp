#include "resources/archives/jab_packer.h"

#include <algorithm>
#include <filesystem>
#include <limits>

#include "base/bytes/byte_writer.h"
#include "base/bytes/deflate.h"
#include "base/error/exception.h"
#include "base/text/utf16.h"
#include "core/files/hash_tool.h"
#include "engine/platform/files.h"
#include "resources/archives/jab_table.h"

namespace rail {

namespace fs = std::filesystem;

namespace {

template <class T>
T Fitting(std::size_t number, std::string_view what) {
    if (number > static_cast<std::size_t>(std::numeric_limits<T>::max())) {
        throw ArgumentException("too large for a JAB archive: " + std::string(what));
    }
    return static_cast<T>(number);
}

std::size_t EndingOf(std::string_view path) {  // the longest matching suffix
    std::size_t best = 0;
    for (std::size_t i = 0; i < std::size(jabEndings); ++i) {
        if (path.ends_with(jabEndings[i]) && jabEndings[i].size() > jabEndings[best].size()) best = i;
    }
    return best;
}

std::size_t SharedLength(std::string_view path, std::string_view last) {
    const std::u16string a = utf16::FromUtf8(path), b = utf16::FromUtf8(last);
    std::size_t length = 0;
    while (length < std::min({a.size(), b.size(), std::size_t{255}}) && a[length] == b[length]) ++length;
    const bool endsInCharacter = length > 0 && (a[length - 1] & 0xFC00) == 0xD800;
    return endsInCharacter ? length - 1 : length;
}

}  // namespace

std::string PackJab(const JabContent& content) {
    ByteWriter head;
    head.Write(content.version);
    if (content.version > 1) head.Write<std::uint8_t>(content.isCompressed ? 1 : 0);
    const std::size_t dataStart = head.Size();
    head.Write<std::uint32_t>(0);
    head.Write(Fitting<std::uint32_t>(content.files.size(), "the number of files"));
    if (content.version > 2) {
        head.Write(Fitting<std::uint16_t>(content.prefix.size(), content.prefix));
        head.WriteText(content.prefix);
    }

    const bool isCompressed = content.isCompressed && content.version > 1;
    std::string data;
    std::string_view last;
    for (const JabContent::File& file : content.files) {
        const std::size_t ending = EndingOf(file.path);
        const std::string_view name =
            std::string_view(file.path).substr(0, file.path.size() - jabEndings[ending].size());
        const std::size_t shared = SharedLength(name, last);
        const std::string_view rest = name.substr(utf16::OffsetOf(name, shared));
        const std::string stored = isCompressed ? Deflate(file.bytes, DeflateForm::Zlib) : file.bytes;

        head.Write(static_cast<std::uint8_t>(shared));
        head.Write(static_cast<std::uint8_t>(ending));
        head.Write(Fitting<std::uint16_t>(rest.size(), file.path));
        head.WriteText(rest);
        head.Write(Fitting<std::uint32_t>(data.size(), file.path));
        head.Write(Fitting<std::int32_t>(stored.size(), file.path));
        if (isCompressed) head.Write(Fitting<std::int32_t>(file.bytes.size(), file.path));
        head.Write(file.time);
        if (HasJabCrc(content.version, file.path)) head.Write(HashTool::CreateOrivCRC(file.bytes));
        data += stored;
        last = file.path;
    }
    head.WriteAt(dataStart, Fitting<std::uint32_t>(head.Size(), "the table"));
    Fitting<std::uint32_t>(head.Size() + data.size(), "its files");
    const std::span<const std::byte> bytes = head.Bytes();
    return std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size()) + data;
}

JabContent UnpackJab(std::string_view archive) {
    ByteReader reader(std::as_bytes(std::span(archive)));
    const JabHeader header = ReadJabHeader(reader);
    JabContent content{.version = header.version, .isCompressed = header.compress};
    String lastPath = "";
    for (std::uint32_t i = 0; i < header.childCount; ++i) {
        const JabChildFile child = ReadJabChild(reader, header, "archive", lastPath);
        ByteReader data(std::as_bytes(std::span(archive)));
        data.Skip(header.dataSectionGOffset + std::size_t{child.dataLocalOffset});
        const std::string stored(data.ReadText(static_cast<std::size_t>(child.size)));
        content.files.push_back({.path = child.path.Str(),
                                 .bytes = header.compress ? Inflate(stored, DeflateForm::Zlib) : stored,
                                 .time = child.time});
    }
    return content;
}

JabContent ReadJabContent(const std::string& folder) {
    JabContent content;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        content.files.push_back({.path = entry.path().lexically_relative(folder).generic_string(),
                                 .bytes = engine::Files::Read(entry.path())});
    }
    std::ranges::sort(content.files, {}, &JabContent::File::path);
    return content;
}

}  // namespace rail
