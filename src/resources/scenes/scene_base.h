#pragma once

#include "base/object/ref.h"
#include "base/text/string.h"
#include "data/framework/bus_link.h"
#include "engine/scene/behaviour.h"

namespace rail {

class CBus;
class PanelHost;

// The root component of a scene. When the scene comes alive it runs one fixed sequence: the scene's own
// preparation, the registration of managers and factories on the component bus, their `InitParams`, the
// scene's `Init`, then its default panel, or what whoever changed the scene wants instead.
class SceneBase : public engine::Behaviour {
public:
    // The scene that a patch has kept from waking; the patch's start command runs its `Awake_inner`.
    static inline Ref<SceneBase> bdBlockedScene;

    virtual void Awake_inner();
    virtual void SceneAwake() {}  // sets the scene's name; call the base first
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
    void TellPatch(const char* point);
};

}  // namespace rail
