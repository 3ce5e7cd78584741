#pragma once

#include <cstdint>
#include <vector>

#include "core/frame/oef.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/lod/display_manager.h"
#include "train/world/slice_scene_manager.h"

namespace rail {

// The root of the train map. It hands the map's objects to the journey and to distance culling, and drives culling and
// chunk streaming.
class TrainScene final : public engine::Behaviour {
public:
    // Starts the bus and the scripts, for running the map without the rest of the game. Nothing calls it by default.
    void Reg();
    static String LuaLoaderAndroid(std::string_view fileName);  // null for a missing or empty script

    Ref<engine::GameObject> go_brakeEffect, go_speedEffect, go_speedEffectHide, go_lightingEffect;
    Ref<engine::GameObject> go_car;      // the root of the coaches
    Ref<engine::Transform> tran_camera;  // the camera's rig
    std::int32_t dayOpenLightTime = 0, nightOpenLightTime = 0;

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    void FixedUpdate() override;
    template <class T>
    void AddMissingManager();
    void WatchMap();
    void HandMapToJourney() const;

    std::vector<Ref<ManagerBase>> sceneAddManager;
    Ref<DisplayManager> displayManager;
    Ref<train::SliceSceneManager> sliceSceneManager;
    Shared<OEFDelayCallUnit> delayAction;
};

}  // namespace rail
