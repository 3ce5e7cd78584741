#pragma once

#include <memory>

#include "base/object/ref.h"
#include "engine/math/rect.h"
#include "engine/time/routine.h"
#include "resources/scenes/scene_base.h"

namespace rail {

class ErrorDisplay;

// The entry point: the behaviour of the first scene. It lives for the whole run and drives the game's fixed step (the
// per-second event, the frame driver and Lua).
class Entrance : public SceneBase {
public:
    Entrance();
    ~Entrance() override;

    static Entrance* Instance() { return _instance.Get(); }
    // Starts an untracked coroutine. Does nothing without the entry behaviour.
    static void CoroutineReg(engine::Routine routine);

    void Awake_inner() override;
    void SceneAwake() override;
    void Init() override;
    void Destory() override;
    void Reg() override;  // see registration_order.cpp

    void Resize();  // updates the settings that depend on screen size
    void PrintDownloadProcess(std::string_view name, float process) const;

    // Real time, in seconds, for the profiler.
    static inline bool debug_on = true;
    float debug_lastFixedUpdate = 0;
    float debug_lastBeforeUpdate = 0;
    float debug_lastAfterUpdate = 0;
    float debug_lastFrameTime = 0;

protected:
    void Update() override;
    void FixedUpdate() override;

private:
    void DefaultSet();
    void ChooseLanguages();
    void LoadTranslateList();
    void RegisterConsoleCommand();
    void StartScripts();
    void LoadConfig();
    void OnUserAgreementOK();
    void StartGame();

    static inline Ref<Entrance> _instance;

    std::unique_ptr<ErrorDisplay> _errorDisplay;
    bool _isAfterConfigLoadedFinish = false;
    int _secondIndex = 60;  // steps left before the next per-second event
};

}  // namespace rail
