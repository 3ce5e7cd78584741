#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/text/string.h"
#include "engine/time/routine.h"

namespace rail::online {

// A downloader for scripts, separate from the hot update's. It brings a folder up to date with a list file, whose lines
// are "path#md5#size", and resumes partial files. Poll the counters for its progress.
class MultiThreadAndContinueDowload {
public:
    static inline std::int32_t threadMaxCount = 5;

    // Replaces a running download. Throws, starting nothing, for a malformed line or a path that leaves the folder.
    static void DowloadRes(const std::string& remoteURL, const std::string& localPath, const std::string& listFile);
    static void Destory();

    static std::int64_t currentDowloadedSize();
    static std::int64_t totalSize();
    static bool isDownloadFinish();  // every file has arrived with the right digest
    static String error();           // null unless a file has failed; the download won't finish then

    static std::string GetMD5Value(const std::string& path);  // in lower case

    using TextCallback = std::function<void(String text)>;
    static engine::Routine DownloadFile(std::string url, TextCallback onSuccess, TextCallback onFailure);
};

}  // namespace rail::online
