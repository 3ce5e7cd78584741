/*
 * Decides which panels are open, waiting or remembered, and in what order they are drawn. `_open`
 * fetches or creates a panel, ShowOrEnqueue shows it or makes it wait, CloseOrCoverOthers deals
 * with the rest, and PutOnTop records it. `_openPanelList` and `_tipList` give the drawing order,
 * `_historyStack` feeds GoBack, and `_panelQueue` holds requests waiting for the turn that
 * `_currentQueuePanel` marks. Closing goes through CloseUI, after which CloseQueuePanel or GoBack
 * may bring up the next panel. Scripts can re-enter these methods, so lists are copied or
 * rechecked around calls.
 */
#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "ui/audio/sound_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_manager.h"

namespace rail::ui {

namespace {

// Open panels and tips start at 500 in steps of 10, so the cap of 20000 is reached at place 1950.
// The minimum applies only to special panels.
constexpr std::int32_t panelSortingOrderDefault = 500;
constexpr std::int32_t panelSortingOrderOffset = 10;
constexpr std::int32_t panelSortingOrderMin = 300;
constexpr std::int32_t panelSortingOrderMax = 20000;

bool IsNormalPanel(const LuaBehaviour& panel) { return !panel.isTip && !panel.isGuidePanel && !panel.isChild; }

// Keeps a newly shown panel out of view while it lays itself out.
void HideForOneStep(LuaBehaviour& panel, bool wasActive) {
    // A panel that was already showing isn't moved away, but the delayed call still sets its
    // position to zero. The captured ref skips a panel destroyed in the meantime.
    if (!wasActive) panel.GetTransform().SetLocalPosition({0, 0, 2'000'000});
    OEF::Instance().DelayCanPauseCall(1, [shown = Ref(panel)] {
        if (shown) shown->GetTransform().SetLocalPosition({});
    });
}

}  // namespace

void UIManager::Open(const String& prefabUrl, const String& initParam, Callback callbackConfirm,
                     Callback callbackCancel, bool isOnLoadingCanvas, bool isCloseOtherPanel) {
    HOT_PATCH(UIManager, Open, prefabUrl, initParam, callbackConfirm, callbackCancel, isOnLoadingCanvas,
              isCloseOtherPanel);
    // Nothing opens while the bus is being cleared.
    if (_cbus->IsClearing) return;
    _open({prefabUrl, initParam, std::move(callbackConfirm), std::move(callbackCancel)},
          {.isAddHistory = true, .isOnLoadingCanvas = isOnLoadingCanvas, .isCloseOtherPanel = isCloseOtherPanel});

    auto* sounds = _cbus->Find<SoundManager>();
    if (sounds == nullptr || !sounds->IsPlayTrainSound) return;
    const auto& lua = _cbus->Get<LuaManager>();
    if (lua.IsInStation && lua.IsInStation()) sounds->PlaySoundList(nullptr);
}

// Scripts run at many points here, and may open and close panels themselves.
void UIManager::_open(OpenPanelVO request, OpenOptions options) {
    // The request may be a copy of a history record whose flag belonged to the earlier closing.
    // GoBack reads the flag from its own record, so clearing the copy doesn't cut the chain short.
    request.continueGoBack = false;
    const String& url = request.url;
    // A null url only closes what is open, while an empty one also becomes the current request.
    if (url.IsNull()) return CloseAllOpenPanel(options.isAddHistory, nullptr);
    // Otherwise a later trim of closed panels could destroy this one as a leftover.
    std::erase(panelNamesToDispose, url);
    if (url.IsNullOrEmpty()) {
        CloseAllOpenPanel(options.isAddHistory, url);
        _currentPanel = std::make_shared<OpenPanelVO>(request);
        return;
    }

    Ref<LuaBehaviour> panel = GetPanel(url);
    if (!panel) panel = InstantiateNewUI(url);
    if (!panel) {
        // In the scene "error" a missing panel is passed over silently. Elsewhere the caller gets
        // an exception.
        if (_cbus->currentScene == "error") return;
        throw MissingKeyException(Format("The panel {0} can't be opened", url));
    }
    panel->isSpecial = false;
    // Once set, this stays set for the life of the instance, even if a later call opens the panel
    // without the option.
    panel->isCloseOtherPanel |= options.isCloseOtherPanel;
    if (options.isOnLoadingCanvas) {
        panel->GetTransform().SetParent(&LoadingCanvas(), engine::Placement::KeepLocal);
    } else {
        PlaceOnCanvas(*panel, true);
    }

    // Has to be read before ShowOrEnqueue activates the panel, or HideForOneStep would take a new
    // panel for one already in view.
    const bool wasActive = panel->IsActive();
    // A queue panel that comes back from the history has had its turn, so it doesn't wait again.
    if (!options.isAddHistory && panel->isInQueue) _currentQueuePanel = nullptr;
    const bool isShown = ShowOrEnqueue(*panel, request);
    if (GameSetting::Instance().useUIDelayLoad) HideForOneStep(*panel, wasActive);
    // A waiting panel stops here. It enters no list but the queue, and OpenPanel is broadcast only
    // when its turn comes.
    if (!isShown) return;

    if (IsNormalPanel(*panel)) CloseOrCoverOthers(*panel, url, options.isAddHistory);
    PutOnTop(*panel, request, options.isInvokeInitParams);
    _cbus->Get<EventManager>().Broadcast(Events::OpenPanel, url);
}

// Returns false if the panel has to wait. `_currentQueuePanel` is null while the turn is free, and
// a panel without `isInQueue` is shown regardless of it. Asking again for the panel that has the
// turn queues it for another one.
bool UIManager::ShowOrEnqueue(LuaBehaviour& panel, const OpenPanelVO& request) {
    if (panel.isInQueue && !_currentQueuePanel.IsNull()) {
        // A panel that is open may wait for its next turn. Hidden, it could never be closed, and would block the queue.
        if (!IsPanelOpened(request.url) && !IsTipOpened(request.url)) panel.SetActive(false);
        _panelQueue.push_back(request);
        return false;
    }
    if (panel.isInQueue) _currentQueuePanel = request.url;
    panel.SetActive(true);
    return true;
}

void UIManager::CloseOrCoverOthers(const LuaBehaviour& panel, const String& url, bool isAddHistory) {
    if (panel.isCloseOtherPanel) return CloseAllOpenPanel(isAddHistory, url);
    ClearTip();  // first, because a waiting queue panel may take a tip's turn and become the current one
    // Reopening the current panel must not put it into its own history.
    if (_currentPanel == nullptr || _currentPanel->url == url) return;
    if (isAddHistory) AddHistory(_currentPanel);
    // The history entry pushed above is the same shared record, so it receives these saved
    // parameters too.
    AddUIParams(_currentPanel);
}

void UIManager::PutOnTop(LuaBehaviour& panel, const OpenPanelVO& request, bool isInvokeInitParams) {
    if (panel.isTip) {
        // Opening a listed tip again moves it to the top instead of listing it twice.
        std::erase(_tipList, request.url);
        _tipList.push_back(request.url);
    } else {
        ClearTip();
        panel.SetActive(true);  // a queue panel that took a tip's turn may have closed this one
        // Reusing the old record keeps one record for each url and moves it to the end. A history
        // entry that shares the record sees the new request as well.
        Record record = RemoveLastOpenPanel(request.url);
        if (record == nullptr) record = std::make_shared<OpenPanelVO>();
        *record = request;
        _openPanelList.push_back(std::move(record));
    }
    panel.callbackConfirm = request.callbackCanfirm;
    panel.callbackCancel = request.callbackCancel;
    panel.Init();
    PlayBgm(request.url);
    // This is a separate copy, not the record in the open list. CloseUI compares records by
    // identity, so the difference matters there.
    if (IsNormalPanel(panel)) _currentPanel = std::make_shared<OpenPanelVO>(request);
    if (isInvokeInitParams) {
        panel.Deserialize(request.initParms);
    } else {
        panel.UndoClose();
    }
    // Orders follow from the places in the two lists, so this must come after the panel was added.
    HandlePanelSortingOrder();
    panel.GetTransform().SetAsLastSibling();
}

// Closes the current panel with its children, then brings up the next waiting queue panel if the
// closed one had the turn, or else `num` steps of history. Without enough history, or with `num`
// below 1, it goes home.
void UIManager::GoBack(bool isInvokeInit, std::int32_t num) {
    HOT_PATCH(UIManager, GoBack, isInvokeInit, num);
    if (_currentPanel != nullptr) {
        const String url = _currentPanel->url;
        if (const LuaBehaviour* current = GetPanel(url)) {
            // Works on a copy, because closing a child may change the panel's list.
            for (const String& child : std::vector(current->children)) CloseUI(child);
            CloseUI(url);
        }
        if (CloseQueuePanel(url, isInvokeInit, num)) return;
    }
    if (num < 1 || num > std::ssize(_historyStack)) return GoHome();

    // Drops the entries that are jumped over. With five entries and `num` 3, the two newest go and
    // the third newest is reopened.
    _historyStack.resize(_historyStack.size() - static_cast<std::size_t>(num - 1));
    for (bool continues = true; continues && !_historyStack.empty();) {
        // Taken off the stack before it is opened, because `_open` runs scripts that may change
        // the history.
        const Record target = std::move(_historyStack.back());
        _historyStack.pop_back();
        _open(*target, {.isInvokeInitParams = isInvokeInit});
        continues = target->continueGoBack;
    }
}

void UIManager::GoHome() {
    HOT_PATCH(UIManager, GoHome);
    // While this is set, CloseUI passes true as the first argument of Close, except for the panel
    // that was current. It is reset on an exception too, or later closings would still see it.
    _isGomeHome = true;
    _homeBeforePanelName = _currentPanel != nullptr ? _currentPanel->url : String();
    try {
        Open(_homePage);
    } catch (...) {
        _isGomeHome = false;
        throw;
    }
    // Must follow Open, which may itself add the panels it closes or covers to the history.
    _historyStack.clear();
    _isGomeHome = false;
}

void UIManager::ClosePanel(bool isInvokeInit, String UIUrl) {
    HOT_PATCH(UIManager, ClosePanel, isInvokeInit, UIUrl);
    // An empty url stands for the current panel.
    if (UIUrl == "") {
        if (_currentPanel == nullptr) return;
        UIUrl = _currentPanel->url;
    }
    if (LeaveQueue(UIUrl)) return;
    // Read before CloseUI, whose scripts may open another panel and so change `_currentPanel`.
    const bool wasCurrent = _currentPanel != nullptr && _currentPanel->url == UIUrl;
    if (!wasCurrent && IsPanelOpened(UIUrl)) ForgetCovered(UIUrl);
    CloseUI(UIUrl);
    // A waiting queue panel goes before the history. Closing a covered panel while others are open
    // doesn't go back, so the current one stays.
    if (!CloseQueuePanel(UIUrl, isInvokeInit) && (wasCurrent || _openPanelList.empty())) GoBack(isInvokeInit);
}

// The panel that covers this one must not go back to it.
void UIManager::ForgetCovered(const String& url) {
    const auto newest = std::find_if(_historyStack.rbegin(), _historyStack.rend(),
                                     [&](const Record& record) { return record->url == url; });
    // The base of a reverse iterator points one element further on, so the step is needed to erase
    // the match itself. Only the newest entry goes, and older visits to the same url stay.
    if (newest != _historyStack.rend()) _historyStack.erase(std::next(newest).base());
}

// The url is taken by value, since the record it may come from can be released on the way. A panel
// that isn't loaded has nothing more to close, but its entry in the tip list is gone all the same.
void UIManager::CloseUI(String url, bool isAddHistory, bool andDestroyGO) {
    HOT_PATCH(UIManager, CloseUI, url, isAddHistory, andDestroyGO);
    if (_cbus->IsDestroying) return;
    const bool wasTip = std::erase(_tipList, url) > 0;  // first, because its script may open it again
    const Ref<LuaBehaviour> panel = GetPanel(url);
    if (!panel) return;
    if (const Record record = GetOpenPanel(url)) {
        // Compares identity, not urls. An entry that shares this open record, as SetHistory pushes
        // it, is removed so that the next line can't add it twice. The copy that
        // CloseOrCoverOthers pushed is another object and stays.
        if (!_historyStack.empty() && _historyStack.back() == record) _historyStack.pop_back();
        if (isAddHistory) AddHistory(record);
        // Has to happen before Close, while the panel still has its state.
        AddUIParams(record);
    }
    if (!panel->isInited()) return;
    // Closing a panel takes its tips along, but closing one tip leaves the other tips open.
    if (!panel->isTip && !wasTip) ClearTip();

    if (!andDestroyGO) panel->Close(_isGomeHome && url != _homeBeforePanelName, ReleasesResOnClose(url));
    // Close may run scripts, so the ref is tested again. If a script reopened the panel, the
    // record belongs to the new opening and must stay.
    const bool isOpenAgain = !andDestroyGO && panel && panel->isActive();
    if (!isOpenAgain) RemoveLastOpenPanel(url);
    if (andDestroyGO && !IsPersistent(url)) DestroyPrefab(url);
}

// The newest panel enters the history first, so that one `GoBack` reopens the whole set in its old order.
void UIManager::CloseAllOpenPanel(bool isAddHistory, String exception, bool destoryUnpersistedGO) {
    HOT_PATCH(UIManager, CloseAllOpenPanel, isAddHistory, exception, destoryUnpersistedGO);
    // Emptied first, so that no closing below brings up a waiting panel.
    _panelQueue.clear();
    _currentQueuePanel = nullptr;
    // A null `exception` keeps nothing open. Otherwise that panel and its children stay.
    const Ref<LuaBehaviour> keeper = GetPanel(exception);
    bool hasRemembered = false;
    for (std::size_t i = _openPanelList.size(); i-- > 0;) {
        if (i >= _openPanelList.size()) continue;  // a script closed more panels
        const Record record = _openPanelList[i];
        if (record->url == exception || (keeper && std::ranges::count(keeper->children, record->url) > 0)) continue;
        const LuaBehaviour* panel = GetPanel(record->url);
        // The first panel met leaves the flag alone and each later one sets it. With A, B and C
        // open and all of them allowing a return, the history becomes C, B, A with the flag on B
        // and A. GoBack then opens A, B and C and stops.
        if (panel != nullptr && panel->isGoBack && std::exchange(hasRemembered, true)) record->continueGoBack = true;
        CloseUI(record->url, isAddHistory, destoryUnpersistedGO);
    }
}

// Passes the turn on when the panel that had it closes. Returns true if another panel came up, so
// the caller must not go back as well, and false if `UIUrl` didn't have the turn or nobody waits.
bool UIManager::CloseQueuePanel(const String& UIUrl, bool isInvokeInit, std::int32_t num) {
    if (_currentQueuePanel.IsNull() || _currentQueuePanel != UIUrl) return false;
    _currentQueuePanel = nullptr;
    if (_panelQueue.empty()) return false;

    const String next = _panelQueue.front().url;
    const LuaBehaviour* waiting = GetPanel(next);
    if (waiting == nullptr) waiting = InstantiateNewUI(next);  // it was disposed of after an earlier turn
    if (waiting != nullptr && waiting->isTip && _currentPanel != nullptr && _currentPanel->url == UIUrl) {
        // A tip can't take the place of a panel, so the one below returns first. `GoBack` may empty the queue, so it is
        // set aside.
        std::deque<OpenPanelVO> queue = std::exchange(_panelQueue, {});
        GoBack(isInvokeInit, num);
        // Requests that came in during GoBack line up behind the older ones.
        queue.insert(queue.end(), _panelQueue.begin(), _panelQueue.end());
        _panelQueue = std::move(queue);
        // A queue panel opened during GoBack has taken the turn, so the tip goes on waiting.
        if (!_currentQueuePanel.IsNull()) return true;
    }
    OpenPanelVO request = std::move(_panelQueue.front());
    // Removed before it is opened, because `_open` may run scripts that change the queue.
    _panelQueue.pop_front();
    _open(std::move(request), {});
    return true;
}

// Removes a panel that is still waiting for its turn. Returns false for any other panel.
bool UIManager::LeaveQueue(const String& url) {
    // An open panel that also waits for another turn keeps its place, and the caller closes the
    // open one.
    if (IsPanelOpened(url) || IsTipOpened(url)) return false;
    return std::erase_if(_panelQueue, [&](const OpenPanelVO& waiting) { return waiting.url == url; }) > 0;
}

void UIManager::CloseTip(String url) {
    HOT_PATCH(UIManager, CloseTip, url);
    // A tip that was still waiting had no turn to pass on, so leaving the queue is enough.
    if (_cbus->IsDestroying || LeaveQueue(url)) return;
    CloseUI(url, true);
    CloseQueuePanel(url);
}

void UIManager::CloseTip() {
    if (!_tipList.empty()) CloseTip(_tipList.back());
}

void UIManager::ClearTip() {
    HOT_PATCH(UIManager, ClearTip);
    // A waiting queue tip that this shows stays listed, so that it can be closed later.
    const std::vector<String> tips = _tipList;
    // Goes from the newest tip to the oldest over a copy. Each is looked up again, because closing
    // one may have closed others.
    for (auto tip = tips.rbegin(); tip != tips.rend(); ++tip) {
        if (IsTipOpened(*tip)) CloseTip(*tip);
    }
}

void UIManager::SetHistory(const String& URL, const String& initParams, Callback confirmCallback,
                           Callback cancelCallback) {
    HOT_PATCH(UIManager, SetHistory, URL, initParams, confirmCallback, cancelCallback);
    // For an open panel the entry shares the open record, and the parameters and callbacks given
    // here are not used. What CloseUI saves later then reaches the history too. Unlike AddHistory,
    // this doesn't ask whether the panel allows a return.
    Record record = GetOpenPanel(URL);
    if (record == nullptr) {
        record = std::make_shared<OpenPanelVO>(
            OpenPanelVO{URL, initParams, std::move(confirmCallback), std::move(cancelCallback)});
    }
    _historyStack.push_back(std::move(record));
}

void UIManager::AddHistory(const Record& vo) {
    const LuaBehaviour* panel = GetPanel(vo->url);
    if (panel != nullptr && panel->isGoBack) _historyStack.push_back(vo);
}

// The record is taken by value, which keeps it alive if the panel's script drops it from the
// lists.
void UIManager::AddUIParams(Record vo) {
    if (LuaBehaviour* panel = GetPanel(vo->url)) vo->initParms = panel->SerializeHistory();
}

std::int32_t UIManager::SortingOrderAt(std::size_t place) {
    // Calculated in 64 bits and capped before narrowing, so a huge place can't overflow. Place 3
    // gives 530.
    const auto order = panelSortingOrderDefault + panelSortingOrderOffset * static_cast<std::int64_t>(place);
    return static_cast<std::int32_t>(std::min<std::int64_t>(order, panelSortingOrderMax));
}

void UIManager::HandlePanelSortingOrder() {
    HOT_PATCH(UIManager, HandlePanelSortingOrder);
    // Tips count on after the open panels and so lie above them. Two panels and one tip get 500,
    // 510 and 520.
    for (std::size_t place = 0; place < _openPanelList.size() + _tipList.size(); ++place) {
        const bool isTip = place >= _openPanelList.size();
        const String& url = isTip ? _tipList[place - _openPanelList.size()] : _openPanelList[place]->url;
        if (LuaBehaviour* panel = GetPanel(url)) panel->SetCanvasOrder(SortingOrderAt(place));
    }
}

bool UIManager::IsTipOpened(const String& url) const { return std::ranges::count(_tipList, url) > 0; }

bool UIManager::IsInHistory(const String& url) const {
    return std::ranges::any_of(_historyStack, [&](const Record& record) { return record->url == url; });
}

// Null for a null or unknown url, and also for a registered panel that has since been destroyed.
LuaBehaviour* UIManager::GetPanel(const String& panelName) const {
    const Ref<LuaBehaviour>* found = panelName.IsNull() ? nullptr : _uiDic.Find(panelName);
    return found == nullptr ? nullptr : found->Get();
}

String UIManager::GetCurrentPanelURL(bool includeTips) const {
    if (includeTips && !_tipList.empty()) return _tipList.back();
    return _currentPanel != nullptr ? _currentPanel->url : String("");
}

// A url has at most one record in the open list.
UIManager::Record UIManager::GetOpenPanel(const String& url) const {
    const auto found = std::ranges::find(_openPanelList, url, &OpenPanelVO::url);
    return found == _openPanelList.end() ? nullptr : *found;
}

UIManager::Record UIManager::RemoveLastOpenPanel(const String& url) {
    Record record = GetOpenPanel(url);
    std::erase(_openPanelList, record);
    return record;
}

// Special panels are kept in `_uiDic` but enter neither the open list nor the tips, the queue or
// the history. GoBack and CloseAllOpenPanel therefore don't reach them, and CloseSpecialUI has to
// close them.
void UIManager::OpenSpecialUI(const String& prefabUrl, const String& initParam, Callback callbackConfirm,
                              Callback callbackCancel) {
    HOT_PATCH(UIManager, OpenSpecialUI, prefabUrl, initParam, callbackConfirm, callbackCancel);
    if (_cbus->IsClearing) return;
    std::erase(panelNamesToDispose, prefabUrl);
    Ref<LuaBehaviour> panel = GetPanel(prefabUrl);
    if (panel) {
        panel->SetActive(true);
    } else {
        panel = InstantiateNewUI(prefabUrl);
    }
    if (!panel) return;

    panel->Init();
    panel->callbackConfirm = std::move(callbackConfirm);
    panel->callbackCancel = std::move(callbackCancel);
    panel->isSpecial = true;
    panel->Deserialize(initParam);
    PlaceOnCanvas(*panel, GameSetting::Instance().tmpIsSpecialPanelFixSizeDelta);

    // It goes above the open panels the first time, and then keeps its order.
    std::int32_t order = panel->CurrOrder;
    // With three open panels a new special panel gets 530, and keeps it later because its order is
    // no longer zero. With none open, its zero is raised to 300 by the clamp.
    if (order <= 0 && !_openPanelList.empty()) order += SortingOrderAt(_openPanelList.size());
    panel->SetCanvasOrder(std::clamp(order, panelSortingOrderMin, panelSortingOrderMax));
}

void UIManager::CloseSpecialUI(const String& prefabUrl) {
    HOT_PATCH(UIManager, CloseSpecialUI, prefabUrl);
    LuaBehaviour* panel = GetPanel(prefabUrl);
    if (panel != nullptr && panel->IsActiveAndEnabled()) panel->Close(false, ReleasesResOnClose(prefabUrl));
}

// A choice made for the url, true or false, overrides the general default.
bool UIManager::ReleasesResOnClose(const String& url) const {
    const bool* chosen = releaseResOnCloseDic.Find(url);
    return chosen != nullptr ? *chosen : !default_keepResOnClose;
}

}  // namespace rail::ui
