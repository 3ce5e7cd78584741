#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "engine/time/listeners.h"
#include "home/behaviour/tree_cfg.h"

namespace rail::home::ai {

// The two halves of "file:tree".
struct BehaviorAddress {
    static std::optional<BehaviorAddress> Parse(std::string_view behavior);  // nullopt if either is empty

    std::string_view file, tree;
};

// The manifest of the tree files, with the global variables' declarations. It also loads and caches the files.
class BehaviorTreeMgrCfg final : public TreeData {
public:
    static constexpr std::string_view manifestName = "behaviorTreeMgrCfg";
    static constexpr std::string_view folder = "AI/";
    static constexpr std::string_view binarySuffix = "_compressed.bytes";

    // Loading throws if the resource is damaged, and the next call tries again. A missing one counts as empty.
    static BehaviorTreeMgrCfg& instance();
    static void PreLoad(std::string_view behavior);
    Shared<BehaviorTreeFileCfg> GetFile(const String& file);  // null for an empty name

    // For the editing tool, which keeps the files as JSON.
    void Reset();
    Shared<BehaviorTreeFileCfg> AddFile(const String& file);  // logs and returns null for an empty or listed name
    void RemoveFile(const BehaviorTreeFileCfg& fileCfg);
    void RemoveFileCache(const BehaviorTreeFileCfg& fileCfg);
    void SaveFile(BehaviorTreeFileCfg& fileCfg);
    void Save();
    void AddValue(enValueType type, const String& name) { valueMgrCfg->Add(type, name); }
    void RemoveValue(std::string_view name) { valueMgrCfg->Remove(name); }

    std::string_view ClassName() const override { return "BehaviorTreeMgrCfg"; }
    TREE_MEMBERS(TreeData, valueMgrCfg, files);

    Shared<ValueMgrCfg> valueMgrCfg = MakeShared<ValueMgrCfg>();
    std::vector<String> files;
    engine::Listeners<> onReset;

private:
    bool IsListed(const String& file) const;

    std::map<String, Shared<BehaviorTreeFileCfg>> fileCache;
    std::set<std::string, std::less<>> _preLoads;
};

// Converts the manifest or a tree file from JSON to the binary form that the game reads. Throws if it is damaged.
std::string CompileTreeFile(std::string_view name, std::string_view json);

}  // namespace rail::home::ai
