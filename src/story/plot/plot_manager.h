#pragma once

#include <cstdint>
#include <string_view>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "data/framework/manager_base.h"
#include "engine/math/vector.h"
#include "script/dynamic/dynamic_dictionary.h"

namespace rail::engine {
class GameObject;
}

namespace rail::story {

class Paragraph;

// The state of the story that Lua is playing: the current paragraph and the player's choices.
class PlotManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "PlotManager";

    PlotManager();
    void Clear() override;  // keeps the last answer

    void SetSelection(std::int32_t questionPlotId, const String& choice, std::int32_t index);
    void SetPlotStatus(bool finish);  // true broadcasts `OrderPlotStatus`

    // The frontmost widget, or the nearest collider that the main camera sees, at a screen point. Null if there is
    // none.
    engine::GameObject* GetRaycastHitObj(engine::Vector3 pos) const;
    engine::GameObject* GetRayHitObj(engine::Vector3 pos) const;

    Ref<Paragraph> currentParagraph;                  // the one applied last
    Shared<as3r::AS3Dictionary> selectionDictionary;  // the chosen option by the choice's name; -1 if unanswered
    std::int32_t lastQuestionPlotId = -1;
    std::int32_t lastSelectionIndex = -1;
    String lastSelectionName = "";
};

}  // namespace rail::story
