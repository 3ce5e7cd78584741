/*
 * Downloads files into a folder so that they survive lost connections and restarts. Resume hands a
 * download to the shared queue, which runs up to four transfers. Each writes a .part file, and its
 * finished callback leads to End, which reconnects, renames the file or notes a failure, and then
 * frees the slot for the next in line. An append-only record file remembers which downloads are
 * open, and the next run rebuilds them from it. The queue's methods that touch its lists expect
 * the caller to hold its lock.
 */
#include "engine/net/background_download.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <set>
#include <utility>

#include "base/error/exception.h"
#include "engine/net/url.h"
#include "engine/net/web_request.h"
#include "engine/net/web_transfer.h"
#include "engine/net/web_transfers.h"
#include "engine/platform/application.h"

namespace rail::engine {

using Download = std::shared_ptr<BackgroundDownload>;

// Runs this session's downloads, a few at a time. All non-constant members are guarded by its lock, also on the
// transfer thread.
class DownloadQueue {
public:
    explicit DownloadQueue(std::string givenFolder) : folder(std::move(givenFolder)) {}

    void Start(Download download);
    void Remove(const BackgroundDownload& download);
    void Clear();

    // The record file has a line for each download that was created (+) or ended (-).
    void Record(char sign, const BackgroundDownload& download) const;
    std::set<std::pair<std::string, std::string>> ReadRecord() const;  // URLs and paths of unfinished downloads
    std::string RecordPath() const { return folder + "/" + std::string(BackgroundDownloads::recordFile); }

    std::string PathOf(const BackgroundDownload& download) const { return folder + "/" + download.path; }
    std::string PartOf(const BackgroundDownload& download) const { return PathOf(download) + ".part"; }

    const std::string folder;
    std::mutex lock;

private:
    static constexpr std::size_t mostRunning = 4;

    void StartWaiting();
    std::uintmax_t PartSize(const BackgroundDownload& download) const;  // 0 without a partial file
    void Begin(BackgroundDownload& download);
    void End(BackgroundDownload& download);

    std::deque<Download> _waiting;
    std::vector<Download> _running;
};

void DownloadQueue::Start(Download download) {
    _waiting.push_back(std::move(download));
    StartWaiting();
}

// The download enters _running before Begin, because a failing Begin calls Remove, which must find
// it there and comes back here for the next one. With six downloads started, four run and two
// wait.
void DownloadQueue::StartWaiting() {
    while (!_waiting.empty() && _running.size() < mostRunning) {
        _running.push_back(std::move(_waiting.front()));
        _waiting.pop_front();
        Begin(*_running.back());
    }
}

std::uintmax_t DownloadQueue::PartSize(const BackgroundDownload& download) const {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(PartOf(download), error);
    return error ? 0 : size;
}

void DownloadQueue::Begin(BackgroundDownload& download) {
    std::shared_ptr<WebTransfer> transfer;
    try {
        transfer = std::make_shared<WebTransfer>(download.url, WebMethod::Get);
    } catch (const std::exception& error) {  // the record file may be damaged
        download._error = error.what();
        download._status = BackgroundDownload::Status::Failed;
        return Remove(download);
    }
    transfer->filePath = PartOf(download);
    transfer->continuesFile = true;
    transfer->stallSeconds = WebRequest::longestSilence;
    download._earlierBytes = PartSize(download);
    // With 500 bytes on disk the request asks for "bytes=500-"; without a partial file it has no
    // range.
    if (download._earlierBytes > 0) {
        transfer->headers.emplace_back("Range", "bytes=" + std::to_string(download._earlierBytes) + "-");
    }
    // The weak pointer keeps the transfer from owning its download. The comparison drops a late
    // call from a transfer that Dispose has detached or a reconnect has replaced.
    transfer->finished = [weak = download.weak_from_this(), own = transfer.get()] {
        // Declared before the guard, so the lock is released while the download still keeps the
        // queue alive.
        const Download ended = weak.lock();
        if (ended == nullptr) return;
        const std::lock_guard guard(ended->_queue->lock);
        if (ended->_transfer.get() == own) ended->_queue->End(*ended);
    };
    download._transfer = transfer;
    transfer->Prepare();
    WebTransfers::Get().Add(std::move(transfer));
}

void DownloadQueue::End(BackgroundDownload& download) {
    // The local pointer keeps the transfer alive for the checks below, while the download already
    // counts as having none.
    const std::shared_ptr<WebTransfer> transfer = std::exchange(download._transfer, nullptr);
    const bool isLost = transfer->Fault() == WebFault::Timeout || transfer->Fault() == WebFault::NotConnected;
    // Started at 500 bytes and lost at 800, the download begins again from 800 and keeps its slot.
    // Still at 500, it fails, which prevents an endless loop against a dead server.
    if (isLost && PartSize(download) > download._earlierBytes) return Begin(download);
    std::error_code error;
    // The rename comes before the status, so Done means that the file has its final name.
    if (transfer->Fault() == WebFault::None) std::filesystem::rename(PartOf(download), PathOf(download), error);
    download._error = error ? "can't rename " + PartOf(download) + ": " + error.message() : transfer->Error();
    download._status = download._error.empty() ? BackgroundDownload::Status::Done : BackgroundDownload::Status::Failed;
    // The range is unsatisfiable, so the partial file belongs to another version.
    if (transfer->Head().Status() == 416) std::filesystem::remove(PartOf(download), error);
    // A failed download stays open in the record and is offered again at the next launch.
    if (download._error.empty()) Record('-', download);
    Remove(download);
}

// Frees the slot and fills it from the waiting ones. This may drop the last reference, so a caller
// that uses the download afterwards must hold its own; here only its address is compared.
void DownloadQueue::Remove(const BackgroundDownload& download) {
    const auto isIt = [&](const Download& other) { return other.get() == &download; };
    std::erase_if(_waiting, isIt);
    std::erase_if(_running, isIt);
    StartWaiting();
}

// Writes no ending to the record, so whatever was open comes back at the next launch.
void DownloadQueue::Clear() {
    _waiting.clear();
    for (const Download& download : _running) download->_transfer->Cancel("the engine is shutting down");
    _running.clear();
}

void DownloadQueue::Record(char sign, const BackgroundDownload& download) const {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    std::ofstream record(RecordPath(), std::ios::app);
    record << sign << download.url << '\t' << download.path << '\n';
}

// Replays the record in order: +A, +B, -A leaves B. As this is a set, two + lines for the same
// pair are closed by one -.
std::set<std::pair<std::string, std::string>> DownloadQueue::ReadRecord() const {
    std::set<std::pair<std::string, std::string>> open;
    std::ifstream record(RecordPath());
    for (std::string line; std::getline(record, line);) {
        const std::size_t tab = line.find('\t');
        if (tab == std::string::npos) continue;  // a line truncated by a crash
        // For a plus sign, u, a tab and p, the tab is at index 2, so the URL is the one character
        // at 1 and the path starts at 3.
        std::pair entry(line.substr(1, tab - 1), line.substr(tab + 1));
        if (line[0] == '+') {
            open.insert(std::move(entry));
        } else {
            open.erase(entry);
        }
    }
    std::error_code error;
    // Nothing is open, so the old lines can go; otherwise the file would keep growing over the
    // runs.
    if (open.empty()) std::filesystem::remove(RecordPath(), error);
    return open;
}

BackgroundDownload::BackgroundDownload(std::shared_ptr<DownloadQueue> queue, std::string givenUrl,
                                       std::string givenPath)
    : url(std::move(givenUrl)), path(std::move(givenPath)), _queue(std::move(queue)) {}

void BackgroundDownload::Resume() {
    const std::lock_guard guard(_queue->lock);
    if (_status == Status::Downloading || _status == Status::Done) return;
    // Set before Start, which may fail at once and write Failed; a later assignment would
    // overwrite that.
    _status = Status::Downloading;
    _error.clear();
    _queue->Start(shared_from_this());
}

void BackgroundDownload::Dispose() {
    const Download self = shared_from_this();  // the queue may hold the last reference
    const std::lock_guard guard(_queue->lock);
    if (_status == Status::Done) return;
    // Detached first, so that the callback of the canceled transfer no longer matches and can't
    // call End.
    if (const auto transfer = std::exchange(_transfer, nullptr)) transfer->Cancel("disposed");
    _status = Status::Waiting;
    std::error_code error;
    std::filesystem::remove(_queue->PartOf(*this), error);
    _queue->Record('-', *this);
    _queue->Remove(*this);
}

BackgroundDownload::Status BackgroundDownload::GetStatus() const {
    const std::lock_guard guard(_queue->lock);
    return _status;
}

float BackgroundDownload::Progress() const {
    const std::lock_guard guard(_queue->lock);
    if (_status == Status::Done) return 1;
    if (_transfer == nullptr) return 0;
    return _transfer->Progress(_earlierBytes);
}

std::string BackgroundDownload::Error() const {
    const std::lock_guard guard(_queue->lock);
    return _error;
}

BackgroundDownloads::BackgroundDownloads() = default;

BackgroundDownloads::~BackgroundDownloads() {
    if (_queue == nullptr) return;
    const std::lock_guard guard(_queue->lock);
    _queue->Clear();
}

const std::shared_ptr<DownloadQueue>& BackgroundDownloads::Queue() {
    // The record is read once, before Create can append to it, so this run's own downloads never
    // appear as unfinished.
    std::call_once(_isReady, [this] {
        _queue = std::make_shared<DownloadQueue>(Application::Get().persistentDataPath);
        for (const auto& [url, path] : _queue->ReadRecord()) {
            _unfinished.push_back(std::make_shared<BackgroundDownload>(_queue, url, path));
        }
    });
    return _queue;
}

std::shared_ptr<BackgroundDownload> BackgroundDownloads::Create(std::string_view url, std::string_view path) {
    RequestUrl(url);  // throws for an invalid URL
    // Normalizing first resolves inner steps back: "a/../b" becomes "b" and passes, while
    // "a/../../b" becomes "../b" and is refused.
    const std::string place = std::filesystem::path(path).lexically_normal().string();
    if (place.empty() || place.starts_with('/') || place.starts_with("..")) {
        throw ArgumentException("a download must stay in the persistent folder: " + std::string(path));
    }
    auto download = std::make_shared<BackgroundDownload>(Queue(), std::string(url), place);
    const std::lock_guard guard(_queue->lock);
    _queue->Record('+', *download);
    return download;
}

std::vector<std::shared_ptr<BackgroundDownload>> BackgroundDownloads::TakeUnfinished() {
    const std::lock_guard guard(Queue()->lock);
    return std::exchange(_unfinished, {});
}

}  // namespace rail::engine
