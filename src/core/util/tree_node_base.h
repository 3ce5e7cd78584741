#pragma once

#include <vector>

#include "base/object/object.h"
#include "base/object/shared.h"

namespace rail {

// The base of tree-shaped records. The table readers link the nodes.
class TreeNodeBase : public Object {
public:
    TreeNodeBase() = default;
    ~TreeNodeBase() override {
        // Frees the descendants in a loop, since recursion could overflow the stack.
        while (!childList.empty()) {
            const Shared<TreeNodeBase> child = std::move(childList.back());
            childList.pop_back();
            child->parent = nullptr;  // it may outlive this node
            if (child->OwnerCount() > 1) continue;
            for (auto& grandchild : std::exchange(child->childList, {})) childList.push_back(std::move(grandchild));
        }
    }

    TreeNodeBase* parent = nullptr;  // null at the root
    std::vector<Shared<TreeNodeBase>> childList;
};

}  // namespace rail
