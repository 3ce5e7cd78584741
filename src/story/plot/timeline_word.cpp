/*
 * Puts a subtitle bubble over a speaker while its timeline clip plays. The clip makes a behaviour
 * that holds its own copy of the settings; the first Show looks up the text, spawns the bubble and
 * has its TimelineWordItem size it, and later calls only move it along with the speaker. Leave, or
 * destruction of the behaviour, gives back both template and bubble.
 */
#include "story/plot/timeline_word.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "base/text/utf16.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/timeline_word_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::story {

namespace {

using engine::GameObject;

// It is the resource key of its bubble's template.
class TimelineWordBehaviour final : public Object, public engine::ClipBehaviour {
public:
    TimelineWordBehaviour(TimelineWordClip::Settings settings, GameObject& speaker)
        : _settings(std::move(settings)), _speaker(speaker) {}
    ~TimelineWordBehaviour() override { Leave(); }  // the player doesn't leave a clip whose speaker is gone

    void Show(float) override {
        // After a failure there is no second attempt, so the error is logged once per behaviour
        // and not on each Show.
        if (!_bubble && !_hasFailed) TryCreateBubble();
        if (!_bubble) return;
        _bubble->SetActive(true);
        _bubble->GetTransform().SetPosition(_speaker->GetTransform().Position() +
                                            engine::Vector3{0, _settings.offset, 0});
    }

    void Leave() override {
        if (!_bubble) return;
        ReleaseTemplate(_settings.pfbPathStr, *this);
        GameObject::DestroyImmediate(_bubble.Get());
    }

private:
    void TryCreateBubble() {
        try {
            // The record is fetched before the spawn, so an unknown id leaves nothing to undo. If
            // a later step throws, the handler's Leave removes the half-made bubble.
            const auto& record =
                CBus::Instance().GetFactory("TimelineWordFactory")->GetCA<TimelineWordCA>(_settings.wordid);
            _bubble = Spawn(_settings.pfbPathStr, *this);
            Ref(_bubble->GetComponent<TimelineWordItem>())->SetWord(record.word, _settings.weight);
        } catch (const Exception& error) {
            engine::Log::Error(Format("the subtitle {0} can't be shown: {1}", _settings.wordid, error.Message()));
            _hasFailed = true;
            Leave();
        }
    }

    const TimelineWordClip::Settings _settings;
    const Ref<GameObject> _speaker;
    Ref<GameObject> _bubble;
    bool _hasFailed = false;
};

}  // namespace

std::unique_ptr<engine::ClipBehaviour> TimelineWordClip::CreateBehaviour(GameObject& bound) const {
    return std::make_unique<TimelineWordBehaviour>(settings, bound);
}

void TimelineWordItem::SetWord(const String& txt, float weight) {
    HOT_PATCH(TimelineWordItem, SetWord, txt, weight);
    constexpr std::size_t charactersPerLine = 20;
    const float width = std::clamp(weight / 100, 1.0f, 100.0f);
    // Rounds up to whole lines: 20 characters give 39 / 20 = 1, 21 give 40 / 20 = 2, and an empty
    // text gives 0.
    const auto lines = static_cast<float>((utf16::Length(txt) + charactersPerLine - 1) / charactersPerLine);
    // A weight of 450 and 45 characters give a width of 4.5 and 3 lines, so a height of 2 * 0.28 +
    // 1.51 = 2.07.
    rect_tlword->SetSizeDelta({width, (lines - 1) * 0.28f + 1.51f});
    // The label is scaled down by 100, and its height is tuned for a font size of 28.
    const float height = static_cast<float>(lbl_text->FontSize()) / 28 * lines * 100;
    // For that example at font size 28 the label gets 4.5 * 100 - 60 = 390 by 300. The lower limit
    // of 1 on the width keeps this at 40 or more.
    Ref(lbl_text->GetComponent<engine::RectTransform>())->SetSizeDelta({width * 100 - 60, height});
    lbl_text->SetText(txt);
}

void TimelineWordItem::Awake() {
    if (img_bg) img_bg->SetSprite(LoadAsset<engine::Sprite>(resPath, *this));
}

void TimelineWordItem::OnDestroy() {
    // Must use the same path and key as the load in Awake.
    ReleaseAsset(resPath, *this);
    if (img_bg) img_bg->SetSprite(nullptr);
}

}  // namespace rail::story
