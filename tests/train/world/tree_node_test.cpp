/*
 * Checks that TreeNode::Merge joins children by name when the caller agrees and adds them as new
 * ones when it doesn't.
 */
#include "train/world/tree_node.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <utility>

#include "base/object/object.h"

namespace rail::train {
namespace {

struct LabelledItem : Object {
    explicit LabelledItem(std::string text) : name(std::move(text)) {}
    std::string name;
};

TEST(TreeNode, MergesNodesWithTheSameNameAndAddsTheRest) {
    LabelledItem here("here"), there("there"), a("A"), otherA("A"), b("B"), c("C");
    const auto node = [](LabelledItem& data) { return std::make_shared<TreeNode<LabelledItem>>(data); };
    const auto source = node(there);
    source->AddChild(node(otherA));
    source->Children[0]->AddChild(node(c));
    source->AddChild(node(b));

    // The target is built anew for each call while the source is reused, so Merge must leave the
    // source's children in place.
    const auto merge = [&](bool intoNamesakes) {
        const auto target = node(here);
        target->AddChild(node(a));
        std::string told;
        target->Merge(
            *source, [&](LabelledItem&) { return intoNamesakes; },
            [&](LabelledItem& parent, LabelledItem& added) { told += parent.name + "+" + added.name + " "; });
        return told;
    };
    // With true, the two A nodes join and C is added beneath; with false, A is added next to its
    // namesake and C gets no report.
    EXPECT_EQ(merge(true), "A+C here+B ");
    EXPECT_EQ(merge(false), "here+A here+B ");
}

}  // namespace
}  // namespace rail::train
