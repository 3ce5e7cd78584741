/*
 * Starts the train scene alone, on a bare game object with stub Lua scripts in a temporary folder,
 * and checks what its registration puts on the bus. The data path, the scripts and the run mode
 * are set before Reg is called. Destroying the scene's object must then remove the bus as well.
 */
#include "app/scenes/train_scene.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"

namespace rail {
namespace {

TEST(TrainMapAlone, RegistersItsOwnBusAndTakesItDown) {
    const engine::HeadlessApp app;
    const engine::TempFolder data;
    engine::Application::Get().dataPath = data.path;
    const auto write = [&](const std::string& module, const std::string& text) {
        engine::Files::Write(data / "GameRes/Script/" + module + ".lua", text, engine::Files::Flush::Later);
    };
    // The main stub empties `loaded`, and each of the six factory stubs adds one dot. GetPid
    // returns that string, so the expected six dots show that all six ran after the main script.
    write("TrainSceneMain", "loaded = '' PlayerData = {GetPid = function() return loaded end}");
    write("Empty", "");
    for (const std::string module :
         {"ModRegister", "PropertyRegisterLite", "Propertys/ConfigFactory", "Propertys/HomeLineFactory",
          "Propertys/HomeStationFactory", "Propertys/TextFactory"}) {
        write("Assets/GameRes/Script/FactoryRegister/" + module, "loaded = loaded .. '.'");
    }
    EXPECT_EQ(TrainScene::LuaLoaderAndroid("Empty"), nullptr);
    EXPECT_EQ(TrainScene::LuaLoaderAndroid("../Script/TrainSceneMain"), nullptr);

    GameSetting::Instance().runMode = "trainSceneDebug";
    auto& map = engine::GameObject::Create("BigMap").AddComponent<TrainScene>();
    map.Reg();
    CBus& bus = CBus::Instance();
    EXPECT_EQ(bus.Get<LuaManager>().GetPid(), "......");
    EXPECT_TRUE(bus.HasFactory("HomeStationFactory"));
    EXPECT_NE(bus.FindManager("SliceSceneManager"), nullptr);
    engine::GameObject::DestroyImmediate(&map.Owner());
    EXPECT_FALSE(CBus::HasInstance());
}

}  // namespace
}  // namespace rail
