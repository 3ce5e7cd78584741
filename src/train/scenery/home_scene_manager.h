#pragma once

#include <cstdint>
#include <string_view>

#include "data/framework/manager_base.h"
#include "train/scenery/home_train_scene_group.h"

namespace rail::train {

// What is seen through the windows of the home: the passing landscape, the sky and the fog.
class HomeSceneManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "HomeSceneManager";

    void InitParams() override;
    void Clear() override;

    void InitEnvironment(std::int32_t id, bool isActive);  // does nothing without `sceneTran`
    void ActiveEnviroment(bool isActive);
    void TweenStopScene(float time);
    void ShowOutScene(bool isShow);
    void Update();
    void UpdateSpeed();

    void LoadOutSceneEffect(std::int32_t id);  // a road section's sky and fog; below 1 it only releases the sky
    void UnLoadSkyBox();

    Ref<engine::Transform> sceneTran;  // the landscape's root, set by the home's scene
    Ref<HomeTrainSceneGroup> group;
    float trainLeftX = 0, trainRightX = 0;  // the span that the landscape must cover

private:
    void RecycleGroup();

    Ref<engine::Transform> _groupRoot;  // `sceneTran` when the group was built
    float recordSpeed = 0;
    String skyBoxPath;
};

}  // namespace rail::train
