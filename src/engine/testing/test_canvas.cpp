/*
 * Builds a minimal user interface for tests: a screen size, an event system and a root object with
 * a canvas, under which `Add` places widgets.
 */
#include "engine/testing/test_canvas.h"

#include "engine/platform/screen.h"
#include "engine/ui/event_system.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

TestCanvas::TestCanvas() : _root(GameObject::Create("Canvas")) {
    Screen::Get().resolution = {.width = 800, .height = 600, .refreshRate = 60};
    GameObject::Create("EventSystem").AddComponent<EventSystem>();
    _root->AddComponent<RectTransform>();
    _root->AddComponent<Canvas>();
}

GameObject& TestCanvas::Add(std::string_view name, GameObject& parent, const Rect& place) {
    GameObject& object = GameObject::Create(name, parent.GetTransform());
    auto& rectangle = object.AddComponent<RectTransform>();
    // With both anchors and the pivot at zero, positions count from the parent's lower left
    // corner. As the anchors coincide, the size delta is the widget's size itself.
    rectangle.SetAnchorMin({});
    rectangle.SetAnchorMax({});
    rectangle.SetPivot({});
    rectangle.SetAnchoredPosition(place.Min());
    rectangle.SetSizeDelta(place.Size());
    return object;
}

}  // namespace rail::engine
