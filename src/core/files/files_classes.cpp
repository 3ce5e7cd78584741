#include "core/files/files_classes.h"

#include "base/registry/class_builder.h"
#include "core/files/file_tool.h"
#include "core/files/hash_tool.h"
#include "core/files/zip_tool.h"

namespace rail {

void DescribeFiles(ClassRegistry& classes) {
    classes.Add<FileTool>("FileTool")
        .StaticField("isDownloadAbort", &FileTool::isDownloadAbort)
        .Static(
            "Read",
            +[](const std::string& path) {
                const auto bytes = FileTool::Read(path);
                return bytes ? String(*bytes) : String();
            })
        .Static(
            "Write", +[](const std::string& path, std::string_view bytes) { FileTool::Write(path, bytes); })
        .Static(
            "ReadAsync",
            +[](const std::string& path, const std::function<void(String)>& callBack) {
                FileTool::ReadAsync(path,
                                    [callBack](const auto& bytes) { callBack(bytes ? String(*bytes) : String()); });
            })
        .Static("WriteAsync", FileTool::WriteAsync, {nullptr})
        .Static("CreateFile", FileTool::CreateFile)
        .Static("CreateDirectory", FileTool::CreateDirectory)
        .Static("CopyFile", FileTool::CopyFile)
        .Static("CopyFolder", FileTool::CopyFolder)
        .Static("CutFile", FileTool::CutFile)
        .Static("CutFolder", FileTool::CutFolder)
        .Static("DeleteFile", FileTool::DeleteFile, {nullptr})
        .Static("DeleteFolder", FileTool::DeleteFolder)
        .Static("CleanDirectory", FileTool::CleanDirectory)
        .Static("GetFileSizeStr", FileTool::GetFileSizeStr);
    classes.Add<HashTool>("HashTool")
        .Static("CreateMD5", static_cast<std::string (*)(std::string_view)>(HashTool::CreateMD5))
        .Static("CreateMD5",
                static_cast<std::string (*)(std::string_view, std::int32_t, std::int32_t)>(HashTool::CreateMD5))
        .Static("CreateMD5ByFilePath", HashTool::CreateMD5ByFilePath)
        .Static("CreateOrivCRC", static_cast<std::uint32_t (*)(std::string_view)>(HashTool::CreateOrivCRC))
        .Static("CreateOrivCRCByFilePath", HashTool::CreateOrivCRCByFilePath);
    classes.Add<ZipTool>("ZipTool")
        .Static("UnZip", ZipTool::UnZip, {nullptr, nullptr})
        .Static("ZipDirectory", ZipTool::ZipDirectory, {"", nullptr, nullptr})
        .Static("GettZipSize", ZipTool::GettZipSize)
        .Static("Compress", ZipTool::Compress)
        .Static("Decompress", ZipTool::Decompress);
}

}  // namespace rail
