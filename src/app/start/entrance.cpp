/*
 * Leads the game from its first scene to running scripts and then drives it frame by frame.
 * Awake_inner prepares settings and translations and asks for the user agreement, whose callback
 * leads through the hot update to StartGame. Only there is the base class woken, and Init then
 * applies new code, starts the scripts and loads the configuration. Two flags hold back the frame
 * methods: isDownloadingFinish until the update is done, and _isAfterConfigLoadedFinish until the
 * scripts' functions are bound.
 */
#include "app/start/entrance.h"

#include <filesystem>

#include "app/start/hot_code.h"
#include "app/start/user_agreement.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/files/hotfix_setting.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/platform/platform_helper.h"
#include "core/platform/window_ratio.h"
#include "core/settings/game_setting.h"
#include "core/settings/screen_metrics.h"
#include "data/manager/data_manager.h"
#include "devtools/error_report/error_display.h"
#include "engine/input/input.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/media/audio.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/screen.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/time/loop.h"
#include "framework/io/relative_path.h"
#include "framework/utils/utils_devices.h"
#include "online/hotupdate/download_and_play_controller.h"
#include "online/hotupdate/hotfix_controller.h"
#include "online/hotupdate/language_download.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "script/dynamic/flash_core.h"
#include "ui/localisation/language_manager.h"
#include "ui/localisation/translate_manager.h"

namespace rail {

namespace {

constexpr int fixedFps = 60;

float Now() { return static_cast<float>(engine::Clock::Get().RealtimeSinceStartup()); }

// The player's chosen language, but only if a patch is installed that may contain its files.
String ChosenLanguage(std::string_view preference, const String& otherwise) {
    constexpr std::size_t longestName = 32;
    engine::PlayerPrefs& preferences = engine::PlayerPrefs::Get();
    // The version file stands for an installed patch. Without it the saved choice is dropped even
    // if its name is fine.
    const bool isInstalled = std::filesystem::exists(HotfixSetting::Instance().versionFilePath.Str());
    if (isInstalled && preferences.HasKey(preference)) {
        // It is used as a folder's name. With anything else, every start would fail.
        const String language = preferences.GetString(preference);
        if (language.Size() <= longestName && StaysInFolder(language)) return language;
    }
    // Reached when the choice is missing, refused or without a patch. Deleting it means that the
    // next start goes straight to the default, and that the player must choose again.
    preferences.DeleteKey(preference);
    return otherwise;
}

}  // namespace

Entrance::Entrance() = default;
Entrance::~Entrance() = default;

void Entrance::CoroutineReg(engine::Routine routine) {
    HOT_PATCH_STATIC(Entrance, CoroutineReg, routine);
    // Without an Entrance there is nothing for the routine to run on, and it is dropped silently.
    if (_instance) engine::RoutineScheduler::Get().Start(*_instance, std::move(routine));
}

void Entrance::PrintDownloadProcess(std::string_view name, float process) const {
    HOT_PATCH(Entrance, PrintDownloadProcess, name, process);
    // A process of 0.125 gives 12.5 and is logged as 12, while 0.375 gives 37.5 and is logged as
    // 38.
    const int percent = ToNumber<int>(static_cast<double>(process) * 100);  // ties round to even
    engine::Log::Info(Format("{0}: {1}", name, percent));
}

void Entrance::Awake_inner() {
    HOT_PATCH(Entrance, Awake_inner);
    // The same Entrance may pass here again, but a second one is refused before it changes any
    // shared state. Destory relies on _instance to recognise it.
    if (_instance && _instance.Get() != this) {
        throw InvalidOperationException("the game already has an Entrance");
    }
    _instance = *this;
    RegisterConsoleCommand();
    // Keeps Update and FixedUpdate idle until StartGame sets it, since the managers and scripts
    // they need aren't ready before.
    GameSetting::Instance().isDownloadingFinish = false;
    // Must come before LoadTranslateList, which passes on the languages chosen in here.
    DefaultSet();
    auto translations = Make<ui::TranslateManager>();
    translations->createUpdate = [this] { return online::CreateLanguageDownload(*this); };
    // LoadTranslateList fetches this manager from the bus, so it has to be registered first.
    CBus::Instance().RegManager(std::move(translations), CBus::OperationType::None);
    LoadTranslateList();
    const GameSetting& setting = GameSetting::Instance();
    engine::Log::Info(Format("The game starts with texts in {0}, voices in {1}", setting.currentTextLanguage,
                             setting.currentSVLanguage));
    Resize();
    // The rest of the start hangs on these nested callbacks: first the authorisation, then the
    // agreement, then OnUserAgreementOK. Code after this call can't count on the player having
    // agreed.
    online::GameSdkMonoMgr::Instance()->StartIOSAuth(
        [this] { UserAgreementComp::Init([this] { OnUserAgreementOK(); }); });
    if (PlatformHelper::IsPC()) Owner().AddComponent<WindowRatioAdjustComp>();
}

// Both branches end in StartGame, either at once or as the callback of the hot update.
void Entrance::OnUserAgreementOK() {
    HOT_PATCH(Entrance, OnUserAgreementOK);
    UtilsDevices::SetEnable(true);
    if (GameSetting::Instance().IsSkipHotfix) {
        engine::Log::Info("The settings say to skip the hot update");
        StartGame();
    } else {
        MakeShared<online::HotfixController>()->InitParams(*this, [this] { StartGame(); });
    }
}

void Entrance::StartGame() {
    HOT_PATCH(Entrance, StartGame);
    GameSetting::Instance().isDownloadingFinish = true;
    ChooseLanguages();  // again, since the update may have brought the chosen one
    try {
        // Awake_inner doesn't call the base class, so this is where the scene itself begins to
        // wake, with the updated files in place.
        SceneBase::Awake_inner();
    } catch (...) {
        online::DownloadAndPlayController::FetchRestAtNextStart();  // its scripts may need some that are still to come
        // The failure is still passed on. The note above only makes the next start fetch the
        // remaining files.
        throw;
    }
}

void Entrance::DefaultSet() {
    HOT_PATCH(Entrance, DefaultSet);
    GameSetting& setting = GameSetting::Instance();
    engine::Screen& screen = engine::Screen::Get();
    screen.sleepTimeout = engine::Screen::neverSleep;
    // The original size and safe area are recorded before Awake_inner calls Resize, so the screen
    // metrics have a starting point to work from.
    setting.screenWidthOrigin = screen.resolution.width;
    setting.screenHeightOrigin = screen.resolution.height;
    setting.safeAreaOrigin = screen.safeArea;
    ChooseLanguages();
    engine::Loop::Get().targetFrameRate = fixedFps;
}

// Current and target languages are set together, so no change of language is left pending. The
// text language must also be installed, or the default takes its place, while the voices get no
// such test. It runs in DefaultSet, in StartGame and after a failed load.
void Entrance::ChooseLanguages() {
    GameSetting& setting = GameSetting::Instance();
    // A newer app from the store comes without the downloaded languages.
    const String text = ChosenLanguage("LanguageType", setting.defaultLanguage());
    setting.currentTextLanguage = setting.targetTextLanguage =
        ui::LanguageManager::IsInstalled(text) ? text : setting.defaultLanguage();
    setting.currentSVLanguage = setting.targetSVLanguage =
        ChosenLanguage("LanguageSVType", setting.defaultSVLanguage());
}

void Entrance::LoadTranslateList() {
    HOT_PATCH(Entrance, LoadTranslateList);
    const GameSetting& setting = GameSetting::Instance();
    // An empty language falls back to the default, so the translations aren't given an empty name.
    const auto chosen = [](const String& language, const String& otherwise) {
        return language.IsNullOrEmpty() ? otherwise : language;
    };
    auto& translations = CBus::Instance().Get<ui::TranslateManager>();
    translations.SetTextLanguage(chosen(setting.currentTextLanguage, setting.defaultLanguage()));
    translations.SetSVLanguage(chosen(setting.currentSVLanguage, setting.defaultSVLanguage()));
}

void Entrance::Resize() {
    HOT_PATCH(Entrance, Resize);
    UpdateScreenMetrics();
}

void Entrance::SceneAwake() {
    HOT_PATCH(Entrance, SceneAwake);
    SceneBase::SceneAwake();
    // Kept as a member because Destory has to stop it again.
    _errorDisplay = std::make_unique<ErrorDisplay>();
    _errorDisplay->Start();
    sceneName = "Entrance";
}

void Entrance::Init() {
    engine::Log::Info(Format("{0} managers and {1} factories are registered", _cbus->ManagerCount(),
                             _cbus->factoryNameList().size()));
    // Comes before the managers and scripts are used, so that they already run with the updated
    // code.
    HotCode::ApplyHotUpdateDlls();
    engine::Input::Get().isMultiTouchEnabled = false;
    // The first Entrance object becomes the main one and survives changes of scene. On a return to
    // this scene mainGO is set, so no second listener is added.
    if (!_cbus->mainGO) {
        Owner().AddComponent<engine::AudioListener>();
        engine::GameObject::KeepAcrossScenes(Owner());
        _cbus->mainGO = Owner();
    }
    _defaultPanel = "Entrance";
    // Has to be in place before StartScripts, whose require of Main looks for its file through the
    // loaders.
    _cbus->luaEnv().AddLoader(LuaManager::ReadScript, LuaManager::ReplaceBrokenScript);
    _cbus->Get<DataManager>().RegFactoryProperty();
    StartScripts();
}

void Entrance::StartScripts() {
    HOT_PATCH(Entrance, StartScripts);
    const std::vector<Value> results = _cbus->luaEnv().DoString("return require('Main')", "chunk");
    // Main reports success by returning 1. No result, a null or any other value counts as a failed
    // start, and the exception then names the folder where the scripts were expected.
    const bool isUp = !results.empty() && !results[0].IsNull() && TextOf(results[0]) == "1";
    if (!isUp) {
        throw Exception(
            "Entrance::LUA虚拟机启动失败，需要检查路径和Main脚本是否存在，\n请检查如下信息是否正确\n Lua地址: " +
            HotfixSetting::Instance().GetFilePath(FileType::Lua, ""));
    }
    engine::Log::Info("The scripts are up");
    LoadConfig();
}

void Entrance::LoadConfig() {
    HOT_PATCH(Entrance, LoadConfig);
    auto& data = _cbus->Get<DataManager>();
    // A language that can't be loaded is logged, and the choice is made again for a second try. If
    // that fails too, the exception isn't caught here and the start ends.
    try {
        data.LoadLanguage();
    } catch (const Exception& error) {
        engine::Log::Error(error.Message());
        ChooseLanguages();  // without the damaged one
        data.LoadLanguage();
    }
    data.CreateDefaultConfig(true);
    LoadTranslateList();
    _cbus->luaEnv().DoString("AdministrationsAddictionFeature = false", "chunk");
    // The functions are bound before the flag is set, because FixedUpdate calls UpdateLua as soon
    // as it sees the flag.
    _cbus->Get<LuaManager>().InitLuaDelegate();
    _isAfterConfigLoadedFinish = true;
    engine::Log::Info("The configuration is loaded, the scripts' functions are bound");
}

void Entrance::Update() {
    if (debug_on) {
        const float now = Now();
        // The time between the beginnings of two updates, so it covers the whole frame and not
        // just this method.
        debug_lastFrameTime = now - debug_lastBeforeUpdate;
        debug_lastBeforeUpdate = now;
    }
    const GameSetting& setting = GameSetting::Instance();
    // Also stops an Entrance that isn't the current one, so that OEF isn't updated twice in a
    // frame.
    if (!setting.isDownloadingFinish || Instance() != this) return;
    OEF::Instance().Update();
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    // Compared in every frame, so a turned phone or a resized window is noticed without an event.
    if (setting.sceneWidth != screen.width || setting.sceneHeight != screen.height) Resize();
    // Taken before the Flash update, whose time is therefore not part of the measured stretch.
    if (debug_on) debug_lastAfterUpdate = Now();
    as3r::FlashCore::update();
}

void Entrance::FixedUpdate() {
    if (!GameSetting::Instance().isDownloadingFinish || Instance() != this) return;
    const float before = debug_on ? Now() : 0;
    if (--_secondIndex < 0) {
        _secondIndex = fixedFps;
        // Looked up each time, since a script may register another one.
        auto* events = _cbus ? _cbus->Find<EventManager>() : nullptr;
        // The event manager may be missing, while the scripts are still being set up or after one
        // removed it, and then the event is skipped.
        if (events != nullptr) events->Broadcast(Events::OnPerSecond);
    }
    OEF::Instance().FixedUpdate();
    if (_cbus) _cbus->luaEnv().Tick();
    if (_isAfterConfigLoadedFinish) LuaMgrHelper::UpdateLua();
    if (debug_on) debug_lastFixedUpdate = Now() - before;
}

void Entrance::Destory() {
    HOT_PATCH(Entrance, Destory);
    // A duplicate that Awake_inner refused must leave here, or it would destroy the bus under the
    // running game.
    if (_instance && Instance() != this) return;  // a refused duplicate
    if (_errorDisplay != nullptr) _errorDisplay->Stop();
    if (!CBus::HasInstance()) return;
    CBus::Instance().IsClearing = false;  // the game may quit between two scenes
    CBus::Instance().Destroy();
}

}  // namespace rail
