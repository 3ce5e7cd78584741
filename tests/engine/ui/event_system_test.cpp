#include "engine/ui/event_system.h"

#include <gtest/gtest.h>

#include "engine/platform/screen.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/pointer_script.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {
namespace {

using Story = std::vector<std::string>;

class Listener : public Behaviour, public PointerHandler {
public:
    Listener(Story& story, std::initializer_list<PointerAct> acts) : PointerHandler(acts), _story(story) {}

    void OnPointerEnter(PointerEvent&) override { Notify("enter"); }
    void OnPointerExit(PointerEvent&) override { Notify("exit"); }
    void OnPointerDown(PointerEvent&) override { Notify("down"); }
    void OnPointerUp(PointerEvent&) override { Notify("up"); }
    void OnPointerClick(PointerEvent&) override { Notify("click"); }
    void OnBeginDrag(PointerEvent&) override { Notify("begin"); }
    void OnDrag(PointerEvent&) override { Notify("drag"); }
    void OnEndDrag(PointerEvent&) override { Notify("end"); }
    void OnDrop(PointerEvent&) override { Notify("drop"); }

private:
    void Notify(const char* act) { _story.push_back(Owner().name.Str() + " " + act); }

    Story& _story;
};

class Pointer : public testing::Test {
protected:
    Pointer() {
        Screen::Get().resolution = {.width = 800, .height = 600, .refreshRate = 60};
        GameObject::Create("events").AddComponent<EventSystem>();
        GameObject& object = GameObject::Create("canvas");
        object.AddComponent<RectTransform>();
        canvas = &object.AddComponent<Canvas>();
    }

    // Creates a widget at `place`, in pixels from its parent's lower left corner.
    GameObject& Make(const char* name, Transform& parent, const Rect& place) {
        GameObject& object = GameObject::Create(name, parent);
        auto& rectangle = object.AddComponent<RectTransform>();
        rectangle.SetAnchorMin({});
        rectangle.SetAnchorMax({});
        rectangle.SetPivot({});
        rectangle.SetAnchoredPosition(place.Min());
        rectangle.SetSizeDelta(place.Size());
        object.AddComponent<Image>();
        return object;
    }
    GameObject& Make(const char* name, const Rect& place) { return Make(name, canvas->GetTransform(), place); }
    void Listen(GameObject& object, std::initializer_list<PointerAct> acts) {
        object.AddComponent(std::make_unique<Listener>(story, acts));
    }
    std::string Hits(Vector2 screen) {
        PointerEvent event;
        event.position = screen;
        std::string names;
        for (const RaycastHit& hit : EventSystem::Current()->RaycastAll(event)) names += hit.object->name.Str() + " ";
        return names;
    }

    Story story;
    HeadlessApp app;
    Canvas* canvas;
};

TEST_F(Pointer, HitsWidgetsFromFrontToBack) {
    GameObject& panel = Make("panel", {100, 100, 200, 200});
    Make("button", panel.GetTransform(), {50, 50, 20, 20});
    GameObject& picture = Make("picture", {140, 140, 400, 400});
    EXPECT_EQ(Hits({155, 155}), "picture button panel ");
    EXPECT_EQ(Hits({110, 110}), "panel ");

    picture.GetComponent<Image>()->raycastTarget = false;
    panel.AddComponent<CanvasGroup>().blocksRaycasts = false;
    EXPECT_EQ(Hits({155, 155}), "");
    panel.GetComponent<CanvasGroup>()->SetEnabled(false);
    EXPECT_EQ(Hits({155, 155}), "button panel ");

    auto& raised = panel.AddComponent<Canvas>();
    raised.overrideSorting = true;
    raised.sortingOrder = 5;
    picture.GetComponent<Image>()->raycastTarget = true;
    EXPECT_EQ(Hits({155, 155}), "button panel picture ");
}

TEST_F(Pointer, CameraCanvasesFillTheView) {
    auto& camera = GameObject::Create("camera").AddComponent<Camera>();
    camera.GetTransform().SetPosition({50, 0, 0});
    camera.GetTransform().SetEulerAngles({0, 90, 0});
    canvas->mode = CanvasMode::Camera;
    canvas->worldCamera = camera;
    canvas->Fit();
    Make("button", {700, 500, 50, 50});
    EXPECT_EQ(Hits({725, 525}), "button ");
    EXPECT_EQ(Hits({690, 525}), "");
}

TEST_F(Pointer, ClicksBubbleToTheNearestHandler) {
    GameObject& button = Make("button", {100, 100, 100, 100});
    Make("label", button.GetTransform(), {0, 0, 50, 50});
    Listen(button, {PointerAct::Enter, PointerAct::Exit, PointerAct::Down, PointerAct::Up, PointerAct::Click});
    PointerScript player;
    player.Click({110, 110});
    EXPECT_EQ(std::exchange(story, {}),
              (Story{"button enter", "button down", "button up", "button click", "button exit"}));
    player.Press({110, 110}).Move({500, 500}).Release();
    EXPECT_EQ(story, (Story{"button enter", "button down", "button exit", "button up"}));
}

TEST_F(Pointer, ADragCancelsAButtonPress) {
    GameObject& list = Make("list", {0, 0, 400, 400});
    Listen(list, {PointerAct::BeginDrag, PointerAct::Drag, PointerAct::EndDrag});
    Listen(Make("button", list.GetTransform(), {100, 100, 50, 50}),
           {PointerAct::Down, PointerAct::Up, PointerAct::Click});
    Listen(Make("bin", {500, 100, 50, 50}), {PointerAct::Drop});
    PointerScript player;
    player.Press({110, 110}).Move({113, 110}).Release();
    EXPECT_EQ(std::exchange(story, {}), (Story{"button down", "button up", "button click"}))
        << "a few pixels are no drag";
    player.Press({110, 110}).Move({140, 110}).Move({510, 110}).Release();
    EXPECT_EQ(story,
              (Story{"button down", "list begin", "button up", "list drag", "list drag", "bin drop", "list end"}));
}

TEST_F(Pointer, QuickTapsDoNotReachWhatTheFirstHasOpenedOrUncovered) {
    enum class Effect { None, Closes, OpensPopup };
    struct Tap {
        float x;
        int wait = 0;  // frames since the last tap
        double frameSeconds = 1.0 / 60;
    };
    struct Case {
        const char* name;
        Effect effect;  // of a click on the key
        std::vector<Tap> taps;
        Story story;
        std::size_t loading = 0;  // the number of taps after which a popup covers everything for a while
    };
    const Case cases[] = {
        {"a key that stays", Effect::None, {{200}, {200, 5}, {210, 5}}, {"key click", "key click", "key click"}},
        {"an impatient player", Effect::Closes, {{200}, {210, 10}, {190, 10}, {200, 10}}, {"key click"}},
        {"steady taps",
         Effect::Closes,
         {{200}, {200, 16}, {200, 16}, {200, 16}, {200, 16}},
         {"key click", "below down", "below click"}},
        {"a click that loads much", Effect::Closes, {{200}, {200, 0, 0.5}, {200, 0, 0.5}, {200, 5}}, {"key click"}},
        {"a loading screen", Effect::Closes, {{200}, {200, 14}, {200, 14}, {200, 14}, {200, 14}}, {"key click"}, 3},
        {"a key that is soon back", Effect::None, {{200}, {200, 10}, {200, 10}}, {"key click", "key click"}, 1},
        {"two fingers in turn", Effect::Closes, {{200}, {380, 5}, {200, 5}}, {"key click", "next click"}},
        {"a popup", Effect::OpensPopup, {{200}, {210, 10}, {190, 10}}, {"key click"}},
        {"two calm taps", Effect::Closes, {{200}, {200, 25}}, {"key click", "below down", "below click"}},
        {"calm after haste", Effect::Closes, {{200}, {200, 5}, {200, 25}}, {"key click", "below down", "below click"}},
        {"a near neighbour", Effect::None, {{290}, {310, 5}, {290, 5}}, {"key click", "next click", "key click"}},
        {"the closed key's neighbour", Effect::Closes, {{240}, {310, 5}}, {"key click", "next click"}},
    };
    canvas->designSize = {1920, 1080};
    Listen(Make("below", {100, 100, 200, 100}), {PointerAct::Down, PointerAct::Click});
    Listen(Make("next", {300, 100, 100, 100}), {PointerAct::Click});
    GameObject& key = Make("key", {100, 100, 200, 100});
    GameObject& popup = Make("popup", {0, 0, 1920, 1080});
    Listen(key, {PointerAct::Click});
    Listen(popup, {PointerAct::Click});

    for (const int width : {1920, 1024, 320}) {
        Screen::Get().resolution = {.width = width, .height = width * 9 / 16, .refreshRate = 60};
        for (const Case& c : cases) {
            SCOPED_TRACE(c.name + (" at " + std::to_string(width)));
            key.SetActive(true);
            popup.SetActive(false);
            app.Frames(30);
            story.clear();
            for (std::size_t i = 0; i < c.taps.size(); ++i) {
                const Tap& tap = c.taps[i];
                app.Frames(tap.wait);
                PointerScript(tap.frameSeconds).Click(Vector2(tap.x, 150) * canvas->scaleFactor);
                key.SetActive(c.effect != Effect::Closes);
                popup.SetActive(c.effect == Effect::OpensPopup || i < c.loading);
            }
            EXPECT_EQ(story, c.story);
        }
    }
}

TEST_F(Pointer, SelectingAnotherWidgetEndsTextInput) {
    GameObject& name = Make("name", {100, 100, 100, 20});
    auto& field = name.AddComponent<InputField>();
    field.endEdit.Add([&](const String& text) { story.push_back("wrote " + text.Str()); });
    field.valueChanged.Add([&](const String& text) { story.push_back("now " + text.Str()); });
    PointerScript player;
    player.Click({110, 110});
    EXPECT_TRUE(field.IsFocused());
    field.SetText("Ada");
    field.SetText("Ada");
    player.Click({400, 400});
    EXPECT_FALSE(field.IsFocused());
    EXPECT_EQ(story, (Story{"now Ada", "wrote Ada"}));

    int calls = 0;
    field.valueChanged.Add([&field, &calls](const String& text) {
        field.valueChanged = {};
        calls += static_cast<int>(text.Size());
    });
    field.SetText("Eve");
    field.SetText("Bob");
    EXPECT_EQ(calls, 3) << "a callback may take itself away";
}

}  // namespace
}  // namespace rail::engine
