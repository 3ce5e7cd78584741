#include "online/download/download_plan.h"

#include <algorithm>
#include <tuple>

#include "core/files/hotfix_setting.h"
#include "framework/settings/sasset_version.h"
#include "online/download/hotfix_desc.h"
#include "online/download/hotfix_log.h"

namespace rail::online {

namespace {

// Stable, and computes each key once.
template <class KeyOf>
void SortTargets(DownloadTargets& targets, const KeyOf& keyOf) {
    std::vector<std::pair<decltype(keyOf(*targets[0])), DownloadTarget>> keyed;
    for (DownloadTarget& target : targets) keyed.emplace_back(keyOf(*target), std::move(target));
    std::ranges::stable_sort(keyed, [](const auto& a, const auto& b) { return a.first < b.first; });
    for (std::size_t i = 0; i < keyed.size(); ++i) targets[i] = std::move(keyed[i].second);
}

void SortByVersion(DownloadTargets& targets) {
    SortTargets(targets,
                [](const DownloadInfo& target) { return SAssetVersion::Decode(target.version).VersionValue(); });
}

class DownloadPlanner {
public:
    explicit DownloadPlanner(const VO_hotfixDesc* patchDesc) : _patchDesc(patchDesc) {}

    void AddArchive(DownloadTargets versions) {
        SortByVersion(versions);
        Chain& chain = StartChain(versions.front());
        for (std::size_t i = 1; i < versions.size(); ++i) chain.Append(versions[i]);
    }

    void AddLooseFile(const DownloadTarget& target) {
        if (target->OriginPackUrl.IsNullOrEmpty()) {
            if (IsInPlace(*target)) return NoteSkipped(*target);
        } else if (Chain* origin = _chains.Find(target->OriginPackUrl)) {
            return origin->Append(target);  // even if it is in place: the archive will overwrite it
        } else {
            engine::Log::Error(Format(
                "InitDownloadTargets():该补丁包指定的母包不存在，请确认信息情况，此次下载，该补丁降作为独立补丁包下载!("
                "母包:{0} 补丁:{1})",
                target->OriginPackUrl, target->url));
        }
        StartChain(target);
    }

    DownloadTargets Finish() const {
        DownloadTargets heads;
        for (const auto& chain : _chains) heads.push_back(chain.value.head);
        if (heads.empty()) return heads;
        PruneTargets(heads);
        SortTargets(heads, [](const DownloadInfo& head) { return std::tuple(-head.TotalCount(), head.TotalSize()); });
        LogHotfix("母子包优化：跳过补丁：{0}项 = {1}\n{2}", _skippedCount, SizeText(_skippedSize), _skippedLines);
        return heads;
    }

private:
    struct Chain {
        void Append(const DownloadTarget& target) {
            target->SetPatch(nullptr);
            std::exchange(tail, target.get())->SetPatch(target);
        }

        DownloadTarget head;
        DownloadInfo* tail = nullptr;
    };

    Chain& StartChain(const DownloadTarget& head) {
        head->SetPatch(nullptr);
        return _chains.Add(head->url, {.head = head, .tail = head.get()});
    }

    bool IsInPlace(const DownloadInfo& target) const {
        const VO_hotfixDescFileInfo* file = _patchDesc == nullptr ? nullptr : _patchDesc->files.Find(target.fileName);
        if (file == nullptr) {
            engine::Log::Error(
                Format("非致命错误::DownloadManager/"
                       "InitDownloadTargets::找不到{0}对应的PatchDesc信息，因此不进行优化，强制下载",
                       target.fileName));
            return false;
        }
        // Without a checksum, an older file of the same size would pass.
        return (file->crc != 0 || file->size == 0) && _patchDesc->IsInPlace(_folder, file->path, file->size, file->crc);
    }

    void NoteSkipped(const DownloadInfo& target) {
        ++_skippedCount;
        _skippedSize += target.size;
        if (IsHotfixLogOn())
            _skippedLines += Format("- 无母补丁与本地CRC相同：{0}  {1}\n", target.fileName, SizeText(target.size));
    }

    const VO_hotfixDesc* const _patchDesc;
    const std::string _folder = HotfixSetting::Instance().localPatchPath_l.Str();
    OrderedMap<String, Chain> _chains;  // by the head's URL
    std::int32_t _skippedCount = 0;
    std::int64_t _skippedSize = 0;
    std::string _skippedLines;
};

}  // namespace

DownloadTargets PlanDownloads(const DownloadTargets& targets, const VO_hotfixDesc* patchDesc) {
    OrderedMap<String, DownloadTargets> archives;  // by file name
    DownloadTargets looseFiles;
    for (const DownloadTarget& target : targets) {
        if (target == nullptr || !target->Valid()) continue;
        (target->decompression ? archives[target->fileName] : looseFiles).push_back(target);
    }
    DownloadPlanner planner(patchDesc);
    for (auto& versions : archives) planner.AddArchive(std::move(versions.value));
    SortByVersion(looseFiles);
    for (const DownloadTarget& target : looseFiles) planner.AddLooseFile(target);
    return planner.Finish();
}

}  // namespace rail::online
