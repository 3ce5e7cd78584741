/*
 * Raycasts a screen point through the current event system, which is looked up anew on each call,
 * and tests the layer of the frontmost hit.
 */
#include "core/util/pointer_util.h"

#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/ui/event_system.h"

namespace rail {

std::vector<engine::RaycastHit> PointerHitsAt(engine::Vector2 screen) {
    const engine::EventSystem* system = engine::EventSystem::Current();
    if (system == nullptr) return {};
    engine::PointerEvent pointer;
    pointer.position = screen;
    return system->RaycastAll(pointer);
}

bool IsOverUILayer(engine::Vector2 screen) {
    // Has to come first: `PointerHitsAt` returns an empty list in this case, which would count as
    // no hit and give false.
    if (engine::EventSystem::Current() == nullptr) return true;
    const std::vector<engine::RaycastHit> hits = PointerHitsAt(screen);
    return !hits.empty() && hits.front().object->layer == engine::Layers::Find("UI");
}

}  // namespace rail
