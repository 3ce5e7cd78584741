#include "app/sample/new_player.h"

#include <utility>

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/input/input.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/text/label.h"

namespace rail {

namespace {

struct StartUpButton {
    std::string_view path;
    std::string_view label;  // what the player reads before tapping
    std::string_view story;
};

constexpr StartUpButton startUpButtons[] = {
    {.path = "Group_CheckIn/Img_BG/Btn_Accept", .story = "The player accepts the user agreement"},
    {.path = "Dialog/Btn_Confirm_Only", .label = "Dialog/Img_BG/Txt_", .story = "The player confirms: {0}"},
    {.path = "Button_Login", .story = "The update is installed, and the player enters"},
};

}  // namespace

void NewPlayer::Act() {
    engine::Input& input = engine::Input::Get();
    if (std::exchange(_isPressing, false)) return input.SetButton(0, false);
    if (GameSetting::Instance().isDownloadingFinish) return;
    for (const StartUpButton& button : startUpButtons) {
        const engine::GameObject* shown = engine::GameObject::Find(button.path);
        if (shown == nullptr) continue;
        const engine::GameObject* label = button.label.empty() ? nullptr : engine::GameObject::Find(button.label);
        const String question = label == nullptr ? String("") : label->GetComponent<engine::Label>()->Text();
        _timesAsked = !question.IsNullOrEmpty() && question == _question ? _timesAsked + 1 : 1;
        _question = question;
        if (_timesAsked > mostRepeats) return;
        _tell(Format(button.story, question));
        const engine::Vector3 position = shown->GetTransform().Position();
        input.MovePointer({position.x, position.y});
        input.SetButton(0, _isPressing = true);
        return;
    }
}

}  // namespace rail
