/*
 * Keeps the player's answers and finds what lies under a screen point. `SetSelection` stores a
 * named answer twice: in the dictionary, which `Clear` empties, and as the last answer, which it
 * keeps. `SetPlotStatus` tells listeners through the event manager, and the two hit tests change
 * nothing here.
 */
#include "story/plot/plot_manager.h"

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/ui/event_system.h"
#include "story/plot/paragraph.h"

namespace rail::story {

PlotManager::PlotManager() : selectionDictionary(MakeShared<as3r::AS3Dictionary>()) {
    // A lookup of a choice that was never made then gives -1, the same as the initial
    // `lastSelectionIndex`.
    selectionDictionary->undefinedValue = -1;
}

void PlotManager::Clear() {
    HOT_PATCH(PlotManager, Clear);
    if (selectionDictionary) selectionDictionary->Clear();
    currentParagraph = nullptr;
    ManagerBase::Clear();
}

void PlotManager::SetSelection(std::int32_t questionPlotId, const String& choice, std::int32_t index) {
    HOT_PATCH(PlotManager, SetSelection, questionPlotId, choice, index);
    // An answer without a name can't be looked up later, so it only becomes the last answer. A
    // null dictionary throws before anything is changed.
    if (!choice.IsNullOrEmpty()) {
        if (!selectionDictionary) throw NullReferenceException("the plot manager's selectionDictionary is null");
        selectionDictionary->Add(choice, index);
    }
    lastSelectionName = choice;
    lastQuestionPlotId = questionPlotId;
    lastSelectionIndex = index;
}

void PlotManager::SetPlotStatus(bool finish) {
    HOT_PATCH(PlotManager, SetPlotStatus, finish);
    if (finish) _cbus->Get<EventManager>().Broadcast(Events::OrderPlotStatus);
}

engine::GameObject* PlotManager::GetRaycastHitObj(engine::Vector3 pos) const {
    const engine::EventSystem* events = engine::EventSystem::Current();
    if (events == nullptr) return nullptr;
    engine::PointerEvent pointer;
    pointer.position = {pos.x, pos.y};
    const std::vector<engine::RaycastHit> hits = events->RaycastAll(pointer);
    return hits.empty() ? nullptr : hits.front().object.Get();
}

engine::GameObject* PlotManager::GetRayHitObj(engine::Vector3 pos) const {
    const engine::Camera* camera = engine::Camera::Main();
    if (camera == nullptr) return nullptr;
    const auto hit = engine::Physics::Get().Raycast(camera->ScreenPointToRay(pos));
    return hit ? &hit->collider->Owner() : nullptr;
}

}  // namespace rail::story
