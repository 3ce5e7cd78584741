#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "core/bus/peers.h"
#include "engine/math/rect.h"
#include "engine/math/vector.h"

namespace rail {
class BlurCameraController;
}

namespace rail::engine {
class GameObject;
class LuaTable;
class Material;
class RectTransform;
}  // namespace rail::engine

namespace rail::ui {

class LuaBehaviour;

// A panel that is open or remembered. The open list and the history may share one record.
struct OpenPanelVO {
    String url;
    String initParms;  // replaced by the panel's serialized state when it is covered or closed
    std::function<void()> callbackCanfirm;
    std::function<void()> callbackCancel;
    bool continueGoBack = false;  // going back to this one also reopens the next record
};

// The stack of panels, addressed by the urls of their templates. Each is instantiated once and reused. Opening a panel
// closes or covers the others, which go into a history; tips lie above the panels, queue panels wait for their turn,
// and special panels stay outside the stack.
class UIManager : public PanelHost {
public:
    using Callback = std::function<void()>;

    // Whether a scene change destroys open panels without closing them.
    static inline bool WIP_SKIP_SETACTIVE_ON_UNLOADSCENE = false;
    static inline bool default_keepResOnClose = true;
    // These panels aren't destroyed after closing, and their resource keys survive scene changes.
    static inline std::vector<String> persistantList{"UI/MainUI/MainUI", "UI/Common/NetMask",
                                                     "UI/Playground/Playground"};
    static constexpr const char* LUA_VIEW_PREFIX_SELF = "self";

    UIManager();
    ~UIManager() override;
    void Init() override;
    void InitParams() override;
    void Clear() override;
    void Destroy() override;

    // The stack (panel_stack.cpp). `Open` throws if the template can't be loaded. A null or empty url closes all
    // panels.
    void Open(const String& prefabUrl, const String& initParam = {}, Callback callbackConfirm = {},
              Callback callbackCancel = {}, bool isOnLoadingCanvas = false, bool isCloseOtherPanel = false);
    void GoBack(bool isInvokeInit = true, std::int32_t num = 1);  // goes home if the history is too short
    void GoHome();
    // Closes a panel, or the current one for "". Goes back if that was the current one.
    void ClosePanel(bool isInvokeInit = true, String UIUrl = "");
    void CloseUI(String url, bool isAddHistory = false, bool andDestroyGO = false);  // never goes back
    void CloseAllOpenPanel(bool isAddHistory, String exception, bool destoryUnpersistedGO = false);
    void CloseTip(String url);
    void CloseTip();  // the newest
    void ClearTip();
    void SetHistory(const String& URL, const String& initParams = {}, Callback confirmCallback = {},
                    Callback cancelCallback = {});
    void HandlePanelSortingOrder();

    bool IsPanelOpened(const String& url) const { return GetOpenPanel(url) != nullptr; }
    bool IsInHistory(const String& url) const;  // so that going back may reopen it
    bool IsTipOpened(const String& url) const;
    LuaBehaviour* GetPanel(const String& panelName) const;  // null unless it is loaded
    String GetCurrentPanelURL(bool includeTips = false) const;

    // Overlays outside the stack.
    void OpenSpecialUI(const String& prefabUrl, const String& initParam = {}, Callback callbackConfirm = {},
                       Callback callbackCancel = {});
    void CloseSpecialUI(const String& prefabUrl);
    void OpenNetMask();
    void CloseNetMask();
    void OpenNetWaiting();
    void CloseNetWaiting();

    // These forward to the loading manager.
    void OpenLoading(const String& loadingPath, const String& initParams, Callback loadingInitAniCallBack,
                     const String& text);
    void SetLoadingPercent(float targetPercent);
    void CloseLoading(Callback callback);

    // Instances (panel_instances.cpp). The most recently closed panels stay loaded, up to `uiPanelBackBufferCapacity`.
    // Logs and returns null on failure. With `isLoading`, the panel belongs to the caller.
    LuaBehaviour* InstantiateNewUI(const String& prefabUrl, bool isLoading = false);
    void DestroyPrefab(String prefabName);
    void AfterPanelFadeOut(LuaBehaviour& fromBHV);
    void FlushDispose(bool disposePersistantList, bool inactivatedOnly);
    // Replaces the placeholder `branchName` in a panel by the template "<uiid>_splited/<branchName>", once.
    engine::GameObject* LoadSplitPrefab(const Shared<engine::LuaTable>& iView, const String& uiid,
                                        const String& branchName, bool iRefreshAnima);

    // The screen (panel_screen.cpp).
    static engine::Rect GetSafeArea();  // ignores vertical insets and mirrors the larger horizontal one
    static void ApplySafeArea(engine::Transform& uiTrans);
    static void ApplySafeAreaForVideo(engine::Transform& uiTrans);  // scales it until its first child covers the screen
    engine::Camera* UICamera() override;
    static engine::Camera* GetUICamera();
    engine::GameObject* GetCanvas();     // null when no scene has one
    engine::Transform& LoadingCanvas();  // outlives scenes; throws if the main object lacks it
    bool ExecuteBlurEffect(float blurSize, Callback blurCallback);
    Shared<engine::Material> GetBlurWithRTMat() const;
    // Moves the train's free camera to a preset. `lastPath` is the previous preset's node.
    void SetCamera(engine::Vector3 position, engine::Vector3 rotation, engine::Vector3 position_2, std::int32_t index,
                   const String& lastPath);

    void Pause(bool isPause);
    void OpenURL(const String& url);
    String GetLuaErrorLog() const { return _luaErrorLog; }
    void SendLuaErrorLog(const String& errorlog) { _luaErrorLog = errorlog; }
    engine::GameObject* debugGG() const;

    void OpenPanel(std::string_view path) override;
    void SetHomePage(const String& path) override { _homePage = path; }
    void DisposeClosedPanels() override { FlushDispose(false, true); }

    String _homePage;                               // the bottom of the back stack
    Ref<engine::GameObject> uiCanvas;               // the parent of the panels
    OrderedMap<String, String> prefabMap;           // from url to template, for split panels
    OrderedMap<String, bool> releaseResOnCloseDic;  // overrides `default_keepResOnClose`
    std::vector<String> panelNamesToDispose;        // closed panels, the most recent first

private:
    using Record = std::shared_ptr<OpenPanelVO>;

    struct OpenOptions {
        bool isAddHistory = false;
        bool isInvokeInitParams = true;
        bool isOnLoadingCanvas = false;
        bool isCloseOtherPanel = false;
    };

    static std::int32_t SortingOrderAt(std::size_t place);
    static bool IsPersistent(const String& url);

    void _open(OpenPanelVO request, OpenOptions options);
    bool ShowOrEnqueue(LuaBehaviour& panel, const OpenPanelVO& request);
    void CloseOrCoverOthers(const LuaBehaviour& panel, const String& url, bool isAddHistory);
    void PutOnTop(LuaBehaviour& panel, const OpenPanelVO& request, bool isInvokeInitParams);
    // Shows the next waiting panel if `UIUrl` was the one shown, and returns whether it did. If that is a tip, it first
    // calls `GoBack(isInvokeInit, num)` for the panel below.
    bool CloseQueuePanel(const String& UIUrl, bool isInvokeInit = true, std::int32_t num = 1);
    bool LeaveQueue(const String& url);
    void AddHistory(const Record& vo);
    void ForgetCovered(const String& url);
    void AddUIParams(Record vo);
    Record GetOpenPanel(const String& url) const;
    Record RemoveLastOpenPanel(const String& url);
    bool ReleasesResOnClose(const String& url) const;
    void PlayBgm(const String& prefabUrl);

    String TemplateOf(const String& url) const;
    engine::GameObject* InstantiateTemplate(const String& url);
    void KeepTemplateLoaded(const String& url, const LuaBehaviour& key);
    bool DisposeIfLoaded(const String& url, bool inactivatedOnly);
    void PlaceOnCanvas(LuaBehaviour& panel, bool resetsStretch);

    OrderedMap<String, Ref<LuaBehaviour>> _uiDic;  // every loaded panel, open or not
    std::vector<Record> _openPanelList;            // oldest first, like the next three
    std::vector<Record> _historyStack;
    std::deque<OpenPanelVO> _panelQueue;
    std::vector<String> _tipList;
    Record _currentPanel;         // its own copy, not the record in the open list
    String _currentQueuePanel;    // its url; null if none is shown
    String _homeBeforePanelName;  // the only panel that fades out while going home
    bool _isGomeHome = false;

    Ref<engine::GameObject> _canvas;
    Ref<engine::Transform> _loadingCanvas;
    Ref<engine::Camera> _uiCamera;
    std::unique_ptr<BlurCameraController> _blurController;
    String _luaErrorLog = "";
};

}  // namespace rail::ui
