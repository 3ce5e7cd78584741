#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/scene/game_object.h"

namespace rail::home {

class HomeCharacter;
class HomeManager;

// A meal that scripts stage at the dining table. Staging replaces an earlier meal, and does nothing without the table.
class MealPerformance {
public:
    using Callback = std::function<void()>;

    explicit MealPerformance(HomeManager& home) : _home(home) {}
    void Clear();

    void SetFoodPath(const String& path) { FastFoodPath = path; }
    // The second diner is optional, and `action` is never called.
    void SetFastFoodCam(std::int32_t genderId, std::int32_t tempId, const Callback& action);
    void PlayGenerAnim(const String& animName, Callback act);  // the first diner, once
    void PauseGenerAnim();
    void PlayTempAnim(const String& animName);  // the second diner, looping
    void PauseTempAnim();
    void ShowEffect(bool isShow);
    void ReSetFoodCam();  // brings back the camera and the residents, but leaves the diners
    void ClearRole();     // removes the diners and the prop

    String FastFoodPath = "Home/Prefabs/LoveBento";                                           // the next prop
    String effectPath = "CommonEffect/Particle/Prafabs/Home/home_role_eat/home_role_eat_01";  // of eating
    Ref<engine::GameObject> spNode;                                                           // the prop
    Ref<HomeCharacter> gener_character, temp_character;
    std::vector<Ref<engine::GameObject>> effectList;

private:
    HomeCharacter* SeatDiner(std::int32_t id, int seatIndex);

    HomeManager& _home;
    String _propPath = "";  // of `spNode`
};

}  // namespace rail::home
