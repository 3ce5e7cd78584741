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
        for (const auto& child : childList) child->parent = nullptr;  // a child may outlive this node
    }

    TreeNodeBase* parent = nullptr;  // null at the root
    std::vector<Shared<TreeNodeBase>> childList;
};

}  // namespace rail
