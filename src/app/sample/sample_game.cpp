#include "app/sample/sample_game.h"

#include "app/sample/phone_services.h"
#include "app/sample/sample_update.h"
#include "base/registry/convert.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "core/settings/sdk_runtime_setting.h"
#include "engine/assets/asset_store.h"
#include "engine/lua/environment.h"
#include "engine/platform/application.h"
#include "engine/scene/scene_manager.h"
#include "engine/time/loop.h"

namespace rail {

namespace {

constexpr double sampleFrame = 1.0 / 60;
// Real time, since the tour also waits for the network.
constexpr std::chrono::minutes longestTour(5);
// The game continues after an error but may then never finish, so stop if it goes silent or keeps failing.
constexpr std::chrono::seconds longestSilence(10);
constexpr int mostErrors = 100;

}  // namespace

SampleGame::Installation::Installation() {
    engine::Application::Get().persistentDataPath = device.path;
    engine::AssetStore::Get().OfferPackagedScenes();
    GameSetting& setting = GameSetting::Instance();
    setting.fromRes = SdkRuntimeSetting::Find()->region = SampleUpdate::region;
    setting.SetFactoryDataType("bin");  // updates only bring binary tables
    InstallSamplePhoneServices();
}

SampleGame::SampleGame(Tell tell, int& errorCount)
    : _tell([this, tell = std::move(tell)](std::string_view line) {
          _lastLine = Time::now();
          tell(line);
      }),
      _errorCount(errorCount),
      _log(engine::Log::Subscribe([this](const engine::LogLine& line) {
          _lastLine = Time::now();
          if (line.level != engine::LogLevel::Info && line.level != engine::LogLevel::Warning) ++_errorCount;
      })),
      _contentServer("content/patch"),
      _player(_tell) {
    engine::SceneManager::Get().LoadScene("Entrance");
}

bool SampleGame::Play(std::string_view name) {
    CBus& bus = CBus::Instance();
    if (!RunUntil([&] { return bus.currentScene == "Login"; })) return true;

    const Shared<engine::LuaTable> tour = bus.luaEnv().Global()->Get<Shared<engine::LuaTable>>("Tour");
    using LuaTell = std::function<void(String)>;
    const LuaTell tell = [this](const String& line) { _tell(line); };
    if (!tour->Get<std::function<bool(String, LuaTell)>>("Start")(String(name), tell)) return false;
    RunUntil([&] { return !tour->Get<bool>("isRunning"); });
    return true;
}

bool SampleGame::RunUntil(const std::function<bool()>& isDone) {
    engine::Loop& loop = engine::Loop::Get();
    for (const Time::time_point end = Time::now() + longestTour; loop.IsOver() || !isDone(); loop.Frame(sampleFrame)) {
        const Time::time_point now = Time::now();
        const bool isFailing = _errorCount > mostErrors || (_errorCount > 0 && now > _lastLine + longestSilence);
        if (loop.IsOver() || now > end || isFailing) {
            engine::Log::Error("The game didn't finish");
            return false;
        }
        _player.Act();
    }
    return true;
}

}  // namespace rail
