#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"
#include "home/managers/character_list.h"

namespace rail::home {

// The people who pass by around the train in the main scene. Their trees move them; `enter` sends them towards
// negative x.
class MainSceneCharacterManager final : public ManagerBase {
public:
    static constexpr std::string_view busName = "MainSceneCharacterManager";
    static constexpr std::string_view Layer = "Default";

    void CreatePassengers(const std::vector<std::int32_t>& roleIds, bool enter);  // throws after the tenth
    void InitNpcPos();  // picks the spots; call it before `CreateNpc`
    // The types 0 to 4 talk, run, walk, idle and idle elsewhere. Others are ignored.
    void CreateNpc(std::int32_t roleId, std::int32_t actionType, bool enter);
    void RecycleAll();

    String npcPosPath = "Home/Prefabs/NpcActionPos";

private:
    // At `position` in `parent`, or in the home's root.
    void CreatePasserBy(std::int32_t id, engine::Transform* parent, engine::Vector3 position, bool enter,
                        const char* tree);

    CharacterList _characters;
    Ref<engine::GameObject> npcPosObj;  // has a child for each action
};

}  // namespace rail::home
