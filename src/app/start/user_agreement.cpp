/*
 * Holds back the start of the game until the player has accepted the user agreement, where one is
 * required. Init either calls the given callback at once or stores it and shows the panel. The
 * panel's confirmation leads to OnConfirm, which saves the consent, removes what Init set up and
 * then calls the callback.
 */
#include "app/start/user_agreement.h"

#include <utility>

#include "base/object/ref.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_sdk_const.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "engine/platform/player_prefs.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/loading/res_manager.h"
#include "ui/localisation/translate_manager.h"
#include "ui/panels/panel_parts.h"
#include "ui/startup/ui_user_agreement.h"

namespace rail {

using engine::GameObject;

namespace {

constexpr std::string_view confirmKey = "UserAgreementConfirm";
constexpr std::string_view panelPath = "OriginPack/UI/UserAgreement/UserAgreement";

// Carries the callback and the panel from Init to OnConfirm, which is static and takes no
// arguments.
struct OpenAgreement {
    std::function<void()> confirm;
    Ref<GameObject> panel;
};

}  // namespace

void UserAgreementComp::Init(std::function<void()> confirm) {
    HOT_PATCH_STATIC(UserAgreementComp, Init, confirm);
    // All three conditions must hold. An offline game in the CN region continues at once, but no
    // consent is saved, so a later online start still asks.
    const bool isNeeded = GameSdkConst::IsRegionCN() && GameSetting::Instance().IsOnlineMode() && !IsConfirmed();
    if (!isNeeded) {
        confirm();
        return;
    }
    auto& open = OneInstance<OpenAgreement>::Get();
    open.confirm = std::move(confirm);

    // A temporary manager for this panel. The entry scene registers the real one later.
    CBus::Instance().RegManager(Make<ResManager>(), CBus::OperationType::Destroy);
    auto& resources = CBus::Instance().Get<ResManager>();
    resources.translateManager = CBus::Instance().Find<ui::TranslateManager>();
    const auto* panel = resources.GetRes<GameObject>(panelPath, "#userAgreement");
    const GameObject* canvas = GameObject::Find("Canvas/UICanvas");
    if (panel == nullptr || canvas == nullptr) {
        engine::Log::Error("The user agreement can't be shown, so the game can't continue: " +
                           std::string(panel == nullptr ? panelPath : "Canvas/UICanvas") + " is missing");
        // The callback stays stored but isn't called, so the start-up goes no further.
        return;
    }
    ui::UIBaseUtils::RefreshUiImageDefaultRes(panel->GetTransform());
    open.panel = GameObject::Instantiate(*panel, &canvas->GetTransform());
    open.panel->AddComponent<ui::UIUserAgreement>().Init({.FuncConfirm = OnConfirm});
}

bool UserAgreementComp::IsConfirmed() { return engine::PlayerPrefs::Get().GetInt(confirmKey) == 1; }

void UserAgreementComp::SetIsConfirmed() { engine::PlayerPrefs::Get().SetInt(confirmKey, 1); }

void UserAgreementComp::OnConfirm() {
    HOT_PATCH_STATIC(UserAgreementComp, OnConfirm);
    SetIsConfirmed();
    auto& open = OneInstance<OpenAgreement>::Get();
    if (open.panel) GameObject::Destroy(open.panel.Get());
    // Comes before Clear, while the temporary manager can still be reached through the bus.
    CBus::Instance().Get<ResManager>().ReleaseSoftKeys();
    CBus::Instance().Clear();
    // The stored callback is emptied before it runs, so it can't be started twice.
    if (const auto confirm = std::exchange(open.confirm, nullptr)) confirm();
}

}  // namespace rail
