/*
 * Drives the started sample game for the train tests: the constructor brings it to a standing
 * train, and the other methods send Lua to it, run frames until something holds, and describe what
 * is loaded. Show and Settle wait through Until, so a game that makes no progress ends in an
 * exception instead of a hang. The scripts share Lua globals: BeginShuttle needs the ones that the
 * constructor's second script sets.
 */
#include "tests/train/map_game.h"

#include <set>

#include "base/text/format.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "engine/scene/transform.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/held_assets.h"

namespace rail::train {

// LuaUpdate looks EachStep up whenever it is called, so BeginShuttle can define it long after the
// start. The second script asks the bus for managers and reads PlayerData, so it comes after both
// scenes are reached.
MapGame::MapGame() {
    Start(R"(
        for _, name in ipairs({"CommonTips", "HomeUpdateHandler", "PlayerData", "PosClickHandler", "Train"}) do
            require(name)
        end
        LuaUpdate = {Update = function() if EachStep then EachStep() end end}
        return "1")")
        .ChangeScene("Main");
    Reach("Main");
    Reach("Station");  // which the main panel shows
    Run(R"(
        bus, Line = Game.CBus.Instance, require("Sample/Line")
        train, main = bus:GetManager("TrainManager"), bus:GetManager("MainManager")
        Game.GameSetting.Instance:SetFarValue(0, false)
        train:InitBasicEnv(PlayerData.coaches, PlayerData.ram, Line.Route(), 0, 1700))");
}

std::string MapGame::Run(std::string_view script) {
    const std::vector<Value> results = CBus::Instance().luaEnv().DoString(script);
    return results.empty() ? "" : results.front().Text().Str();
}

// The condition is tested before the first frame, so one that already holds costs no frame. Time
// is the sum of the frame times, not the clock's: 7200 s at 1/60 are 432000 frames.
void MapGame::Until(const std::function<bool()>& isDone, double frameTime) {
    for (double time = 0; !isDone(); time += frameTime) {
        if (time > 7200 || faults.size() > 2000) throw Exception("the game is stuck: " + faults.substr(0, 2000));
        app.Frame(frameTime);
    }
}

void MapGame::Show(const char* scene) {
    // Shared with the callback, which the game may still hold when Until throws and this call is
    // gone.
    const auto isShown = std::make_shared<bool>(false);
    main().SetTrainMode(true, scene, 0, [isShown] { *isShown = true; });
    Until([&] { return *isShown; });
    Settle();
}

void MapGame::Settle() {
    app.Frames(3);
    const auto* streamer = CBus::Instance().Find<SliceSceneManager>();
    // Without a registered streamer there is nothing to wait for.
    Until([&] { return streamer == nullptr || (streamer->loadingScene.empty() && streamer->loadMustScene.empty()); });
    app.Frames(3);
}

// One round trip lists sections 1, 2, 3, 3, 2, 1, with isForward flipped on the last three. The
// way back takes its own Line.Route(), as flipping shared entries would turn the way out too.
void MapGame::BeginShuttle(int roundTrips) {
    Run(Format("roundTrips = {0}", roundTrips) + R"(
        local route = {}
        for _ = 1, roundTrips do
            local there, back = Line.Route(), Line.Route()
            for i = 1, 3 do route[#route + 1] = there[i] end
            for i = 3, 1, -1 do
                back[i].isForward = not back[i].isForward
                route[#route + 1] = back[i]
            end
        end
        Train.on.Box = function(_, _, index) train:DeleteBoxByIndex(index) end
        Train.on.Event = function() train:LevelEventFinish() train:Drive(1200) end
        local environment, steps = bus:GetManager("TrainEnvirParamManager"), 0
        function EachStep()
            steps = steps + 1
            if steps % 60 == 0 and train.IsRunning then
                environment:SetSpline(Line.SectionAt(train.FreeCamera.transform.position.x))
            end
        end
        train:TravelOver()
        train:InitBasicEnv(PlayerData.coaches, PlayerData.ram, route, 0, 1700)
        train:InitAllSkin()
        train:Drive(1200))");
}

void MapGame::AddChunk(MapCell cell, bool exists) {
    SceneRenderSettingsData chunk;
    // Cell (0, 0) is crunk100_100 and (1, 0) is crunk101_100. A name that is already listed
    // returns early, so a second call can't change whether its scene exists.
    chunk.sceneName = Format("crunk{0}_{1}", cell.x + 100, cell.y + 100);
    if (SceneRenderSettings::GetInstance()->FindSettings(chunk.sceneName) != nullptr) return;
    SceneRenderSettings::GetInstance()->body.list.push_back(chunk);
    if (exists) engine::SceneManager::Get().AddScene(chunk.sceneName, [](engine::Scene&) {});
}

std::string MapGame::LoadedScenes() {
    // The set sorts the names and merges equal ones, so the text doesn't depend on the loading
    // order.
    std::set<String> names;
    for (const auto& scene : engine::SceneManager::Get().Scenes()) names.insert(scene->name);
    std::string text;
    for (const String& name : names) text += (text.empty() ? "" : " ") + name.Str();
    return text;
}

std::string MapGame::Census() {
    const std::size_t objects =
        engine::GameObject::FindAll(ClassIn(slotOf<engine::Transform>), engine::Inactive::Include).size();
    const std::string bundles = dynamic_cast<ResLoaderBundle&>(*BusResources().resloader()).dump(true);
    std::size_t keys = 0, products = 0;
    for (std::size_t at = 0; (at = bundles.find("\t\t", at + 1)) != bundles.npos;) ++keys;
    for (const std::string& name : CBus::Instance().factoryNameList()) {
        products += CBus::Instance().GetFactory(name)->ProductCount();
    }
    return Format("{0}; {1} objects, {2} keys, {3} products", LoadedScenes(), objects, keys, products);
}

}  // namespace rail::train
