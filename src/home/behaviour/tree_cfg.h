#pragma once

#include <functional>
#include <string>
#include <vector>

#include "home/behaviour/blackboard.h"
#include "home/behaviour/node_ca.h"

namespace rail::home::ai {

class BehaviorTreeFileCfg;

// One tree: its records and the declarations of its variables.
class BehaviorTreeCfg final : public TreeData {
public:
    void Reset(BehaviorTreeFileCfg& file);  // links the records; call it after loading or editing
    void PreLoad();
    void DoAll(const std::function<void(NodeCA&)>& action) const;

    BehaviorTreeFileCfg* File() const;  // null once the file has left the cache
    const String& FileName() const { return _fileName; }
    std::string BehaviorName() const { return _fileName.Str() + ":" + name.Str(); }
    bool IsSame(std::string_view file, std::string_view tree) const { return _fileName == file && name == tree; }

    std::string_view ClassName() const override { return "BehaviorTreeCfg"; }
    TREE_MEMBERS(TreeData, name, expand, root, valueMgrCfg);

    String name = "";
    bool expand = false;  // for the editing tool
    Shared<NodeCA> root;
    Shared<ValueMgrCfg> valueMgrCfg = MakeShared<ValueMgrCfg>();

private:
    Ref<BehaviorTreeFileCfg> _file;
    String _fileName = "";
};

// A file of named trees.
class BehaviorTreeFileCfg final : public TreeData {
public:
    void Reset();
    void DoAll(const std::function<void(NodeCA&)>& action) const;

    Shared<BehaviorTreeCfg> GetTree(std::string_view name) const;  // the last of that name; logs if there is none

    std::string_view ClassName() const override { return "BehaviorTreeFileCfg"; }
    TREE_MEMBERS(TreeData, nodeCounter, trees, names);

    String File = "";
    std::int32_t nodeCounter = 1;  // for the editing tool
    std::vector<Shared<BehaviorTreeCfg>> trees;
    std::vector<String> names;  // sorted
};

}  // namespace rail::home::ai
