#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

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
    // Makes the folder when it is missing.
    static void Write(const std::string& path, std::string_view bytes, FileMode mode = FileMode::Create);
    static void CreateDirectory(const std::string& path);

    static void CopyFile(const std::string& iSourcePath, const std::string& iDestPath);
    // Leaves out what belongs to the tools: ".meta" and ".manifest" files and ".idea" folders.
    static void CopyFolder(const std::string& iSourcePath, const std::string& iDestPath);
    static void GetCopyFileList(const std::string& iSourcePath, const std::string& iDestPath,
                                std::vector<FileCopyVO>& tList);
    static void CutFile(const std::string& iSourcePath, const std::string& iDestPath);
    static void CutFolder(const std::string& iSourcePath, const std::string& iDestPath);  // keeps what isn't copied

    static void DeleteFile(const std::string& iSourcePath, const std::function<void()>& callback = {});  // if it was there
    static void DeleteFolder(const std::string& iSourcePath);
    static void CleanDirectory(const std::string& dir);

    static std::string GetFileSizeStr(std::uint64_t length);  // "0.95MB"
};

}  // namespace rail
