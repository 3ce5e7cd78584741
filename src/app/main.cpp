#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <utility>

#include "app/commands/jab_command.h"
#include "app/commands/pack_command.h"
#include "app/commands/table_command.h"
#include "app/describe_all.h"
#include "base/registry/class_registry.h"
#include "core/settings/game_setting.h"
#include "engine/assets/asset_store.h"
#include "engine/engine.h"
#include "engine/input/input.h"
#include "engine/log/log.h"
#include "engine/platform/player_prefs.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/time/loop.h"

using namespace rail;

namespace {

constexpr double frame = 1.0 / 60;
// Real time, since the tour also waits for the network.
constexpr std::chrono::minutes longestTour(5);
// The game continues after an error but may then never finish, so stop if it goes silent or keeps failing.
constexpr std::chrono::seconds longestSilence(10);
constexpr int mostFaults = 100;

// Only the mainland release asks for the user agreement, which comes before any script can drive the tour.
void StartAsNewPlayer() {
    engine::PlayerPrefs::Get().DeleteKey("UserAgreementConfirm");
    const String region = std::exchange(GameSetting::Instance().fromRes, "CN");
    engine::SceneManager::Get().LoadScene("Entrance");
    engine::Loop::Get().Frame(frame);
    GameSetting::Instance().fromRes = region;

    const engine::GameObject* accept = engine::GameObject::Find("Group_CheckIn/Img_BG/Btn_Accept");
    if (accept == nullptr) return engine::Log::Error("The user agreement isn't shown");
    engine::Log::Info("The player accepts the user agreement");
    const engine::Vector3 position = accept->GetTransform().Position();
    engine::Input::Get().MovePointer({position.x, position.y});
    for (const bool isDown : {true, false}) {
        engine::Input::Get().SetButton(0, isDown);
        engine::Loop::Get().Frame(frame);
    }
}

int Play() {
    using Time = std::chrono::steady_clock;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // line-buffered, so a crash doesn't lose the last output
    int faults = 0;
    Time::time_point lastLine = Time::now();
    const engine::LogSubscription listener = engine::Log::Subscribe([&](const engine::LogLine& line) {
        lastLine = Time::now();
        if (line.level != engine::LogLevel::Info && line.level != engine::LogLevel::Warning) ++faults;
    });
    std::optional<engine::Engine> engine(std::in_place);
    engine::AssetStore::Get().OfferPackagedScenes();
    StartAsNewPlayer();

    engine::Loop& loop = engine::Loop::Get();
    const Time::time_point end = Time::now() + longestTour;
    const auto isStuck = [&] {
        const Time::time_point now = Time::now();
        return now > end || faults > mostFaults || (faults > 0 && now > lastLine + longestSilence);
    };
    while (!loop.IsOver() && !isStuck()) loop.Frame(frame);
    if (!loop.IsOver()) engine::Log::Error("The game didn't finish");
    engine.reset();  // saves the preferences, which may fail too
    if (faults > 0) std::fprintf(stderr, "%d errors, see above\n", faults);
    return faults == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace

// Without arguments, plays the sample game. `pack` builds asset bundles, `table` converts tables between XML and
// binary, and `jab` packs folders for hot updates.
int main(int count, char** arguments) {
    ClassRegistry::Get().Include(DescribeAll);
    if (count < 2) return Play();
    const std::string_view command = arguments[1];
    if (command == "jab") return RunJabCommand({arguments + 2, arguments + count});
    if (command == "pack") return RunPackCommand({arguments + 2, arguments + count});
    if (command == "table") return RunTableCommand({arguments + 2, arguments + count});
    std::fprintf(stderr, "There is no command %s, only pack, table and jab\n", arguments[1]);
    return 2;
}
