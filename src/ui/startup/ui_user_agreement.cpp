/*
 * Connects the buttons of the agreement screen when it awakes and switches the refusal question on
 * and off. The links and the accept button read their settings and model at the click, so Init may
 * also be called after Awake, as long as it comes before the player accepts.
 */
#include "ui/startup/ui_user_agreement.h"

#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "ui/startup/plain_controls.h"

namespace rail::ui {

namespace {

struct LegalLink {
    std::string_view button;
    // A pointer to a member lets the constant table name a setting whose value is read later.
    String GameSettingFields::*url;
};

constexpr LegalLink legalLinks[] = {
    {"Group_CheckIn/Img_BG/Btn_UserAgreement", &GameSettingFields::userAgreementURL},
    {"Group_CheckIn/Img_BG/Btn_Policy", &GameSettingFields::privacyPolicyURL},
    {"Group_CheckIn/Img_BG/Btn_ChildPrivacy", &GameSettingFields::childPrivacyURL},
    {"Group_CheckIn/Img_BG/Btn_List", &GameSettingFields::dataRecipientsURL},
};

}  // namespace

void UIUserAgreement::Awake() {
    const engine::Transform& screen = GetTransform();
    const Ref<const UIUserAgreement> self = this;
    for (const LegalLink& link : legalLinks) {
        SetPartClick(screen, link.button,
                     [url = link.url] { engine::Application::Get().OpenUrl(GameSetting::Instance().*url); });
    }
    SetPartClick(screen, "Group_CheckIn/Img_BG/Btn_Accept", [self] { self->Accept(); });
    SetPartClick(screen, "Group_CheckIn/Img_BG/Btn_Confuse", [self] { self->ShowRefusal(true); });
    SetPartClick(screen, "Group_CheckInTip/Img_BG/Btn_Exit", GameSetting::Quit);
    SetPartClick(screen, "Group_CheckInTip/Img_BG/Btn_ReadAgain", [self] { self->ShowRefusal(false); });
    // The question starts hidden, whatever state the template has.
    ShowRefusal(false);
}

void UIUserAgreement::Accept() const {
    // The copy stays valid if the callback replaces the model or destroys this screen. Without a
    // callback, accepting does nothing.
    if (const auto confirm = _model.FuncConfirm) confirm();
}

void UIUserAgreement::ShowRefusal(bool isShown) const {
    RequirePart(GetTransform(), "Group_CheckInTip").Owner().SetActive(isShown);
}

}  // namespace rail::ui
