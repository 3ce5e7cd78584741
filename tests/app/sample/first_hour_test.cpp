#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <malloc.h>

#include "app/sample/sample_game.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/log/console.h"
#include "engine/lua/environment.h"
#include "engine/lua/state.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/time/loop.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/held_assets.h"

namespace rail {
namespace {

class FirstHour : public testing::Test {
protected:
    using Census = std::map<std::string, std::size_t>;

    FirstHour() { engine::ShowInfoOnConsole(false); }
    ~FirstHour() override { engine::ShowInfoOnConsole(true); }

    static std::size_t CountEntries(const char* folder) {
        return static_cast<std::size_t>(std::distance(std::filesystem::directory_iterator(folder), {}));
    }

    static Census TakeCensus() {
        CBus& bus = CBus::Instance();
        engine::LuaEnvironment& lua = bus.luaEnv();
        for (int pass = 0; pass < 3; ++pass) {  // a collected object may release the next one
            lua.FullGc();
            engine::Loop::Get().Step();
        }
        Census census{{"threads", CountEntries("/proc/self/task")},
                      {"open files", CountEntries("/proc/self/fd")},
                      {"scenes", engine::SceneManager::Get().Scenes().size()},
                      {"managers", bus.ManagerCount()},
                      {"Lua references", engine::LuaState::Of(engine::LuaScope(lua.Global()->Reference())).kept.size()}};
        for (const auto& object : engine::GameObject::FindAll(ClassIn(slotOf<engine::Transform>), true)) {
            ++census["objects named " + object->Owner().name.Str()];
        }
        for (const std::string& name : bus.factoryNameList()) {
            census["products of " + name] = bus.GetFactory(name, true)->ProductCount();
        }
        const std::string bundles = dynamic_cast<ResLoaderBundle&>(*BusResources().resloader()).dump(true);
        for (std::size_t at = 0; (at = bundles.find("\t\t", at + 1)) != bundles.npos;) ++census["resource keys"];
        return census;
    }

    int errorCount = 0;
    std::string account;
    SampleGame game{[this](std::string_view line) { (account += line) += '\n'; }, errorCount};
};

TEST_F(FirstHour, TwentyRoundsLeaveAsMuchBehindAsOne) {
    Census first, last;
    for (int round = 1; round <= 20; ++round) {
        account.clear();
        game.Play("");
        ASSERT_EQ(errorCount, 0) << "in round " << round << ":\n" << account;
        last = TakeCensus();
        if (round == 1) first = last;
        std::printf("DBG %d heap %zu lua %s refs %zu\n", round, mallinfo2().uordblks / 1024, CBus::Instance().luaEnv().DoString("return collectgarbage('count')").front().Text().Str().c_str(), last["Lua references"]);
    }
    for (const auto& [what, count] : last) first.try_emplace(what);
    for (const auto& [what, count] : first) EXPECT_EQ(last[what], count) << what;
}

}  // namespace
}  // namespace rail
