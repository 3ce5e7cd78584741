#include "online/download/download_info.h"

#include <unordered_set>

#include "base/text/path.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"

namespace rail::online {

namespace {

std::string_view FileNameIn(std::string_view url, std::string_view version) {
    const std::size_t found = version.empty() ? url.npos : url.find(version);
    const std::size_t start = found + version.size() + 1;
    return found != url.npos && start < url.size() ? url.substr(start) : FileNameOf(url);
}

class SharedTarget final : public Box {
public:
    explicit SharedTarget(DownloadTarget given) : target(std::move(given)) {}
    const Class& GetClass() const override { return ClassIn(slotOf<DownloadInfo>); }
    void* Content() override { return target.get(); }

    const DownloadTarget target;
};

bool BreaksAtInit(std::string_view point, const DownloadInfo::Values& v) {
    return BreaksAt("DownloadInfo", point, nullptr, v.url, v.version, v.downloadPath, v.savePath, v.size,
                    v.crcCheckCode, v.md5CheckCode, v.decompression);
}

}  // namespace

// Unlinks in a loop: a long chain would overflow the stack.
DownloadInfo::~DownloadInfo() {
    while (_patch != nullptr && _patch.use_count() == 1) _patch = std::exchange(_patch->_patch, nullptr);
}

DownloadTarget DownloadInfo::Create(const Values& values) {
    auto target = std::make_shared<DownloadInfo>();
    return target->Init(values) ? target : nullptr;
}

bool DownloadInfo::Init(const Values& values) {
    if (BreaksAtInit("beforeInit", values)) return SuppliedByPatch<bool>();
    const bool hasPlaces =
        !values.url.IsNullOrEmpty() && !values.downloadPath.IsNullOrEmpty() && !values.savePath.IsNullOrEmpty();
    if (!hasPlaces || values.size < 0) return false;
    url = values.url;
    version = values.version;
    fileName = FileNameIn(url, version);
    downloadPath = values.downloadPath;
    savePath = values.savePath;
    size = values.size;
    crcCheckCode = size == 0 ? 0 : values.crcCheckCode;
    md5CheckCode = values.md5CheckCode;
    decompression = values.decompression;
    SetDownloaded(false);
    BreaksAtInit("afterInit", values);
    return true;
}

bool DownloadInfo::ApplyData(const JsonData& iData, bool iImport) {
    if (BreaksAt("DownloadInfo", "beforeApplyData", nullptr, iData.ToString(), iImport)) return SuppliedByPatch<bool>();
    const bool isDirty = JsonData::ApplyData(iData, iImport);
    BreaksAt("DownloadInfo", "afterApplyData", nullptr, ToString(), iImport);
    return isDirty;
}

void DownloadInfo::Clear() {
    ResetDirty();
    url = fileName = version = downloadPath = savePath = md5CheckCode = {};
    size = crcCheckCode = _progress.costTime = 0;
}

bool DownloadInfo::Valid() const {
    return !url.IsNullOrEmpty() && !version.IsNullOrEmpty() && !downloadPath.IsNullOrEmpty() &&
           !savePath.IsNullOrEmpty() && !fileName.IsNullOrEmpty() && size >= 0;
}

DownloadInfo* DownloadInfo::LastPatch() const {
    DownloadInfo* last = _patch.get();
    while (last != nullptr && last->_patch != nullptr) last = last->_patch.get();
    return last;
}

DownloadInfo::Progress& DownloadInfo::Progress::operator=(const Progress& other) {
    status = other.status.load();
    costTime = other.costTime.load();
    return *this;
}

void DownloadInfo::Mark(DownloadStatus status, bool isSet) {
    if (isSet) {
        _progress.status = status;
    } else {
        _progress.status.compare_exchange_strong(status, DownloadStatus::None);
    }
}

DownloadInfo::Totals DownloadInfo::Sum(Links links) const {
    Totals totals;
    for (const DownloadInfo* link = Valid() ? this : nullptr; link != nullptr; link = link->_patch.get()) {
        if (links == Links::Downloaded && !(link->Valid() && link->Downloaded())) break;
        ++totals.count;
        totals.size += link->size;
    }
    return totals;
}

void PruneTargets(DownloadTargets& targets) {
    if (BDHUManager::HasBDID("HotfixSetting")) {
        const Value list = Convert<DownloadTargets>::Box(targets);
        if (BDHUManager::Instance()->BDBreak("HotfixSetting", "beforePrunePatchFile", &HotfixSetting::Instance(),
                                             list)) {
            targets = Convert<DownloadTargets>::Unbox(list);  // the patch may have pruned it
            std::erase(targets, nullptr);
            return;
        }
    }
    std::vector<IDownloadInfo*> listed;
    for (const DownloadTarget& target : targets) listed.push_back(target.get());
    HotfixSetting::Instance().PrunePatchFile(listed);
    if (listed.size() == targets.size()) return;
    const std::unordered_set<IDownloadInfo*> kept(listed.begin(), listed.end());
    std::erase_if(targets, [&](const DownloadTarget& target) { return !kept.contains(target.get()); });
}

}  // namespace rail::online

namespace rail {

using online::DownloadTarget;

Value Convert<DownloadTarget>::Box(const DownloadTarget& target) {
    return target == nullptr ? Value() : Value(MakeShared<online::SharedTarget>(target));
}

DownloadTarget Convert<DownloadTarget>::Unbox(const Value& value) {
    if (value.IsNull()) return nullptr;
    if (const auto* shared = dynamic_cast<const online::SharedTarget*>(value.GetObject())) return shared->target;
    return std::make_shared<online::DownloadInfo>(Convert<online::DownloadInfo>::Unbox(value));
}

}  // namespace rail
