/*
 * Builds, compares and extends text lists of bundles, then copies the bundles they name. Add and
 * AddAssetPath collect entries in static state, Print writes them out, and Init empties that
 * state. GetDependenceAsset reads list.txt and writes AssetDependence.txt; GetOriginPackAsset
 * reads both files, so it has to run afterwards. ReadList parses the lists for all of these steps,
 * and ListLine writes lines that it can read back.
 */
#include "resources/tools/origin_pack_asset_tool.h"

#include <algorithm>
#include <filesystem>
#include <unordered_set>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/path.h"
#include "base/text/split.h"
#include "base/time/date_time.h"
#include "core/files/file_tool.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/bundle_manifest.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"

namespace rail {

namespace fs = std::filesystem;

namespace {

using List = std::vector<std::string>;

// 10 * 1024 * 1024 bytes; only a file larger than this gets the mark.
constexpr std::int64_t largeFile = 10'485'760;
constexpr std::string_view packed = "ResTemp/Asset/";
constexpr std::string_view copied = "ResTempOut/Asset/";
constexpr std::string_view totals = "合计：";  // starts the summary line above a list

// Always included, regardless of the lists.
constexpr std::string_view extraBundles[] = {
    "Asset",
    "translate/jp/video/cv_japanese/hotfix.asset",
    "home/dress/hair/liechezhangboy/hair_default.asset",
    "home/dress/hair/liechezhangboy/hair_hat.asset",
    "home/dress/hair/liechezhanggirl/hair_default.asset",
    "home/dress/hair/liechezhanggirl/hair_hat.asset",
    "spine/player/liechezhangboy.asset",
    "spine/player/liechezhangboy/skin_default.asset",
    "spine/player/liechezhanggirl.asset",
    "spine/player/liechezhanggirl/skin_default.asset",
};

// The integer division cuts to hundredths instead of rounding: 2,000,000 bytes give 190, and so
// 1.9.
std::string Megabytes(std::int64_t length) {
    return ToText(static_cast<double>(length * 100 / 1'048'576) / 100) + "MB";
}

// The mark goes before the path and the size after "::", because ReadList removes asterisks and
// cuts each line at "::" to get the plain path back.
std::string ListLine(std::string_view path, std::int64_t length, std::string_view markOfLarge) {
    return Format("{0}{1}:: {2}\n", length > largeFile ? markOfLarge : "", path, Megabytes(length));
}

// Accepts bare paths, one per line, as well as lines made by ListLine. Empty lines and the summary
// line are skipped; order and duplicates are kept.
List ReadList(const std::string& path) {
    std::string text = engine::Files::Read(path);
    std::erase_if(text, [](char c) { return c == '*' || c == '\r'; });
    List list;
    for (const std::string_view line : Split(text, "\n")) {
        // Without "::" find returns npos, and substr then keeps the whole line.
        const std::string_view entry = line.substr(0, line.find("::"));
        if (!entry.empty() && !entry.starts_with(totals)) list.emplace_back(entry);
    }
    return list;
}

// Keeps the order of the list, and an entry that occurs twice in it is also appended twice. The
// set holds views into the other list, which therefore must not change meanwhile.
void AppendMissing(std::string& text, const List& list, const List& other) {
    const std::unordered_set<std::string_view> known(other.begin(), other.end());
    for (const std::string& entry : list) {
        if (!known.contains(entry)) text += entry + "\n";
    }
}

void CopyBundle(const std::string& folder, std::string_view entry) {
    std::string source = Format("{0}{1}{2}", folder, packed, entry);
    if (fs::exists(source)) {
        // CopyFile gets the target folder, not a file name, so the entry's subfolders are kept:
        // "a/b.asset" goes to the folder "a" below ResTempOut/Asset.
        FileTool::CopyFile(source, fs::path(Format("{0}{1}{2}", folder, copied, entry)).parent_path().string());
        return;
    }
    source = WithBackslashes(std::move(source));
    // A missing bundle is only logged, so the caller's loop goes on with the next entry.
    engine::Log::Error("资源不存在：" + source);
}

// For each bundle missing from the list, the bundles that need it: first the listed ones, directly or indirectly, then
// all direct dependents.
OrderedMap<std::string, List> FindUsers(const List& list, const engine::BundleManifest& manifest) {
    const std::unordered_set<std::string_view> listed(list.begin(), list.end());
    OrderedMap<std::string, List> users;
    for (const std::string& bundle : list) {
        for (const std::string& needed : manifest.AllDependencies(bundle)) {
            // A listed bundle is in the package already and needs no entry of its own.
            if (listed.contains(needed)) continue;
            List& of = users[needed];
            // Guards against a bundle that is listed twice, which would otherwise be named twice
            // as a user.
            if (std::ranges::find(of, bundle) == of.end()) of.push_back(bundle);
        }
    }
    // The marker separates the two groups. If only A is listed, A needs B and B needs C, then C
    // gets A before the marker and B after it, while B gets A on both sides.
    for (auto& [needed, of] : users) of.emplace_back("###FullDepends###");
    for (const std::string& bundle : manifest.AllBundles()) {
        for (const std::string& needed : manifest.DirectDependencies(bundle)) {
            // Find adds no entries, so this pass only extends bundles that the first pass found to
            // be missing from the list.
            if (List* of = users.Find(needed)) of->push_back(bundle);
        }
    }
    return users;
}

}  // namespace

void OriginPackAssetTool::Init() {
    _pathList.Clear();
    _sb.clear();
    _assetDic.Clear();
    _totalSize = 0;
}

void OriginPackAssetTool::Add(std::string_view path, std::int64_t length) {
    // A repeated path is ignored even if its length differs, which keeps the total in step with
    // the lines.
    if (!_pathList.Add(std::string(path))) return;
    _sb += ListLine(path, length, "*****");
    _totalSize += length;
}

void OriginPackAssetTool::AddAssetPath(std::string_view assetPath, std::string_view bundlePath) {
    // Flags two assets that must not be in the package.
    if (assetPath == "RPOC1") engine::Log::Error(Format("引用了{0}", assetPath));
    if (bundlePath == "ui/dialog/back.asset") engine::Log::Error(Format("引用了{0}", bundlePath));
    // The first asset of a bundle creates its entry. Later ones are appended in the order seen,
    // without duplicates; the errors above don't stop the recording.
    List& assets = _assetDic[bundlePath];
    if (std::ranges::find(assets, assetPath) == assets.end()) assets.emplace_back(assetPath);
}

void OriginPackAssetTool::Print() {
    std::string text = _sb + "\n\n";
    for (const auto& [bundle, assets] : _assetDic) {
        text += bundle + ":\n";
        for (const std::string& asset : assets) text += "\t" + asset + "\n";
    }
    // The name is the local time of day down to milliseconds, without a date. The collected state
    // stays, so a later Print includes these entries again unless Init runs first.
    FileTool::Write(Format("{0}{1:HHmmssfff}.txt", listFolder, DateTime::UtcNow().ToLocal()), text);
    engine::Log::Error(Format("保存完成！\n共{0}个，大小{1}", _pathList.Size(), Megabytes(_totalSize)));
}

void OriginPackAssetTool::ResListDiff() {
    const List first = ReadList(originFolder + "list1.txt"), second = ReadList(originFolder + "list2.txt");
    // Uses the same buffer as Add, so call Init first for a file with nothing but the comparison.
    // ReadList drops the sizes, so a bundle whose size alone changed isn't reported.
    _sb += "1有2没有：\n";
    AppendMissing(_sb, first, second);
    _sb += "\n2有1没有：\n";
    AppendMissing(_sb, second, first);
    FileTool::Write(originFolder + "AssetDiff.txt", _sb);
    engine::Log::Error("对比完毕！");
}

void OriginPackAssetTool::GetDependenceAsset() {
    const std::string folder = originFolder + std::string(packed);
    engine::AssetBundle* bundle = engine::AssetBundle::LoadFromFile(folder + "Asset");
    const auto* manifest = bundle == nullptr ? nullptr : bundle->LoadAsset<engine::BundleManifest>("Asset");
    // Covers both a bundle that didn't load and one without a manifest; the latter still has to be
    // unloaded.
    if (manifest == nullptr) {
        if (bundle != nullptr) bundle->Unload(true);
        engine::Log::Error("ResLoader::加载失败，请检查以下路径：\n" + folder + "Asset");
        return;
    }
    // The copy keeps the manifest usable after the bundle it came from is unloaded.
    const engine::BundleManifest known(*manifest);
    bundle->Unload(true);

    const auto users = FindUsers(ReadList(originFolder + "list.txt"), known);
    std::string summary, detail;
    std::int64_t total = 0;
    for (const auto& [needed, of] : users) {
        std::error_code isMissing;
        // With an error code file_size doesn't throw. A file that can't be measured counts as 0
        // bytes but stays in the list, so the copying step will still try it.
        const auto length = fs::file_size(folder + needed, isMissing);
        const std::int64_t size = isMissing ? 0 : static_cast<std::int64_t>(length);
        total += size;
        const std::string line = ListLine(needed, size, "******");
        summary += line;
        detail += line;
        for (const std::string& user : of) detail += "\t" + user + "\n";
    }
    // Whole megabytes, rounded down. The line has no "::", so ReadList recognizes it by the prefix
    // in totals.
    const std::string header = Format("{0}{1}个，{2}MB\n", totals, users.Size(), total / 1'048'576);
    FileTool::Write(originFolder + "AssetDependence.txt", header + summary);
    FileTool::Write(originFolder + "AssetDependenceDetail.txt", header + detail);
    engine::Log::Error("依赖统计完成\n" + header);
}

void OriginPackAssetTool::GetOriginPackAsset() {
    struct Step {
        std::string_view list, done;
    };
    constexpr Step steps[] = {{.list = "list.txt", .done = "Origin拷贝完成！"},
                              {.list = "AssetDependence.txt", .done = "Depend拷贝完成！"}};
    for (const Step& step : steps) {
        const std::string path = originFolder + std::string(step.list);
        if (!fs::exists(path)) {
            engine::Log::Error("没有对应的列表文本。");
            // Stops everything that follows: if the second list is missing, the bundles of the
            // first have been copied but the extra ones are not.
            return;
        }
        for (const std::string& entry : ReadList(path)) CopyBundle(originFolder, entry);
        engine::Log::Error(step.done);
    }
    for (const std::string_view entry : extraBundles) CopyBundle(originFolder, entry);
    engine::Log::Error("Extra拷贝完成！");
}

}  // namespace rail
