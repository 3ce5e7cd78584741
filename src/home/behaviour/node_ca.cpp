/*
 * Makes node records by class name and ties a whole subtree to its tree. Create stamps a record
 * with its catalogue entry, which later supplies the names shown in the logs. Reset then walks
 * down from a given record and hands each one its tree and parent, while Clear drops a record's
 * own links again.
 */
#include "home/behaviour/node_ca.h"

#include "base/text/format.h"
#include "engine/log/log.h"
#include "home/behaviour/catalogue.h"
#include "home/behaviour/tree_cfg.h"

namespace rail::home::ai {

Shared<NodeCA> NodeCA::Create(std::string_view className) {
    const NodeType* type = BehaviorTreeFactory::Get().Find(className);
    if (type == nullptr) return nullptr;
    Shared<NodeCA> record = type->createCfg();
    record->_type = type;
    return record;
}

void NodeCA::Reset(BehaviorTreeCfg& tree, NodeCA* parent) {
    _tree = tree;
    _parent = parent;
    // Has to come before the loop: ParentNodeCA erases null children here, and the loop
    // dereferences each child without a test.
    OnReset();
    for (const Shared<NodeCA>& child : Children()) child->Reset(tree, this);
}

void NodeCA::Clear() {
    _tree = nullptr;
    _parent = nullptr;
}

void NodeCA::DoAll(const std::function<void(NodeCA&)>& action) {
    action(*this);
    for (const Shared<NodeCA>& child : Children()) child->DoAll(action);
}

BehaviorTreeCfg* NodeCA::Tree() const { return _tree.Get(); }

std::string_view NodeCA::Name() const { return _type == nullptr ? std::string_view() : _type->name; }

void NodeCA::Log(std::string_view text) const {
    engine::Log::Info(Format("{0} {1}节点 id:{2}:{3}", _tree ? _tree->BehaviorName() : "", Name(), id, text));
}

void NodeCA::LogError(std::string_view text) const {
    engine::Log::Error(Format("{0} {1}节点 id:{2} 出错:{3}", _tree ? _tree->BehaviorName() : "", Name(), id, text));
}

std::string_view NodeCA::ClassName() const { return _type == nullptr ? "NodeCA" : _type->cfgType; }

void NodeCA::Describe(Archive& archive) {
    archive.Members("id, ingore, showNote, resetTempValueIfEnable, note, localPos", id, ingore, showNote,
                    resetTempValueIfEnable, note, localPos);
}

void ParentNodeCA::Clear() {
    NodeCA::Clear();
    // The children are released but not cleared themselves, so one that is still held elsewhere
    // keeps its tree and parent.
    children.clear();
}

}  // namespace rail::home::ai
