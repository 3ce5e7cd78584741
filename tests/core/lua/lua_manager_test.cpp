/*
 * Runs LuaManager against the bus's script environment: C++ calls functions that scripts define,
 * and scripts register factories and columns and use the program's services. The fixture registers
 * the manager on the bus; Run executes script text there, and tests read back the globals it
 * leaves. Script functions reach their C++ delegates through InitLuaDelegate, so it has to follow
 * a change to the script tables.
 */
#include "core/lua/lua_manager.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/frame/oef.h"
#include "core/lua/lua_delegates.h"
#include "core/lua/lua_hot_fix.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/lua/environment.h"
#include "engine/platform/application.h"
#include "engine/render/quality_settings.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"

namespace rail {
namespace {

class LuaManagerTest : public testing::Test {
protected:
    // Runs before the members go, so the bus is destroyed while the app is still up. The manager
    // was handed to the bus, so its reference must not be used after this.
    ~LuaManagerTest() override { bus.Destroy(); }

    static LuaManager& Register(CBus& bus) {
        bus.RegManager(Make<LuaManager>());
        return *LuaMgrHelper::GetMgr();
    }
    void Run(std::string_view script) { bus.luaEnv().DoString(script, "test"); }

    engine::HeadlessApp app;
    CBus& bus = CBus::Instance();
    LuaManager& manager = Register(bus);
};

TEST_F(LuaManagerTest, RebindsFunctionsAfterAReload) {
    Run(R"(
        BattleFormula = {CountRealDamage = function(atk, rate) return atk * rate // 10000 end}
        LogoutHelper = {LogoutFromGaming = function() left = true end}
    )");
    // Defining the tables binds nothing until InitLuaDelegate runs. After that, 30000 * 15000 //
    // 10000 gives 45000.
    EXPECT_FALSE(manager.CountRealDamage);
    manager.InitLuaDelegate();
    EXPECT_EQ(manager.CountRealDamage(30000, 15000), 45000);
    EXPECT_FALSE(manager.CountHeal) << "the table lacks it";
    EXPECT_FALSE(manager.OpenTips) << "there is no such table";
    LuaDelegateLogin::LogoutFromGaming();
    // No script table here defines this function, and the call still has to pass without an error.
    LuaDelegatePay::OnRestoreCharge("{}", "receipt", "signature");
    EXPECT_EQ(bus.luaEnv().Global()->Get("left"), Value(true));

    // The table still exists but has lost a function, so the next InitLuaDelegate must unbind it,
    // unlike the case further down where the whole table goes.
    Run("BattleFormula.CountHeal = BattleFormula.CountRealDamage  BattleFormula.CountRealDamage = nil");
    manager.InitLuaDelegate();
    EXPECT_FALSE(manager.CountRealDamage);
    EXPECT_TRUE(manager.CountHeal);
    Run("BattleFormula = nil");
    manager.InitLuaDelegate();
    EXPECT_TRUE(manager.CountHeal) << "a table that has gone leaves its functions alone";
}

TEST_F(LuaManagerTest, UpdatesTheScriptsUnlessSwitchedOff) {
    // Nothing is bound yet, so this call has no effect. Of the three calls only the middle one
    // counts, as the switch stops the last.
    LuaMgrHelper::UpdateLua();
    Run("steps = 0  LuaUpdate = {Update = function(time, delta) steps = steps + 1  last = delta end}");
    manager.InitLuaDelegate();
    LuaMgrHelper::UpdateLua();
    LuaManager::GameSwitch_LuaUpdate = false;
    LuaMgrHelper::UpdateLua();
    // The switch is static, so it has to be set back for other tests.
    LuaManager::GameSwitch_LuaUpdate = true;
    EXPECT_EQ(bus.luaEnv().Global()->Get<int>("steps"), 1);
}

TEST_F(LuaManagerTest, ScriptsAddColumnsInOneBatch) {
    auto made = Make<FactoryBase>();
    FactoryBase& factory = *made;
    bus.RegFactory("ShipFactory", std::move(made));
    manager.InitLuaDelegate();
    // Positional items in a Lua table start at 1, so with the [0] key the argument forms pairs: 0
    // and 1 are a factory and its columns, 2 and 3 the next.
    Run(R"(
        local bus = Game.CBus.Instance
        bus:GetFactory("ShipFactory"):RegModsOutside({"boat", "galley"})
        bus:GetManager("LuaManager"):ExecuteLuaCommand("PropertyRegister", {
            [0] = "ShipFactory",
            {{name = "oars", type = "Int", des = "Oars|to each side", arg0 = "4", mod = "galley"}, {name = "flag"}},
            "ShipFactory",
            {{name = "rig", type = "Enum", arg0 = "sloop#ketch", isDarken = true}},
        })
        bus:GetManager("LuaManager"):ExecuteLuaCommand("Unknown", {})
    )");
    const auto namesOf = [&](const char* mod) {
        std::string names;
        for (const ModPropertyVO* column : factory.GetMod(mod)->propertyList) names += column->name.Str() + " ";
        return names;
    };
    // A column without a mod goes to both mods; oars names galley and stays out of boat.
    EXPECT_EQ(namesOf("boat"), "flag rig ");
    EXPECT_EQ(namesOf("galley"), "oars flag rig ");
    const ModPropertyVO& oars = *factory.GetMod("galley")->propertyList[0];
    EXPECT_EQ(oars.type, PropertyType::Int);
    // The part of des behind the bar becomes the memo.
    EXPECT_EQ(oars.memo, "to each side");
    EXPECT_EQ(factory.GetMod("boat")->propertyList[0]->type, PropertyType::String);
    EXPECT_TRUE(factory.GetMod("boat")->propertyList[1]->isDarken);

    EXPECT_THROW(
        Run("Game.CBus.Instance:GetManager('LuaManager'):ExecuteLuaCommand('PropertyRegister', {[0] = 'No', {}})"),
        ScriptException);
}

TEST_F(LuaManagerTest, RegistrationScriptsRunBeforeAndAfterTheBuiltInSchema) {
    auto data = Make<DataManager>();
    DataManager& tables = *data;
    bus.RegManager(std::move(data));
    // One loader serves the registration scripts by name: factories, mods and, for any other name,
    // properties.
    bus.luaEnv().AddLoader([](std::string_view name) -> String {
        if (name == "FactoryRegister/FactoryRegister")
            return "Game.CBus.Instance:RegFactoryOutside('BoatFactory', '船', 720)";
        if (name == "FactoryRegister/ModRegister") {
            return "Game.CBus.Instance:GetFactory('BoatFactory'):RegModOutside('boat')";
        }
        return "Game.CBus.Instance:GetFactory('BoatFactory'):RegPropertyOutside('', 'oars', 'Int', 'Oars')";
    });
    tables.RegFactoryProperty();
    const auto& columns = bus.GetFactory("BoatFactory")->GetMod("boat")->propertyList;
    // idCN is built in and comes first, with oars last. So the factory and mod existed before the
    // built-in columns were added, and the property script ran after them.
    EXPECT_EQ(columns.front()->name, "idCN");
    EXPECT_EQ(columns.back()->name, "oars");
    // The id begins with 720, the number the factory was registered with.
    EXPECT_EQ(tables.GetFactoryNameById(72000001), "BoatFactory");
}

TEST_F(LuaManagerTest, ScriptsReachTheProgramsServices) {
    Run(R"(
        Game.IngameSettingLuaface.SetGraphicShadowDistance(40)
        Game.IngameGraphicsSettingValues.LodTier2 = 1.5
        tier = Game.IngameSettingLuaface.GetGraphicsSetValueLodTier2()
        manager = Game.CBus.Instance:GetManager(Game.ManagerName.LuaManager)
        digest = Game.HashTool.CreateMD5("")
        level = Game.GameSetting.VisualQuality.High
        Game.OEF.Instance:DelayCall(1, function() called = true end)
        local bus = Game.CBus.Instance
        Game.OEF.Instance:Add(bus, function() steps = (steps or 0) + 1 end, true)
        bus:RegFactory("BoatFactory", Game.R.FactoryBase, "Clear")
        isKnown = bus:HasFactory("BoatFactory") and bus:GetSceneInfo("Nowhere") == nil
        local formation = Game.GameSetting.Instance.roleDistanceSNList[3]
        places = #formation
    )");
    const auto globals = bus.luaEnv().Global();
    EXPECT_EQ(engine::QualitySettings::Get().shadowDistance, 40);
    // Written through one class and read through the other, so both share the value.
    EXPECT_EQ(globals->Get<float>("tier"), 1.5f);
    EXPECT_EQ(globals->Get("manager").GetObject(), &manager);
    EXPECT_EQ(globals->Get<String>("digest"), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(globals->Get<int>("level"), 3);
    EXPECT_EQ(globals->Get("isKnown"), Value(true));
    EXPECT_EQ(globals->Get<int>("places"), 2);
    // A delay of 1 fires on the second FixedUpdate, while the function added for bus runs on both,
    // so steps is 2.
    OEF::Instance().FixedUpdate();
    EXPECT_TRUE(globals->Get("called").IsNull());
    OEF::Instance().FixedUpdate();
    EXPECT_EQ(globals->Get("called"), Value(true));
    EXPECT_EQ(globals->Get<int>("steps"), 2);
}

TEST_F(LuaManagerTest, ReloadsEditedScripts) {
    const engine::TempFolder project;
    // Must come before GetFilePathInEditor, so that the script folder lies inside the temp
    // project.
    engine::Application::Get().dataPath = project.path;
    const std::string folder = HotfixSetting::Instance().GetFilePathInEditor(FileType::Lua, "");
    const std::string path = folder + "UI/Bag.lua";
    FileTool::Write(path, "version = 1");
    bus.luaEnv().AddLoader([folder](std::string_view name) -> String {  // the environment outlives this test
        return FileTool::Read(folder + std::string(name) + ".lua").value_or("");
    });
    bus.luaEnv().Require("UI/Bag");
    auto& reloader = engine::GameObject::Create("tools").AddComponent<LuaHotFix>();
    // The first pass notes the files' write times in luaTimeDic, for the second to compare with.
    reloader.Director(folder, reloader.luaTimeDic);

    FileTool::Write(path, "version = 2");
    // A rewrite this soon could keep the same time stamp and go unseen, so the time is moved on by
    // 2 seconds.
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + std::chrono::seconds(2));
    reloader.Director(folder, reloader.luaTimeDic);
    EXPECT_EQ(bus.luaEnv().Global()->Get<int>("version"), 2);
}

}  // namespace
}  // namespace rail
