#pragma once

#include <vector>

#include "base/object/shared.h"
#include "engine/scene/behaviour.h"
#include "engine/time/service.h"
#include "engine/ui/pointer_handlers.h"

namespace rail::engine {

// Dispatches pointer events to widgets. Only one event system is current at a time.
class EventSystem final : public Behaviour {
public:
    static EventSystem* Current();  // null if none is active

    GameObject* Selected() const;
    void SetSelected(GameObject* object);

    std::vector<RaycastHit> RaycastAll(const PointerEvent& event) const;
    // Whether a widget is under that pointer; -1 is the mouse.
    bool IsPointerOverWidget(int pointer = -1) const;

    // Calls one object's handlers. Returns false if none of its components handles the event.
    static bool Execute(GameObject& object, PointerAct act, PointerEvent& event);
    // The same for the nearest ancestor, or the object itself, that handles it. Returns that object, or null.
    static GameObject* ExecuteUpwards(GameObject* object, PointerAct act, PointerEvent& event);
    static GameObject* FindHandler(GameObject* object, PointerAct act);

    int dragThreshold = 10;  // pixels a press may move and still count as a click

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PointerInput;

    Ref<GameObject> _selected;
    std::vector<Shared<PointerEvent>> _pointers;  // those hovering or pressing
};

// Turns device input into pointer events once per frame.
class PointerInput : public Service<PointerInput> {
public:
    PointerInput();

    bool isBlocked = false;  // suppresses new events

private:
    friend class EventSystem;

    struct Report {
        int pointer;
        Vector2 position;
        bool wasPressed, wasReleased;
    };
    struct Click {
        Ref<GameObject> object;
        Vector2 place;              // in screen widths
        double time = 0;            // of the last tap there
        Ref<GameObject> successor;  // what quick taps find there; at first `object` itself
        double successorTime = 0;   // of the first tap on it
    };

    void Process();
    static void Process(EventSystem& system, const Report& report);
    static PointerEvent& EventOf(EventSystem& system, const Report& report);
    static void Enter(PointerEvent& event, GameObject* object);
    static Click* ProlongClick(const PointerEvent& event);
    static bool IgnoreStrayTap(const EventSystem& system, const PointerEvent& event);
    static void Press(EventSystem& system, PointerEvent& event);
    static void Drag(const EventSystem& system, PointerEvent& event);
    static void Release(PointerEvent& event);

    std::vector<EventSystem*> _systems;     // the active ones; the first is current
    double _lastFrame = 0, _thisFrame = 0;  // when each began, in seconds; long frames count as short
    std::vector<Click> _recentClicks;       // several, because two fingers may tap in turn
};

}  // namespace rail::engine
