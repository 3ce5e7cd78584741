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

// A file on its way from the web into the persistent folder. Once resumed it goes on, whether or not
// anyone keeps this object. Any thread may use it.
class BackgroundDownload : public std::enable_shared_from_this<BackgroundDownload> {
public:
    enum class Status : std::uint8_t { Waiting, Downloading, Done, Failed };

    BackgroundDownload(std::shared_ptr<DownloadQueue> queue, std::string givenUrl, std::string givenPath);

    void Resume();   // starts it, or goes on with the part that is there
    void Dispose();  // ends it and deletes its part; a file that is done stays

    Status GetStatus() const;
    float Progress() const;     // 0 to 1
    std::string Error() const;  // "" unless it failed

    const std::string url;
    const std::string path;  // below the persistent folder

private:
    friend class DownloadQueue;

    const std::shared_ptr<DownloadQueue> _queue;
    // Guarded by the queue's lock.
    Status _status = Status::Waiting;
    std::string _error;
    std::shared_ptr<WebTransfer> _transfer;  // while it runs
    std::uint64_t _earlierBytes = 0;         // of the part that the transfer goes on with
};

// Downloads that outlast the run of the program: those that it didn't finish are there at the next start.
class BackgroundDownloads : public Service<BackgroundDownloads> {
public:
    // Where they are written down, in the persistent folder.
    static constexpr std::string_view recordFile = "background_downloads";

    BackgroundDownloads();
    ~BackgroundDownloads();

    // Waits to be resumed. The path is below the persistent folder; missing folders are made.
    std::shared_ptr<BackgroundDownload> Create(std::string_view url, std::string_view path);
    // Those of earlier runs that were neither done nor disposed. Whoever takes them decides what becomes of them.
    std::vector<std::shared_ptr<BackgroundDownload>> TakeLeftOvers();

private:
    const std::shared_ptr<DownloadQueue>& Queue();  // made at first use

    std::once_flag _isReady;
    std::shared_ptr<DownloadQueue> _queue;
    std::vector<std::shared_ptr<BackgroundDownload>> _leftOvers;
};

}  // namespace rail::engine
