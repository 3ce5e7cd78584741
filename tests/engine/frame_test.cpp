#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "engine/render/camera_effect.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"
#include "engine/tween/value_tween.h"
#include "tests/engine/scene/story.h"

namespace rail::engine {
namespace {

class Lens : public CameraEffect {
public:
    explicit Lens(Story& story) : _story(story) {}

private:
    void OnPreCull() override { _story.emplace_back("pre-cull"); }
    void OnRenderImage(const Shared<RenderTexture>&, const Shared<RenderTexture>&) override {
        _story.emplace_back("image pass");
    }

    Story& _story;
};

// What the game may rely on when it spreads work over the frame.
TEST(Frame, RunsFromInputToTheEndOfFrameRoutines) {
    Story story;
    HeadlessApp app;
    const auto tell = [&](const char* text) { return [&story, text] { story.emplace_back(text); }; };
    const auto tween = [&](const char* text, bool inFixedSteps) {
        const auto made = TweenTo<float>(
            nullptr, [] { return 0.0f; }, [](float) {}, 1, 0);
        made->onUpdate = tell(text);
        made->inFixedSteps = inFixedSteps;
    };
    const auto wait = [&]() -> Routine {
        co_await NextFrame();
        story.emplace_back("routine");
        co_await EndOfFrame();
        story.emplace_back("end of frame");
    };

    GameObject& object = GameObject::Create("camera");
    object.AddComponent<Camera>();
    object.AddComponent(std::make_unique<Lens>(story));
    Witness& witness = AddSteppingWitness(object, story, "it");
    witness.react = [&](std::string_view call, Witness&) {
        if (call == "Update") GameObject::Destroy(&GameObject::Create("short-lived"));
    };
    RoutineScheduler::Get().Start(witness, wait());
    tween("tween", false);
    tween("fixed tween", true);
    MainQueue::Get().Post(tell("main queue"));
    Told(story);
    app.Frame();
    EXPECT_EQ(Told(story), (Story{"main queue", "it.Start", "it.FixedUpdate", "fixed tween", "it.Update", "routine",
                                  "tween", "it.LateUpdate", "pre-cull", "image pass", "end of frame"}));
    EXPECT_EQ(GameObject::Find("short-lived"), nullptr);
}

}  // namespace
}  // namespace rail::engine
