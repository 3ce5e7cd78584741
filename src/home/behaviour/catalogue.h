#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "home/behaviour/node.h"

namespace rail::home::ai {

// A kind of node.
struct NodeType {
    int row;                   // its place in the editing tool's menu, which no other kind has
    std::string_view cfgType;  // the record's class name in files
    std::string_view menuPath;
    std::string_view name{};  // defaults to the end of the menu path
    bool checkShort = false;  // the runner may name it as the cause of a tree that keeps restarting
    std::string_view desc{};
    std::string_view icon{};  // defaults to the menu's folder, in lower case
    Shared<NodeCA> (*createCfg)() = nullptr;
    std::unique_ptr<Node> (*createFun)() = nullptr;
};

// Most kinds keep no state between ticks. Such a kind is only a record, with a method
//
//     bool Execute(const Node& node) const;        // or enNodeState, if it can be running
template <class CA, class Base = std::conditional_t<std::derived_from<CA, ConditionalCA>, Conditional, Node>>
class StatelessNode final : public NodeOf<CA, Base> {
    enNodeState OnExecute() override { return StateOf(this->CfgEx().Execute(*this)); }
};

// The catalogue of all kinds. Each family of kinds adds its rows in its own file.
class BehaviorTreeFactory {
public:
    static const BehaviorTreeFactory& Get();
    static std::unique_ptr<Node> CreateNode(const NodeCA& cfg);  // logs and returns null if its kind has no nodes

    // `Kind` is a node class, or the record of a stateless kind.
    template <class Kind>
    void Add(NodeType type) {
        if constexpr (std::derived_from<Kind, NodeCA>) {
            Add<StatelessNode<Kind>>(type);
        } else {
            type.createFun = []() -> std::unique_ptr<Node> { return std::make_unique<Kind>(); };
            AddRecord<typename Kind::Record>(type);
        }
    }
    // A record that old files may contain, but that makes no node.
    template <class CA>
    void AddRetired(std::string_view cfgType) {
        AddRecord<CA>({.row = 0, .cfgType = cfgType, .menuPath = {}});
    }

    std::vector<const NodeType*> Types() const;  // those with nodes, in menu order
    const NodeType* Find(std::string_view cfgType) const;

private:
    BehaviorTreeFactory();

    template <class CA>
    void AddRecord(NodeType type) {
        type.createCfg = []() -> Shared<NodeCA> { return MakeShared<CA>(); };
        Insert(type);
    }
    void Insert(NodeType type);

    std::unordered_map<std::string_view, NodeType> _types;
};

void AddFlowNodes(BehaviorTreeFactory& kinds);
void AddValueNodes(BehaviorTreeFactory& kinds);
void AddMovementNodes(BehaviorTreeFactory& kinds);
void AddSearchNodes(BehaviorTreeFactory& kinds);
void AddTalkNodes(BehaviorTreeFactory& kinds);
void AddWorkNodes(BehaviorTreeFactory& kinds);
void AddRoleNodes(BehaviorTreeFactory& kinds);
void AddConditionNodes(BehaviorTreeFactory& kinds);
void AddPresentationNodes(BehaviorTreeFactory& kinds);

}  // namespace rail::home::ai
