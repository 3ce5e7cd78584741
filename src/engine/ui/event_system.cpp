#include "engine/ui/event_system.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/loop.h"
#include "engine/ui/raycast.h"

namespace rail::engine {

namespace {

constexpr void (PointerHandler::*calls[])(PointerEvent&) = {
    &PointerHandler::OnPointerEnter, &PointerHandler::OnPointerExit,  &PointerHandler::OnPointerDown,
    &PointerHandler::OnPointerUp,    &PointerHandler::OnPointerClick, &PointerHandler::OnBeginDrag,
    &PointerHandler::OnDrag,         &PointerHandler::OnEndDrag,      &PointerHandler::OnDrop,
    &PointerHandler::OnSelect,       &PointerHandler::OnDeselect,     &PointerHandler::OnPrepareDrag,
};
static_assert(std::size(calls) == static_cast<std::size_t>(PointerAct::Count));

// Null if the component is disabled or doesn't handle the event.
PointerHandler* HandlerOf(Component& component, PointerAct act) {
    auto* handler = ComponentCast<PointerHandler>(&component);
    if (handler == nullptr || !handler->Handles(act)) return nullptr;
    const auto* behaviour = ComponentCast<Behaviour>(&component);
    return behaviour == nullptr || behaviour->IsActiveAndEnabled() ? handler : nullptr;
}

constexpr float doubleClickSeconds = 0.3f;
constexpr float noticeSeconds = 0.6f;                // from the first tap on something new until the player has seen it
constexpr float longestFrame = 0.1f;                 // the player sees nothing new while the game loads for longer
constexpr float doubleClickDistance = 50.0f / 1920;  // in screen widths, because widgets grow with the resolution

float Now() { return static_cast<float>(Clock::Get().RealtimeSinceStartup()); }
float ScreenWidth() { return static_cast<float>(Screen::Get().resolution.width); }

bool IsWithin(const GameObject* object, const GameObject& root) {
    return object != nullptr && object->GetTransform().IsChildOf(root.GetTransform());
}

}  // namespace

EventSystem* EventSystem::Current() {
    const auto& active = PointerInput::Get()._systems;
    return active.empty() ? nullptr : active.front();
}

void EventSystem::OnEnable() { PointerInput::Get()._systems.push_back(this); }
void EventSystem::OnDisable() { std::erase(PointerInput::Get()._systems, this); }

GameObject* EventSystem::Selected() const { return _selected.Get(); }

void EventSystem::SetSelected(GameObject* object) {
    GameObject* const old = _selected.Get();
    if (old == object) return;
    _selected = object;
    PointerEvent event;
    if (old != nullptr) Execute(*old, PointerAct::Deselect, event);
    if (object != nullptr && _selected == object) Execute(*object, PointerAct::Select, event);
}

std::vector<RaycastHit> EventSystem::RaycastAll(const PointerEvent& event) const {
    std::vector<RaycastHit> hits = RaycastWidgets(event.position);
    const auto widgetCount = std::ssize(hits);
    for (const PhysicsRaycaster* raycaster : Physics::Get().Raycasters()) {
        for (const ColliderHit& hit : raycaster->Raycast(event.position)) {
            hits.push_back({hit.collider->Owner(), raycaster->GetComponent<Camera>(), hit.point, hit.distance});
        }
    }
    std::stable_sort(hits.begin() + widgetCount, hits.end(),
                     [](const RaycastHit& a, const RaycastHit& b) { return a.camera->depth > b.camera->depth; });
    return hits;
}

bool EventSystem::IsPointerOverWidget(int pointer) const {
    return std::ranges::any_of(_pointers,
                               [&](const auto& event) { return event->pointer == pointer && event->entered; });
}

bool EventSystem::Execute(GameObject& object, PointerAct act, PointerEvent& event) {
    std::vector<PointerHandler*> handlers;
    for (const auto& component : object.Components()) {
        if (PointerHandler* handler = HandlerOf(*component, act)) handlers.push_back(handler);
    }
    Callback::Run([&] {  // a handler may destroy the next one
        for (PointerHandler* handler : handlers)
            Callback::Run([&] { (handler->*calls[static_cast<int>(act)])(event); });
    });
    return !handlers.empty();
}

GameObject* EventSystem::FindHandler(GameObject* object, PointerAct act) {
    for (const Transform* place = object == nullptr ? nullptr : &object->GetTransform(); place != nullptr;
         place = place->Parent()) {
        for (const auto& component : place->Owner().Components()) {
            if (HandlerOf(*component, act) != nullptr) return &place->Owner();
        }
    }
    return nullptr;
}

GameObject* EventSystem::ExecuteUpwards(GameObject* object, PointerAct act, PointerEvent& event) {
    GameObject* handler = FindHandler(object, act);
    if (handler != nullptr) Execute(*handler, act, event);
    return handler;
}

PointerInput::PointerInput() {
    Loop::Get().Join(Phase::WidgetEvents, [this] { Process(); });
}

void PointerInput::Process() {
    _lastFrame = _thisFrame;
    _thisFrame += std::min(Clock::Get().UnscaledDeltaTime(), longestFrame);
    EventSystem* system = EventSystem::Current();
    if (system == nullptr || isBlocked) return;
    const Input& input = Input::Get();
    const std::vector<Touch> touches = input.Touches();
    for (const Touch& touch : touches) {
        Process(*system, {.pointer = touch.finger,
                          .position = touch.position,
                          .wasPressed = touch.phase == TouchPhase::Began,
                          .wasReleased = touch.phase == TouchPhase::Ended});
    }
    if (!touches.empty()) return;  // the mouse only mirrors the first finger
    Process(*system, {.pointer = -1,
                      .position = input.MousePosition(),
                      .wasPressed = input.WasButtonPressed(),
                      .wasReleased = input.WasButtonReleased()});
}

PointerEvent& PointerInput::EventOf(EventSystem& system, const Report& report) {
    auto& pointers = system._pointers;
    const auto known =
        std::ranges::find_if(pointers, [&](const auto& event) { return event->pointer == report.pointer; });
    if (known != pointers.end()) return **known;
    auto event = MakeShared<PointerEvent>();
    event->pointer = report.pointer;
    event->position = report.position;
    return *pointers.emplace_back(std::move(event));
}

void PointerInput::Process(EventSystem& system, const Report& report) {
    const Shared<PointerEvent> kept(&EventOf(system, report));  // a handler may destroy the system
    PointerEvent& event = *kept;
    const bool isStill = event.position == report.position && !report.wasPressed && !report.wasReleased;
    if (isStill && event.pointer < 0) return;  // phones have no mouse, so usually nothing moves
    event.delta = report.position - std::exchange(event.position, report.position);
    event.hits = system.RaycastAll(event);
    event.hit = event.hits.empty() ? RaycastHit() : event.hits.front();
    Enter(event, event.hit.object.Get());
    if (report.wasPressed) Press(system, event);
    Drag(system, event);
    if (!report.wasReleased) return;
    Release(event);
    if (event.pointer < 0) return;
    Enter(event, nullptr);  // a lifted finger hovers nothing
    std::erase(system._pointers, kept);
}

void PointerInput::Enter(PointerEvent& event, GameObject* object) {
    GameObject* const old = event.entered.Get();
    if (old == object) return;
    event.entered = object;
    // Common ancestors of the old and new object get no event.
    for (const Transform* place = old == nullptr ? nullptr : &old->GetTransform(); place != nullptr;
         place = place->Parent()) {
        if (IsWithin(object, place->Owner())) break;
        EventSystem::Execute(place->Owner(), PointerAct::Exit, event);
    }
    for (const Transform* place = object == nullptr ? nullptr : &object->GetTransform(); place != nullptr;
         place = place->Parent()) {
        if (IsWithin(old, place->Owner())) break;
        EventSystem::Execute(place->Owner(), PointerAct::Enter, event);
    }
}

void PointerInput::Press(EventSystem& system, PointerEvent& event) {
    GameObject* const under = event.hit.object.Get();
    event.pressPosition = event.position;
    event.isClick = true;
    event.isDragging = false;
    event.rawPressed = under;
    if (IgnoreStrayTap(system, event)) {
        event.isClick = false;
        event.pressed = event.dragged = nullptr;
        return;
    }
    if (EventSystem::FindHandler(under, PointerAct::Select) != system.Selected()) system.SetSelected(nullptr);

    GameObject* pressed = EventSystem::ExecuteUpwards(under, PointerAct::Down, event);
    if (pressed == nullptr) pressed = EventSystem::FindHandler(under, PointerAct::Click);
    const float now = Now();
    const bool isAgain = pressed != nullptr && event.pressed == pressed && now - event.clickTime < doubleClickSeconds;
    event.clickCount = isAgain ? event.clickCount + 1 : 1;
    event.clickTime = now;
    event.pressed = pressed;
    event.dragged = EventSystem::FindHandler(under, PointerAct::Drag);
    if (event.dragged) EventSystem::Execute(*event.dragged, PointerAct::PrepareDrag, event);
}

// Returns the click that these taps follow at once and at the same place, or null. Each of them prolongs that.
PointerInput::Click* PointerInput::ProlongClick(const PointerEvent& event) {
    std::vector<Click>& clicks = Get()._recentClicks;
    // The pointer may have done this right after the last frame began.
    std::erase_if(clicks, [](const Click& click) { return Get()._lastFrame - click.time > doubleClickSeconds; });
    const auto found = std::find_if(clicks.rbegin(), clicks.rend(), [&](const Click& click) {
        return Distance(event.position / ScreenWidth(), click.place) <= doubleClickDistance;
    });
    if (found == clicks.rend()) return nullptr;
    found->time = Get()._thisFrame;
    return &*found;
}

// Quick taps after a click aren't meant for what it has opened or uncovered there, so they are ignored. Whoever still
// taps on that after `noticeSeconds` does mean it. Returns whether this tap is ignored.
bool PointerInput::IgnoreStrayTap(const EventSystem& system, const PointerEvent& event) {
    Click* const last = ProlongClick(event);
    if (last == nullptr) return false;
    const auto target = [](const std::vector<RaycastHit>& hits) -> Ref<GameObject> {
        return hits.empty() ? nullptr : EventSystem::FindHandler(hits.front().object.Get(), PointerAct::Click);
    };
    if (target(event.hits) == last->object) return false;
    PointerEvent first;
    first.position = last->place * ScreenWidth();
    const Ref<GameObject> present = target(system.RaycastAll(first));
    if (present == last->object) return false;  // the player taps on a neighbour
    if (present != last->successor) {
        last->successor = present;
        last->successorTime = Get()._thisFrame;
    }
    return Get()._lastFrame - last->successorTime <= noticeSeconds;
}

void PointerInput::Drag(const EventSystem& system, PointerEvent& event) {
    GameObject* const dragged = event.dragged.Get();
    if (dragged == nullptr || event.delta == Vector2::zero) return;
    if (!event.isDragging) {
        if (Distance(event.position, event.pressPosition) < static_cast<float>(system.dragThreshold)) return;
        event.isDragging = true;
        EventSystem::Execute(*dragged, PointerAct::BeginDrag, event);
        // The press ends if a different object takes the drag.
        if (event.pressed && event.pressed != event.dragged) {
            EventSystem::Execute(*event.pressed, PointerAct::Up, event);
            event.isClick = false;
            event.pressed = nullptr;
        }
    }
    if (event.dragged) EventSystem::Execute(*event.dragged, PointerAct::Drag, event);
}

void PointerInput::Release(PointerEvent& event) {
    ProlongClick(event);
    GameObject* const under = event.hit.object.Get();
    if (event.pressed) EventSystem::Execute(*event.pressed, PointerAct::Up, event);
    GameObject* const clicked = EventSystem::FindHandler(under, PointerAct::Click);
    if (event.isClick && clicked != nullptr && event.pressed == clicked) {
        Get()._recentClicks.push_back({.object = clicked,
                                       .place = event.position / ScreenWidth(),
                                       .time = Get()._thisFrame,
                                       .successor = clicked});
        EventSystem::Execute(*clicked, PointerAct::Click, event);
    } else if (event.isDragging) {
        EventSystem::ExecuteUpwards(under, PointerAct::Drop, event);
    }
    event.isClick = false;
    if (event.isDragging && event.dragged) EventSystem::Execute(*event.dragged, PointerAct::EndDrag, event);
    event.isDragging = false;
    event.dragged = nullptr;
}

}  // namespace rail::engine
