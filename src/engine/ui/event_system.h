#pragma once

#include <vector>

#include "base/object/shared.h"
#include "engine/scene/behaviour.h"
#include "engine/time/service.h"
#include "engine/ui/pointer_handlers.h"

namespace rail::engine {

// Tells widgets what the player does. One of them in the scenes is at work.
class EventSystem final : public Behaviour {
public:
    static EventSystem* Current();  // null when no scene has an active one

    GameObject* Selected() const;
    void SetSelected(GameObject* object);

    std::vector<RaycastHit> RaycastAll(const PointerEvent& event) const;
    // Whether a widget is under that pointer; -1 is the mouse.
    bool IsPointerOverWidget(int pointer = -1) const;

    // Calls the handlers of one object. False when none of its components handles the act.
    static bool Execute(GameObject& object, PointerAct act, PointerEvent& event);
    // The same on the nearest object from this one upwards that handles it; null when there is none.
    static GameObject* ExecuteUpwards(GameObject* object, PointerAct act, PointerEvent& event);
    static GameObject* FindHandler(GameObject* object, PointerAct act);

    int dragThreshold = 10;  // pixels that a press may move and still be a click

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PointerInput;

    Ref<GameObject> _selected;
    std::vector<Shared<PointerEvent>> _pointers;  // that are over or on something
};

// Turns what the devices report into events, once a frame.
class PointerInput : public Service<PointerInput> {
public:
    PointerInput();

    bool isBlocked = false;  // widgets then hear nothing new

private:
    friend class EventSystem;

    struct Report {
        int pointer;
        Vector2 position;
        bool wasPressed, wasReleased;
    };

    void Process();
    static void Process(EventSystem& system, const Report& report);
    static PointerEvent& EventOf(EventSystem& system, const Report& report);
    static void Enter(PointerEvent& event, GameObject* object);
    static void Press(EventSystem& system, PointerEvent& event);
    static void Drag(const EventSystem& system, PointerEvent& event);
    static void Release(PointerEvent& event);

    std::vector<EventSystem*> _systems;  // active ones; the first is at work
};

}  // namespace rail::engine
