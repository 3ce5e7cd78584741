#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/object/ref.h"

namespace rail {

// A tree of named engine objects that can take in another one. A node may sit in several trees.
template <class T>
class TreeNode {
public:
    explicit TreeNode(T& data) : Data(data) {}

    void AddChild(std::shared_ptr<TreeNode> child) { Children.push_back(std::move(child)); }

    // Puts the other's children here, and tells `mergeAction` of each with its new parent. One that meets a
    // namesake is merged into it instead if the condition holds for it.
    void Merge(const TreeNode& other, const std::function<bool(T&)>& condition,
               const std::function<void(T& parent, T& added)>& mergeAction) {
        const std::vector<std::shared_ptr<TreeNode>> added = other.Children;  // which may be this very node's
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

}  // namespace rail
