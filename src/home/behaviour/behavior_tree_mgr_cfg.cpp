/*
 * Loads the manifest and the tree files through the resource manager, and keeps each loaded file
 * in a cache by name. Game code enters through instance, PreLoad and GetFile, which read binary
 * data in online mode and JSON otherwise. The editing methods change the list of files in memory,
 * tell listeners through Reset, and write JSON below the application's data path. CompileTreeFile
 * links the two forms by reading JSON and returning binary.
 */
#include "home/behaviour/behavior_tree_mgr_cfg.h"

#include <algorithm>
#include <filesystem>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "resources/loading/res_manager.h"

namespace rail::home::ai {

namespace {

struct LoadedManifest {
    Shared<BehaviorTreeMgrCfg> manifest;
};

// Returns null if there is no such resource.
template <class T>
Shared<T> LoadTreeResource(std::string_view name) {
    auto* resources = CBus::Instance().Find<ResManager>();
    if (resources == nullptr) return nullptr;
    // This one flag picks the path, the asset's bytes or text, and the reader's form, so the three
    // can't disagree. For a file "guard" the path is "AI/guard_compressed.bytes" online and
    // "AI/guard" otherwise.
    const bool isBinary = GameSetting::Instance().IsOnlineMode();
    const std::string path =
        Format("{0}{1}{2}", BehaviorTreeMgrCfg::folder, name, isBinary ? BehaviorTreeMgrCfg::binarySuffix : "");
    const auto* asset = resources->GetRes<engine::TextAsset>(path, ResKey());
    if (asset == nullptr) return nullptr;
    Shared<T> loaded = MakeShared<T>();
    ReadTreeData(*loaded, isBinary ? asset->bytes : asset->Text(), isBinary ? TreeForm::Binary : TreeForm::Json, name);
    return loaded;
}

std::string EditedTreePath(std::string_view name) {
    // The name becomes part of a path that is written or deleted, and ".." could lead out of the
    // folder. The test is for the two dots anywhere, so "a..b" is refused as well.
    if (name.find("..") != name.npos) throw ArgumentException(Format("{0} is no name for a tree file", name));
    return Format("{0}/GameRes/Res/{1}{2}.txt", engine::Application::Get().dataPath, BehaviorTreeMgrCfg::folder, name);
}

template <class T>
std::string Compiled(std::string_view name, std::string_view json) {
    T data;
    // Passes OnUnknown::Refuse explicitly, unlike the loading above, which leaves that argument at
    // its default.
    ReadTreeData(data, json, TreeForm::Json, name, OnUnknown::Refuse);
    return WriteTreeData(data, TreeForm::Binary);
}

}  // namespace

// Both halves are views into the argument, so its text must outlive the result. "guard:patrol:x"
// gives the file "guard" and the tree "patrol", as anything after a second colon is dropped.
// "guard" and "guard:" give nullopt.
std::optional<BehaviorAddress> BehaviorAddress::Parse(std::string_view behavior) {
    const std::size_t colon = behavior.find(':');
    if (colon == behavior.npos) return std::nullopt;
    const std::string_view rest = behavior.substr(colon + 1);
    const BehaviorAddress address{.file = behavior.substr(0, colon), .tree = rest.substr(0, rest.find(':'))};
    return address.file.empty() || address.tree.empty() ? std::nullopt : std::optional(address);
}

BehaviorTreeMgrCfg& BehaviorTreeMgrCfg::instance() {
    Shared<BehaviorTreeMgrCfg>& manifest = OneInstance<LoadedManifest>::Get().manifest;
    if (manifest) return *manifest;
    manifest = LoadTreeResource<BehaviorTreeMgrCfg>(manifestName);
    // An empty manifest is stored like a loaded one, so a missing resource is looked up only once.
    if (!manifest) manifest = MakeShared<BehaviorTreeMgrCfg>();
    manifest->Reset();
    return *manifest;
}

void BehaviorTreeMgrCfg::PreLoad(std::string_view behavior) {
    // The text is recorded before it is parsed or loaded, so each one is handled once, and a
    // malformed one is logged once.
    if (behavior.empty() || behavior == "-1" || !instance()._preLoads.emplace(behavior).second) return;
    const std::optional<BehaviorAddress> address = BehaviorAddress::Parse(behavior);
    if (!address) return engine::Log::Error(Format("不能执行预加载，找不到行为:{0}", behavior));
    // Parse never returns an empty file name, so GetFile doesn't return null here. The tree may
    // still be missing from the file.
    if (const Shared<BehaviorTreeCfg> tree = instance().GetFile(address->file)->GetTree(address->tree)) tree->PreLoad();
}

Shared<BehaviorTreeFileCfg> BehaviorTreeMgrCfg::GetFile(const String& file) {
    if (file.IsNullOrEmpty()) {
        engine::Log::Error("行为树文件创建失败，传进来的id为空");
        return nullptr;
    }
    if (const auto cached = fileCache.find(file); cached != fileCache.end()) return cached->second;
    Shared<BehaviorTreeFileCfg> loaded = LoadTreeResource<BehaviorTreeFileCfg>(file);
    // A missing resource still gives an empty file. If its name isn't listed yet, AddFile also
    // appends it to the list and notifies the listeners.
    if (!loaded) loaded = IsListed(file) ? MakeShared<BehaviorTreeFileCfg>() : AddFile(file);
    loaded->File = file;
    loaded->Reset();
    // Cached only after loading and Reset have succeeded, so an exception leaves no half-prepared
    // entry behind.
    return fileCache[file] = loaded;
}

void BehaviorTreeMgrCfg::Reset() {
    // Data that was read may have left this null, while AddValue and RemoveValue use it unchecked.
    if (!valueMgrCfg) valueMgrCfg = MakeShared<ValueMgrCfg>();
    onReset.Notify();
}

Shared<BehaviorTreeFileCfg> BehaviorTreeMgrCfg::AddFile(const String& file) {
    if (file.IsNullOrEmpty() || IsListed(file)) {
        engine::Log::Error(file.IsNullOrEmpty() ? "行为树文件名不能为空" : "行为树文件已经存在不能新建");
        return nullptr;
    }
    Shared<BehaviorTreeFileCfg> added = MakeShared<BehaviorTreeFileCfg>();
    // The new file isn't cached here. GetFile does that for the files it adds itself.
    added->File = files.emplace_back(file);
    Reset();
    return added;
}

void BehaviorTreeMgrCfg::RemoveFile(const BehaviorTreeFileCfg& fileCfg) {
    const String name = fileCfg.File;  // the cache may be the file's last owner
    // Comes first because it can throw, for a refused name or a failed deletion, and then the list
    // and the cache are still unchanged. A file that doesn't exist is no error. The manifest on
    // disk is written by Save, not here.
    std::filesystem::remove(EditedTreePath(name));
    std::erase(files, name);
    fileCache.erase(name);
    Reset();
}

void BehaviorTreeMgrCfg::RemoveFileCache(const BehaviorTreeFileCfg& fileCfg) {
    const auto cached = fileCache.find(fileCfg.File);
    // Compares the objects, not just the names, so a newer copy cached under the same name stays.
    if (cached != fileCache.end() && cached->second.Get() == &fileCfg) fileCache.erase(cached);
}

void BehaviorTreeMgrCfg::SaveFile(BehaviorTreeFileCfg& fileCfg) {
    engine::Files::Write(EditedTreePath(fileCfg.File), WriteTreeData(fileCfg, TreeForm::Json));
    // The manifest is written too, because it holds the list that AddFile may have extended.
    Save();
}

void BehaviorTreeMgrCfg::Save() {
    engine::Files::Write(EditedTreePath(manifestName), WriteTreeData(*this, TreeForm::Json));
}

bool BehaviorTreeMgrCfg::IsListed(const String& file) const { return std::ranges::count(files, file) > 0; }

std::string CompileTreeFile(std::string_view name, std::string_view json) {
    // The name alone decides which record type the JSON is read as.
    return name == BehaviorTreeMgrCfg::manifestName ? Compiled<BehaviorTreeMgrCfg>(name, json)
                                                    : Compiled<BehaviorTreeFileCfg>(name, json);
}

}  // namespace rail::home::ai
