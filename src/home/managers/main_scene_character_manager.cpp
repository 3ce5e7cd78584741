/*
 * Puts people around the train in the main scene. A list of role ids becomes up to ten walking or
 * running passengers, while single NPCs get an action type that selects both their AI tree and
 * their spot. Both routes end in CreatePasserBy, which adds the character to one shared list,
 * places it, faces it and starts its tree. InitNpcPos has to run before CreateNpc, and RecycleAll
 * removes both kinds of people along with the spots.
 */
#include "home/managers/main_scene_character_manager.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/math/random.h"
#include "engine/scene/layers.h"
#include "home/managers/home_character_manager.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

using engine::Vector3;

namespace {

// The passenger at index i takes entry i, so the length of this table is also the most passengers
// one call can create.
constexpr Vector3 passengerPositions[] = {{5, 0, -5},   {15, 0, 0},   {1, 0, -10}, {-8, 0, -5}, {0, 0, 0},
                                          {-12, 0, -5}, {13, 0, -10}, {-5, 0, 0},  {12, 0, 0},  {-6, 0, 0}};
constexpr float posZDelta[] = {0.5f, -1, 1, -0.5f};

struct NpcAction {
    const char* tree;
    Vector3 spots[3];
};
// The index is at once the action type of CreateNpc and the child index in the spots prefab, so
// the order here must match the prefab's children.
constexpr NpcAction npcActions[] = {
    {"Passenger_New:trainNpcTalk", {{5, 0, -12}, {-5, 0, -12}, {-9, 0, -11.2f}}},
    {"Passenger_New:trainNpcRun", {{5, 0, -11.5f}, {-5, 0, -11.5f}, {-5, 0, -7.2f}}},
    {"Passenger_New:trainNpcWalk", {{6, 0, -7.5f}, {-6, 0, -8.2f}, {-5, 0, -8.5f}}},
    {"Passenger_New:trainNpcIdle", {{6, 0, -11.1f}, {0, 0, -6.7f}, {-11, 0, -8}}},
    {"Passenger_New:trainNpcIdle", {{-18, 0, 2}, {-5, 0, 2}, {5, 0, 2}}},
};

// The array is taken by reference so that its length is deduced. The upper bound of Range is
// exclusive, so the last entry can be drawn and nothing past it.
template <class T, std::size_t count>
const T& AnyOneOf(const T (&choices)[count]) {
    return choices[engine::Random::Range(0, static_cast<int>(count))];
}

// One runner in each of up to three equal parts of the passengers.
std::vector<int> ChooseRunners(int passengers) {
    const int parts = passengers <= 3 ? 1 : passengers <= 6 ? 2 : 3;
    // The division rounds down and the last part takes the rest: 10 passengers give the ranges
    // 0-2, 3-5 and 6-9, and 5 give 0-1 and 2-4.
    const int length = passengers / parts;
    std::vector<int> runners;
    for (int part = 1; part <= parts; ++part) {
        runners.push_back(engine::Random::Range((part - 1) * length, part == parts ? passengers : part * length));
    }
    return runners;
}

}  // namespace

void MainSceneCharacterManager::CreatePassengers(const std::vector<std::int32_t>& roleIds, bool enter) {
    HOT_PATCH(MainSceneCharacterManager, CreatePassengers, roleIds, enter);
    const std::size_t count = std::min(roleIds.size(), std::size(passengerPositions));
    const std::vector<int> runners = ChooseRunners(static_cast<int>(count));
    for (std::size_t i = 0; i < count; ++i) {
        const bool runs = std::ranges::count(runners, static_cast<int>(i)) > 0;
        CreatePasserBy(roleIds[i], nullptr, passengerPositions[i] + Vector3::forward * AnyOneOf(posZDelta), enter,
                       runs ? "Passenger_New:trainRun" : "Passenger_New:trainWalk");
    }
    // The check comes after the loop, so with 12 ids the first ten passengers already exist when
    // this throws, and they stay until RecycleAll.
    if (count == roleIds.size()) return;
    throw OutOfRangeException(Format("There are places for {0} passengers, not for {1}", count, roleIds.size()));
}

void MainSceneCharacterManager::InitNpcPos() {
    HOT_PATCH(MainSceneCharacterManager, InitNpcPos);
    // The object is spawned once and reused. A later call only draws new spots, and NPCs already
    // parented to a child move along with it.
    if (!npcPosObj) npcPosObj = Spawn(npcPosPath, *this);
    int spot = 0;
    for (const NpcAction& action : npcActions) {
        npcPosObj->GetTransform().GetChild(spot++).SetPosition(AnyOneOf(action.spots));
    }
}

void MainSceneCharacterManager::CreateNpc(std::int32_t roleId, std::int32_t actionType, bool enter) {
    HOT_PATCH(MainSceneCharacterManager, CreateNpc, roleId, actionType, enter);
    // An unknown type returns before the check below, so it is ignored even when InitNpcPos hasn't
    // run.
    if (actionType < 0 || actionType >= std::ssize(npcActions)) return;
    if (!npcPosObj) throw InvalidOperationException("CreateNpc needs the spots of InitNpcPos");
    CreatePasserBy(roleId, &npcPosObj->GetTransform().GetChild(actionType), {enter ? 1.0f : -1.0f, 0, 0}, enter,
                   npcActions[actionType].tree);
}

void MainSceneCharacterManager::RecycleAll() {
    HOT_PATCH(MainSceneCharacterManager, RecycleAll);
    // Characters go first, because destroying the spots object would take any views still parented
    // to it along.
    _characters.RecycleAll();
    if (!npcPosObj) return;
    ReleaseTemplate(npcPosPath, *this);
    engine::GameObject::Destroy(std::exchange(npcPosObj, nullptr).Get());
}

void MainSceneCharacterManager::CreatePasserBy(std::int32_t id, engine::Transform* parent, Vector3 position, bool enter,
                                               const char* tree) {
    HomeCharacter& character = _characters.Add(CBus::Instance().Get<HomeCharacterManager>().RequireCharactor(id));
    character.SetLayer(engine::Layers::Find(Layer));
    engine::Transform& view = character.view->GetTransform();
    // The parent is set before the local position and rotation, which are relative to it.
    if (parent != nullptr) view.SetParent(parent);
    view.SetLocalPosition(position);
    view.SetLocalRotation({});
    // A negative x scale mirrors the model, so that it faces the way it moves when entering.
    character.animePart().SetLocalScale({enter ? -1.0f : 1.0f, 1, 1});
    character.movePart().enter = enter;
    character.aiPart().Play(tree);
    character.animePart().ForceLoadModel(-1);
}

}  // namespace rail::home
