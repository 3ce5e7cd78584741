/*
 * Computes MD5 digests of raw bytes, files, records and text as hex strings of varying length. The
 * overloads differ in how they gather their bytes, and all of them hand these to EncodeMd5, which
 * formats the digest and turns empty input into null. For records and text, the overloads without
 * an encoding pass on a default TextEncoding.
 */
#include "framework/io/utils_md5.h"

#include "base/text/lower_case.h"
#include "core/files/hash_tool.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "framework/data/json_data.h"
#include "framework/io/utils_json.h"

namespace rail {

using engine::Files;
using engine::Log;

String UtilsMd5::EncodeMd5(std::string_view iBytes, bool iLower) {
    if (iBytes.empty()) return nullptr;
    const std::string digits = HashTool::CreateMD5(iBytes);
    std::string text;
    for (std::size_t i = 0; i < digits.size(); ++i) {
        // Even positions hold a byte's high digit, so a zero is dropped only there: "0A00" shrinks
        // to "A0", where the zero byte keeps its second digit.
        const bool isLeadingZero = i % 2 == 0 && digits[i] == '0';
        if (!isLeadingZero) text += iLower ? ToLowerAscii(digits[i]) : digits[i];
    }
    return text;
}

String UtilsMd5::Encode(const std::string& iFilePath, bool iLower) {
    const auto bytes = Files::Find(iFilePath);
    if (!bytes) Log::Error("UtilsMd5::Encode():File is not exist!(Path:" + iFilePath + ")");
    // A missing file continues as empty bytes and so gives null. An existing but empty file gives
    // null too, without the log entry.
    return EncodeMd5(bytes.value_or(""), iLower);
}

String UtilsMd5::Encode(const JsonData& iData, bool iLower) { return Encode(iData, TextEncoding(), iLower); }

String UtilsMd5::Encode(const JsonData& iData, const TextEncoding& iEncoding, bool iLower) {
    // The digest covers the compact layout, so a change to the fields' names, order or spacing in
    // the JSON changes it.
    const String json = UtilsJson::ConvertToJsonString(iData);
    if (json.IsNull()) {
        Log::Error("UtilsMd5::Encode():The json data is null or invalid!(Type:" + std::string(iData.ClassName()) + ")");
    }
    return EncodeMd5(iEncoding.ToBytes(json), iLower);
}

String UtilsMd5::EncodeTextFile(const std::string& iFilePath, bool iLower) {
    return EncodeTextFile(iFilePath, TextEncoding(), iLower);
}

String UtilsMd5::EncodeTextFile(const std::string& iFilePath, const TextEncoding& iEncoding, bool iLower) {
    const auto bytes = Files::Find(iFilePath);
    if (!bytes) {
        Log::Error("UtilsMd5::EncodeTextFile():File is not exist!(Path:" + iFilePath + ")");
        return nullptr;
    }
    const engine::TextAsset file(iEncoding.ToText(*bytes).Str());  // drops the byte order mark
    if (file.Text().empty()) {
        Log::Error("UtilsMd5::EncodeTextFileMd5():The context of file is empty!(Path:" + iFilePath + ")");
    }
    // Encodes the text again with the encoding it was read in, so the digest covers the text
    // without its mark, not the raw file.
    return EncodeMd5(iEncoding.ToBytes(file.Text()), iLower);
}

String UtilsMd5::EncodeContent(std::string_view iContent, bool iLower) {
    return EncodeContent(iContent, TextEncoding(), iLower);
}

String UtilsMd5::EncodeContent(std::string_view iContent, const TextEncoding& iEncoding, bool iLower) {
    if (iContent.empty()) Log::Error("UtilsMd5::EncodeContent():Content is null or empty!");
    return EncodeMd5(iEncoding.ToBytes(iContent), iLower);
}

}  // namespace rail
