/*
 * Sets up the main scene and animates it each frame. Init hands the train to HomeTrainManager,
 * starts that and MainManager, and reads the gyroscope settings. Update then moves the monster
 * and, if enabled, turns changes in the device's attitude into yaw and roll of MainManager's
 * camera. Both wait while there is no MainManager or its cameraTween is set.
 */
#include "train/world/main_entrance.h"

#include <cmath>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/input/gyroscope.h"
#include "engine/math/random.h"
#include "engine/time/clock.h"
#include "records/home_config_ca.h"
#include "train/bodies/home_train_manager.h"

namespace rail::train {

using engine::Quaternion;

void MainEntrance::SceneAwake() {
    HOT_PATCH(MainEntrance, SceneAwake);
    SceneBase::SceneAwake();
    sceneName = "Main";
}

void MainEntrance::Init() {
    HOT_PATCH(MainEntrance, Init);
    _defaultPanel = "UI/MainUI/MainUI";
    auto& homeTrain = _cbus->Get<HomeTrainManager>();
    // The train has to be in place before Start, which runs on the manager that holds it.
    homeTrain.trainTran = train;
    homeTrain.Start();
    mainManager = _cbus->Get<MainManager>();
    mainManager->Start();

    const auto& config = _cbus->GetFactory("ConfigFactory")->GetCA<HomeConfigCA>(HomeConfigCA::recordId);
    isOpenGyro = config.isOpenGyro;
    gyroSpeedRatio = static_cast<float>(config.gyroSpeedRatio);
    _yaw = {.deadZone = static_cast<float>(config.gyroBeginRotateLimitY),
            .bound = static_cast<float>(config.gyroRotateBoundLimitY)};
    _roll = {.deadZone = static_cast<float>(config.gyroBeginRotateLimitZ),
             .bound = static_cast<float>(config.gyroRotateBoundLimitZ)};
    engine::Gyroscope::Get().isEnabled = isOpenGyro;
    engine::Gyroscope::Get().updateInterval = 0.5f;
}

void MainEntrance::Destory() {
    HOT_PATCH(MainEntrance, Destory);
    engine::Gyroscope::Get().isEnabled = false;
}

void MainEntrance::OnEnable() {
    if (train) train->SetLocalPosition({});
}

void MainEntrance::Update() {
    // CameraTweenCallBack clears cameraTween when the camera's animation ends.
    if (!mainManager || mainManager->cameraTween) return;
    MoveMonster();
    if (isOpenGyro) UpdateGyro();
}

// One timer serves both the crossing and the time between crossings, so it restarts at each
// change. While the monster is inactive, only the timer and the next interval change here.
void MainEntrance::MoveMonster() {
    timeRecord += engine::Clock::Get().DeltaTime();
    if (monster && monster->IsActiveInHierarchy()) {
        // At 2 of 8 seconds the monster is a quarter of the way. A duration of 0 counts as
        // finished, which avoids dividing by zero.
        const float part = monsterDurationTime > 0 ? timeRecord / monsterDurationTime : 1;
        monster->GetTransform().SetLocalPosition(Lerp(monsterStartPos, monsterTargetPos, part));
        if (timeRecord <= monsterDurationTime) return;
        timeRecord = 0;
        monsterDurationTime = engine::Random::Range(monsterDurationRandomTime1, monsterDurationRandomTime2);
        monster->SetActive(false);
    } else if (timeRecord > monsterIntervalTime) {
        timeRecord = 0;
        monsterIntervalTime = engine::Random::Range(monsterIntervalRandomTime1, monsterIntervalRandomTime2);
    }
}

void MainEntrance::UpdateGyro() {
    HOT_PATCH(MainEntrance, UpdateGyro);
    // From the device's right-handed axes to those of a camera that looks out of its back, in landscape.
    const Quaternion device = engine::Gyroscope::Get().Attitude();
    const engine::Vector3 angles = (Quaternion::Euler(90, 0, 90) *
                                    Quaternion{device.x, device.y, -device.z, -device.w} * Quaternion::Euler(0, 90, 0))
                                       .EulerAngles();
    // The first reading only becomes the baseline, since a turn needs two.
    const std::optional<engine::Vector3> last = std::exchange(lastGyroAngles, angles);
    if (!last || !mainManager->cam) return;

    engine::Transform& camera = mainManager->cam->GetTransform();
    // Pitch keeps its value. DeltaAngle takes the short way round, so going from 359 to 1 counts
    // as 2 degrees, not -358.
    camera.SetLocalEulerAngles({camera.LocalEulerAngles().x,
                                _yaw.Turn(engine::DeltaAngle(last->y, angles.y) * gyroSpeedRatio),
                                _roll.Turn(engine::DeltaAngle(last->x, angles.x) * gyroSpeedRatio)});
}

// With a dead zone of 5 and a bound of 10, a total turn of 3 gives 0, 8 gives 3, and 20 gives 10.
// The total is then cut to 15, so turning back by 2 gives 8. Negative turns mirror this.
float MainEntrance::Sway::Turn(float degrees) {
    turned += degrees;
    if (std::abs(turned) <= deadZone) return 0;
    const float edge = std::copysign(deadZone, turned);
    const float deflection = engine::Clamp(turned - edge, -bound, bound);
    turned = deflection + edge;  // so that turning back acts at once
    return deflection;
}

}  // namespace rail::train
