/*
 * Runs whole frames of a headless app and checks which callbacks they make, in what order, and
 * what a throwing callback does to the rest. Small components and closures append words to one
 * shared story, so the engine's behaviour reads as a list. Each test sets everything up first,
 * then runs app.Frame() once and compares. Errors are heard through a log subscription.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/input/input.h"
#include "engine/log/log.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/render/camera_effect.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "tests/engine/scene/story.h"

namespace rail::engine {
namespace {

// Records the two callbacks of a camera effect. It sits on the same object as the Camera, and the
// expected story has its cull before its image pass.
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

using Act = std::function<void()>;

class Mover : public Behaviour {
public:
    explicit Mover(Act act) : _act(std::move(act)) {}

private:
    void Animate() override { _act(); }

    Act _act;
};

// Asks for presses only, by passing PointerAct::Down to the handler base, so the finger's press is
// the one event it reacts to.
class Button : public Behaviour, public PointerHandler {
public:
    explicit Button(Act act) : PointerHandler({PointerAct::Down}), _act(std::move(act)) {}

private:
    void OnPointerDown(PointerEvent&) override { _act(); }

    Act _act;
};

// One callback of each kind that the engine makes.
class Frame : public testing::Test {
protected:
    // The closure keeps the pointer and not a copy of the text, so pass literals or text that
    // outlives the frame.
    Act Notify(const char* text) {
        return [this, text] { story.emplace_back(text); };
    }
    // A widget in the middle of the screen, with a touch on it.
    GameObject& MakePressedWidget() {
        // Nothing is delivered here. The touch is only placed, and the press reaches the widget
        // during the next app.Frame(), so handlers that the caller adds after this returns still
        // get it.
        GameObject::Create("events").AddComponent<EventSystem>();
        GameObject& widget = GameObject::Create("canvas");
        widget.AddComponent<RectTransform>();
        widget.AddComponent<Canvas>();
        widget.AddComponent<Image>();
        const Resolution& screen = Screen::Get().resolution;
        // The cast comes before the division, so an odd width such as 801 gives 400.5 and not 400.
        Input::Get().MoveFinger(0, {static_cast<float>(screen.width) / 2, static_cast<float>(screen.height) / 2});
        return widget;
    }
    // The getter answers 0 and the setter drops its value, so onUpdate is the tween's only visible
    // effect. The local handle goes away on return, and the tests rely on the engine to keep the
    // tween running.
    static void AddTween(Act onUpdate, bool inFixedSteps = false) {
        const Shared<Tween> tween = TweenTo<float>(
            nullptr, [] { return 0.0f; }, [](float) {}, 1, 0);
        tween->onUpdate = std::move(onUpdate);
        tween->inFixedSteps = inFixedSteps;
    }
    // The act is taken by value so that the coroutine owns it while suspended; a reference could
    // dangle by the time the next frame resumes it.
    static Routine NextFrameDo(Act act) {
        co_await NextFrame();
        act();
    }

    // Declared first and so destroyed last: components and closures hold references to the story,
    // and it must outlive the app.
    Story story;
    Object listener;
    HeadlessApp app;
    GameObject& object = GameObject::Create("camera");
};

// The order of phases that the game may rely on.
TEST_F(Frame, RunsFromInputToTheEndOfFrameRoutines) {
    // The captures live in this closure and not in the coroutine, so the closure must stay alive
    // until the routine has finished. A lambda called as a temporary would leave it with dangling
    // references.
    const auto wait = [&]() -> Routine {
        co_await NextFrame();
        story.emplace_back("routine");
        // Both waits end within the single frame: the first after Update, the second after the
        // image pass.
        co_await EndOfFrame();
        story.emplace_back("end of frame");
    };
    object.AddComponent<Camera>();
    object.AddComponent(std::make_unique<Lens>(story));
    Witness& witness = AddSteppingWitness(object, story, "it");
    // Reacts to Update alone. The mayfly wakes at once, inside that call, but its OnDisable and
    // OnDestroy come only after LateUpdate, which shows that Destroy is deferred.
    witness.react = [&](std::string_view call, Witness&) {
        if (call != "Update") return;
        GameObject& mayfly = GameObject::Create("mayfly");
        AddWitness(mayfly, story);
        GameObject::Destroy(&mayfly);
    };
    // The callbacks are registered in another order than they are expected, so the story shows the
    // order of phases and not that of registration.
    object.AddComponent(std::make_unique<Mover>(Notify("animation")));
    MakePressedWidget().AddComponent(std::make_unique<Button>(Notify("widget event")));
    RoutineScheduler::Get().Start(witness, wait());
    AddTween(Notify("tween"));
    AddTween(Notify("fixed tween"), true);
    MainQueue::Get().Post(Notify("main queue"));
    SceneManager::Get().AddScene("yard", [](Scene&) {});
    // The handler is attached after the call has returned, which is early enough because the load
    // finishes during the next frame.
    SceneManager::Get().LoadSceneAsync("yard", LoadMode::Additive)->completed = Notify("finished load");
    // Throws away what the setup recorded, so that the comparison covers the frame alone.
    TakeEvents(story);
    app.Frame();
    EXPECT_EQ(TakeEvents(story),
              (Story{"widget event", "main queue", "finished load", "it.Start", "it.FixedUpdate", "fixed tween",
                     "it.Update", "mayfly.Awake", "mayfly.OnEnable", "routine", "animation", "tween", "it.LateUpdate",
                     "mayfly.OnDisable", "mayfly.OnDestroy", "pre-cull", "image pass", "end of frame"}));
}

TEST_F(Frame, AnErrorEndsOnlyTheCallbackThatThrewIt) {
    std::vector<LogLine> errors;
    const LogSubscription heard = Log::Subscribe([&](const LogLine& line) { errors.push_back(line); });
    const auto fail = [](const char* text) { return [text] { throw ArgumentException(text); }; };
    // For each kind, one callback that throws, then one that records its call.
    GameObject& widget = MakePressedWidget();
    SceneManager& scenes = SceneManager::Get();
    RoutineScheduler& routines = RoutineScheduler::Get();
    auto& host = object.AddComponent<Canvas>();
    // Registers one callback of each kind. The failing set goes in first, so an exception that got
    // past its own callback would keep the recording one of that kind from running.
    const auto add = [&](Act widgetAct, Act queued, Act listening, Act routine, Act animated, Act tweened) {
        widget.AddComponent(std::make_unique<Button>(std::move(widgetAct)));
        MainQueue::Get().Post(std::move(queued));
        scenes.OnSceneLoaded(listener, [act = std::move(listening)](Scene&, LoadMode) { act(); });
        routines.Start(host, NextFrameDo(std::move(routine)));
        object.AddComponent(std::make_unique<Mover>(std::move(animated)));
        AddTween(std::move(tweened));
    };
    add(fail("widget"), fail("queue"), fail("listener"), fail("routine"), fail("component"), fail("tween"));
    add(Notify("widget"), Notify("queue"), Notify("listener"), Notify("routine"), Notify("component"), Notify("tween"));
    scenes.AddScene("yard", [](Scene&) {});
    // Makes the scene listeners fire, so it needs both of them subscribed already.
    scenes.LoadSceneAsync("yard", LoadMode::Additive);
    app.Frame();

    // Serves twice: as the story of the recording callbacks and as the texts of the errors, since
    // each failing callback throws the name of its kind.
    const Story kinds{"widget", "queue", "listener", "routine", "component", "tween"};
    EXPECT_EQ(story, kinds);
    // Stops the test on a mismatch, because the loop below indexes the errors by the number of
    // kinds.
    ASSERT_EQ(errors.size(), kinds.size());
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        EXPECT_EQ(errors[i].level, LogLevel::Exception);
        EXPECT_EQ(errors[i].text, "ArgumentException: " + kinds[i]);
        EXPECT_NE(errors[i].trace, "");
    }
}

}  // namespace
}  // namespace rail::engine
