#include "online/hotpatch/patch_package.h"

#include <algorithm>
#include <iterator>
#include <sstream>

#include "base/bytes/deflate.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "core/files/hotfix_setting.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "script/bytes/tzq_encoder.h"

namespace rail::online {

namespace {

constexpr std::size_t largestPackage = 256 << 20;  // inflated

// Its own inverse.
std::string Scrambled(std::string bytes) {
    constexpr std::size_t first = 2, count = 10;
    for (std::size_t i = first; i < std::min(first + count, bytes.size()); ++i) bytes[i] = static_cast<char>(~bytes[i]);
    return bytes;
}

std::string_view WithoutMark(std::string_view text) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    return text.starts_with(byteOrderMark) ? text.substr(byteOrderMark.size()) : text;
}

}  // namespace

std::vector<PatchLine> ParsePatchList(std::string_view text) {
    text = WithoutMark(text);
    std::vector<PatchLine> lines;
    for (const std::string_view line : Split(text, "\r\n")) {
        if (Trim(line).find('\n') != line.npos)
            engine::Log::Warning(
                Format("BDHU::only CR LF ends a line of {0}, so this counts as one: {1}", patchListName, line));
        std::istringstream stream{std::string(line)};
        const std::vector<std::string> words(std::istream_iterator<std::string>(stream), {});
        if (words.size() < 2 || words[0].starts_with("//")) continue;
        lines.push_back({.id = words[0],
                         .kind = words[1],
                         .name = words.size() > 2 ? words[2] : "匿名",
                         .extra = words.size() > 3 ? std::optional(words[3]) : std::nullopt});
    }
    return lines;
}

std::string_view VersionOfPatchList(std::string_view text) {
    constexpr std::string_view start = "// for ";
    text = WithoutMark(text);
    return text.starts_with(start) ? Trim(text.substr(start.size(), text.find_first_of("\r\n") - start.size())) : "";
}

std::string PackPatches(const Value& entries, std::string_view endian) {
    as3r::ByteArray body(endian);
    as3r::TZQEncoder::getInstance().encodeToBa(entries, body);
    return Scrambled(Deflate(body.Bytes(), DeflateForm::Zlib));
}

std::string InflatePatches(std::string_view package) {
    return Inflate(Scrambled(std::string(package)), DeflateForm::Zlib, largestPackage);
}

std::string_view WithoutSignature(std::string_view bytes) {
    return bytes.substr(0, bytes.size() - std::min(bytes.size(), signatureLength));
}

std::optional<std::string_view> VerifiedPart(std::string_view bytes) {
    const std::string_view body = WithoutSignature(bytes);
    return HotfixSetting::IsSigned(body, std::string(bytes.substr(body.size()))) ? std::optional(body) : std::nullopt;
}

bool IsSignedFile(const std::string& path, std::string_view bytes) {
    return HotfixSetting::IsSigned(bytes, engine::Files::Find(path + ".sig"));
}

}  // namespace rail::online
