/*
 * Builds the table of node kinds, keyed by the record's class name, and answers lookups from it.
 * The constructor lets each family add its rows, which all arrive at Insert, where missing names
 * and icons are filled in. After that the table is constant, so pointers to its entries stay
 * valid.
 */
#include "home/behaviour/catalogue.h"

#include <algorithm>

#include "base/text/format.h"
#include "engine/log/log.h"

namespace rail::home::ai {

BehaviorTreeFactory::BehaviorTreeFactory() {
    // The families must use the reference they get here: calling Get would re-enter the static's
    // initialization.
    AddFlowNodes(*this);
    AddValueNodes(*this);
    AddMovementNodes(*this);
    AddSearchNodes(*this);
    AddTalkNodes(*this);
    AddWorkNodes(*this);
    AddRoleNodes(*this);
    AddConditionNodes(*this);
    AddPresentationNodes(*this);
}

const BehaviorTreeFactory& BehaviorTreeFactory::Get() {
    static const BehaviorTreeFactory catalogue;
    return catalogue;
}

std::unique_ptr<Node> BehaviorTreeFactory::CreateNode(const NodeCA& cfg) {
    if (cfg.Type() != nullptr && cfg.Type()->createFun != nullptr) return cfg.Type()->createFun();
    engine::Log::Error(Format("未知的类型:{0}{1}", TreeData::classPrefix, cfg.ClassName()));
    return nullptr;
}

void BehaviorTreeFactory::Insert(NodeType type) {
    const auto isIn = [&](std::string_view folder) { return type.menuPath.find(folder) != std::string_view::npos; };
    // "Action/Move/Walk" gives "Walk". Without a slash, rfind returns npos, adding 1 wraps to 0,
    // and the whole path is the name.
    if (type.name.empty()) type.name = type.menuPath.substr(type.menuPath.rfind('/') + 1);
    if (type.icon.empty())
        type.icon = isIn("Decorator/") ? "decorator" : isIn("Conditional/") ? "conditional" : "action";
    // A second kind with the same cfgType is ignored. The key is a view, so its text must outlive
    // the table.
    _types.emplace(type.cfgType, type);
}

std::vector<const NodeType*> BehaviorTreeFactory::Types() const {
    std::vector<const NodeType*> types;
    for (const auto& [cfgType, type] : _types) {
        // Retired records have no createFun and are left out, though Find still returns them.
        if (type.createFun != nullptr) types.push_back(&type);
    }
    std::ranges::sort(types, {}, &NodeType::row);
    return types;
}

const NodeType* BehaviorTreeFactory::Find(std::string_view cfgType) const {
    const auto found = _types.find(cfgType);
    return found == _types.end() ? nullptr : &found->second;
}

}  // namespace rail::home::ai
