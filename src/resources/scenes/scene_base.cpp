#include "resources/scenes/scene_base.h"

#include <functional>

#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/lua/lua_manager.h"

namespace rail {

void SceneBase::Awake() {
    BDHUManager::InitInstance();
    const std::function<void()> resume = [scene = Ref<SceneBase>(*this)] { scene->Awake_inner(); };
    const std::string_view ownName = GetClass().ShortName();
    if (BDHUManager::Instance()->BDBreak(ownName, "beforeAwake", this, Convert<std::function<void()>>::Box(resume))) {
        bdBlockedScene = *this;
        return;
    }
    Awake_inner();
}

void SceneBase::OnDestroy() {
    Destory();
    _cbus.Disconnect();
}

void SceneBase::NotifyPatch(const char* point) {
    BDHUManager::Instance()->BDBreak(GetClass().ShortName(), point, this, this);
}

void SceneBase::Awake_inner() {
    SceneAwake();
    _cbus.Connect();
    NotifyPatch("beforeReg");
    Reg();
    NotifyPatch("beforeInitParams");
    _cbus->InitParams();
    NotifyPatch("beforeInit");
    Init();

    // Only the train's main scene has guides that can replace the default panel.
    const bool hasGuides = GetClass().ShortName() == "MainEntrance";
    const bool isGuided = hasGuides && _cbus->Get<MainSceneGuide>().ExcuteGuideInMainScene();
    _uIManager = &_cbus->Get<PanelHost>();
    if (!isGuided) OpenDefaultPanel();
    _uIManager->SetHomePage(_defaultPanel);
    // If the action changed the scene again, the bus already has the next scene's name.
    if (!_cbus->IsClearing) _cbus->currentScene = sceneName;
    NotifyPatch("afterAwake");
}

void SceneBase::OpenDefaultPanel() {
    NotifyPatch("beforeOpenDefaultPanel");
    auto& lua = _cbus->Get<LuaManager>();
    // The callbacks are copied: one that changes the scene again replaces the bus's while it is running.
    if (const auto insteadOfPanel = _cbus->callbackChangeSence) {
        insteadOfPanel();
        if (sceneName == "Main" && lua.PlayMainBGM) lua.PlayMainBGM();
        return;
    }
    if (_defaultPanel == "Entrance") {
        lua.OpenLoadingCB([] { CBus::Instance().ChangeScene("Login"); });
    } else {
        _uIManager->OpenPanel(_defaultPanel);
    }
    if (const auto afterPanel = _cbus->callbackChangeSenceDefaultPanel) afterPanel();
}

}  // namespace rail
