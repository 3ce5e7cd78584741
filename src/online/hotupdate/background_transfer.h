#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/net/background_download.h"
#include "engine/time/background_threads.h"
#include "online/download/download_info.h"

namespace rail {
class HotfixSetting;
}

namespace rail::online {

// One file of a background download.
class BackgroundDownloadInfo {
public:
    enum class Outcome : std::int32_t { HeldBack = -4, CheckFailed, NotMoved, NotExtracted, Done };
    // Where a good copy is already. `Parked` is at the save path too, but waits at the download path while the archive
    // that would overwrite it is extracted.
    enum class Copy : std::uint8_t { None, SavePath, DownloadPath, Parked };

    static inline bool UseFileCheck = true;

    // A size or checksum below 1 and an empty digest aren't compared.
    static bool CheckLocalResExists(const std::string& path, const String& remoteMD5, std::int64_t remoteCRC,
                                    std::int64_t size, bool useMD5);

    explicit BackgroundDownloadInfo(DownloadTarget target);
    Outcome StartProcess(const std::string& patchFolder);  // checks the file and puts it in place
    std::int64_t GetDownloadedSizeByte() const;
    std::string ToString() const;

    const DownloadTarget Info;
    Copy copy = Copy::None;
    std::shared_ptr<engine::BackgroundDownload> BDownload;
    bool isProcessDone = false;

private:
    enum class Check : bool { WithoutMd5, Full };
    bool IsGoodAt(const String& path, Check check) const;
    Outcome PutInPlace(const std::string& patchFolder) const;
};

// Hands files to the platform's download service, and puts them in place as they arrive: packages before patches. It is
// shared between the main thread and the thread that calls `Run`.
class BackgroundTransfer {
public:
    struct Failure {
        std::string message;
        std::string serviceError;                                // if the download failed
        std::optional<BackgroundDownloadInfo::Outcome> outcome;  // if checking or installing the file failed
    };

    struct Progress {
        std::int64_t size = 0;
        std::int64_t count = 0;
    };

    explicit BackgroundTransfer(const DownloadTargets& targets);
    void Run(engine::BackgroundThread& thread);

    bool HasWork() const;
    Progress Total() const { return _total; }  // of the files that aren't there yet
    Progress Downloaded() const;
    bool IsOver() const { return _isOver; }
    const std::optional<Failure>& Result() const { return _failure; }  // once it is over
    std::string StringUnfinishedPackageRes() const;
    std::int32_t GetUnfinishedPackageResNum() const;
    std::int32_t GetDownloadingPackageResCount() const;

private:
    void StartDownloads();
    enum class FileKind : bool { Patch, Package };
    bool ProcessArrived(FileKind kind);
    void CleanUp();

    const std::shared_ptr<const HotfixSetting> _server;  // a copy, for the thread
    const std::string _persistentFolder;
    Progress _total;
    mutable std::mutex _lock;  // for writing `BDownload` and `isProcessDone`, and reading them on the main thread
    std::vector<BackgroundDownloadInfo> _files;
    std::optional<Failure> _failure;
    std::atomic<bool> _isOver = false;
};

}  // namespace rail::online
