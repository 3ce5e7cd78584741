#pragma once

#include <vector>

#include "base/object/object.h"
#include "base/object/shared.h"

namespace rail {

// The base of records that form trees; the table readers link them.
class TreeNodeBase : public Object {
public:
    TreeNodeBase() = default;
    ~TreeNodeBase() override {
        for (const auto& child : childList) child->parent = nullptr;  // others may keep it
    }

    TreeNodeBase* parent = nullptr;  // null at the root
    std::vector<Shared<TreeNodeBase>> childList;
};

}  // namespace rail
