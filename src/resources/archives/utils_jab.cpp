/*
 * Unpacks a JAB archive into a folder. The overload that takes a file path maps the file, passes
 * its bytes to the other overload and turns exceptions from there into a log entry and false. The
 * other one creates the folder, parses the whole table and checks each child, and only then hands
 * everything to ExtractJab, so a bad table stops the work before any extraction.
 */
#include "resources/archives/utils_jab.h"

#include <filesystem>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/platform/mapped_file.h"
#include "framework/io/utils_io.h"
#include "resources/archives/jab_extraction.h"
#include "resources/archives/jab_table.h"

namespace rail {

using engine::Log;

bool UtilsJab::Decode(const std::string& iJabFilePath, const std::string& iDecodeDir, std::int32_t iBufferSize) {
    if (GameSetting::Instance().logSwitch_hotfix) Log::Info("UtilsJab::Decode():解压文件:" + iJabFilePath);
    if (!std::filesystem::is_regular_file(iJabFilePath)) {
        Log::Error("UtilsJab::Decode():解压Jab文件不存在!(File:" + iJabFilePath + ")");
        return false;
    }
    const auto report = [&](std::string_view type, std::string_view message, std::string_view trace) {
        Log::Error(Format("UtilsJab::Decode():Failed!(File:{0}\n  Exception:{1}\n  Message:{2}\n  StackTrace:{3}",
                          iJabFilePath, type, message, trace));
        return false;
    };
    try {
        // The inner Decode gets a view into this mapping, so the mapping has to stay alive until
        // it returns.
        const engine::MappedFile file(iJabFilePath);
        Decode(file.Bytes(), UtilsIo::GetFileName(iJabFilePath), iDecodeDir, iBufferSize);
        return true;
    } catch (const Exception& error) {
        // This type has its own handler because it can report a type name and a trace, which
        // std::exception cannot.
        return report(error.TypeName(), error.Message(), error.Trace());
    } catch (const std::exception& error) {
        return report("std::exception", error.what(), "");
    }
}

void UtilsJab::Decode(std::string_view iArchive, const String& iJabName, const std::string& iDecodeDir,
                      std::int32_t iBufferSize) {
    if (iJabName.IsNullOrEmpty() || iDecodeDir.empty()) throw ArgumentException("an archive needs a name and a folder");
    if (!UtilsIo::CheckAndCreateDirByFullDir(iDecodeDir)) {
        throw Exception(Format("UtilsJab::Decode():UtilsIo.CheckAndCreateDirByFullDir() Failed!(JabName:{0} Dir:{1})",
                               iJabName, iDecodeDir));
    }
    ByteReader reader(std::as_bytes(std::span(iArchive)));
    JabHeader header = ReadJabHeader(reader);
    String lastPath = "";
    for (std::uint32_t i = 0; i < header.childCount; ++i) {
        // A shared length beyond the previous path is tolerated here, while an unknown suffix code
        // still throws because the callback is empty.
        JabChildFile child = ReadJabChild(reader, header, iJabName, lastPath, {}, TooMuchShared::KeepsOwnRest);
        if (!child.Valid()) {
            // The child number in the message counts from zero, so the first of ten children
            // appears as 0/10.
            throw FormatException(
                Format("UtilsJab::Decode():LoadJabChildFile() Failed!(JabName:{0} Dir:{1} Child:{2}/{3})", iJabName,
                       iDecodeDir, i, header.childCount));
        }
        // The list grows with the children actually parsed. A count larger than the table ends in
        // the reader's exception instead of a huge allocation up front.
        header.children.push_back(std::move(child));
    }
    ExtractJab(
        {.archive = iArchive, .header = header, .folder = iDecodeDir, .bufferSize = iBufferSize, .makesRoom = true});
}

}  // namespace rail
