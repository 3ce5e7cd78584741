/*
 * Links a loaded file of behaviour trees and looks trees up by name. Resetting the file resets
 * each tree against it, and each tree passes itself on to its root node. DoAll takes the same
 * path, from file to tree to root.
 */
#include "home/behaviour/tree_cfg.h"

#include <algorithm>

#include "base/text/format.h"
#include "engine/log/log.h"

namespace rail::home::ai {

void BehaviorTreeCfg::Reset(BehaviorTreeFileCfg& file) {
    _file = file;
    _fileName = file.File;
    if (!valueMgrCfg) valueMgrCfg = MakeShared<ValueMgrCfg>();
    if (root) root->Reset(*this, nullptr);
}

void BehaviorTreeCfg::PreLoad() { DoAll(&NodeCA::OnPreLoad); }

void BehaviorTreeCfg::DoAll(const std::function<void(NodeCA&)>& action) const {
    if (root) root->DoAll(action);
}

BehaviorTreeFileCfg* BehaviorTreeCfg::File() const { return _file.Get(); }

void BehaviorTreeFileCfg::Reset() {
    // Null entries must go first, because the loops below, DoAll and GetTree dereference each tree
    // unchecked.
    std::erase(trees, nullptr);
    names.clear();
    for (const Shared<BehaviorTreeCfg>& tree : trees) {
        tree->Reset(*this);
        names.push_back(tree->name);
    }
    // unique drops only neighbouring duplicates, hence the sort: B, A, B becomes A, B.
    std::sort(names.begin(), names.end());
    names.erase(std::unique(names.begin(), names.end()), names.end());
}

void BehaviorTreeFileCfg::DoAll(const std::function<void(NodeCA&)>& action) const {
    for (const Shared<BehaviorTreeCfg>& tree : trees) tree->DoAll(action);
}

Shared<BehaviorTreeCfg> BehaviorTreeFileCfg::GetTree(std::string_view name) const {
    const auto found = std::find_if(trees.rbegin(), trees.rend(), [&](const auto& tree) { return tree->name == name; });
    if (found != trees.rend()) return *found;
    engine::Log::Error(Format("{0}找不到对应的行为树:{1}", File, name));
    return nullptr;
}

}  // namespace rail::home::ai
