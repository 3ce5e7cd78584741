// Orders that play a story scene, pictures, video or sound.

#include <optional>
#include <string>

#include "battle/flow/battle_peers.h"
#include "battle/view/battle_sound.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "engine/media/audio_mixer.h"
#include "engine/tween/value_tween.h"
#include "records/order_audio_mixer_fvo.h"
#include "records/order_paragraph_ca.h"
#include "records/order_play_sound_ca.h"
#include "records/order_play_video_ca.h"
#include "records/order_set_audio_mixer_ca.h"
#include "story/guidance/guidance_kinds.h"
#include "story/guidance/order_base.h"
#include "story/plot/paragraph.h"
#include "story/produce_from.h"
#include "ui/audio/sound_manager.h"
#include "ui/media/video_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_manager.h"

namespace rail::story {

// An order that waits for an answer from a panel's script.
template <class Base>
class PanelOrder : public Base {
protected:
    // Ends the order if the panel has been shown and then stays closed without having answered. A panel in the history,
    // behind another one, doesn't count as closed.
    void WatchPanel(const String& url) {
        const auto watch = [this, url, panels = Ref(this->_cbus->template Get<ui::UIManager>())] {
            const ui::LuaBehaviour* panel = panels->GetPanel(url);
            if ((panel != nullptr && panel->isActive()) || panels->IsInHistory(url)) {
                _stepsClosed = 0;
            } else if (_stepsClosed && ++*_stepsClosed == maxStepsClosed) {
                this->LogSkipped("its panel was closed without an answer");
                this->SetEnd();
            }
        };
        _stepsClosed.reset();
        watch();
        if (!this->isEnd) OEF::Instance().AddCantPauseLink(*this, {"Update", watch});
    }

private:
    static constexpr int maxStepsClosed = 120;  // a panel may answer after its closing fade, or reopen itself

    std::optional<int> _stepsClosed;  // empty while the panel waits in the queue
};

// Waits until the story's scripts report the end of a scene, whichever that is.
class OrderParagraph : public PanelOrder<ProductOf<OrderParagraphCA, OrderBase>> {
public:
    void RecyclePrivate() override {
        StopListening();
        OrderBase::RecyclePrivate();
    }

private:
    void OnStart() override {
        HOT_PATCH(OrderParagraph, OnStart);
        if (ca().paragraphID.id < 1) return LogSkipped("it names no paragraph");
        auto& paragraph = ProduceFrom<Product>("ParagraphFactory", ca().paragraphID.id);
        Await();
        _eventManager = battle::Peers().events;
        _eventManager->AddListener(Events::OrderPlotStatus, *this, &OrderParagraph::SetPlotStatus);
        paragraph.OnApply(this, {}, {}, {}, {});
        WatchPanel(Paragraph::UI_DIALOG_PATH);
    }

    void SetPlotStatus() {
        HOT_PATCH(OrderParagraph, SetPlotStatus);
        StopListening();
        SetEnd();
    }

    void StopListening() {
        if (_eventManager)
            _eventManager->RemoveListener(Events::OrderPlotStatus, *this, &OrderParagraph::SetPlotStatus);
        _eventManager = nullptr;
    }

    Ref<EventManager> _eventManager;  // while it listens
};

// The panel looks the pictures up by this order's id, and confirms when the player has seen them.
class OrderTutorial : public PanelOrder<OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderTutorial, OnStart);
        const String url = "UI/Battle/Tutorial/Battle_tutorial";
        _cbus->Get<ui::UIManager>().Open(url, std::to_string(ca().id), Await());
        WatchPanel(url);
    }
};

// The video's end also ends any pause, so tables need no order for that.
class OrderPlayVideo : public ProductOf<OrderPlayVideoCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderPlayVideo, OnStart);
        const auto onStopped = [end = Await()] {
            OEF::Instance().pauses.Set(Guidances(), false);
            end();
        };
        _cbus->Get<ui::VideoManager>().Play(ca().videoUrl, {.callback = onStopped});
    }
};

class OrderPlaySound : public ProductOf<OrderPlaySoundCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderPlaySound, OnStart);
        if (ui::Sound* sound = battle::CreateSound(ca().soundId.id)) sound->Play();
    }
};

// Fades parameters of audio mixers. With `isWaitEnd` it ends `delayFrame` seconds after the shortest fade.
class OrderSetAudioMixer : public ProductOf<OrderSetAudioMixerCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderSetAudioMixer, OnStart);
        auto& sounds = _cbus->Get<ui::SoundManager>();
        bool isFading = false;
        for (const OrderAudioMixerFVO& row : ca().list) {
            engine::AudioMixer* mixer =
                row.audioMixerPath.IsNullOrEmpty() ? nullptr : sounds.GetAudioMixer(row.audioMixerPath);
            if (mixer == nullptr) continue;
            isFading = true;
            const Shared<engine::Tween> fade = Fade(*mixer, row);
            if (ca().isWaitEnd) fade->onComplete = [this, end = Await()] { StartDelay()->onComplete = end; };
        }
        if (!isFading) LogSkipped("none of its mixers exists");
    }

    Shared<engine::Tween> Fade(engine::AudioMixer& asset, const OrderAudioMixerFVO& row) const {
        const Shared<engine::AudioMixer> mixer(&asset);
        const String name = row.param;
        return engine::TweenTo<float>(
            this, [=] { return mixer->GetFloat(name).value_or(0); }, [=](float value) { mixer->SetFloat(name, value); },
            static_cast<float>(row.value), static_cast<float>(row.duration));
    }

    Shared<engine::Tween> StartDelay() const {
        return engine::TweenTo<float>(
            this, [] { return 0.0f; }, [](float) {}, 1, static_cast<float>(ca().delayFrame));
    }
};

void DescribeMediaOrders(ClassRegistry& classes) {
    AddProducts<OrderParagraph, OrderTutorial, OrderPlayVideo, OrderPlaySound, OrderSetAudioMixer>(classes);
}

}  // namespace rail::story
