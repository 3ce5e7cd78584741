// What the orders of guides do to panels.

#include <algorithm>
#include <utility>

#include "base/text/split.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/callback.h"
#include "engine/time/clock.h"
#include "engine/ui/scroll_view.h"
#include "records/guide_ca.h"
#include "story/guides/guide.h"
#include "story/guides/guide_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_manager.h"

namespace rail::story {

namespace {

// Follows the path one child at a time: `Top.Btn_Bag` looks for `Top` below the panel and for
// `Btn_Bag` below that. A missing panel or child makes the result null.
engine::Transform* NodeOf(const ui::LuaBehaviour* panel, std::string_view path) {
    engine::Transform* node = panel == nullptr ? nullptr : &panel->GetTransform();
    for (const std::string_view child : Split(path, ".")) {
        if (node != nullptr) node = node->Find(child);
    }
    return node;
}

}  // namespace

bool GuideManager::SetGuide(const String& panelName, const String& btnName, const Callback& callback) {
    HOT_PATCH(GuideManager, SetGuide, panelName, btnName, callback);
    ui::LuaBehaviour* panel = FindOpenPanel(panelName);
    // The order has nothing to wait for, so it must not hold up its guide.
    if (panel == nullptr) return true;
    panel->IsGuide = true;
    panel->SetAllGuideFunction(btnName, callback);
    // A panel has one entry at most. A second call replaces the first callback, which is then not
    // called.
    std::erase_if(_guidePanelList, [&](const GuidedPanel& guided) { return guided.url == panelName; });
    _guidePanelList.push_back({panelName, callback, RunningGuide()});
    return false;
}

void GuideManager::StopPanelGuide() {
    HOT_PATCH(GuideManager, StopPanelGuide);
    // The list is emptied without running the callbacks, so `GoOnWithoutClosedPanels` won't find
    // these panels later.
    for (const GuidedPanel& panel : std::exchange(_guidePanelList, {})) FreePanel(panel.url);
}

void GuideManager::SetForbidBtnClick(bool isForbidden) {
    HOT_PATCH(GuideManager, SetForbidBtnClick, isForbidden);
    // The record holds it, because a finished guide may leave the end to the next one.
    const Guide* guide = isForbidden ? RunningGuide() : nullptr;
    // Registering the record rather than a plain flag lets `FreeBlocked` lift this guide's ban
    // alone. Lifting by an order, or forbidding without a running guide, goes through the base
    // class.
    guide != nullptr ? clickForbidders.Set(guide->ca(), true) : PanelGuide::SetForbidBtnClick(isForbidden);
}

void GuideManager::NoteBlocked(const Object& what, bool isBlocked, const Callback& free) {
    // Each object has one note at most, that of the latest call, so unblocking it removes the note
    // without calling `free`. Notes on objects that no longer exist go too.
    std::erase_if(_blocked, [&](const Blocked& other) { return !other.what || other.what == &what; });
    if (isBlocked) _blocked.push_back({what, free, RunningGuide()});
}

void GuideManager::FreeBlocked(const Guide& guide) {
    clickForbidders.Set(guide.ca(), false);
    std::erase_if(_blocked, [&](const Blocked& each) {
        // Notes without a guide are kept; `ClearGuide` frees those.
        if (each.guide != &guide) return false;
        each.free();
        return true;
    });
}

// Also of a closed one, or its buttons would still be locked when it is opened again.
void GuideManager::FreePanel(const String& url) const {
    if (ui::LuaBehaviour* panel = FindPanel(url)) panel->StopGuide();
}

// Closing a panel ends its guide mode, so nobody can click the awaited button any more.
void GuideManager::GoOnWithoutClosedPanels() {
    const auto isClosed = [this](const GuidedPanel& guided) {
        const ui::LuaBehaviour* panel = FindOpenPanel(guided.url);
        // The second test catches a panel that was closed and opened again between two updates.
        return panel == nullptr || !panel->IsGuide;
    };
    for (;;) {
        // The search starts over in each round, since a callback may add or remove panels and so
        // invalidate the iterator.
        const auto closed = std::ranges::find_if(_guidePanelList, isClosed);
        if (closed == _guidePanelList.end()) return;
        // Taken out before it runs, so the callback can put the same panel into guide mode again
        // without that entry being erased.
        const Callback callback = std::move(closed->callback);
        _guidePanelList.erase(closed);
        if (callback) engine::Callback::Run(callback);
    }
}

void GuideManager::CloseUIDrag(const String& panelName, std::string_view nodeName, bool isClose) {
    HOT_PATCH(GuideManager, CloseUIDrag, panelName, nodeName, isClose);
    // Locking takes an open panel, but unlocking accepts one that is loaded and closed, or its
    // view would still be locked when the panel is opened again.
    const engine::Transform* node = NodeOf(isClose ? FindOpenPanel(panelName) : FindPanel(panelName), nodeName);
    const Ref view = node == nullptr ? nullptr : node->GetComponent<engine::ScrollView>();
    if (!view) return;
    view->SetEnabled(!isClose);
    NoteBlocked(*view, isClose, [view] {
        // The view may be gone by the time the guide is dropped.
        if (view) view->SetEnabled(true);
    });
}

void GuideManager::ClosePanel(const String& panelName, bool isInit) {
    HOT_PATCH(GuideManager, ClosePanel, panelName, isInit);
    if (ui::LuaBehaviour* panel = FindOpenPanel(panelName)) panel->CloseUI(isInit);
}

void GuideManager::BlocksRaycasts(const String& panelName, bool isActive) {
    HOT_PATCH(GuideManager, BlocksRaycasts, panelName, isActive);
    // Here `false` is the blocking direction and needs an open panel, while `true` restores a
    // closed one as well.
    const Ref panel = isActive ? FindPanel(panelName) : FindOpenPanel(panelName);
    if (!panel) return;
    panel->SetRaycastBlock(isActive);
    NoteBlocked(*panel, !isActive, [panel] {
        if (panel) panel->SetRaycastBlock(true);
    });
}

void GuideManager::Delay(float sec, const Callback& action) {
    HOT_PATCH(GuideManager, Delay, sec, action);
    // Stored as a point in time: 1.5 seconds asked for at 100 are due at 101.5. The running guide
    // is noted so that `Drop` can cancel the action.
    _delays.push_back({engine::Clock::Get().Time() + sec, action, RunningGuide()});
}

void GuideManager::RunDelays() {
    const double now = engine::Clock::Get().Time();
    for (;;) {
        // Actions that are due together run in the order they were added, not by their times. The
        // search starts over each time, as an action may add or cancel others.
        const auto due = std::ranges::find_if(_delays, [&](const DelayedAction& each) { return each.time <= now; });
        if (due == _delays.end()) return;
        // Moved out and erased first, because the action may change the list while it runs.
        const DelayedAction delayed = std::move(*due);
        _delays.erase(due);
        // Stays false if the action throws. It might have been the one to free what its guide
        // blocks, so that is then done below.
        bool hasRun = false;
        engine::Callback::Run([&] {
            delayed.action();
            hasRun = true;
        });
        if (!hasRun && delayed.guide) FreeBlocked(*delayed.guide);
    }
}

engine::Transform* GuideManager::GetPanelUI(const String& panelName, std::string_view nodePath) const {
    return NodeOf(FindOpenPanel(panelName), nodePath);
}

bool GuideManager::GetPanelUINodeIsActivated(const String& panelName, std::string_view nodePath) const {
    const engine::Transform* node = GetPanelUI(panelName, nodePath);
    // The node's parents count as well: an active button below an inactive group gives false.
    return node != nullptr && node->Owner().IsActiveInHierarchy();
}

bool GuideManager::IsPanelTipOrPop(const String& url) const {
    // A panel that waits in the queue is loaded, but not open yet.
    const ui::LuaBehaviour* panel = FindPanel(url);
    return panel != nullptr && (panel->isTip || panel->isInQueue);
}

ui::LuaBehaviour* GuideManager::FindPanel(const String& url) const {
    const auto* panels = _cbus->Find<ui::UIManager>();  // null while the game shuts down
    return panels == nullptr ? nullptr : panels->GetPanel(url);
}

ui::LuaBehaviour* GuideManager::FindOpenPanel(const String& url) const {
    ui::LuaBehaviour* panel = FindPanel(url);
    // A loaded panel that isn't active counts as closed here; `FindPanel` still returns it.
    return panel != nullptr && panel->isActive() ? panel : nullptr;
}

}  // namespace rail::story
