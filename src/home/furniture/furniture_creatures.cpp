/*
 * Keeps a piece's creatures in two lists: lstSpawnCreaturesData holds what should live in it, and
 * viewPart.lstCreatures what is there while the model is loaded. AddCreature records an entry and
 * then spawns it, and ReSpawnAllCreature rebuilds the second list from the first. Removal starts
 * with the record and touches the view only if an entry was found.
 */
#include <algorithm>
#include <cmath>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "records/home_creature_pos_vo.h"

namespace rail::home {

void HomeFurniture::AddCreature(std::int32_t id, std::int32_t index) {
    HOT_PATCH(HomeFurniture, AddCreature, id, index);
    CBus::Instance().GetFactory("HomeCreatureFactory")->GetCA(id);  // a bad id must fail now, not at every load
    lstSpawnCreaturesData.push_back({.id = id, .index = index});
    SpawnCreature(id, index);
}

void HomeFurniture::SpawnCreature(std::int32_t id, std::int32_t index) {
    HOT_PATCH(HomeFurniture, SpawnCreature, id, index);
    // Without a model nothing is produced, but an entry recorded by AddCreature stays for a later
    // ReSpawnAllCreature.
    if (!viewPart.IsLoaded()) return;
    viewPart.LoadViewCreature();
    const Ref creature = CBus::Instance().GetFactory("HomeCreatureFactory")->Produce<FurnitureCreature>(id);
    creature->SetOwner(this);
    creature->Index = index;
    viewPart.lstCreatures.push_back(creature);
    engine::Vector3 position;
    // An index outside the skin's list, such as -1, leaves the creature at the default local
    // position.
    if (index >= 0 && std::cmp_less(index, skinCA().creaturePosList.size())) {
        const HomeCreaturePosVO& spot = skinCA().creaturePosList[static_cast<std::size_t>(index)];
        position = {static_cast<float>(spot.x), static_cast<float>(spot.y), static_cast<float>(spot.z)};
    }
    creature->SetLocalPostion(position);
}

void HomeFurniture::ReSpawnAllCreature() {
    HOT_PATCH(HomeFurniture, ReSpawnAllCreature);
    viewPart.RemoveAllCreature();
    // Runs over a copy, so that changes to the list during spawning cannot upset the loop.
    for (const SpawnCreatureData spawn : std::vector(lstSpawnCreaturesData)) SpawnCreature(spawn.id, spawn.index);
}

void HomeFurniture::RemoveCreatureById(std::int32_t id) {
    HOT_PATCH(HomeFurniture, RemoveCreatureById, id);
    if (RemoveLastSpawn(&SpawnCreatureData::id, id)) viewPart.RemoveCreatureById(id);
}

void HomeFurniture::RemoveCreatureByIndex(std::int32_t index) {
    HOT_PATCH(HomeFurniture, RemoveCreatureByIndex, index);
    // An entry with index -1 has no spot of its own and cannot be removed this way, only by id or
    // with all the others.
    if (index != -1 && RemoveLastSpawn(&SpawnCreatureData::index, index)) viewPart.RemoveCreatureByIndex(index);
}

void HomeFurniture::RemoveAllCreatures() {
    HOT_PATCH(HomeFurniture, RemoveAllCreatures);
    viewPart.RemoveAllCreature();
    LeaveCreatureKeeper();
}

std::int32_t HomeFurniture::GetCreatureMaxIndex() const {
    // Stays -1 for an empty list. Gaps do not count: indices 0 and 2 give 2.
    std::int32_t highest = -1;
    for (const SpawnCreatureData& spawn : lstSpawnCreaturesData) highest = std::max(highest, spawn.index);
    return highest;
}

void HomeFurniture::FastFishes(engine::Vector3 point) {
    HOT_PATCH(HomeFurniture, FastFishes, point);
    const std::vector<Ref<FurnitureCreature>> creatures = viewPart.lstCreatures;
    // The first creature speaks for the whole piece: if it has no fish centre, none of them
    // reacts.
    if (creatures.empty() || !creatures.front()->FishCenter()) return;
    const auto radius = static_cast<float>(Manager().measures.fishTankRespondRadius);
    for (const Ref<FurnitureCreature>& creature : creatures) {
        const std::optional<engine::Vector3> centre = creature->FishCenter();
        if (!centre) continue;
        const engine::Vector3 away = Manager().cam->Lens().WorldToScreenPoint(*centre) - point;
        // The test is a square on the screen, with depth ignored. With a radius of 50, an offset
        // of (40, 49) reacts and (40, 50) does not.
        if (std::abs(away.x) < radius && std::abs(away.y) < radius) creature->FastMove();
    }
}

bool HomeFurniture::RemoveLastSpawn(std::int32_t SpawnCreatureData::*key, std::int32_t value) {
    auto& spawns = lstSpawnCreaturesData;
    const auto last = std::ranges::find(spawns.rbegin(), spawns.rend(), value, key);
    if (last == spawns.rend()) return false;
    // The base of a reverse iterator lies one past its element, hence the step back. Removing id 3
    // from 3, 5, 3 leaves 3, 5.
    spawns.erase(std::prev(last.base()));
    if (spawns.empty()) LeaveCreatureKeeper();
    return true;
}

void HomeFurniture::LeaveCreatureKeeper() {
    // RemoveLastSpawn arrives here with an empty list; for RemoveAllCreatures this is what empties
    // it.
    lstSpawnCreaturesData.clear();
    if (_homeCreatureManager) _homeCreatureManager->RemoveFurniture(this);
}

}  // namespace rail::home
