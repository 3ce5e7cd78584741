// The guides that panels trigger and the server doesn't number.

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/guide_ca.h"
#include "story/guides/guide.h"
#include "story/guides/guide_manager.h"
#include "story/produce_from.h"

namespace rail::story {

void GuideManager::SetPanelTriggerGuideInfo(const std::vector<std::int32_t>& ids, const std::vector<String>& uiNames,
                                            const std::vector<std::int32_t>& guideIds) {
    HOT_PATCH(GuideManager, SetPanelTriggerGuideInfo, ids, uiNames, guideIds);
    // A filled map also means that the listener is registered, so going on with one would add the
    // listener a second time.
    if (!_armedGuides.IsEmpty() || ids.empty() || ids.size() != uiNames.size() || ids.size() != guideIds.size()) return;
    _cbus->Get<EventManager>().AddOpenPanelEvent(*this, &GuideManager::PanelTriggerGuide);
    for (std::size_t i = 0; i < ids.size(); ++i) {
        _armedGuides[uiNames[i]].push_back({.clientId = ids[i], .guideId = guideIds[i]});
    }
    // Client ids 7 and 3 on one panel become 3, 7, so the guide of 3 gets the first try; equal ids
    // keep their given order.
    for (auto& [url, guides] : _armedGuides) std::ranges::stable_sort(guides, {}, &ArmedGuide::clientId);
}

void GuideManager::PanelTriggerGuide(String url) {
    HOT_PATCH(GuideManager, PanelTriggerGuide, url);
    if (Live(_clientOnlyGuide) != nullptr && !_clientOnlyGuide->isFinish) return;
    Guide* current = Live(_currentGuide);
    // Leaves the panel to the current guide if that waits for it and could start now.
    if (current != nullptr && !url.IsNull() && current->ca().triggerPanelName == url && current->ExcuteTest()) return;

    const std::vector<ArmedGuide>* armed = _armedGuides.Find(url);
    if (armed == nullptr) return;
    for (const ArmedGuide& guide : std::vector(*armed)) {  // a copy, since Lua may disarm them
        if (ExecuteClientOnlyGuide(guide.guideId)) return;
    }
}

bool GuideManager::ExecuteClientOnlyGuide(std::int32_t guideId) {
    HOT_PATCH(GuideManager, ExecuteClientOnlyGuide, guideId);
    if (IsCurrentGuideRunning()) return false;
    Guide& guide = ProduceFrom<Guide>("GuideFactory", guideId);
    Drop(_clientOnlyGuide);
    // Stored before the start, because orders run inside `TryStart` and `RunningGuide` looks here
    // for the owner of what they block.
    _clientOnlyGuide = guide;
    if (guide.TryStart()) return true;
    // A refused guide has run no order, so it has blocked nothing; once it is recycled, `Live`
    // treats the reference left in the field as null.
    guide.Recycle();
    return false;
}

void GuideManager::CompletePanelTriggerGuideId(std::int32_t id) {
    HOT_PATCH(GuideManager, CompletePanelTriggerGuideId, id);
    for (auto& [panel, guides] : _armedGuides) {
        const auto found = std::ranges::find(guides, id, &ArmedGuide::clientId);
        if (found == guides.end()) continue;
        guides.erase(found);
        // A copy, since `panel` refers to a key that the calls below may erase.
        const String url = panel;
        if (!guides.empty()) {
            // With 3 and 7 armed, completing 3 gives 7 its chance at once, without the panel
            // opening again.
            PanelTriggerGuide(url);
        } else if (_armedGuides.Size() == 1) {
            // Removing the last panel this way also ends the listener, and the empty map lets new
            // lists be armed.
            RemoveTriggerPanelEvent();
        } else {
            _armedGuides.Erase(url);
        }
        return;
    }
}

void GuideManager::RemoveTriggerPanelEvent() {
    HOT_PATCH(GuideManager, RemoveTriggerPanelEvent);
    if (_armedGuides.IsEmpty()) return;
    _armedGuides.Clear();
    auto* events = _cbus->Find<EventManager>();
    if (events != nullptr && events->HasListener(Enum_Event::OpenPanel)) {
        events->RemoveOpenPanelEvent(*this, &GuideManager::PanelTriggerGuide);
    }
}

void GuideManager::ClearClientGuide() {
    HOT_PATCH(GuideManager, ClearClientGuide);
    Drop(_clientOnlyGuide);
}

// The current guide takes precedence.
void GuideManager::UpdateClientGuide() {
    Guide* guide = Live(_clientOnlyGuide);
    if (guide == nullptr) return;
    if (!IsCurrentGuideRunning()) {
        guide->Update();
        if (!guide->isFinish) return;
    }
    // Reached by a finished guide, and by an unfinished one that a running current guide
    // displaces.
    Drop(_clientOnlyGuide);
}

}  // namespace rail::story
