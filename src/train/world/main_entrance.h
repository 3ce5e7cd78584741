#pragma once

#include <optional>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/scenes/scene_base.h"
#include "train/world/main_manager.h"

namespace rail::train {

// The root of the main scene. It starts the home train, sways the environment camera as the device turns, and moves a
// decorative monster across the view.
class MainEntrance final : public SceneBase {
public:
    void SceneAwake() override;
    void Init() override;
    void Destory() override;

    void UpdateGyro();

    Ref<engine::Transform> train;
    Ref<engine::GameObject> monster;  // scripts show it; it hides itself after each crossing
    engine::Vector3 monsterStartPos, monsterTargetPos;
    // In seconds, each with the range that its next value is drawn from.
    float monsterDurationTime = 0, monsterDurationRandomTime1 = 5, monsterDurationRandomTime2 = 10;
    float monsterIntervalTime = 0, monsterIntervalRandomTime1 = 3, monsterIntervalRandomTime2 = 30;
    bool isOpenGyro = false;

protected:
    void OnEnable() override;

private:
    // The camera's deflection about one axis, in degrees.
    struct Sway {
        float Turn(float degrees);  // returns the new deflection

        float deadZone = 0, bound = 0;
        float turned = 0;
    };

    void Update() override;
    void MoveMonster();

    Ref<MainManager> mainManager;
    float timeRecord = 0;
    float gyroSpeedRatio = 0;
    Sway _yaw, _roll;
    std::optional<engine::Vector3> lastGyroAngles;
};

}  // namespace rail::train
