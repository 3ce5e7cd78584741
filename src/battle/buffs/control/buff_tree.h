#pragma once

#include <cstdint>

#include "battle/buffs/buff_base.h"

namespace rail {
class BuffTreeCA;
class BuffTreeNodeFVO;
}  // namespace rail

namespace rail::battle {

// A small program of buffs: the branch code of each node's buff chooses which of its children run. All nodes share
// the tree's own copy of the snapshot, so later ones read what earlier ones wrote.
class BuffTree : public ProductOf<BuffTreeCA, BuffBase> {
public:
    void InitParams() override;
    void SetSnapshot(Snapshot* snapshot) override;
    std::int32_t OnStart(BuffCarrier& target) override;  // without the base's tags and event: its nodes raise theirs

    void DoTree(const BuffTreeNodeFVO& treeNode, BuffCarrier& target);

private:
    std::int32_t RunNode(const BuffTreeNodeFVO& treeNode, BuffCarrier& target);
    void RunAdditionalAttacks(BuffCarrier& target);
};

}  // namespace rail::battle
