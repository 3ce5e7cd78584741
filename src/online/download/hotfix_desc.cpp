#include "online/download/hotfix_desc.h"

#include <algorithm>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"
#include "base/bytes/deflate.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/path.h"
#include "base/value/conversion.h"
#include "core/files/hash_tool.h"
#include "framework/io/relative_path.h"
#include "online/download/hotfix_log.h"
#include "online/download/local_file.h"
#include "resources/archives/jab_table.h"
#include "script/bytes/tzq_encoder.h"

namespace rail::online {

namespace {

constexpr std::size_t largestDesc = 64 << 20;  // inflated
constexpr std::uint8_t unlistedArchive = 1;

// Its own inverse.
std::string WithFirstByteScrambled(std::string bytes) {
    if (!bytes.empty()) bytes[0] = static_cast<char>(~bytes[0]);
    return bytes;
}

ByteReader DescReaderOf(std::string_view bytes) { return ByteReader(std::as_bytes(std::span(bytes))); }

String CheckedPath(std::string_view path) {
    if (!StaysInFolder(path)) throw FormatException(Format("the path \"{0}\" leaves the patch folder", path));
    return path;
}

void ReadDescHeader(ByteReader& reader, VO_hotfixDesc& desc) {
    const Value value = as3r::TZQEncoder::getInstance().DecodeFromStream(reader);
    const auto* header = dynamic_cast<const as3r::AS3DynamicObject*>(value.GetObject());
    if (header == nullptr) throw FormatException("the header is " + Describe(value) + ", not an object");
    desc.patchVersion = header->getString("patchVersion");
    desc.baseVersion = header->getString("baseVersion");
    desc.date = header->getString("date");
    if (auto* overrides = header->getElement<as3r::AS3DynamicObject>("overrideDic"))
        desc.overrideDic = Shared(overrides);
    LogHotfix("解析desc:{0}@{1}", desc.patchVersion, desc.date);
}

void ReadDescFiles(ByteReader& reader, VO_hotfixDesc& desc) {
    String path = "";
    for (auto left = reader.Read<std::int32_t>(); left > 0; --left) {
        path = CheckedPath(ReadJabPath(reader, "desc.bin", path, [](std::size_t position) {
            throw FormatException(Format("解析出错, 未知的suffix @{0}", position));
        }));
        const auto size = reader.Read<std::int32_t>();
        if (size < 0) throw FormatException(Format("{0} has a negative size", path));
        const auto crc = reader.Read<std::uint32_t>();
        desc.files.Set(path, {.path = path, .crc = size == 0 ? 0 : crc, .size = size});
    }
}

void ReadDescArchives(ByteReader& reader, VO_hotfixDesc& desc) {
    for (auto left = reader.Read<std::int32_t>(); left > 0; --left) {
        const String name = CheckedPath(reader.ReadText(reader.Read<std::uint16_t>()));
        const auto kind = reader.Read<std::uint8_t>();
        reader.Skip(sizeof(std::int32_t));
        if (kind == unlistedArchive) {
            desc.compressedJabNames.push_back(name);
            continue;
        }
        const JabHeader header = ReadJabHeader(reader);
        String lastPath = "";
        for (std::uint32_t i = 0; i < header.childCount; ++i) {
            JabChildFile child = ReadJabChild(reader, header, name, lastPath);
            if (header.compress) child.size = child.uncSize;
            const String path = CheckedPath(child.path);
            desc.jabItemInfoDic.Add(path, std::move(child));
        }
    }
}

void WriteShortText(ByteWriter& writer, std::string_view text) {
    writer.Write(static_cast<std::uint16_t>(text.size()));
    writer.WriteText(text);
}

void WriteDescHeader(ByteWriter& writer, const PublishedVersion& published) {
    const auto header = MakeShared<as3r::AS3DynamicObject>();
    const auto overrides = MakeShared<as3r::AS3DynamicObject>();
    for (const std::string& archive : published.overriddenArchives) overrides->Add(archive, true);
    header->Add("patchVersion", published.version);
    header->Add("baseVersion", published.baseVersion);
    header->Add("date", published.date);
    header->Add("overrideDic", overrides);
    as3r::ByteArray encoded(as3r::Endian::littleEndian);
    as3r::TZQEncoder::getInstance().encodeToBa(header, encoded);
    writer.WriteText(encoded.Bytes());
}

}  // namespace

std::string VO_hotfixDesc::Uncompress(std::string bytes) {
    return Inflate(WithFirstByteScrambled(std::move(bytes)), DeflateForm::Zlib, largestDesc);
}

Shared<VO_hotfixDesc> VO_hotfixDesc::Deserilize(std::string_view name, std::string_view payload) {
    std::string inner;
    if (DescReaderOf(payload).Read<std::uint8_t>() != 0) payload = inner = Uncompress(std::string(payload));
    ByteReader reader = DescReaderOf(payload);
    reader.Skip(1);
    if (const auto version = reader.Read<std::uint8_t>(); version < MIN_DESC_VERSION || version > MAX_DESC_VERSION) {
        throw FormatException(Format(
            "VO_patchDic::无法解析版本{0}的文件：{1}，解析范围[{2},{3}]，解压后体积{4}\n"
            "如近期存在格式更新，可怀疑CDN缓存问题\n测试环境需要频繁更新同版本的patchDic.bin时请预编译读本地文件，\n"
            "实机出现此问题时可废弃此版本另行提交重传所有文件",
            version, name, MIN_DESC_VERSION, MAX_DESC_VERSION, payload.size()));
    }
    const bool hasArchives = reader.Read<std::int32_t>() > 0;
    auto desc = MakeShared<VO_hotfixDesc>();
    ReadDescHeader(reader, *desc);
    ReadDescFiles(reader, *desc);
    if (hasArchives) ReadDescArchives(reader, *desc);
    return desc;
}

void VO_hotfixDesc::AddPaths(std::set<std::string>& paths) const {
    for (const auto& file : files) paths.emplace(file.Key());
    for (const auto& asset : jabItemInfoDic) paths.emplace(asset.Key());
}

bool VO_hotfixDesc::IsInPlace(const std::string& patchFolder, std::string_view path, std::int64_t size,
                              std::uint32_t crc) const {
    const std::string file = std::string(patchFolder).append(path);
    return IsFileAsDescribed(file, size, crc) && (signedFiles == nullptr || signedFiles->IsInPlace(path, file));
}

// Paths are written whole, since deflating removes their repetitions anyway.
std::string WriteHotfixDesc(const PublishedVersion& published) {
    using File = PublishedVersion::File;
    const auto archiveCount =
        static_cast<std::int32_t>(std::ranges::count_if(published.files, IsArchivePath, &File::path));
    ByteWriter writer;
    writer.Write<std::uint8_t>(0);
    writer.Write(VO_hotfixDesc::MAX_DESC_VERSION);
    writer.Write(archiveCount);
    WriteDescHeader(writer, published);

    writer.Write(static_cast<std::int32_t>(published.files.size()));
    for (const File& file : published.files) {
        writer.Write<std::uint16_t>(0);
        WriteShortText(writer, file.path);
        writer.Write(static_cast<std::int32_t>(file.bytes.size()));
        writer.Write(HashTool::CreateOrivCRC(file.bytes));
    }
    if (archiveCount > 0) writer.Write(archiveCount);
    for (const File& file : published.files) {
        if (!IsArchivePath(file.path)) continue;
        WriteShortText(writer, file.path);
        writer.Write<std::uint8_t>(file.listsContents ? 0 : unlistedArchive);
        writer.Write<std::int32_t>(0);
        if (!file.listsContents) continue;
        ByteReader archive = DescReaderOf(file.bytes);
        writer.WriteText(std::string_view(file.bytes).substr(0, ReadJabHeader(archive).dataSectionGOffset));
    }
    const std::string_view payload(reinterpret_cast<const char*>(writer.Bytes().data()), writer.Size());
    return WithFirstByteScrambled(Deflate(payload, DeflateForm::Zlib));
}

bool IsArchivePath(std::string_view path) { return EqualsIgnoringCase(ExtensionOf(path), ".jab"); }

}  // namespace rail::online
