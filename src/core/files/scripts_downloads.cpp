#include "core/files/scripts_downloads.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "base/registry/value_class.h"
#include "base/text/format.h"
#include "core/files/hotfix_setting.h"

namespace rail {

namespace {

// Reads all at once, so that a wrong item is refused before anything is recorded.
class ScriptsDownload final : public IDownloadInfo {
public:
    explicit ScriptsDownload(const Value& given)
        : record(given),
          _fileName(Read<String>("FileName")),
          _crcCheckCode(Read<std::int64_t>("crcCheckCode")),
          _size(Read<std::int64_t>("size")),
          _decompression(Read<bool>("Decompression")),
          _isSmallFileTag(Read<bool>("IsSmallFileTag")),
          _isMergeFileTag(Read<bool>("IsMergeFileTag")) {}

    String FileName() const override { return _fileName; }
    std::int64_t CrcCheckCode() const override { return _crcCheckCode; }
    std::int64_t Size() const override { return _size; }
    bool Decompression() const override { return _decompression; }
    bool IsSmallFileTag() const override { return _isSmallFileTag; }
    bool IsMergeFileTag() const override { return _isMergeFileTag; }

    const Value record;

private:
    template <class T>
    T Read(std::string_view member) const {
        const Class& described = ClassOf(record);
        const Field* field = described.FindField(member);
        if (field == nullptr) {
            throw ArgumentException(
                Format("PrunePatchFile: {0} is no download record, it has no {1}", described.Name(), member));
        }
        return Convert<T>::Unbox(field->Get(SelfOf(record)));
    }

    String _fileName;
    std::int64_t _crcCheckCode, _size;
    bool _decompression, _isSmallFileTag, _isMergeFileTag;
};

}  // namespace

std::vector<Value> PruneScriptsDownloads(HotfixSetting& setting, const std::vector<Value>& downloadList) {
    std::vector<ScriptsDownload> records(downloadList.begin(), downloadList.end());
    std::vector<IDownloadInfo*> listed;
    for (ScriptsDownload& each : records) listed.push_back(&each);
    setting.PrunePatchFile(listed);
    std::vector<Value> left;
    for (const IDownloadInfo* info : listed) left.push_back(static_cast<const ScriptsDownload*>(info)->record);
    return left;
}

}  // namespace rail
