#include "online/download/resumable_download.h"

#include <fcntl.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <filesystem>
#include <mutex>

#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/files/hash_tool.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "engine/net/http_client.h"
#include "engine/net/web_request.h"
#include "engine/platform/files.h"
#include "engine/platform/open_file.h"
#include "engine/time/background_threads.h"
#include "framework/io/relative_path.h"

namespace rail::online {

namespace {

using Resumable = MultiThreadAndContinueDowload;

struct ListedFile {
    std::string url;
    std::string path;
    std::string md5;
    std::int64_t size;
    std::int64_t startPos = 0;  // the bytes already on disk
};

// One call of `DowloadRes`, shared with its threads.
class ResumableRun {
public:
    ResumableRun(const std::string& remoteURL, const std::string& localPath, std::string_view list) {
        for (const std::string_view line : Lines(list)) {
            const std::vector<std::string_view> fields = Split(line, "#");
            if (fields.size() < 3 || !StaysInFolder(fields[0])) {
                throw FormatException(Format("\"{0}\" isn't a relative path, a digest and a size", line));
            }
            Plan({.url = Format("{0}/{1}", remoteURL, fields[0]),
                  .path = Format("{0}/{1}", localPath, fields[0]),
                  .md5 = std::string(fields[1]),
                  .size = Parse<std::int64_t>(fields[2])});
        }
        filesLeft = _files.size();
        clients.resize(std::min(_files.size(), static_cast<std::size_t>(std::clamp(Resumable::threadMaxCount, 1, 64))));
    }

    void Work(engine::HttpClient& client) {
        std::vector<char> buffer(1 << 20);
        for (std::size_t index; !_isCanceled && (index = _next++) < _files.size();) {
            ListedFile& file = _files[index];
            try {
                // A wrong digest after resuming may mean that the file began with an older version: fetch it anew.
                const bool isResumed = file.startPos > 0;
                if (!Fetch(client, file, buffer) && !(isResumed && Fetch(client, file, buffer))) {
                    throw Exception("it doesn't have the listed digest");
                }
                --filesLeft;
            } catch (const std::exception& failure) {
                if (!_isCanceled) Fail(Format("{0} isn't downloaded: {1}", file.url, failure.what()));
            }
        }
    }

    void Cancel() {
        _isCanceled = true;
        for (engine::HttpClient& client : clients) client.Cancel();
    }

    String Error() const {
        const std::lock_guard guard(_lock);
        return _error;
    }

    std::int64_t totalSize = 0;
    std::atomic<std::int64_t> downloadedSize = 0;
    std::atomic<std::size_t> filesLeft = 0;
    std::deque<engine::HttpClient> clients;  // one for each thread

private:
    void Plan(ListedFile file) {
        totalSize += file.size;
        if (std::filesystem::is_regular_file(file.path)) {
            const auto length = static_cast<std::int64_t>(std::filesystem::file_size(file.path));
            const bool isWhole = Resumable::GetMD5Value(file.path) == file.md5;
            if (isWhole || length < file.size) downloadedSize += file.startPos = length;
            if (isWhole) return;
        }
        _files.push_back(std::move(file));
    }

    void StartOver(ListedFile& file) { downloadedSize -= std::exchange(file.startPos, 0); }

    // Returns whether the file is whole. Otherwise the next call fetches it from the start.
    bool Fetch(engine::HttpClient& client, ListedFile& file, std::span<char> buffer) {
        client.Open({.url = file.url,
                     .firstByte = file.startPos,
                     .answerTimeout = std::chrono::seconds(5),
                     .readTimeout = std::chrono::seconds(2)});
        const std::string range = client.Header("Content-Range").value_or("");
        if (client.Status() != 206 || !range.starts_with(Format("bytes {0}-", file.startPos))) StartOver(file);

        std::filesystem::create_directories(std::filesystem::path(file.path).parent_path());
        engine::OpenFile output(file.path, O_WRONLY | O_CREAT | (file.startPos > 0 ? O_APPEND : O_TRUNC));
        for (std::size_t count; file.startPos <= file.size && (count = client.Read(buffer)) > 0;) {
            if (!output.Write({buffer.data(), count})) throw Exception("can't write " + file.path);
            file.startPos += static_cast<std::int64_t>(count);
            downloadedSize += static_cast<std::int64_t>(count);
        }
        if (output.Close() && Resumable::GetMD5Value(file.path) == file.md5) return true;
        StartOver(file);
        std::filesystem::remove(file.path);
        return false;
    }

    void Fail(const std::string& text) {
        engine::Log::Error(text);
        const std::lock_guard guard(_lock);
        _error = text;
    }

    std::vector<ListedFile> _files;
    std::atomic<std::size_t> _next = 0;
    std::atomic<bool> _isCanceled = false;
    mutable std::mutex _lock;
    String _error;
};

struct CurrentResumableRun {
    ~CurrentResumableRun() {
        if (run != nullptr) run->Cancel();
    }

    std::shared_ptr<ResumableRun> run;
};

const ResumableRun* FindResumableRun() { return OneInstance<CurrentResumableRun>::Get().run.get(); }

}  // namespace

void Resumable::DowloadRes(const std::string& remoteURL, const std::string& localPath, const std::string& listFile) {
    Destory();
    const auto run = std::make_shared<ResumableRun>(remoteURL, localPath, engine::Files::Read(listFile));
    OneInstance<CurrentResumableRun>::Get().run = run;
    for (engine::HttpClient& client : run->clients) {
        engine::BackgroundThreads::Get().Start("ResumableDownload", engine::ThreadPriority::Normal,
                                               [run, &client](engine::BackgroundThread&) { run->Work(client); });
    }
}

void Resumable::Destory() {
    if (const auto run = std::exchange(OneInstance<CurrentResumableRun>::Get().run, nullptr)) run->Cancel();
}

std::int64_t Resumable::currentDowloadedSize() {
    return FindResumableRun() ? FindResumableRun()->downloadedSize.load() : 0;
}

std::int64_t Resumable::totalSize() { return FindResumableRun() ? FindResumableRun()->totalSize : 0; }

bool Resumable::isDownloadFinish() { return FindResumableRun() && FindResumableRun()->filesLeft == 0; }

String Resumable::error() { return FindResumableRun() ? FindResumableRun()->Error() : String(); }

std::string Resumable::GetMD5Value(const std::string& path) {
    try {
        return ToLowerAscii(HashTool::CreateMD5ByFilePath(path));
    } catch (const Exception& failure) {
        throw Exception("md5file() fail, error:" + failure.Message());
    }
}

engine::Routine Resumable::DownloadFile(std::string url, TextCallback onSuccess, TextCallback onFailure) {
    engine::WebRequest request(url);
    request.SetStallTimeout(engine::WebRequest::longestSilence);
    request.Send();
    co_await request;
    if (request.IsHttpError() || request.IsNetworkError()) {
        if (onFailure) onFailure(request.Error());
    } else if (onSuccess) {
        onSuccess(request.Body());
    }
}

}  // namespace rail::online
