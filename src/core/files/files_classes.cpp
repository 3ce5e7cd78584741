#include "core/files/files_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "core/files/file_tool.h"
#include "core/files/hash_tool.h"
#include "core/files/zip_tool.h"
#include "engine/lua/routine.h"

namespace rail {

namespace {

using engine::PendingRoutine;
using Notification = std::function<void()>;

// The checksum is an MD5 string or a CRC number. Null disables the check.
template <class Start>
Shared<PendingRoutine> WithChecksum(const Value& checksum, const Start& start) {
    if (checksum.Kind() == ValueKind::Text) return MakeShared<PendingRoutine>(start(std::string(checksum.TextView())));
    return MakeShared<PendingRoutine>(start(checksum.IsNull() ? 0 : ToNumber<std::uint32_t>(checksum)));
}

Shared<PendingRoutine> DownloadToFile(const std::string& url, const std::string& writePath,
                                      const Notification& onSuccess, const Notification& onFailure,
                                      const Value& checksum, const FileTool::SizedProgress& onProgress, bool resumes) {
    return WithChecksum(checksum, [&](auto sum) {
        return FileTool::Download(url, writePath, onSuccess, onFailure, sum, onProgress, resumes);
    });
}

Shared<PendingRoutine> DownloadToMemory(const std::string& url, const FileTool::BytesCallback& onSuccess,
                                        const std::function<void(String)>& onFailure, const Value& checksum,
                                        const FileTool::Progress& onProgress) {
    return WithChecksum(checksum, [&](auto sum) {
        return FileTool::Download(url, onSuccess, FileTool::FailCode(onFailure), sum, onProgress);
    });
}

Shared<PendingRoutine> PrivateDownload(
    const std::string& url, const std::function<void(const std::string& url, const std::string& bytes)>& onSuccess,
    const Notification& onFailure, std::uint32_t crc,
    const std::function<void(const std::string& url, float progress)>& onProgress) {
    return MakeShared<PendingRoutine>(FileTool::PrivateDownload(url, onSuccess, onFailure, crc, onProgress));
}

Shared<PendingRoutine> ProbeDownload(const std::string& url, const std::string& writePath,
                                     const std::function<void(std::uint64_t total, std::uint64_t left)>& onSuccess,
                                     const Notification& onFailure) {
    return MakeShared<PendingRoutine>(FileTool::GetDownloadResourceLengthLeft(url, writePath, onSuccess, onFailure));
}

std::vector<FileTool::FileCopyVO> ListCopies(const std::string& source, const std::string& target) {
    std::vector<FileTool::FileCopyVO> files;
    FileTool::GetCopyFileList(source, target, files);
    return files;
}

void WriteInMode(const std::string& path, std::string_view bytes, std::int32_t modeNumber) {
    const auto mode = static_cast<FileMode>(modeNumber);
    if (mode < FileMode::CreateNew || mode > FileMode::Append) {
        throw ArgumentException("can't write " + path + ": there is no file mode " + std::to_string(modeNumber));
    }
    FileTool::Write(path, bytes, mode);
}

Shared<PendingRoutine> UnZipOverFrames(const std::string& zipPath, const std::string& writePath,
                                       const std::string& password, const Notification& onSuccess,
                                       const Notification& onFailure, const ZipTool::Progress& onProgress) {
    return MakeShared<PendingRoutine>(
        ZipTool::UnZipByCoroutine(zipPath, writePath, password, onSuccess, onFailure, onProgress));
}

}  // namespace

void DescribeFiles(ClassRegistry& classes) {
    classes.Add<PendingRoutine>("Engine.PendingRoutine");
    classes.Add<FileTool::FileCopyVO>("FileTool.FileCopyVO")
        .Field("sourceFilePath", &FileTool::FileCopyVO::sourceFilePath)
        .Field("destFolderPath", &FileTool::FileCopyVO::destFolderPath);
    classes.Add<FileTool>("FileTool")
        .StaticField("isDownloadAbort", &FileTool::isDownloadAbort)
        .Static(
            "Read",
            +[](const std::string& path) {
                const auto bytes = FileTool::Read(path);
                return bytes ? String(*bytes) : String();
            })
        .Static("Write", WriteInMode, {static_cast<std::int32_t>(FileMode::Create)})
        .Static(
            "ReadAsync",
            +[](const std::string& path, const std::function<void(String)>& callBack) {
                FileTool::ReadAsync(path,
                                    [callBack](const auto& bytes) { callBack(bytes ? String(*bytes) : String()); });
            })
        .Static("WriteAsync", FileTool::WriteAsync, {nullptr, nullptr})
        .Static("CreateFile", FileTool::CreateFile)
        .Static("CreateDirectory", FileTool::CreateDirectory)
        .Static("CopyFile", FileTool::CopyFile)
        .Static("CopyFolder", FileTool::CopyFolder)
        .Static("GetCopyFileList", ListCopies)
        .Static("CutFile", FileTool::CutFile)
        .Static("CutFolder", FileTool::CutFolder)
        .Static("DeleteFile", FileTool::DeleteFile, {nullptr})
        .Static("DeleteFolder", FileTool::DeleteFolder)
        .Static("CleanDirectory", FileTool::CleanDirectory)
        .Static("Download", DownloadToFile, {nullptr, nullptr, false})
        .Static("Download", DownloadToMemory, {nullptr, nullptr, nullptr})
        .Static("PrivateDownload", PrivateDownload, {nullptr, 0, nullptr})
        .Static("GetDownloadResourceLengthLeft", ProbeDownload, {nullptr})
        .Static("GetFileSizeStr", FileTool::GetFileSizeStr);
    classes.Add<HashTool>("HashTool")
        .Static("CreateMD5", static_cast<std::string (*)(std::string_view)>(HashTool::CreateMD5))
        .Static("CreateMD5",
                static_cast<std::string (*)(std::string_view, std::int32_t, std::int32_t)>(HashTool::CreateMD5))
        .Static("CreateMD5ByFilePath", HashTool::CreateMD5ByFilePath)
        .Static("CreateOrivCRC", static_cast<std::uint32_t (*)(std::string_view)>(HashTool::CreateOrivCRC))
        .Static("CreateOrivCRCByFilePath", HashTool::CreateOrivCRCByFilePath);
    classes.Add<ZipWriter>("ZipWriter")
        .Constructor<const std::string&, int, const std::string&>({""})
        .Method("Close", &ZipWriter::Close);
    classes.Add<ZipTool>("ZipTool")
        .Static("ZipSub", ZipTool::ZipSub, {nullptr, nullptr})
        .Static("UnZip", ZipTool::UnZip, {nullptr, nullptr})
        .Static("UnZipByCoroutine", UnZipOverFrames, {nullptr, nullptr, nullptr})
        .Static("ZipDirectory", ZipTool::ZipDirectory, {"", nullptr, nullptr})
        .Static("GettZipSize", ZipTool::GettZipSize)
        .Static("Compress", ZipTool::Compress)
        .Static("Decompress", ZipTool::Decompress);
}

}  // namespace rail
