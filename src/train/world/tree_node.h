#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/object/ref.h"

namespace rail::train {

// A mergeable tree of named engine objects. A node may belong to several trees.
template <class T>
class TreeNode {
public:
    explicit TreeNode(T& data) : Data(data) {}

    void AddChild(std::shared_ptr<TreeNode> child) { Children.push_back(std::move(child)); }

    // Adds the other node's children, calling `mergeAction` with each one and its new parent. A child that satisfies
    // `condition` and has the same name as an existing one is merged into that one instead.
    void Merge(const TreeNode& other, const std::function<bool(T&)>& condition,
               const std::function<void(T& parent, T& added)>& mergeAction) {
        const std::vector<std::shared_ptr<TreeNode>> added = other.Children;  // a copy, since `other` may be this node
        for (const std::shared_ptr<TreeNode>& child : added) {
            TreeNode* namesake = FindChild(child->Data->name);
            if (namesake != nullptr && condition(*child->Data)) {
                namesake->Merge(*child, condition, mergeAction);
            } else {
                Children.push_back(child);
                mergeAction(*Data, *child->Data);
            }
        }
    }

    Ref<T> Data;
    std::vector<std::shared_ptr<TreeNode>> Children;

private:
    template <class Name>
    TreeNode* FindChild(const Name& name) const {
        for (const auto& child : Children) {
            if (child->Data->name == name) return child.get();
        }
        return nullptr;
    }
};

}  // namespace rail::train
