#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <span>
#include <vector>

#include "base/object/ref.h"
#include "home/behaviour/files/tree_data.h"

namespace rail::home::ai {

class BehaviorTreeCfg;
struct NodeType;

// The record of a node. All runners of a tree share it, so it doesn't change while they run.
class NodeCA : public TreeData {
public:
    static Shared<NodeCA> Create(std::string_view className);

    void Reset(BehaviorTreeCfg& tree, NodeCA* parent);  // links the whole subtree
    virtual void Clear();
    virtual void OnPreLoad() {}
    void DoAll(const std::function<void(NodeCA&)>& action);  // parents first

    virtual std::span<const Shared<NodeCA>> Children() const { return {}; }
    BehaviorTreeCfg* Tree() const;
    NodeCA* Parent() const { return _parent.Get(); }
    const NodeType* Type() const { return _type; }  // null if the catalogue didn't make it
    std::string_view Name() const;                  // the kind's display name
    int Depth() const { return _parent ? _parent->Depth() + 1 : 0; }
    bool Ingore() const { return ingore || (_parent && _parent->Ingore()); }
    engine::Vector2 Pos() const { return _parent ? _parent->Pos() + localPos : localPos; }
    void SetPos(engine::Vector2 position) { localPos += position - Pos(); }

    void Log(std::string_view text) const;
    void LogError(std::string_view text) const;

    std::string_view ClassName() const override;
    bool IsPolymorphic() const override { return true; }
    void Describe(Archive& archive) override;

    std::int32_t id = 0;
    bool ingore = false;                 // the runner skips its subtree
    bool resetTempValueIfEnable = true;  // the node forgets its state also when the tree resumes
    // For the editing tool.
    bool showNote = false;
    String note = "";
    engine::Vector2 localPos;

protected:
    virtual void OnReset() {}

private:
    Ref<BehaviorTreeCfg> _tree;
    Ref<NodeCA> _parent;
    const NodeType* _type = nullptr;
};

class ParentNodeCA : public NodeCA {
public:
    void Clear() override;

    std::span<const Shared<NodeCA>> Children() const override { return children; }
    virtual std::int32_t MaxChildren() const { return std::numeric_limits<std::int32_t>::max(); }
    bool CanAddChild() const { return std::ssize(children) < MaxChildren(); }
    TREE_MEMBERS(NodeCA, children, expandChild);

    std::vector<Shared<NodeCA>> children;
    bool expandChild = true;

protected:
    void OnReset() override { std::erase(children, nullptr); }
};

class DecoratorCA : public ParentNodeCA {
public:
    std::int32_t MaxChildren() const override { return 1; }
};

// The new result with which a finished condition aborts the nodes that run after it.
enum class enInterrupt : std::int32_t { none, successInterrtupt, failInterrtupt, customInterrupt };

class ConditionalCA : public NodeCA {
public:
    TREE_MEMBERS(NodeCA, interrupt, resetTreeWhenInterrupt);

    enInterrupt interrupt = enInterrupt::none;
    bool resetTreeWhenInterrupt = false;  // restarts the whole tree instead of the condition's parent
};

}  // namespace rail::home::ai
