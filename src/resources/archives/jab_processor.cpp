#include "resources/archives/jab_processor.h"

#include <filesystem>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/platform/mapped_file.h"
#include "framework/io/utils_io.h"
#include "framework/threading/stopwatch.h"
#include "resources/archives/jab_extraction.h"
#include "resources/archives/jab_table.h"
#include "script/library/object_utils.h"

namespace rail {

using engine::Log;

JABProcessor::JABProcessor(OnError onError)
    : _onError(onError ? std::move(onError) : [](const std::string& error) { Log::Error(error); }) {}

void JABProcessor::LoadHeader(ByteReader& reader, const String& name) {
    _jabName = name;
    _lastPath = "";
    _header = ReadJabHeader(reader);
}

JABProcessor::VO_JABFileItemInfo JABProcessor::ReadSingleFileItemInfo(ByteReader& reader) {
    return ReadJabChild(reader, _header, _jabName, _lastPath, [this](std::size_t position) {
        _onError(Format("JAB({0})::解析出错, 未知的suffix @{1}", _jabName, position));
    });
}

void JABProcessor::ExpendBytes(std::string_view bytes, const String& name, const std::string& targetFolderPath) {
    Stopwatch timer;
    timer.Restart();
    const auto echo = [&](std::string_view what, const auto&... more) {
        if (echoOn) Log::Info(Format(what, name, more...));
    };
    JabChildFile last;
    try {
        if (!UtilsIo::CheckAndCreateDirByFullDir(targetFolderPath)) {
            throw Exception(
                Format("ExpendStream():UtilsIo.CheckAndCreateDirByFullDir() Failed!(Dir:{0})", targetFolderPath));
        }
        ByteReader reader(std::as_bytes(std::span(bytes)));
        LoadHeader(reader, name);
        for (std::uint32_t i = 0; i < _header.childCount; ++i) {
            last = ReadSingleFileItemInfo(reader);
            _header.children.push_back(last);
        }

        echo(_header.compress ? "JAB({0})::即将解压缩{1}个文件，原始={2}B，到{3}====="
                              : "JAB({0})::即将解包{1}个文件，原始={2}B，到{3}=====",
             _header.childCount, as3r::ObjectUtils::getSizeString(static_cast<double>(bytes.size())), targetFolderPath);
        ExtractJab({.archive = bytes,
                    .header = _header,
                    .folder = targetFolderPath,
                    .bufferSize = 1 << 16,
                    .onUnpacked = [&](const JabChildFile& child) {
                        echo(_header.compress ? "JAB({0})::解压缩{1} = {2}B" : "JAB({0})::解包{1} = {2}B", child.path,
                             as3r::ObjectUtils::getSizeString(child.size));
                    }});
        echo("JAB({0})::解包完毕 in {1}s！", static_cast<float>(timer.ElapsedMilliseconds()) / 1000);
    } catch (const std::exception& error) {
        const auto* own = dynamic_cast<const Exception*>(&error);
        _onError(Format("JAB({0}, streamSize={1},size={2},uncSize={3})::解包出错：{4}\n{5}", name, bytes.size(),
                        last.size, last.uncSize, error.what(), own == nullptr ? "" : own->Trace()));
    }
}

void JABProcessor::ExpendFile(const std::string& fromFileAddress, const std::string& targetFolderPath) {
    if (!std::filesystem::is_regular_file(fromFileAddress)) {
        _onError("希望解压的JAB文件不存在：" + fromFileAddress);
        return;
    }
    if (echoOn) Log::Info("JABProcessor::解压文件" + targetFolderPath);
    const engine::MappedFile file(fromFileAddress);
    ExpendBytes(file.Bytes(), UtilsIo::GetFileName(fromFileAddress), targetFolderPath);
}

}  // namespace rail
