#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/math/color.h"
#include "engine/render/texture.h"
#include "home/managers/character_list.h"

namespace rail::home {

class HomeCamera;
class HomeCharacterManager;

// The store at a station: one room that takes the place of the home's, with a camera of its own, customers who queue at
// the counter, and short scenes that scripts stage in it.
class HomeStationStoreManager final : public OccupantRoster {
public:
    static constexpr std::string_view busName = "HomeStationStoreManager";
    using Callback = std::function<void()>;
    static constexpr std::string_view StoreLayer = "Store";

    void Clear() override;

    // `cid` is a coach record, `placeId` a station place record or -1. An open store is quit first.
    void Create(std::int32_t cid, std::int32_t placeId);
    void Load(std::int32_t id);  // furnishes the room from a template
    void QuitStationStore();
    void Cache();  // loads the store's camera, or unloads it if it is loaded
    void Unload();
    void Recycle();
    void ClearRole();
    void SetDefaultCamera();
    void SetSpecialCamera();  // for a staged scene; the player can't drag it
    std::int32_t GetCurStationPlace() const { return stationPlaceId; }

    // Customers and staff. `layer` is ignored: characters take their room's.
    HomeCharacter* CreateCustom(std::int32_t id, std::int32_t index, bool isRandom, float offsetX, float offsetZ,
                                const String& aiTree, std::int32_t layer);
    void RecycleCustom(HomeCharacter& character);  // at its next update
    HomeCharacter& CreateSpeicalCharacter(std::int32_t id, std::int32_t bestCoach, std::int32_t bestCoachIndex,
                                          const String& uipanel);
    void HideAll() override;
    void ReShowAll(bool = false) override;
    void ClearKCDCustomQueue();
    std::int32_t GetCustomNum() const { return customs.Count(); }
    HomeCharacter* GetCharacterById(std::int32_t id) const { return customs.FindByRecord(id); }
    Occupant* FindOccupant(std::int32_t recordId) const override { return GetCharacterById(recordId); }

    // A staged scene (store_scene.cpp). The set's children hold the slots of the performers, the food and the staff;
    // the last performer's slot is the captain's. Indices count from 1.
    void SetFastFoodPath(const String& path);
    void CreateRole(const std::vector<std::int32_t>& role);  // also builds the set, so it comes first
    void CreatFoodList(std::int32_t count, const String& foodPath);
    void CreateNPC(const std::vector<std::int32_t>& role);
    void SetRolePickFood(const String& food);
    void TempCharacterPlay(const String& ani, bool isLoop, const Callback& action);
    void TempCharacterPause();
    void TempCharacterPlaySingle(std::int32_t index, const String& ani, bool isLoop, Callback action);
    void TempCharacterPauseSingle(std::int32_t index);
    void NpcCharacterPlaySingle(std::int32_t index, const String& ani, bool isLoop, Callback action);
    void NpcCharacterPauseSingle(std::int32_t index);
    void NpcCharacterPause();
    void PlayGenerAni(const String& ani, bool isLoop, Callback action);
    void PauseGenerAni();
    void ShowEffect(bool isShow);
    void AfterStorePlay();

    CharacterList orderQueue, takeOrderQueue, takePhotoQueue;
    Shared<RoomVO> room;
    String modelPath = "Home/Prefabs/HomeLit";
    String FastFoodPath = "Home/Prefabs/FastFood";
    String effectPath = "CommonEffect/Particle/Prafabs/Home/home_role_eat/home_role_eat_01";

private:
    // What the store changes of the scene's light.
    struct RenderLighting {
        engine::Color skyColor = engine::Color::black, groundColor = engine::Color::black;
        engine::Color equatorColor = engine::Color::black, ambientLight = engine::Color::black;
        Shared<engine::Texture> reflection;
    };
    struct CameraPose {
        double x, y, z, pitch, fieldOfView;
    };

    static RenderLighting ExchangeLighting(RenderLighting lighting);
    void RestoreLighting();
    HomeCamera& Aim(const CameraPose& pose);
    HomeManager& Home() const;
    HomeCharacterManager& Characters() const;
    void ShowPeople(bool isShown);
    void CreateActor(std::int32_t id, CharacterList& cast, engine::Transform& slot);
    engine::GameObject& SpawnProp(const String& path, engine::Transform* parent);
    void ClearStage();

    std::optional<RenderLighting> _savedLighting;  // while the store is open
    std::int32_t stationPlaceId = -1;
    Ref<engine::GameObject> m_root;
    Ref<HomeCamera> m_camera, lastCam;
    CharacterList customs, serverNpcs;

    Ref<engine::GameObject> spNode;  // the set
    CharacterList tempCharactor, npcCharactor, _captain;
    std::vector<Ref<engine::GameObject>> effectList;
    std::vector<String> _propPaths;  // the templates that the scene holds
};

}  // namespace rail::home
