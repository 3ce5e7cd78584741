/*
 * Gives widget tests a fresh scene on a simulated screen, with an event system and a canvas, and a
 * helper that places boxes at predictable coordinates.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/platform/screen.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

// A canvas of 800 by 600 pixels that takes pointer input.
class WidgetScene : public testing::Test {
protected:
    WidgetScene() {
        Screen::Get().resolution = {.width = 800, .height = 600, .refreshRate = 60};
        GameObject::Create("events").AddComponent<EventSystem>();
        canvas = &GameObject::Create("canvas").AddComponent<RectTransform>();
        canvas->Owner().AddComponent<Canvas>();
    }

    // A rectangle in its parent's upper left corner.
    static RectTransform& AddBox(RectTransform& parent, Vector2 size) {
        auto& box = GameObject::Create("box", parent).AddComponent<RectTransform>();
        // Both anchors lie on one point, so the size delta set below is the box's whole size,
        // whatever the parent measures.
        box.SetAnchorMin(Vector2::up);
        box.SetAnchorMax(Vector2::up);
        box.SetPivot(Vector2::up);
        box.SetAnchoredPosition({});
        box.SetSizeDelta(size);
        return box;
    }

    // As a member it exists before the constructor's body creates the first game object.
    HeadlessApp app;
    RectTransform* canvas;
};

}  // namespace rail::engine
