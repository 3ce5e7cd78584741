#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "engine/time/service.h"

namespace rail::engine {

class DownloadQueue;
class WebTransfer;

// A download into the persistent folder. Once resumed, it continues even if nobody holds this object. It reconnects
// after a lost connection, unless that one had brought no data. Thread-safe.
class BackgroundDownload : public std::enable_shared_from_this<BackgroundDownload> {
public:
    enum class Status : std::uint8_t { Waiting, Downloading, Done, Failed };

    BackgroundDownload(std::shared_ptr<DownloadQueue> queue, std::string givenUrl, std::string givenPath);

    void Resume();   // starts, or continues a partial file
    void Dispose();  // cancels and deletes the partial file; a finished file is kept

    Status GetStatus() const;
    float Progress() const;     // 0 to 1
    std::string Error() const;  // empty unless it failed

    const std::string url;
    const std::string path;  // relative to the persistent folder

private:
    friend class DownloadQueue;

    const std::shared_ptr<DownloadQueue> _queue;
    // Guarded by the queue's lock.
    Status _status = Status::Waiting;
    std::string _error;
    std::shared_ptr<WebTransfer> _transfer;  // set while running
    std::uint64_t _earlierBytes = 0;         // size of the partial file when the transfer started
};

// Downloads that survive a restart: unfinished ones are available again at the next launch.
class BackgroundDownloads : public Service<BackgroundDownloads> {
public:
    // The list of unfinished downloads, in the persistent folder.
    static constexpr std::string_view recordFile = "background_downloads";

    BackgroundDownloads();
    ~BackgroundDownloads();

    // Creates a download that starts on `Resume`. `path` is relative to the persistent folder; missing folders are
    // created.
    std::shared_ptr<BackgroundDownload> Create(std::string_view url, std::string_view path);
    // Returns the unfinished downloads of earlier runs. The caller resumes or disposes of them.
    std::vector<std::shared_ptr<BackgroundDownload>> TakeUnfinished();

private:
    const std::shared_ptr<DownloadQueue>& Queue();  // created on first use

    std::once_flag _isReady;
    std::shared_ptr<DownloadQueue> _queue;
    std::vector<std::shared_ptr<BackgroundDownload>> _unfinished;
};

}  // namespace rail::engine
