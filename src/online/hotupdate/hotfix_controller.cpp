/*
 * Runs one hot update from its setup to the hand-off to the game. InitParams with a host makes
 * this the latest controller, loads the texts, builds the chain of steps and puts up the screens;
 * Execute then runs the chain from CheckVersion, while Update and UpdateProcess pass through to
 * the current step. After the last step the view's login leads to HandOff, which tears everything
 * down and calls the callback. A failed step ends in ProcessFail, which skips an optional update
 * or offers a new try. `_hotfixGroup` marks a live update: once Destroy has emptied it, Execute,
 * HandOff and Destroy return early.
 */
#include "online/hotupdate/hotfix_controller.h"

#include <filesystem>

#include "base/text/path.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"
#include "core/hotpatch/hot_patch.h"
#include "core/util/one_instance.h"
#include "devtools/simulator/zelt_air_manager_for_simulator.h"
#include "engine/assets/resources.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "online/download/hotfix_log.h"
#include "online/download/local_file.h"
#include "online/hotupdate/check_version.h"
#include "online/hotupdate/compare_files.h"
#include "online/hotupdate/download_and_play_controller.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/download_steps.h"
#include "online/hotupdate/hotfix_view.h"
#include "resources/archives/jab_extraction.h"
#include "resources/loading/res_loader.h"
#include "resources/loading/res_manager.h"
#include "resources/scenes/scene_render_settings.h"
#include "ui/components/ui_img.h"
#include "ui/panels/loading_manager.h"
#include "ui/startup/plain_controls.h"
#include "ui/startup/tips_view.h"

namespace rail::online {

using engine::GameObject;

namespace {

constexpr std::string_view flowId = "HotFixController";  // sic, for the points of the flow
// Show loads the templates under this key and Destroy releases it, so both have to use the same
// one.
constexpr std::string_view screensKey = "#HotfixController";

// Holds a reference to the controller that was set up last. Destroy doesn't clear it, so Instance
// can return a controller whose update is over.
struct LatestController {
    Shared<HotfixController> controller;
};

template <class Process>
Shared<ProcessBase> CreateProcess(HotfixController& controller) {
    return MakeShared<Process>(controller);
}

struct ChainLink {
    HotfixState state;
    Shared<ProcessBase> (*create)(HotfixController&);
};

// The order in which the steps run. A step's successor is the state in the row below it, so moving
// a row changes the flow. The last row has no `create`, which ends the loop in CreateChain; it has
// to stay last, and no other row may have a null there.
constexpr ChainLink hotfixChain[] = {
    {HotfixState::CheckVersion, CreateProcess<ProcessHotfixCheckVersion>},
    {HotfixState::CompareIndex, CreateProcess<ProcessHotfixCompareFile>},
    {HotfixState::DownloadPatch, CreateProcess<ProcessDownloadPatch>},
    {HotfixState::VerificationFile, CreateProcess<ProcessHotfixVerificationFile>},
    {HotfixState::WriteVersionCfg, CreateProcess<ProcessWriteVersionCfg>},
    {HotfixState::DeletePatch, CreateProcess<ProcessDeletePatch>},
    {HotfixState::DeleteUnnecessaryAssets, CreateProcess<ProcessDeleteUnnecessaryAssets>},
    {HotfixState::Finished, nullptr},
};

// Blank parts are dropped, so "a##b" gives "a" and "b", and an empty setting gives an empty list.
std::vector<String> VideoNamesIn(std::string_view config) {
    std::vector<String> names;
    for (const std::string_view name : Split(config, "#")) {
        if (!Trim(name).empty()) names.emplace_back(name);
    }
    return names;
}

// An update may add scenes or change their lighting.
void ImportSceneSettings() {
    const std::string path = HotfixSetting::Instance().GetFilePath(FileType::Config, "SceneRenderSettings.data");
    SceneRenderSettings* scenes = SceneRenderSettings::GetInstance();
    // The import gets the file's folder with a slash at the end, not the file's own path. Without
    // the file, the settings in use stay as they are.
    if (scenes != nullptr && std::filesystem::exists(path)) scenes->ImportBinary(Format("{0}/", DirectoryOf(path)));
}

void ShowPerformanceOverlay() {
    constexpr std::string_view overlayName = "[Graphy]";
    if (GameObject::Find(overlayName) != nullptr) return;
    const auto* original = engine::Resources::Load<GameObject>(overlayName);
    if (original == nullptr) return engine::Log::Warning(Format("There is no built-in template {0}", overlayName));
    GameObject& overlay = GameObject::Instantiate(*original);
    // The search at the top goes by this name. A copy with another name wouldn't be found, and
    // each further update would add one more overlay.
    overlay.name = overlayName;
    GameObject::KeepAcrossScenes(overlay);
}

}  // namespace

HotfixController* HotfixController::Instance() { return OneInstance<LatestController>::Get().controller.Get(); }

void HotfixController::InitParams(engine::Behaviour& host, std::function<void()> callback) {
    HOT_PATCH(HotfixController, InitParams, host, callback);
    DownloadAndPlayController::Suspend();
    OneInstance<LatestController>::Get().controller = Shared(this);
    _mono = host;
    _callback = std::move(callback);
    LoadTexts();
    LoadHotfixVideoData();
    FileTool::isDownloadAbort = false;
    isResetApp = false;
    if (!DownloadSetting::IsUseBackgroundDownload()) DownloadHelper::DeleteTempFolder();
    // LoadGameObject reads the same flag to tell whether the game has yet to start, so an update
    // during play leaves the extractions alone.
    if (!GameSetting::Instance().isDownloadingFinish) {
        DeleteUnfinishedExtractions(HotfixSetting::Instance().localPatchPath_l.Str());
    }
    // The steps get the controller before LoadGameObject has set hotfixView and tipsView, so their
    // constructors can't rely on this update's screens.
    CreateChain();
    LoadGameObject();
}

// Provides the texts alone, without host, steps or screens, so Execute does nothing after it.
// Unlike the other overload, it doesn't push aside a controller that is already registered.
void HotfixController::InitParams() {
    if (Instance() == nullptr) OneInstance<LatestController>::Get().controller = Shared(this);
    LoadTexts();
}

void HotfixController::Execute() {
    if (BreaksAt(flowId, "beforeExecute", this) || !_hotfixGroup) return;
    // A new try after a failure comes through here too, and mustn't show the failure text of the
    // one before.
    HotfixModel::ClearModel();
    _hotfixGroup->Execute(HotfixState::CheckVersion,
                          [self = Ref(*this)] { self->hotfixView->ToLogin([self] { self->HandOff(); }); });
}

void HotfixController::Update() {
    if (const auto process = _hotfixGroup ? _hotfixGroup->currentState() : nullptr) process->Update();
}

// Gives nothing without a current step, and just the step's name if it shows no bar. Otherwise
// UpdateView runs first, because `info` and `percent` are read right after it. The local reference
// keeps the step alive even if the chain moves on meanwhile.
std::optional<HotfixController::Progress> HotfixController::UpdateProcess() {
    HOT_PATCH(HotfixController, UpdateProcess);
    const Shared<ProcessBase> process = _hotfixGroup ? _hotfixGroup->currentState() : nullptr;
    if (!process) return std::nullopt;
    if (!process->isShowPercentBar) return Progress{.info = process->name};
    process->UpdateView();
    return Progress{.info = process->info, .percent = process->percent()};
}

// Ends a running update through the same HandOff as a finished one. The callback is dropped
// beforehand, as HandOff would otherwise call it and report an update that didn't finish.
void HotfixController::Cancel() {
    if (!IsRunning()) return;
    for (const engine::RoutineHandle routine : std::exchange(_routines, {})) StopCoroutine(routine);
    DownloadAndPlayController::Suspend();  // also stops this update's downloader
    // A screen that hasn't started yet would otherwise start the next update's steps.
    if (hotfixView) hotfixView->Owner().SetActive(false);
    _callback = nullptr;
    HandOff();
}

void HotfixController::Destroy() {
    HOT_PATCH(HotfixController, Destroy);
    if (!_hotfixGroup) return;
    // The member is emptied before the group's own Destroy runs, so a call that comes back in from
    // there finds no group and returns.
    std::exchange(_hotfixGroup, nullptr)->Destroy();
    if (hotfixView) GameObject::Destroy(&hotfixView->Owner());
    if (tipsView) GameObject::Destroy(&tipsView->Owner());
    if (_loadingCameraGO) _loadingCameraGO->SetActive(false);
    HotfixModel::ClearModel();
    if (!resManager) return;
    for (const std::string_view key : {screensKey, HotfixView::spritesKey}) {
        resManager->ReleaseGCKey(key, ResType::Other, "");
    }
    // Before the game, LoadGameObject put a ResManager on the bus for this update, so the bus is
    // emptied again. During play its managers belong to the running game.
    if (!_isBeforeGame) return;  // open panels hold soft keys
    resManager->ReleaseSoftKeys();
    CBus::Instance().IsClearing = false;
    CBus::Instance().Clear();
}

// Never fails for lack of a text: with 10 texts, index 12 gives a placeholder that names the 12
// and the language's file, which shows what to add.
String HotfixController::GetText(StartText text) const {
    const auto index = static_cast<std::int32_t>(text);
    if (BreaksAt("HotfixController", "beforeGetText", this, index)) return "00";
    if (textList && index >= 0 && index < std::ssize(*textList)) return (*textList)[static_cast<std::size_t>(index)];
    return Format("无[{0}] {1}/OriginPackTxt", index, GameSetting::Instance().currentTextLanguage);
}

// Replaces the whole model, so whatever an earlier failure left in its other fields is reset as
// well.
void HotfixController::SetModel(StartText text, std::string suffix) const {
    HotfixModel::Model() = {.DownloadFailTipDefault = GetText(text).Str(), .DownloadFailTipSuffix = std::move(suffix)};
}

// An optional update ends here without a question. Otherwise a patch may take over with the
// finished text, and failing that the player chooses between starting again at CheckVersion and
// quitting.
void HotfixController::ProcessFail() {
    if (GoOnIfOptional()) return;
    const std::string text = HotfixModel::Model().DownloadFailTip();
    if (BreaksAt("HotfixController", "beforeDownloadFail", this, text)) return;
    AskOrQuit(text, [self = Ref(*this)] { self->Execute(); });
}

bool HotfixController::GoOnIfOptional() {
    if (!isOptional) return false;
    engine::Log::Warning("The installed files aren't repaired. The next start tries again");
    DownloadAndPlayController::Suspend();  // drops the plan, which isn't that of a split package's rest
    // Reaching Finished can lead to HandOff, whose Destroy empties `_hotfixGroup` while
    // ExcuteState is still running. This reference keeps the group alive until it returns.
    const Shared<ProcessGroup> steps = _hotfixGroup;
    steps->ExcuteState(HotfixState::Finished);
    return true;
}

// The set remembers the addresses already logged, so repeated tries don't fill the log with the
// same file.
void HotfixController::NameMissingFile(const std::string& url) {
    if (_missingFiles.insert(url).second) engine::Log::Error(url + " is needed for the update and can't be fetched");
}

// Whether Cancel quits is decided when it is tapped, not when the question appears: an optional
// update goes on without the repair.
void HotfixController::AskOrQuit(const String& text, std::function<void()> onConfirm) {
    tipsView->Tips(text, GetText(StartText::Confirm), GetText(StartText::Cancel), std::move(onConfirm),
                   [self = Ref(*this)] {
                       if (!self->GoOnIfOptional()) GameSetting::Quit();
                   });
}

void HotfixController::Tell(const String& text, std::function<void()> onConfirm) const {
    tipsView->OnlyConfirmTips(text, GetText(StartText::Confirm), std::move(onConfirm));
}

// Without a host nothing starts and the handle is empty. Handles are kept so that Cancel can stop
// the routines.
engine::RoutineHandle HotfixController::CoroutineReg(engine::Routine routine) {
    if (!_mono) return {};
    return _routines.emplace_back(engine::RoutineScheduler::Get().Start(*_mono, std::move(routine)));
}

void HotfixController::StopCoroutine(engine::RoutineHandle routine) const {
    engine::RoutineScheduler::Get().Stop(routine);
}

void HotfixController::RefreshVersionInfo() const {
    if (hotfixView) hotfixView->RefreshVersionInfo();
}

void HotfixController::LoadTexts() {
    if (textList) return;
    const std::string name = GameSetting::Instance().currentTextLanguage.Str() + "/OriginPackTxt";
    const auto read = [](const std::string& path) { return ParseStartTexts(FileTool::Read(path).value_or("")); };
    textList = read(HotfixSetting::Instance().GetFilePath(FileType::Translate, name));
    std::vector<String> packaged = read(HotfixSetting::PackagedPath(FileType::Translate, name));
    // The number of texts decides: 20 downloaded against 30 packaged takes the packaged ones,
    // while equal numbers keep the downloaded ones. A missing download counts as an empty text.
    if (packaged.size() > textList->size()) textList = std::move(packaged);  // the downloaded file is damaged
}

void HotfixController::LoadHotfixVideoData() {
    if (BreaksAt(flowId, "beforeLoadHotfixVideoData", this)) return;
    shortVideoList = VideoNamesIn(GameSetting::Instance().shortVideoResConfig);
    videoList = VideoNamesIn(GameSetting::Instance().videoResConfig);
    // The result is ignored, since nothing is left to stop, but a patch can still change both
    // lists here.
    BreaksAt(flowId, "afterLoadHotfixVideoData", this);
}

void HotfixController::CreateChain() {
    _hotfixGroup = MakeShared<ProcessGroup>();
    for (const ChainLink* link = hotfixChain; link->create != nullptr; ++link) {
        // For CheckVersion, link[1] is the CompareIndex row, so that becomes its successor;
        // DeleteUnnecessaryAssets gets Finished.
        _hotfixGroup->AddProcess(link->state, link->create(*this), link[1].state);
    }
}

void HotfixController::LoadGameObject() {
    // A patch that takes over here has to set hotfixView and tipsView itself, as the end of
    // Execute and the questions to the player rely on them.
    if (BreaksAt(flowId, "beforeLoadGameObject", this)) return;
    _loadingCameraGO = ui::RequirePart(_mono->GetTransform(), "loadingCamera").Owner();
    _loadingCameraGO->SetActive(true);

    CBus& bus = CBus::Instance();
    _isBeforeGame = !GameSetting::Instance().isDownloadingFinish;
    // Has to come before the Get below, which fetches this manager before the game and the game's
    // own during play.
    if (_isBeforeGame) bus.RegManager(Make<ResManager>(), CBus::OperationType::Destroy);
    ZeltAirManagerForSimulator::Register();
    resManager = bus.Get<ResManager>();
    resManager->translateManager = bus.Find<ResourceTranslator>();
    // Cleared first, so that entries of an earlier update don't remain under the same key.
    resManager->resloader()->ClearWhiteList("#WhiteList");
    resManager->resloader()->SetWhiteList(ui::LoadingManager::GCWhiteAry(), "#WhiteList");

    GameObject& canvas = ui::RequirePart(_mono->GetTransform(), "loadingCanvas").Owner();
    hotfixView = Show("OriginPack/UI/Loading/Downloading", canvas).GetComponent<HotfixView>();
    tipsView = Show("OriginPack/UI/Tips/OriginTips", canvas).GetComponent<ui::TipsView>();
    if (!hotfixView || !tipsView) throw MissingKeyException("the hot update's templates lack HotfixView or TipsView");
    tipsView->GetTransform().GetChild(0).Owner().SetActive(false);
    BreaksAt(flowId, "afterLoadGameObject", this);
}

GameObject& HotfixController::Show(std::string_view templatePath, GameObject& canvas) const {
    const auto* original = resManager->GetRes<GameObject>(templatePath, screensKey);
    if (original == nullptr) throw MissingKeyException(Format("the hot update needs the template {0}", templatePath));
    GameObject& screen = GameObject::Instantiate(*original, &canvas.GetTransform());
    // Hidden images are included, or they would lack their picture when they are shown later.
    for (ui::UIImg* image : screen.GetComponentsInChildren<ui::UIImg>(engine::Inactive::Include))
        image->LoadDefaultRes();
    return screen;
}

void HotfixController::HandOff() {
    // Destroy or the callback may drop the last other reference to the controller, and this one
    // keeps it alive to the end.
    const Shared<HotfixController> self(this);
    if (!_hotfixGroup) return;  // the enter button was tapped twice
    ImportSceneSettings();
    if (GameSetting::Instance().showGraphy) ShowPerformanceOverlay();
    Destroy();
    DownloadAndPlayController::Resume();
    // Called last, when the screens are gone, and taken out of the member first so that it can't
    // run twice.
    if (const auto callback = std::exchange(_callback, nullptr)) callback();
}

// A file that can't be deleted is logged and skipped, so it doesn't hold up the others. The list
// isn't emptied, so another call goes through all of it again.
void DeleteStaleFiles(const HotfixController& controller) {
    for (const std::string& path : controller.toDeleteList) {
        if (!TryDeleteFile(path)) engine::Log::Warning("The stale file can't be deleted: " + path);
    }
}

}  // namespace rail::online
