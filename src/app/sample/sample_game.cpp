/*
 * Sets up a phone, its servers and a player, then steps the game frame by frame until a condition
 * holds. The constructor loads the first scene, and Play waits for the login scene before it hands
 * control to the Tour table in the scripts. Told lines and log lines both renew the time of the
 * last output, and log lines also raise the error count. RunUntil reads these two to notice a game
 * that is stuck.
 */
#include "app/sample/sample_game.h"

#include <filesystem>

#include "app/sample/phone_services.h"
#include "app/sample/sample_update.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/trim.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "core/settings/sdk_runtime_setting.h"
#include "engine/assets/asset_store.h"
#include "engine/lua/environment.h"
#include "engine/platform/application.h"
#include "engine/platform/screen.h"
#include "engine/platform/system_info.h"
#include "engine/scene/scene_manager.h"
#include "engine/time/loop.h"
#include "engine/time/routine.h"
#include "online/sdk/game_sdk_helper.h"

namespace rail {

namespace {

constexpr double sampleFrame = 1.0 / 60;
// Real time, since the tour also waits for the network.
constexpr std::chrono::minutes longestTour(5);
// The game continues after an error but may then never finish, so stop if it goes silent or keeps failing.
constexpr std::chrono::seconds longestSilence(10);
// The limit itself is still tolerated: the 101st error stops the run.
constexpr int mostErrors = 100;

}  // namespace

// The device's folder and the engine are members, so both exist before this body uses them. The
// settings made here must be in place before the SampleGame constructor loads the first scene.
SampleGame::Installation::Installation(const std::string& pictureFolder, const SamplePhone& phone) {
    engine::Application& application = engine::Application::Get();
    application.platform = engine::Platform::Android;
    application.persistentDataPath = device.path;
    engine::Screen::Get().SetResolution(phone.width, phone.height, engine::FullScreenMode::FullScreenWindow);
    // The phone counts in GB and this field in MB, so 8 becomes 8192.
    engine::SystemInfo::Get().systemMemorySize = phone.gigabytes * 1024;
    if (!pictureFolder.empty()) {
        std::filesystem::remove_all(pictureFolder);
        application.temporaryCachePath = pictureFolder;  // the game puts its screenshots there
    }
    engine::AssetStore::Get().OfferPackagedScenes();
    GameSetting& setting = GameSetting::Instance();
    // Both settings get the region from which SampleUpdate also builds its folder, so that the
    // game asks for the place where the patch is offered.
    setting.fromRes = SdkRuntimeSetting::Find()->region = SampleUpdate::region;
    setting.SetFactoryDataType("bin");  // updates only bring binary tables
    InstallSamplePhoneServices();
}

// The order of the members matters here. The log subscription is made before the installation and
// destroyed after it, so errors from starting and from shutting down the engine are both counted.
SampleGame::SampleGame(Tell tell, int& errorCount, const std::string& pictureFolder, const SamplePhone& phone)
    : _tell([this, tell = std::move(tell)](std::string_view line) {
          _lastOutput = Time::now();
          tell(line);
          if (_takesPictures) TakePicture(line);
      }),
      _errorCount(errorCount),
      _takesPictures(!pictureFolder.empty()),
      _log(engine::Log::Subscribe([this](const engine::LogLine& line) {
          _lastOutput = Time::now();
          if (line.level != engine::LogLevel::Info && line.level != engine::LogLevel::Warning) ++_errorCount;
      })),
      _installation(pictureFolder, phone),
      _contentServer("content/patch"),
      _player(_tell) {
    engine::SceneManager::Get().LoadScene("Entrance");
}

bool SampleGame::Play(std::string_view name) {
    CBus& bus = CBus::Instance();
    // False is kept for an unknown name. A game that never reaches the login has already logged an
    // error in RunUntil, so the caller learns of it through the error count. On a later call the
    // condition may hold at once, and then no frame is run.
    if (!RunUntil([&] { return bus.currentScene == "Login"; })) return true;

    const Shared<engine::LuaTable> tour = bus.luaEnv().Global()->Get<Shared<engine::LuaTable>>("Tour");
    using LuaTell = std::function<void(String)>;
    const LuaTell tell = [this](const String& line) { _tell(line); };
    if (!tour->Get<std::function<bool(String, LuaTell)>>("Start")(String(name), tell)) return false;
    RunUntil([&] { return !tour->Get<bool>("isRunning"); });
    return true;
}

void SampleGame::TakePicture(std::string_view line) {
    constexpr std::string_view headingMark = "-- ";
    if (line.starts_with(headingMark)) {
        line.remove_prefix(headingMark.size());
        // A heading such as "-- First trip (day 1): depot" leaves "First trip", and one without a
        // colon or bracket is kept whole. The heading itself gets no picture.
        _heading = Trim(line.substr(0, line.find_first_of(":(")));
        return;
    }
    // The count is raised before use, so the first picture before any heading is "Start 01.png".
    // Counts are kept for each heading, so one that comes back goes on counting instead of reusing
    // a name.
    const std::string name = Format("{0} {1:00}.png", _heading, ++_pictureCounts[_heading]);
    engine::RoutineScheduler::Get().Start(_photographer, online::GameSdkHelper::TakeScreenshot(name));
}

bool SampleGame::RunUntil(const std::function<bool()>& isDone) {
    engine::Loop& loop = engine::Loop::Get();
    // A loop that is over enters the body even if the condition would hold, so that it is reported
    // as a failure and isDone isn't asked about a game that has ended.
    for (const Time::time_point end = Time::now() + longestTour; loop.IsOver() || !isDone(); loop.Frame(sampleFrame)) {
        const Time::time_point now = Time::now();
        // Silence counts only after an error. Without one, a quiet game may go on until the five
        // minutes are up.
        const bool isFailing = _errorCount > mostErrors || (_errorCount > 0 && now > _lastOutput + longestSilence);
        if (loop.IsOver() || now > end || isFailing) {
            engine::Log::Error("The game didn't finish");
            return false;
        }
        // The player acts before the frame is run, so the frame that follows can already respond.
        _player.Act();
        if (const String question = _player.UnansweredQuestion(); !question.IsNullOrEmpty()) {
            engine::Log::Error(Format("The game can't start, since it asks again and again: {0}", question));
            return false;
        }
    }
    return true;
}

}  // namespace rail
