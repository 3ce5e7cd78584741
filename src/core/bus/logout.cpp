// How a stretch of play ends: back to the login scene, to the state of the first start, or by an error.

#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/frame/oef.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "devtools/error_report/utils_error_report.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/player_prefs.h"
#include "core/hotpatch/hot_patch.h"
#include "online/server/server_connect_manager.h"
#include "story/guides/guide_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail {

using engine::PlayerPrefs;

namespace {

// The flag is kept apart from the bus. Nothing here sets it back, so after the first report later
// calls return at once.
struct ShownReport {
    bool isShown = false;
};

}  // namespace

void CBus::Logout(std::int32_t index) {
    HOT_PATCH(CBus, Logout, index);
    PlayerPrefs::Get().SetString("username", "");
    // Any index forgets the user name. `Logout(0)`, for example, still keeps the account list.
    if (index == 1) PlayerPrefs::Get().SetString("AccountList", "");
    NewLogout();
}

void CBus::NewLogout() {
    HOT_PATCH(CBus, NewLogout);
    // The guide, the protocols and Lua are cleared first, because `ChangeScene` calls `Clear`,
    // which may destroy their managers.
    Get<GuideManager>("GuideManager").ClearGuide();
    // An unregistered name still throws here. The null check covers only a manager of another
    // class.
    if (auto* server = dynamic_cast<ServerConnectManager*>(GetManager("ServerConnectManager")))
        server->ClearAllProtocol();
    Get<LuaManager>("LuaManager").ClearLua(nullptr);
    if (engine::SceneManager::Get().ActiveScene().name != "Login") {
        ChangeScene("Login");
        return;
    }
    // `ChangeScene` would refuse a login scene that is already there, so its panels are reset
    // instead.
    auto& panels = Get<UIManager>("UIManager");
    panels.GoBack(true, 1);
    panels.Open("UI/Login/Login");
}

void CBus::Restore() {
    HOT_PATCH(CBus, Restore);
    // Deleting the preferences and quitting are left to the callback, so they wait for
    // `DeleteFile` to call it.
    FileTool::DeleteFile(HotfixSetting::Instance().versionFilePath.Str(), [] {
        PlayerPrefs::Get().DeleteAll();
        GameSetting::Quit();
    });
}

void CBus::ShowErrorReport() {
    HOT_PATCH(CBus, ShowErrorReport);
    // The first fatal error of a run is the one that counts.
    bool& isShown = OneInstance<ShownReport>::Get().isShown;
    if (isShown || !UtilsErrorReport::ErrorExist()) return;
    // Set before anything is shown, so that a nested call doesn't show a second report.
    isShown = true;
    engine::Log::Error("【FATAL_ERROR】" + UtilsErrorReport::PeekError()->ToString().Str());
    OEF::Instance().Clear();
    if (GameSetting::Instance().isOpenErrorScene) {
        if (auto* scenes = engine::SceneManager::Find()) scenes->LoadSceneAsync("Error");  // a server has none
    } else if (auto* lua = Find<LuaManager>("LuaManager"); lua != nullptr && lua->OnPromptConfirmOnly) {
        const auto sendAndQuit = [] {
            UtilsErrorReport::SendAll(GameSetting::Instance().ErrorReportUrl());
            GameSetting::Quit();
        };
        // Used only if the error scene is turned off and Lua has set a prompt. Without either, the
        // log entry is all there is. The report is sent and the game quits when the prompt runs
        // the callback.
        lua->OnPromptConfirmOnly("*游戏已更新，请重新启动", "80601498", sendAndQuit, false, false);
    }
    if (ManagerBase* bridge = GetManager("ZeltAirManagerForSimulator", true)) bridge->Destroy();
}

}  // namespace rail
