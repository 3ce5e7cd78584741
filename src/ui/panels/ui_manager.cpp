/*
 * Takes the panel manager through its start, scene changes and end, and passes loading, music,
 * pause and link requests on to other services. Init registers the split templates, InitParams
 * looks up the camera, Clear closes the panels and empties the state tied to a scene, and Destroy
 * drops what is left. After Clear the camera is null until InitParams or another lookup sets it
 * again.
 */
#include "ui/panels/ui_manager.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/manager/data_manager.h"
#include "engine/platform/application.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/callback.h"
#include "records/ui_bgm_config.h"
#include "records/ui_bgm_fvo.h"
#include "resources/effects/ui_blur.h"
#include "ui/audio/sound.h"
#include "ui/audio/sound_manager.h"
#include "ui/panels/loading_manager.h"
#include "ui/panels/lua_behaviour.h"

namespace rail::ui {

namespace {

// This url also stands in UIManager::persistantList, which keeps the mask loaded after closing, so
// the two must change together. The waiting panel isn't on that list.
constexpr const char* netMaskUrl = "UI/Common/NetMask";
constexpr const char* netWaitingUrl = "UI/Common/Waiting";

// Large panels whose branches are loaded on demand.
constexpr std::string_view splitPanels[] = {
    "UI/Squads/Squads",
    "UI/Home/HomeSafe/HomeSafe",
    "UI/HomeTrade/HomeTrade",
    "UI/Home/NewHomeLive",
    "UI/CharacterInfo/weapon/Group_Strengthen",
    "UI/HomeInvest/HomeInvest",
    "UI/Trainfactory/HomeCarriageeditor",
    "UI/BP_Quest/BattlePass_Quest",
    "UI/Home/HomeElectric",
    "UI/Home/BarStore/BarStore",
    "UI/HomeBattleCenter/HomeBattleCenter",
    "UI/CharacterInfo/CharacterInfo",
    "UI/Depot/Depot",
    "UI/Store/Store",
    "UI/MainUI/ESC",
};

// Returns 0 for a panel without music. The table may use either slash; its last entry for a url counts.
std::int32_t GetBGMID(const UIBgmConfig& config, const String& uiPrefabUrl) {
    // Just the table's side is normalized, so the url passed in has to use forward slashes. An
    // entry UI\Store\Store then matches UI/Store/Store.
    const auto isSame = [](char written, char wanted) { return (written == '\\' ? '/' : written) == wanted; };
    std::int32_t id = 0;
    for (const UIBgmFVO& entry : config.ca().uiBgmList) {
        if (std::ranges::equal(entry.PrefabUrl.View(), uiPrefabUrl.View(), isSame)) id = entry.soundId.id;
    }
    return id;
}

}  // namespace

// Defined here because the header merely declares BlurCameraController, and unique_ptr needs the
// full type to delete it.
UIManager::UIManager() = default;
UIManager::~UIManager() = default;

void UIManager::Init() {
    HOT_PATCH(UIManager, Init);
    ManagerBase::Init();
    _blurController = std::make_unique<BlurCameraController>(*this);
    if (!GameSetting::Instance().usePrefabMap()) return;
    // The last part of the url is repeated inside the split folder: UI/Depot/Depot maps to
    // UI/Depot/Depot_splited/Depot. With the setting off, nothing is registered here.
    for (const std::string_view url : splitPanels)
        prefabMap.Set(url, Format("{0}_splited/{1}", url, url.substr(url.rfind('/') + 1)));
}

void UIManager::InitParams() {
    HOT_PATCH(UIManager, InitParams);
    ManagerBase::InitParams();
    _uiCamera = GetUICamera();
}

void UIManager::Clear() {
    HOT_PATCH(UIManager, Clear);
    _canvas = uiCanvas = nullptr;
    _uiCamera = nullptr;
    // Panels and tips are closed while _uiDic and the lists still hold them. Emptying those first
    // would leave nothing to close.
    CloseAllOpenPanel(false, "", WIP_SKIP_SETACTIVE_ON_UNLOADSCENE);
    ClearTip();
    // The loop runs over the old contents while the member is already empty, so a panel that
    // reaches back into the manager during its Clear can't disturb the iteration. An entry whose
    // panel is gone is skipped.
    for (const auto& [url, panel] : std::exchange(_uiDic, {})) {
        if (!panel) continue;
        panel->ReleaseGCKey();
        panel->Clear();
        // The others end with their scene.
        if (_loadingCanvas && panel->GetTransform().IsChildOf(*_loadingCanvas))
            engine::GameObject::Destroy(&panel->Owner());
    }
    panelNamesToDispose.clear();
    _historyStack.clear();
    _panelQueue.clear();
    _openPanelList.clear();
    _tipList.clear();
    _currentPanel = nullptr;
    _currentQueuePanel = _homeBeforePanelName = nullptr;
    ManagerBase::Clear();
}

void UIManager::Destroy() {
    HOT_PATCH(UIManager, Destroy);
    ManagerBase::Destroy();
    _historyStack.clear();
    _panelQueue.clear();
    _openPanelList.clear();
    _tipList.clear();
    _uiDic.Clear();
    _currentPanel = nullptr;
    // Moved into a local first, so the member is already null while the controller's Destroy runs.
    // The controller is freed when this statement ends.
    if (const auto blur = std::move(_blurController)) blur->Destroy();
}

// A scene whose default panel fails still finishes starting.
void UIManager::OpenPanel(std::string_view path) {
    engine::Callback::Run([&] { Open(path); });
}

void UIManager::OpenNetMask() { OpenSpecialUI(netMaskUrl); }
void UIManager::CloseNetMask() { CloseSpecialUI(netMaskUrl); }
void UIManager::OpenNetWaiting() { OpenSpecialUI(netWaitingUrl); }
void UIManager::CloseNetWaiting() { CloseSpecialUI(netWaitingUrl); }

void UIManager::OpenLoading(const String& loadingPath, const String& initParams, Callback loadingInitAniCallBack,
                            const String& text) {
    // The callback is handed over here too, so this has to come before the move below empties it.
    HOT_PATCH(UIManager, OpenLoading, loadingPath, initParams, loadingInitAniCallBack, text);
    _cbus->Get<LoadingManager>().OpenLoading(loadingPath, initParams, std::move(loadingInitAniCallBack), text);
}

void UIManager::SetLoadingPercent(float targetPercent) {
    HOT_PATCH(UIManager, SetLoadingPercent, targetPercent);
    _cbus->Get<LoadingManager>().SetLoadingPercent(targetPercent);
}

void UIManager::CloseLoading(Callback callback) {
    HOT_PATCH(UIManager, CloseLoading, callback);
    _cbus->Get<LoadingManager>().CloseLoading(std::move(callback));
}

void UIManager::PlayBgm(const String& prefabUrl) {
    const auto* data = _cbus->Find<DataManager>();
    auto* sounds = _cbus->Find<SoundManager>();
    // Music is optional: without the data manager, its table or the sound manager, the panel
    // simply stays silent.
    if (data == nullptr || data->uiBgmConfig == nullptr || sounds == nullptr) return;
    // A panel without music passes 0, and a null result plays nothing.
    if (Sound* music = sounds->TryCreateSound(GetBGMID(*data->uiBgmConfig, prefabUrl))) music->Play();
}

void UIManager::Pause(bool isPause) {
    HOT_PATCH(UIManager, Pause, isPause);
    OEF::Instance().SetSysPause(isPause);
}

void UIManager::OpenURL(const String& url) {
    HOT_PATCH(UIManager, OpenURL, url);
    // A null url is ignored, while an empty one is still passed on.
    if (!url.IsNull()) engine::Application::Get().OpenUrl(url);
}

// Looks the object up by its path on each call and keeps no reference, so nothing stale is left
// after a scene change.
engine::GameObject* UIManager::debugGG() const {
    return engine::GameObject::Find("Canvas/UICanvas/MapSession/Group_CommonTopLeft");
}

}  // namespace rail::ui
