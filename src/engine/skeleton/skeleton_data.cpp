/*
 * Finds the parts of a skeleton by exact name with linear searches, so the first of several equal
 * names wins. Bones and slots are held by value and give an index, or -1. Skins and motions are
 * shared objects and give a plain pointer, or null, without passing on ownership.
 */
#include "engine/skeleton/skeleton_data.h"

#include <algorithm>

namespace rail::engine {

namespace {

template <class Item, class Name>
int IndexOf(const std::vector<Item>& items, std::string_view name, Name nameOf) {
    const auto found = std::ranges::find_if(items, [&](const Item& item) { return item.*nameOf == name; });
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

template <class Item>
Item* FindNamed(const std::vector<Shared<Item>>& items, std::string_view name) {
    // Reads the name of each item up to the match, so the list must not hold null.
    const auto found = std::ranges::find_if(items, [&](const Shared<Item>& item) { return item->name == name; });
    return found == items.end() ? nullptr : found->Get();
}

}  // namespace

int SkeletonData::FindBone(std::string_view boneName) const { return IndexOf(bones, boneName, &BoneData::name); }
int SkeletonData::FindSlot(std::string_view slotName) const { return IndexOf(slots, slotName, &SlotData::name); }
Skin* SkeletonData::FindSkin(std::string_view skinName) const { return FindNamed(skins, skinName); }
SkeletonMotion* SkeletonData::FindMotion(std::string_view motionName) const { return FindNamed(motions, motionName); }

}  // namespace rail::engine
