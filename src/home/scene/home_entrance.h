#pragma once

#include <cstdint>
#include <optional>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "home/rooms/home_manager.h"
#include "resources/scenes/scene_base.h"

namespace rail::home {

// The root of the home's scene. It starts the home's managers, and in each frame turns the pointer into drags of
// furniture and characters.
class HomeEntrance : public SceneBase {
public:
    void Init() override;
    void Destory() override;

    bool IsPointerOverUI(engine::Vector2 mousePosition) const;  // over anything, or there is no event system

    Ref<engine::Transform> home;      // the rooms' parent
    Ref<engine::Transform> outScene;  // the landscape's parent
    std::int32_t playgroundId = -1;

protected:
    Ref<HomeManager> homeManager;

private:
    void Update() override;
    void ReportRoomUnderCamera();
    void ReleaseDuringFlight();
    void EndDrags();
    void EndPileUpPreviews();
    void DragCharacter(Occupant& character);
    void DragFurniture(HomeFurniture& fur);
    engine::Vector3 BeginDragStep(float depth);
    void FollowStackInView();

    std::optional<engine::Vector3> lastPos;  // of the dragged piece, as last reported to the scripts
    Ref<HomeFurniture> _besidePress;         // the moving piece, if the last press was not on it; then it isn't dragged
    bool _holdsCamera = false;               // for a drag
};

// A home space with measures of its own, from the playground that the scripts name.
class PlaygroundEntrance final : public HomeEntrance {
public:
    void Init() override;
    void Destory() override;

    Ref<engine::GameObject> playgroundSceneObj;

private:
    std::optional<float> cacheShadowDistance;
};

}  // namespace rail::home
