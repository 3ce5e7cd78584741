#pragma once

#include <cstdint>

#include "resources/scenes/scene_base.h"

namespace rail::battle {

// The battle scene. It sets up the battle that the replay manager holds, keeps it paused until the background has
// loaded, and starts it when the loading screen is gone.
class BattleMain : public SceneBase {
public:
    // 0 loads nothing ahead, 1 only prewarms, 2 also queues the preload list. Below 0 a script must call `GameStart`.
    static inline std::int32_t WIP_PRELOAD_STRATEGY = 2;

    void SceneAwake() override;
    void Reg() override;
    void Init() override;
    void StartScene() override;

    void Preload();
    void GameStart();

protected:
    void Update() override;

private:
    enum class Phase : std::uint8_t { Idle, LoadingBackground, WaitingForLoadingScreen };

    bool IsLoadingScreenShown() const;

    Phase _phase = Phase::Idle;
};

}  // namespace rail::battle
