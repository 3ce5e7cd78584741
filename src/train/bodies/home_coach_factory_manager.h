#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string_view>

#include "data/framework/manager_base.h"
#include "engine/tween/tween.h"
#include "train/bodies/home_coach_skin.h"

namespace rail::train {

// The scene in which coaches are built. It borrows the home train and shows single skins next to it.
class HomeCoachFactoryManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "HomeCoachFactoryManager";

    void Clear() override;

    void Create(const String& scene, std::function<void()> callBack);  // does nothing until `Recycle` if one is open
    void SetTrain();
    void Recycle();  // returns the train
    void MoveTrain(float startX, float endX, float time);

    HomeCoachSkin& GenerateTempSkin(std::int32_t skinId);  // shows it in front of the camera
    void RemoveTempSkin(std::int32_t skinId);              // hides it

    String GetCurSceneName() const;

    String sceneName = "";  // empty while no factory scene is open

private:
    void Close();

    Shared<engine::Tween> moveTween;
    std::map<std::int32_t, Ref<HomeCoachSkin>> _tempCoachSkin;
};

}  // namespace rail::train
