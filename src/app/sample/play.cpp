#include "app/sample/play.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <optional>

#include "app/sample/content_server.h"
#include "app/sample/game_server.h"
#include "app/sample/new_player.h"
#include "app/sample/phone_services.h"
#include "core/settings/game_setting.h"
#include "core/settings/sdk_runtime_setting.h"
#include "engine/assets/asset_store.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/scene/scene_manager.h"
#include "engine/testing/temp_folder.h"
#include "engine/time/loop.h"

namespace rail {

namespace {

constexpr double frame = 1.0 / 60;
// Real time, since the tour also waits for the network.
constexpr std::chrono::minutes longestTour(5);
// The game continues after an error but may then never finish, so stop if it goes silent or keeps failing.
constexpr std::chrono::seconds longestSilence(10);
constexpr int mostFaults = 100;

// Each play is a new installation of the mainland release, the only one that asks for the user agreement.
void Install(const engine::TempFolder& device) {
    engine::Application::Get().persistentDataPath = device.path;
    engine::AssetStore::Get().OfferPackagedScenes();
    GameSetting& setting = GameSetting::Instance();
    setting.fromRes = SdkRuntimeSetting::Find()->region = "CN";
    setting.SetFactoryDataType("bin");  // updates only bring binary tables
    InstallSamplePhoneServices();
}

}  // namespace

int PlaySample() {
    using Time = std::chrono::steady_clock;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // line-buffered, so a crash doesn't lose the last output
    int faults = 0;
    Time::time_point lastLine = Time::now();
    const engine::LogSubscription listener = engine::Log::Subscribe([&](const engine::LogLine& line) {
        lastLine = Time::now();
        if (line.level != engine::LogLevel::Info && line.level != engine::LogLevel::Warning) ++faults;
    });
    const engine::TempFolder device;
    std::optional<engine::Engine> engine(std::in_place);
    Install(device);
    const SampleGameServer gameServer;
    const SampleContentServer contentServer("content/patch", gameServer.Address());
    engine::SceneManager::Get().LoadScene("Entrance");

    engine::Loop& loop = engine::Loop::Get();
    const Time::time_point end = Time::now() + longestTour;
    const auto isStuck = [&] {
        const Time::time_point now = Time::now();
        return now > end || faults > mostFaults || (faults > 0 && now > lastLine + longestSilence);
    };
    for (NewPlayer player; !loop.IsOver() && !isStuck(); loop.Frame(frame)) player.Act();
    if (!loop.IsOver()) engine::Log::Error("The game didn't finish");
    engine.reset();  // saves the preferences, which may fail too
    if (faults > 0) std::fprintf(stderr, "%d errors, see above\n", faults);
    return faults == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace rail
