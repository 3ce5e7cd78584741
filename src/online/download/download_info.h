#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "base/registry/convert.h"
#include "core/files/download_info.h"
#include "core/files/signed_files.h"
#include "framework/data/json_data.h"
#include "online/download/download_codes.h"

namespace rail::online {

class DownloadInfo;
using DownloadTarget = std::shared_ptr<DownloadInfo>;  // shared with the download threads
using DownloadTargets = std::vector<DownloadTarget>;

// One file to download. Targets that must arrive in order are linked into a chain, which one worker downloads.
class DownloadInfo final : public JsonDataOf<DownloadInfo>, public IDownloadInfo {
public:
    struct Values {
        String url;  // relative to the content server
        String version;
        String downloadPath;  // the temporary file
        String savePath;      // the final file, or the folder that an archive is extracted into
        std::int64_t size = 0;
        std::int64_t crcCheckCode = 0;  // not checked unless positive
        String md5CheckCode = {};       // not checked if empty
        bool decompression = false;
    };

    DownloadInfo() = default;
    DownloadInfo(const DownloadInfo&) = default;
    DownloadInfo& operator=(const DownloadInfo&) = default;
    ~DownloadInfo() override;

    using JsonData::Init;
    static DownloadTarget Create(const Values& values);  // null if `Init` refuses the values
    bool Init(const Values& values);                     // refuses an empty URL or path, and a negative size
    bool ApplyData(const JsonData& iData, bool iImport = false) override;
    void Clear() override;  // only what `Init` sets
    bool Valid() const override;

    String FileName() const override { return fileName; }
    std::int64_t CrcCheckCode() const override { return crcCheckCode; }
    std::int64_t Size() const override { return size; }
    bool Decompression() const override { return decompression; }
    bool IsSmallFileTag() const override { return isSmallFileTag; }
    bool IsMergeFileTag() const override { return isMergeFileTag; }

    // Thread-safe. Setting one mark clears the other.
    bool Downloading() const { return _progress.status == DownloadStatus::Downloading; }
    bool Downloaded() const { return _progress.status == DownloadStatus::Downloaded; }
    void SetDownloading(bool isSet) { Mark(DownloadStatus::Downloading, isSet); }
    void SetDownloaded(bool isSet) { Mark(DownloadStatus::Downloaded, isSet); }
    std::int64_t CostTime() const { return _progress.costTime; }  // of the successful attempt, in milliseconds
    void SetCostTime(std::int64_t time) { _progress.costTime = time; }

    // The chain from this target on.
    const DownloadTarget& FirstPatch() const { return _patch; }
    DownloadInfo* LastPatch() const;  // null if nothing follows
    void SetPatch(DownloadTarget next) { _patch = std::move(next); }
    std::int32_t TotalCount() const { return Sum(Links::All).count; }
    std::int64_t TotalSize() const { return Sum(Links::All).size; }
    std::int32_t DownloadedCount() const { return Sum(Links::Downloaded).count; }  // up to the first that isn't
    std::int64_t DownloadedSize() const { return Sum(Links::Downloaded).size; }
    bool AllDownloaded() const { return Valid() && DownloadedCount() == TotalCount(); }

    std::int32_t Id = 0;
    String url;
    String fileName;  // the URL's part after the version
    String version;
    String downloadPath;
    String savePath;
    std::int64_t size = 0;
    std::int64_t crcCheckCode = 0;
    String md5CheckCode;
    bool decompression = false;
    String OriginPackUrl;  // the archive that holds an older copy of this file, and so must arrive first
    bool IsPackage = false;
    bool isSmallFileTag = false;
    bool isMergeFileTag = false;
    std::shared_ptr<const SignedFiles> signedFiles;  // of its version; null without a public key

private:
    enum class Links : bool { All, Downloaded };
    struct Totals {
        std::int32_t count = 0;
        std::int64_t size = 0;
    };

    struct Progress {
        Progress() = default;
        Progress(const Progress& other) { *this = other; }
        Progress& operator=(const Progress& other);

        std::atomic<DownloadStatus> status = DownloadStatus::None;
        std::atomic<std::int64_t> costTime = 0;
    };

    void Mark(DownloadStatus status, bool isSet);
    Totals Sum(Links links) const;

    Progress _progress;
    DownloadTarget _patch;
};

// Applies `HotfixSetting::PrunePatchFile`, unless a patch does that work.
void PruneTargets(DownloadTargets& targets);

}  // namespace rail::online

// Scripts and patches get the target itself, not a copy.
template <>
struct rail::Convert<rail::online::DownloadTarget> {
    static constexpr ValueKind kind = ValueKind::Struct;
    static constexpr const ClassSlot* slot = &slotOf<online::DownloadInfo>;
    static Value Box(const online::DownloadTarget& target);
    static online::DownloadTarget Unbox(const Value& value);
    static Fit Matches(const Value& value) { return convert::StructFit(*slot, value); }
};
