// How a play session ends: by logging out, by a reset, or by a fatal error.

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "framework/errors/utils_error_report.h"

namespace rail {

namespace {

struct ShownReport {
    bool isShown = false;
};

// Takes a const bus but hands back a mutable session, and turns a missing session into an
// exception so that callers can use the result unchecked.
PlaySession& GetSession(const CBus& bus) {
    if (bus.session == nullptr) throw Exception("Can't end the play session: the game hasn't been started");
    return *bus.session;
}

}  // namespace

void CBus::Logout(std::int32_t index) {
    HOT_PATCH(CBus, Logout, index);
    // Exactly 1 passes true; 0, 2 or a negative index passes false, and the return to login
    // follows in either case.
    GetSession(*this).ForgetAccount(index == 1);
    // Goes through the public method, so a hot patch on NewLogout also takes effect here.
    NewLogout();
}

void CBus::NewLogout() {
    HOT_PATCH(CBus, NewLogout);
    GetSession(*this).ReturnToLogin();
}

void CBus::Restore() {
    HOT_PATCH(CBus, Restore);
    GetSession(*this).ResetInstallation();
}

void CBus::ShowErrorReport() {
    HOT_PATCH(CBus, ShowErrorReport);
    // Only the first fatal error of a run is shown.
    bool& isShown = OneInstance<ShownReport>::Get().isShown;
    // A call without an error leaves the flag unset, so a later error can still be shown.
    if (isShown || !UtilsErrorReport::ErrorExist()) return;
    // Set before any of the work below, so a nested call returns early.
    isShown = true;
    engine::Log::Error("【FATAL_ERROR】" + UtilsErrorReport::PeekError()->ToString().Str());
    OEF::Instance().Clear();
    if (GameSetting::Instance().isOpenErrorScene) {
        // Servers have no scene manager.
        if (auto* scenes = engine::SceneManager::Find()) scenes->LoadSceneAsync("Error");
    } else if (auto* lua = Find<LuaManager>(); lua != nullptr && lua->OnPromptConfirmOnly) {
        // Captures nothing, so it can outlive this call. Sending comes before quitting.
        const auto sendAndQuit = [] {
            UtilsErrorReport::SendAll(GameSetting::Instance().ErrorReportUrl());
            GameSetting::Quit();
        };
        constexpr bool isText = false, isLoadingCanvas = false;
        lua->OnPromptConfirmOnly("*游戏已更新，请重新启动", "80601498", sendAndQuit, isText, isLoadingCanvas);
    }
    if (ManagerBase* bridge = FindManager("ZeltAirManagerForSimulator")) bridge->Destroy();
}

}  // namespace rail
