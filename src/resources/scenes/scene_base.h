#pragma once

#include "base/object/ref.h"
#include "base/text/string.h"
#include "data/framework/bus_link.h"
#include "engine/scene/behaviour.h"

namespace rail {

class CBus;
class PanelHost;

// The root component of a scene. On awake it runs, in order: the scene's own preparation, registration of managers and
// factories on the bus, their `InitParams`, the scene's `Init`, and finally the default panel or the action passed to
// the scene change.
class SceneBase : public engine::Behaviour {
public:
    // The scene whose awakening a patch has blocked. The patch's start command runs its `Awake_inner`.
    static inline Ref<SceneBase> bdBlockedScene;

    virtual void Awake_inner();
    virtual void SceneAwake() {}  // sets the scene's name; overrides call the base first
    virtual void Init() {}
    virtual void Destory() {}
    virtual void Reg() {}
    virtual void StartScene() {}

    String sceneName = "Default";

protected:
    void Awake() override;
    void Start() override { StartScene(); }
    void OnDestroy() override;

    BusLink _cbus;
    PanelHost* _uIManager = nullptr;
    String _defaultPanel = "";

private:
    void OpenDefaultPanel();
    void NotifyPatch(const char* point);
};

}  // namespace rail
