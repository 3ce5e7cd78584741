/*
 * Derives the computed fields of buff records and collects what a buff tree needs for battle. Each
 * Init runs its base class first and then works on the fields, so the super armor's also sorts the
 * lists of the sustained buff. The walk through a tree relies on the shared collector, which
 * remembers the ids it has been given.
 */
#include <cstddef>
#include <numeric>
#include <utility>
#include <vector>

#include "records/buff_dot_attribute_change_fvo.h"
#include "records/buff_super_armor_ca.h"
#include "records/buff_sustain_ca.h"
#include "records/buff_sustain_level_effect_fvo.h"
#include "records/buff_tree_ca.h"
#include "records/buff_tree_node_fvo.h"
#include "records/buff_trigger_dead_ca.h"
#include "records/enum_unit.h"
#include "resources/preload/preload_collector.h"

namespace rail {

// Not a standard sort on purpose: the first item of a level wins, so the exact order of equal items matters.
template <class Item, class Swaps>
static void SortByLevel(RecordList<Item>& items, Swaps swaps) {
    if (items.IsNull()) return;
    std::vector<std::size_t> order(items.size());
    std::iota(order.begin(), order.end(), std::size_t{0});
    for (std::size_t i = 0; i < order.size(); ++i) {
        // Walks from the back, so equal items may change places: with std::less, levels 1a, 1b, 2
        // end as 2, 1b, 1a.
        for (std::size_t j = order.size(); --j > i;) {
            if (swaps(items[order[i]].level, items[order[j]].level)) std::swap(order[i], order[j]);
        }
    }
    items.Items()->Arrange(order);
}

void BuffSustainCA::Init() {
    BuffBaseCA::Init();
    // std::less puts the highest level first here, while std::greater below puts the lowest first.
    SortByLevel(buffEffectByLevel, std::less<>());
    SortByLevel(attributeChangeList, std::greater<>());
}

// What hangs below a buff that was collected before is skipped.
static void GetBattleResPathTree(PreloadCollector& preload, const BuffTreeNodeFVO& node) {
    if (!preload.AddId(node.buffId)) return;
    for (const auto& child : node.childList) GetBattleResPathTree(preload, static_cast<const BuffTreeNodeFVO&>(*child));
}

void BuffTreeCA::GetBattleResPath(PreloadCollector& preload) {
    BuffBaseCA::GetBattleResPath(preload);
    if (treeRoot) GetBattleResPathTree(preload, *treeRoot.Get());
}

void BuffSuperArmorCA::Init() {
    BuffSustainCA::Init();
    lineColorRNormalized = static_cast<float>(lineColorR / 255.0);
    lineColorGNormalized = static_cast<float>(lineColorG / 255.0);
    lineColorBNormalized = static_cast<float>(lineColorB / 255.0);
}

void BuffTriggerDeadCA::Init() {
    BuffTriggerBaseCA::Init();
    // A side that isn't a member falls back to TeamSys.
    sideEnum = side;
    if (!side.IsMember()) sideEnum = Enum_Unit::Side::TeamSys;
}

}  // namespace rail
