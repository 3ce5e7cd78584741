#include "battle/buffs/control/buff_tree.h"

#include "battle/buffs/buff_factory.h"
#include "battle/flow/battle_peers.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "data/framework/record_rows.h"
#include "records/buff_tree_ca.h"
#include "records/buff_tree_node_fvo.h"
#include "records/skill_base_ca.h"
#include "records/tables.h"

namespace rail::battle {

namespace {

constexpr std::int32_t idsPerTable = 100'000;

bool IsSoundNode(const BuffTreeNodeFVO& node) { return node.buffId.id / idsPerTable == tables::SoundFactory.idHead; }

}  // namespace

void BuffTree::InitParams() {
    HOT_PATCH_UPPER(BuffTree, InitParams);
    BuffBase::InitParams();
    TakeOwnSnapshot();
}

void BuffTree::SetSnapshot(Snapshot* given) {
    HOT_PATCH_UPPER(BuffTree, SetSnapshot, given);
    if (given != nullptr && given != &snapshot()) snapshot().Clone(*given, given->action == action);
}

std::int32_t BuffTree::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffTree, OnStart, target);
    PlaySound(ca().sound.id);
    snapshot().SetAttributeBase(0, Enum_Buff::DamageSource::ExtraAttackActive, NumType::Number);
    if (ca().treeRoot) DoTree(*ca().treeRoot.Get(), target);
    RunAdditionalAttacks(target);
    return branch::all;
}

void BuffTree::DoTree(const BuffTreeNodeFVO& treeNode, BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffTree, DoTree, treeNode, target);
    const std::int32_t code = RunNode(treeNode, target);
    if (code == branch::all) {
        for (const auto& child : treeNode.childList) DoTree(static_cast<const BuffTreeNodeFVO&>(*child), target);
    } else if (code > 0 && static_cast<std::size_t>(code) <= treeNode.childList.size()) {
        DoTree(static_cast<const BuffTreeNodeFVO&>(*treeNode.childList[static_cast<std::size_t>(code - 1)]), target);
    }
}

// "Owner" redirects this node only; its children get the tree's target again.
std::int32_t BuffTree::RunNode(const BuffTreeNodeFVO& treeNode, BuffCarrier& target) {
    if (IsSoundNode(treeNode)) {
        PlaySound(treeNode.buffId.id);
        return branch::all;
    }
    return Apply(treeNode.buffId, treeNode.targetType == Enum_Buff::Target::Owner ? owner() : &target);
}

// Once after a tree that has dealt damage. Copies of the snapshot keep the flag, so these attacks never chain.
void BuffTree::RunAdditionalAttacks(BuffCarrier& target) {
    Snapshot& own = snapshot();
    if (own.additionalBuffIDs.empty() || own.isAdditionalAttack ||
        own.GetValueSN(Enum_Buff::DamageSource::ExtraAttackActive) < 1) {
        return;
    }
    own.isAdditionalAttack = true;
    // By index: a node may replace the snapshot's contents.
    for (std::size_t i = 0, count = own.additionalBuffIDs.size(); i < count && i < own.additionalBuffIDs.size(); ++i) {
        const BuffWithSkillVO attack = own.additionalBuffIDs[i];
        const auto* tree = FindCA<BuffTreeCA>(*Peers().buffFactory, attack.id);
        if (tree == nullptr) continue;
        if (attack.skillId >= 0) {
            own.SetSkillRateSN(FindCA<SkillBaseCA>(*Peers().skillFactory, attack.skillId), attack.skillLv);
        }
        if (tree->treeRoot) DoTree(*tree->treeRoot.Get(), target);
    }
}

}  // namespace rail::battle
