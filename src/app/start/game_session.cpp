/*
 * Logs the player out in three degrees: forgetting the saved login, going back to the login scene,
 * or wiping the installation's saved state and quitting. The methods don't call one another.
 */
#include "app/start/game_session.h"

#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/platform/player_prefs.h"
#include "online/server/server_connect_manager.h"
#include "story/guides/guide_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail {

void GameSession::ForgetAccount(bool withAccountList) {
    engine::PlayerPrefs::Get().SetString("username", "");
    if (withAccountList) engine::PlayerPrefs::Get().SetString("AccountList", "");
}

// Guide, protocol and Lua state are cleared first, whichever way back is taken. ActiveScene is the
// scene that runs now, while currentScene can already name the next one. The login panel is opened
// directly only if both are "Login".
void GameSession::ReturnToLogin() {
    CBus& bus = CBus::Instance();
    bus.Get<story::GuideManager>().ClearGuide();
    if (auto* server = bus.Find<online::ServerConnectManager>()) server->ClearAllProtocol();
    bus.Get<LuaManager>().ClearLua(nullptr);
    if (engine::SceneManager::Get().ActiveScene().name != "Login") {
        // A scene that is still loading must not act for the account any more.
        bus.callbackChangeSence = bus.callbackChangeSenceDefaultPanel = nullptr;
        bus.ChangeScene("Login");
        return;
    }
    if (bus.currentScene != "Login") {  // the next scene is loading, and can't be stopped
        bus.callbackChangeSence = [] { CBus::Instance().ChangeScene("Login"); };
        return;
    }
    auto& panels = bus.Get<ui::UIManager>();
    panels.GoBack();
    panels.Open("UI/Login/Login");
}

void GameSession::ResetInstallation() {
    // The preferences are deleted in the callback given to DeleteFile, and quitting comes last.
    FileTool::DeleteFile(HotfixSetting::Instance().versionFilePath.Str(), [] {
        engine::PlayerPrefs::Get().DeleteAll();
        GameSetting::Quit();
    });
}

}  // namespace rail
