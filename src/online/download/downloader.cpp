#include "online/download/downloader.h"

#include <fcntl.h>

#include <algorithm>
#include <filesystem>
#include <system_error>

#include "base/text/format.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"
#include "engine/log/log.h"
#include "engine/net/http_client.h"
#include "engine/net/web_request.h"
#include "engine/platform/open_file.h"
#include "framework/io/utils_io.h"
#include "framework/utils/utils_math.h"
#include "framework/utils/utils_time.h"
#include "online/download/local_file.h"
#include "resources/archives/utils_jab.h"

namespace rail::online {

using engine::Log;
using engine::WebFault;
using std::chrono::milliseconds;

namespace {

constexpr std::string_view attemptTag = "WriteToFileStream";

DownloadState StateOfError(const Exception& error) {
    const auto* web = dynamic_cast<const engine::WebException*>(&error);
    if (web == nullptr) return DownloadState::Exception;
    if (web->Fault() == WebFault::NotConnected) return DownloadState::NetworkConnectFailed;
    return web->Fault() == WebFault::Timeout ? DownloadState::NetworkConnectTimeout : DownloadState::WebException;
}

[[noreturn]] void ThrowWriteError(const String& path) {
    throw Exception(Format("can't write {0}: {1}", path, std::generic_category().message(errno)));
}

}  // namespace

template <class... A>
void Downloader::Echo(std::string_view pattern, const A&... arguments) const {
    if (_context.logs) Log::Info(Format(pattern, Index, arguments...));
}

Downloader::Downloader(std::int32_t index, const DownloadSettings& settings, DownloaderCompleted completed,
                       DownloaderProgress progress)
    : Index(index),
      _settings(settings),
      _retryMaxNum(Has(DownloadOptions::Retry) ? std::max(1, settings.retry) : 1),
      _completed(std::move(completed)),
      _progress(std::move(progress)) {
    _sleepInterrupt = milliseconds(DefaultSleepInterruptMS);
    Init();
    BreaksAt("Downloader", "afterCtor", this);
}

Downloader::~Downloader() = default;

bool Downloader::Start(const DownloadTarget& target, Context context) {
    if (IsBusy()) {
        Log::Error(Format("ResetTarget():The downloader is still running!(Idx:{0})", Index));
        return false;
    }
    if (target == nullptr || !target->Valid()) {
        Log::Error("ResetTarget():The target info is null or invalid!");
        GiveUp(DownloadState::Failed, target == nullptr ? String() : target->url, "Start");
        return false;
    }
    _context = std::move(context);
    ResetTarget(target);
    {
        const std::lock_guard guard(_lock);
        if (_client == nullptr || IsHalted()) _client = std::make_unique<engine::HttpClient>();
        _stopped = _paused = _canceled = false;
    }
    Echo("Start():Idx:{0} Target:{1} Url:{2}", target->fileName, target->url);
    _isBusy = true;
    Execute();
    return true;
}

void Downloader::Cancel() {
    Threader::Cancel();
    Wake();
}

void Downloader::Stop() {
    Threader::Stop();
    Wake();
}

DownloadTarget Downloader::Target() const {
    const std::lock_guard guard(_lock);
    return _target;
}

String Downloader::GetThreaderName() const { return Format("Downloader_{0}", Index); }

bool Downloader::CurExecute() {
    Echo("Idx:{0} CurExecute():Url:{1}", _target->url);
    while (!IsHalted()) {
        _attemptWatch.Restart();
        _downloadedSize = 0;
        _state = DownloadState::Ok;
        _state = WriteToFileStream();
        if (_state == DownloadState::Ok) {
            _progress(*_target, _target->size, _target->size);  // also if no byte had to be read
            _target->SetCostTime(_attemptWatch.ElapsedMilliseconds());
            return true;
        }
        Log::Error(Format("CurExecute():Idx:{0} Target:{1} Retry:{2}/{3} State:{4} Desc:", Index, _target->fileName,
                          _retryCount, _retryMaxNum, State()));
        if (IsHalted()) break;
        if (--_retryCount < 1) {
            GiveUp(DownloadState::AllRetryFail, "全部重试用完:" + _lastFailMessageBuffer, "CurExecute");
            break;
        }
        Wait(std::chrono::seconds(_settings.retryInterval));
    }
    return false;
}

bool Downloader::NextExecute(bool iSucceed) {
    if (!iSucceed || IsHalted()) return false;
    _target->SetDownloaded(true);
    DownloadTarget next = _target->FirstPatch();
    if (next == nullptr || !next->Valid()) next = _completed(DownloadState::Ok, *this, "");
    if (next == nullptr || !next->Valid()) return false;
    ResetTarget(next);
    return true;
}

void Downloader::ResetTarget(const DownloadTarget& target) {
    target->SetDownloading(true);
    _state = DownloadState::Ok;
    _retryCount = _retryMaxNum;
    const std::lock_guard guard(_lock);
    _target = target;
}

// One attempt.
DownloadState Downloader::WriteToFileStream() {
    if (BreaksAtFiles("beforeWriteToFileStream", _target->url.Str())) return SuppliedByPatch<DownloadState>();
    std::string url;
    bool isTransferred = false;
    try {
        url = _context.server->GetAuthURL(_target->url.Str());
        Transfer(url);
        isTransferred = _state == DownloadState::Ok;
        if (isTransferred) Check(url);
        if (_state == DownloadState::Ok) {
            PutInPlace(url);
            return _state;
        }
    } catch (const Exception& error) {
        FailWith(error);
    } catch (const std::exception& error) {
        FailWith(Exception(error.what()));
    }
    if (BreaksAtFiles(isTransferred ? "onDownloadStateFail1" : "onDownloadStateFail2", url)) return _state;
    if (!TryDeleteFile(_target->downloadPath.Str())) {
        Log::Error(
            Format(isTransferred ? "删除文件失败!(File:{0})" : "删除残存文件失败!(File:{0})", _target->downloadPath));
    }
    return _state;
}

void Downloader::Transfer(const std::string& url) {
    const std::string path = _target->downloadPath.Str();
    if (!TryDeleteFile(path)) {
        return DoFailed(DownloadState::DownloadFileWriteFailed,
                        Format("删除本地文件失败!(Idx:{0} State{1} URL:{2} )", Index, State(), _target->url),
                        attemptTag);
    }
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    engine::OpenFile file(path, O_WRONLY | O_CREAT);
    if (!file.IsOpen()) ThrowWriteError(path);

    Echo("开始下载：Idx:{0},Rty:{1}/{2} Url:{3}", _retryCount, _retryMaxNum, url);
    // Once a server has been silent for long, further attempts are short, so that the player can soon decide.
    const milliseconds heartBeat(HeartBeatTimeoutMS),
        patience = std::chrono::seconds(engine::WebRequest::longestSilence);
    try {
        _client->Open({.url = url,
                       .answerTimeout = std::chrono::seconds(_settings.timeout),
                       .stallTimeout = _isServerSilent ? heartBeat : patience,
                       .readTimeout = heartBeat});
        _isServerSilent = false;
    } catch (const FormatException&) {
        return DoFailed(DownloadState::NetworkErr, Format("HttpWebRequest.Create() Failed!(URL:{0})", url), attemptTag);
    }
    Echo("Idx:{0} Response");
    DownloadFileStreamByHttp(*_client, file);
    _client->Close();
    if (BreaksAt("Downloader", "afterDownloadFileStreamByHttp", this, url, path))
        _state = SuppliedByPatch<DownloadState>();
    if (!file.Close()) ThrowWriteError(path);
    Echo("Idx:{0},WriteToFileStream():State:{1} Size:{2}/{3} Bytes", State(), _downloadedSize, _target->size);
}

void Downloader::DownloadFileStreamByHttp(engine::HttpClient& client, const engine::OpenFile& file) {
    const auto breaksAt = [&](std::string_view point, auto... more) {
        return BreaksAt("Downloader", point, this, _target->url, _target->downloadPath, more...);
    };
    if (breaksAt("beforeDownloadFileStreamByHttp")) {
        _state = SuppliedByPatch<DownloadState>();
        return;
    }
    const milliseconds pause(std::clamp(TARGET_THREAD_SPEED_B / BufferSize, MIN_READ_INTERVAL, MAX_READ_INTERVAL));
    while (!breaksAt("beforeDownloadBurst")) {
        const std::size_t count = ReadChunk(client);
        while (_paused && !IsHalted()) Wait(milliseconds(500));
        FailIfHalted();
        if (count == 0 || _state != DownloadState::Ok) return;

        if (!file.Write({_buffer.data(), count})) ThrowWriteError(_target->downloadPath);
        _downloadedSize += static_cast<std::int64_t>(count);
        _progress(*_target, _downloadedSize, _target->size);
        if (breaksAt("afterDownloadBurst", count) && SuppliedByPatch<std::int32_t>() == -1) return;
        // Too long already: the check will fail, and an endless response must not fill the disk.
        if (Has(DownloadOptions::SizeCheck) && _downloadedSize > _target->size) return;
        if (_downloadedSize < _target->size) Wait(pause);
    }
}

// Returns 0 at the end of the body, or after recording a stall.
std::size_t Downloader::ReadChunk(engine::HttpClient& client) {
    _buffer.resize(BufferSize);
    try {
        return client.Read(_buffer);
    } catch (const engine::WebException& error) {
        if (error.Fault() != WebFault::Timeout) throw;
        DoFailed(DownloadState::DownloadStreamTimeout,
                 Format("读取Stream心跳失败Retry:{0}/{1}", _retryCount, _retryMaxNum), "downloader");
        return 0;
    }
}

void Downloader::Check(const std::string& url) {
    const DownloadInfo& target = *_target;
    const std::string path = target.downloadPath.Str();
    const bool checksMd5 = Has(DownloadOptions::Md5Check) && !target.md5CheckCode.IsNullOrEmpty();
    const bool checksCrc = Has(DownloadOptions::CrcCheck) && target.crcCheckCode > 0;
    std::int64_t size = UtilsIo::GetFileSize(path);
    if (Has(DownloadOptions::SizeCheck) && size != target.size) {
        DoFailed(DownloadState::FileSizeNotMatch,
                 Format("Idx:{0} The size of download file is not match!(Url:{1} Size:{2}-{3}/L-{4})", Index, url,
                        checksMd5 || checksCrc ? "R" : "T", target.size, size),
                 attemptTag);
    }
    if (const String md5 = checksMd5 ? UtilsIo::GenerateMd5OfFile(path, size) : String();
        checksMd5 && md5 != target.md5CheckCode) {
        DoFailed(DownloadState::CheckCodeNotMatch,
                 Format("Idx:{0} Download file check failed(Md5)!(Size:R-{1}/L-{2} Md5:R-{3}/L-{4}  Url:{5})", Index,
                        target.size, size, target.md5CheckCode, md5, url),
                 attemptTag);
    }
    if (_state == DownloadState::Ok && target.signedFiles != nullptr &&
        !target.signedFiles->MatchesFile(target.fileName, path)) {
        DoFailed(DownloadState::CheckCodeNotMatch,
                 Format("Idx:{0} The publisher hasn't signed this file!(Url:{1})", Index, url), attemptTag);
    }
    if (!checksCrc || _state != DownloadState::Ok) return;
    if (const std::uint32_t crc = UtilsIo::GenerateCRCByFile(path, size); crc != target.crcCheckCode) {
        DoFailed(DownloadState::CheckCodeNotMatch,
                 Format("Idx:{0} Download file check failed(Crc)!(Size:T-{1}/L-{2} Crc:R-{3}/L-{4} Url:{5})", Index,
                        target.size, size, target.crcCheckCode, crc, url),
                 attemptTag);
    }
}

void Downloader::PutInPlace(const std::string& url) {
    const std::string from = _target->downloadPath.Str(), to = _target->savePath.Str();
    if (BreaksAtFiles(_target->decompression ? "onDownloadStateOKDec" : "onDownloadStateOKMove", url)) return;
    if (!_target->decompression) {
        if (from != to && TryInstallFile(from, to, _context.server->localPatchPath_l.Str()))
            return Echo("WriteToFileStream():Idx:{0} {1} -> {2}", from, to);
        DoFailed(DownloadState::MoveFileFailed, Format("Idx:{0} MoveFile Failed!({1} -> {2})", Index, from, to),
                 attemptTag);
    } else if (!UtilsJab::Decode(from, to, BufferSize)) {
        DoFailed(DownloadState::DecompressedFailed,
                 Format("Idx:{0} UtilsJab.Decode() Failed!\n  DownloadPath:{1}\n  SavePath:{2}", Index, from, to),
                 attemptTag);
    }
    TryDeleteFile(from);
}

void Downloader::FailWith(const Exception& error) {
    _client->Close();
    FailIfHalted();
    if (IsHalted()) return;
    const DownloadState state = StateOfError(error);
    _isServerSilent = state == DownloadState::NetworkConnectTimeout;
    const std::string place = Format("{0}({1} +{2})", _target->url, UtilsMath::GetDataDisplaySize(_target->size),
                                     UtilsTime::ConvertToDisplayTime(_attemptWatch.ElapsedMilliseconds(), false, 2));
    DoFailed(state,
             Format("Retry:({0}/{1}) - {2}\n {3} - {4}\n StackTrace:{5}", _retryCount, _retryMaxNum, place,
                    error.TypeName(), error.Message(), error.Trace()),
             attemptTag);
}

void Downloader::FailIfHalted() {
    if (_canceled) {
        DoFailed(DownloadState::Canceled, Format("Idx:{0} Downloaded had been canceled!", Index), "WriteToFile");
    } else if (_interrupted) {
        DoFailed(DownloadState::Interrupted, Format("Idx:{0} Downloaded had been interrupted!", Index), "WriteToFile");
    }
}

void Downloader::DoFailed(DownloadState state, std::string_view description, std::string_view tag, bool isFatal) {
    if (BreaksAt("Downloader", "beforeDoFailed", this, state, description, tag, isFatal)) return;
    _state = state;
    const std::string message =
        Format("{0}:Idx:{1} {2}{3}{4}", tag, Index, state, description.empty() ? "" : " - ", description);
    Log::Error(Format("Idx:{0}, fatal:{1}, msg:{2}", Index, isFatal, message));
    if (isFatal) {
        _completed(state, *this, message);
    } else {
        _lastFailMessageBuffer = message;
    }
}

bool Downloader::BreaksAtFiles(std::string_view point, const std::string& url) const {
    return BreaksAt("Downloader", point, this, url, _target->downloadPath, _target->savePath);
}

void Downloader::Wait(milliseconds time) {
    if (time <= milliseconds::zero()) return;
    std::unique_lock guard(_lock);
    _wake.wait_for(guard, time, [this] { return IsHalted(); });
}

void Downloader::Wake() {
    const std::lock_guard guard(_lock);
    if (_client != nullptr) _client->Cancel();
    _wake.notify_all();
}

}  // namespace rail::online
