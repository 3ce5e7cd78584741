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

// Whole files and folders. Paths are full ones and may be written with either slash; copies go into a
// folder under their own names. What the machine refuses throws, with the path and its reason.
class FileTool {
public:
    using Bytes = std::string;

    struct FileCopyVO {
        std::string sourceFilePath;
        std::string destFolderPath;
    };

    static std::optional<Bytes> Read(const std::string& path);  // none for a missing file
    // The callbacks run on the main thread.
    static void ReadAsync(const std::string& path, std::function<void(std::optional<Bytes> bytes)> callBack);
    static void WriteAsync(const std::string& path, Bytes bytes, std::function<void()> callBack = {});
    static void CreateFile(const std::string& path) { Write(path, "", FileMode::Create); }
    // Makes the folder when it is missing. With `Create` the path holds the old file or the whole new one.
    static void Write(const std::string& path, std::string_view bytes, FileMode mode = FileMode::Create);
    static void CreateDirectory(const std::string& path);

    static void CopyFile(const std::string& iSourcePath, const std::string& iDestPath);
    // Leaves out what belongs to the tools: ".meta" and ".manifest" files and ".idea" folders.
    static void CopyFolder(const std::string& iSourcePath, const std::string& iDestPath);
    static void GetCopyFileList(const std::string& iSourcePath, const std::string& iDestPath,
                                std::vector<FileCopyVO>& tList);
    static void CutFile(const std::string& iSourcePath, const std::string& iDestPath);
    static void CutFolder(const std::string& iSourcePath, const std::string& iDestPath);  // keeps what isn't copied

    static void DeleteFile(const std::string& iSourcePath,
                           const std::function<void()>& callback = {});  // if it was there
    static void DeleteFolder(const std::string& iSourcePath);
    static void CleanDirectory(const std::string& dir);

    static std::string GetFileSizeStr(std::uint64_t length);  // "0.95MB"

    // Downloads, see file_download.cpp. Each calls one of its callbacks once, or none after an abort; any may
    // be missing. Sizes are in bytes, progress goes from 0 to 1, an empty or zero check value means "no check".
    using Progress = std::function<void(float progress)>;
    using SizedProgress = std::function<void(float progress, std::uint64_t received)>;
    using BytesCallback = std::function<void(const Bytes& bytes)>;
    using FailCode = std::function<void(std::string_view code)>;

    // Into a file, which a failed download leaves for the next one to continue.
    static engine::Routine Download(std::string path, std::string writePath, std::function<void()> sucessCallBack,
                                    std::function<void()> failCallBack, std::uint32_t crc, SizedProgress setProgress,
                                    bool isContinueDownload);
    static engine::Routine Download(std::string path, std::string writePath, std::function<void()> sucessCallBack,
                                    std::function<void()> failCallBack, std::string md5, SizedProgress setProgress,
                                    bool isContinueDownload);
    static engine::Routine Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack,
                                    std::uint32_t crc, Progress setProgress);
    // Through the signed address of the content server.
    static engine::Routine Download(std::string path, BytesCallback sucessCallBack, FailCode failCallBack,
                                    std::string md5, Progress setProgress);
    static engine::Routine PrivateDownload(
        std::string path, std::function<void(const std::string& path, const Bytes& bytes)> sucessCallBack,
        std::function<void()> failCallBack, std::uint32_t crc,
        std::function<void(const std::string& path, float progress)> setProgress);
    static engine::Routine GetDownloadResourceLengthLeft(
        std::string path, std::string writePath,
        std::function<void(std::uint64_t total, std::uint64_t left)> successCallback,
        std::function<void()> failCallback);

    static inline bool isDownloadAbort = false;  // ends all that are under way
};

}  // namespace rail
