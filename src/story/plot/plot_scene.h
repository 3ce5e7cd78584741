#pragma once

#include <cstdint>

#include "base/object/ref.h"
#include "resources/scenes/scene_base.h"

namespace rail::engine {
class Label;
}

namespace rail::story {

class Paragraph;

// The writers' preview. It plays the paragraph in the Lua global `PlotId`, and steps through its commands as plain
// text.
class PlotScene final : public SceneBase {
public:
    void StartScene() override;
    void ClickNext();               // quits the application after the last command
    String GetCa(std::int32_t id);  // the text for a plot record; that of a dialogue is its current line

    Ref<engine::Label> _text;

private:
    Ref<Paragraph> _paragraph;
    std::int32_t _index = -1;      // in the paragraph's list
    std::int32_t _plotIndex = -1;  // in the dialogue's lines
    bool _isNext = true;           // the next step moves on to the next record
};

}  // namespace rail::story
