#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

namespace engine {
class Routine;
}

enum class FileMode : std::int32_t { CreateNew = 1, Create, Open, OpenOrCreate, Truncate, Append };

// A download into memory fails when it exceeds one of these.
struct DownloadLimit {
    std::int64_t bytes = 64 << 20;
    int seconds = 3000;
};

// Operations on whole files and folders. Paths are absolute and may use either slash. A copy keeps its name in the
// destination folder. I/O errors throw, with the path and the reason.
class FileTool {
public:
    using Bytes = std::string;

    struct FileCopyVO {
        std::string sourceFilePath;
        std::string destFolderPath;
    };

    static std::optional<Bytes> Read(const std::string& path);  // nullopt for a missing file
    // The callbacks run on the main thread. A file that can't be read gives nullopt, and an error in the log.
    static void ReadAsync(const std::string& path, std::function<void(std::optional<Bytes> bytes)> callBack);
    static void WriteAsync(const std::string& path, Bytes bytes, std::function<void()> callBack = {},
                           std::function<void(const std::string& reason)> failCallBack = {});
    static void CreateFile(const std::string& path) { Write(path, "", FileMode::Create); }
    // Creates the folder if needed. With `Create` the file is replaced atomically.
    static void Write(const std::string& path, std::string_view bytes, FileMode mode = FileMode::Create);
    static void CreateDirectory(const std::string& path);

    static void CopyFile(const std::string& iSourcePath, const std::string& iDestPath);
    // Skips tool files: ".meta", ".manifest" and ".idea" folders.
    static void CopyFolder(const std::string& iSourcePath, const std::string& iDestPath);
    static void GetCopyFileList(const std::string& iSourcePath, const std::string& iDestPath,
                                std::vector<FileCopyVO>& tList);
    static void CutFile(const std::string& iSourcePath, const std::string& iDestPath);
    // Leaves skipped files in place.
    static void CutFolder(const std::string& iSourcePath, const std::string& iDestPath);

    static void DeleteFile(const std::string& iSourcePath,
                           const std::function<void()>& callback = {});  // called if the file existed
    static void DeleteFolder(const std::string& iSourcePath);
    static void CleanDirectory(const std::string& dir);

    static std::string GetFileSizeStr(std::uint64_t length);  // "0.95MB"

    // Downloads (file_download.cpp). Each calls exactly one of its result callbacks, or neither if aborted; any
    // callback may be null. Sizes are in bytes and progress is 0 to 1. An empty or zero checksum disables the check.
    using Progress = std::function<void(float progress)>;
    using SizedProgress = std::function<void(float progress, std::uint64_t received)>;
    using BytesCallback = std::function<void(const Bytes& bytes)>;
    using FailCode = std::function<void(std::string_view code)>;

    // Downloads to a file. A failed download keeps the partial file so that the next one can resume.
    static engine::Routine Download(std::string path, std::string writePath, std::function<void()> sucessCallBack,
                                    std::function<void()> failCallBack, std::uint32_t crc, SizedProgress setProgress,
                                    bool isContinueDownload);
    static engine::Routine Download(std::string path, std::string writePath, std::function<void()> sucessCallBack,
                                    std::function<void()> failCallBack, std::string md5, SizedProgress setProgress,
                                    bool isContinueDownload);
    static engine::Routine Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack,
                                    std::uint32_t crc, Progress setProgress, DownloadLimit limit = {});
    static engine::Routine Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack,
                                    DownloadLimit limit);  // without a checksum
    // Uses the content server's signed URL.
    static engine::Routine Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack,
                                    std::string md5, Progress setProgress = {}, DownloadLimit limit = {});
    static engine::Routine PrivateDownload(
        std::string path, std::function<void(const std::string& path, const Bytes& bytes)> sucessCallBack,
        std::function<void()> failCallBack, std::uint32_t crc,
        std::function<void(const std::string& path, float progress)> setProgress);
    static engine::Routine GetDownloadResourceLengthLeft(
        std::string path, std::string writePath,
        std::function<void(std::uint64_t total, std::uint64_t left)> successCallback,
        std::function<void()> failCallback);

    static inline bool isDownloadAbort = false;  // aborts all running downloads
};

}  // namespace rail
