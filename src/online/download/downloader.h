#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "base/object/shared.h"
#include "framework/threading/threader.h"
#include "online/download/download_info.h"

namespace rail {
class HotfixSetting;
}

namespace rail::engine {
class HttpClient;
class OpenFile;
}  // namespace rail::engine

namespace rail::online {

// A worker that downloads one chain after the other on its own thread. Each attempt fetches the whole file into a
// temporary one and checks it; only then does it replace the final file.
class Downloader final : public Threader {
public:
    // Both are called on the worker's thread. The first returns the next chain, or null.
    using DownloaderCompleted = std::function<DownloadTarget(DownloadState, Downloader&, const std::string& message)>;
    using DownloaderProgress = std::function<void(const DownloadInfo&, std::int64_t downloaded, std::int64_t total)>;

    // What a worker needs of the settings. It is a copy, because the worker may outlive them.
    struct Context {
        std::shared_ptr<const HotfixSetting> server;
        bool logs = false;
    };

    static constexpr std::int32_t BufferSize = 0x80000;
    // The pace, in milliseconds. The pauses between files and chunks leave the game room to run.
    static inline std::int32_t DefaultSleepInterruptMS = 100;
    static inline std::int32_t MIN_READ_INTERVAL = 10, MAX_READ_INTERVAL = 100;
    static constexpr std::int32_t TARGET_THREAD_SPEED_B = 0x1900000;
    static inline std::int32_t HeartBeatTimeoutMS = 5000;  // without data

    Downloader(std::int32_t index, const DownloadSettings& settings, DownloaderCompleted completed,
               DownloaderProgress progress);
    ~Downloader() override;

    bool Start(const DownloadTarget& target, Context context);  // refuses an invalid target, or while busy
    // These interrupt a transfer or a pause at once. None waits for the thread.
    void Cancel() override;
    void Stop() override;
    void Abort() override { Stop(); }

    bool IsBusy() const { return _isBusy; }  // until its thread has stopped touching files
    DownloadState State() const { return _state; }
    DownloadTarget Target() const;  // the current or last one
    String GetThreaderName() const override;

    const std::int32_t Index;

private:
    bool CurExecute() override;
    bool NextExecute(bool iSucceed) override;
    void OnFinished() override { _isBusy = false; }

    void ResetTarget(const DownloadTarget& target);
    DownloadState WriteToFileStream();
    void Transfer(const std::string& url);
    void DownloadFileStreamByHttp(engine::HttpClient& client, const engine::OpenFile& file);
    std::size_t ReadChunk(engine::HttpClient& client);
    void Check(const std::string& url);
    void PutInPlace(const std::string& url);
    void GiveUp(DownloadState state, std::string_view description, std::string_view tag) {
        DoFailed(state, description, tag, true);
    }
    void DoFailed(DownloadState state, std::string_view description, std::string_view tag, bool isFatal = false);
    void FailWith(const Exception& error);
    void FailIfHalted();

    bool IsHalted() const { return _canceled || _interrupted; }
    bool Has(std::int32_t option) const { return (_settings.options & option) != 0; }
    bool BreaksAtFiles(std::string_view point, const std::string& url) const;
    void Wait(std::chrono::milliseconds time);
    void Wake();
    template <class... A>
    void Echo(std::string_view pattern, const A&... arguments) const;

    const DownloadSettings _settings;
    const std::int32_t _retryMaxNum;
    const DownloaderCompleted _completed;
    const DownloaderProgress _progress;
    std::atomic<bool> _isBusy = false;
    std::atomic<DownloadState> _state = DownloadState::Ok;

    // Others read these two under the lock. The worker's thread doesn't need it for that.
    mutable std::mutex _lock;
    std::condition_variable _wake;
    DownloadTarget _target;
    std::unique_ptr<engine::HttpClient> _client;

    Context _context;
    Stopwatch _attemptWatch;
    std::int32_t _retryCount = 0;  // attempts left
    bool _isServerSilent = false;  // as of the last request
    std::int64_t _downloadedSize = 0;
    std::string _lastFailMessageBuffer;
    std::vector<char> _buffer;
};

}  // namespace rail::online
