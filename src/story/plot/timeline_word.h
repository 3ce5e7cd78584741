#pragma once

#include <cstdint>
#include <memory>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "engine/animation/timeline.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {
class Image;
class Label;
class RectTransform;
}  // namespace rail::engine

// Subtitles in timelines.
namespace rail::story {

// Shows a speech bubble above the track's object. A missing text or template is logged, and the clip shows nothing.
class TimelineWordClip final : public engine::TimelineClip {
public:
    struct Settings {
        std::int32_t wordid = 0;  // a record of TimelineWordFactory
        float weight = 0;         // the bubble's width times 100
        float offset = 0;         // its height above the speaker
        String pfbPathStr = "Station/pfb_tlword";
    };

    std::unique_ptr<engine::ClipBehaviour> CreateBehaviour(engine::GameObject& bound) const override;

    Settings settings;
};

// The root component of a speech bubble's template.
class TimelineWordItem final : public engine::Behaviour {
public:
    void SetWord(const String& txt, float weight);  // shows the text and sizes the bubble for it

    Ref<engine::RectTransform> rect_tlword;
    Ref<engine::Label> lbl_text;
    Ref<engine::Image> img_bg;
    String resPath;  // of the background picture

protected:
    void Awake() override;
    void OnDestroy() override;
};

// Accepts and ignores the signals of a timeline: the clips show the words themselves.
class TimelineWordManager final : public engine::Behaviour {
public:
    void ShowWord(std::int32_t /*id*/, engine::GameObject* /*signal*/) {}
};

}  // namespace rail::story
