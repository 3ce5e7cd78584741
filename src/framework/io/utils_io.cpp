/*
 * Hashes, writes, measures, deletes and moves files for the rest of the program. Unusable input
 * gives false, zero or null, whereas errors from std::filesystem mostly surface as exceptions. The
 * hash functions also report the size, so that callers can compare both.
 */
#include "framework/io/utils_io.h"

#include <filesystem>
#include <ostream>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/hash_tool.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/platform/mapped_file.h"
#include "framework/io/utils_md5.h"

namespace rail {

namespace fs = std::filesystem;
using engine::Log;

const std::string& UtilsIo::AppRootDir() { return engine::Application::Get().dataPath; }

void UtilsIo::Init() {
    // C++ runs the initializer of a local static once, even if several threads arrive together.
    static const bool isDone = [] {
        Log::Info("UtilsIo::Init():AppRootDir:" + AppRootDir());
        return true;
    }();
    static_cast<void>(isDone);
}

String UtilsIo::GenerateMd5OfFile(const std::string& iFilePath, std::int64_t& oFileSize) {
    // Set before the check, so a missing file gives size 0 along with the null digest.
    oFileSize = GetFileSize(iFilePath);
    if (fs::is_regular_file(iFilePath)) return GenerateMd5OfFile(engine::MappedFile(iFilePath).Bytes());
    Log::Error("UtilsIo::GenerateMd5OfFile():File not exist!(Path:" + iFilePath + ")");
    return nullptr;
}

String UtilsIo::GenerateMd5OfFile(std::string_view iData) {
    const String digest = UtilsMd5::EncodeMd5(iData);
    if (digest.IsNull()) {
        Log::Error("UtilsIo::GenerateMd5OfFile():Data is null or empty!)");
    } else {
        Log::Info("UtilsIo::GenerateMd5OfFile():Md5:" + digest.Str());
    }
    return digest;
}

std::uint32_t UtilsIo::GenerateCRC(std::string_view iInput, std::int64_t& oDataSize) {
    oDataSize = std::ssize(iInput);
    return HashTool::CreateOrivCRC(iInput);
}

std::uint32_t UtilsIo::GenerateCRCByFile(const std::string& iFilePath, std::int64_t& oFileSize) {
    const std::uint32_t sum = HashTool::CreateOrivCRCByFilePath(iFilePath);
    // Measured separately from the sum, so the two belong together only if the file doesn't change
    // meanwhile.
    oFileSize = GetFileSize(iFilePath);
    return sum;
}

bool UtilsIo::WriteToFile(std::ostream& iFs, std::string_view iBytes, bool iFlush) {
    iFs.write(iBytes.data(), std::ssize(iBytes));
    if (iFlush) iFs.flush();
    // Without a flush, true means only that the stream took the bytes; a later flush can still
    // fail. An earlier error on the stream also gives false.
    return iFs.good();
}

bool UtilsIo::WriteTxtFile(const std::string& iFile, std::string_view iContent) {
    // Empty content is refused, so it can't blank an existing file.
    if (iFile.empty() || iContent.empty()) return false;
    engine::Files::Write(iFile, iContent);
    return true;
}

bool UtilsIo::DeleteFile(const std::string& iFile) {
    // Folders are skipped because fs::remove would delete an empty one. A missing file is no
    // error, but a failed deletion throws.
    if (!iFile.empty() && !fs::is_directory(iFile)) fs::remove(iFile);
    return true;
}

std::int64_t UtilsIo::GetFileSize(const std::string& iFilePath) {
    // 0 can mean an empty file, a missing one or a folder.
    return fs::is_regular_file(iFilePath) ? static_cast<std::int64_t>(fs::file_size(iFilePath)) : 0;
}

bool UtilsIo::MoveFile(const std::string& iSrcFile, const std::string& iDstFile, bool iForce) {
    if (iDstFile.empty() || !fs::is_regular_file(iSrcFile)) return false;
    // The source stays where it is in this case, although the result is true.
    if (!iForce && fs::exists(iDstFile)) return true;
    // A folder equal to the target is not created, since it would occupy the file's own path.
    if (const String dir = GetFileDirByPath(iDstFile); dir != iDstFile && !CheckAndCreateDirByFullDir(dir.Str())) {
        Log::Error(Format("MoveFile():UtilsIo.CheckAndCreateDirByFullDir() Failed!(Dir:{0} File:{1})", dir, iDstFile));
        return false;
    }
    std::error_code error;
    // Takes an error code because a move between file systems is expected to fail here and is
    // handled below.
    fs::rename(iSrcFile, iDstFile, error);
    if (error == std::errc::cross_device_link) {
        // Copy next to the target and rename, so that it appears atomically.
        const std::string arriving = iDstFile + ".new";
        // Overwriting clears a ".new" file left by an interrupted move.
        fs::copy_file(iSrcFile, arriving, fs::copy_options::overwrite_existing);
        fs::rename(arriving, iDstFile);
        // The source goes last, so a copy or rename that throws doesn't lose it.
        fs::remove(iSrcFile);
    } else if (error) {
        throw Exception(Format("can't move {0} to {1}: {2}", iSrcFile, iDstFile, error.message()));
    }
    return true;
}

}  // namespace rail
