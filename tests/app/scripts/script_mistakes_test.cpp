/*
 * Runs faulty or extreme Lua scripts in a started game and checks that they end in a clear script
 * error or do no harm. The first test goes through a table of scripts in one shared game. The
 * second asks every factory for all its products outside a battle, and the third checks that Lua
 * doesn't confuse a new callback with a destroyed object. Frames run after the scripts in the
 * first two, because some damage shows only when the game updates.
 */
#include <gmock/gmock.h>

#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "engine/time/callback.h"
#include "tests/core/started_game.h"

namespace rail {
namespace {

TEST(ScriptMistakes, AreErrorsOrHarmless) {
    struct Case {
        const char* script;
        const char* error = nullptr;  // null if the script must succeed
    };
    // The cases share one game and run in this order, so later ones meet what earlier ones left
    // behind. Loops to 1e5 build chains deep enough to overflow the stack of a careless recursion.
    constexpr Case cases[] = {
        {"assert(debug.getinfo(1, 'f').func == nil and debug.getinfo(1, 'l').currentline == 1)"},
        {"local d = bus:GetManager('DataManager') d:CreateLuaData(nil) d:CreateLuaData(nil)", "still running"},
        {"bus:GetManager('DataManager').changeSceneOperation = 2", "changeSceneOperation"},
        {"bus:GetFactory('UnitFactory').changeSceneOperation = 2", "changeSceneOperation"},
        {"local a, b = E.Sequence(), E.Sequence() a:Append(b) b:Append(a)", "can't contain itself"},
        {"local a = E.Sequence() for i = 1, 1e5 do local b = E.Sequence() b:Join(a) a = b end", "nested too deep"},
        {"local o = E.GameObject() local c = o:AddComponent(E.Camera) local b = o:AddComponent(Game.BlurBehaviour) "
         "E.GameObject.DestroyImmediate(c) b.enabled = true"},
        {"E.GameObject.DestroyImmediate(E.GameObject():AddComponent(Game.Entrance)) assert(not IsNull(bus))"},
        {"Game.SafeMath.GetSinSN(0/0)", "isn't finite"},
        {"assert(math.abs(Game.SafeMath.GetCos_SN(1e38)) <= 10000)"},
        {"E.Time.timeScale = 1e38", "between 0 and 100"},
        {"Game.HotfixSetting.Instance:GetFilePathInEditor(99, 'a')", "no file type 99"},
        {"bus:GetFactory('UnitFactory'):Produce(10000001)", "only be produced in a battle"},
        {"bus:GetFactory('CardFactory'):Produce(11):UpdateBuff()", "no battle is running"},
        {"bus:GetFactory('CardFactory'):Produce(11).buffSystem:UpdateBuff()", "no battle is running"},
        {"E.Input.GetKey(99)", "no key 99"},
        {"local U = Game.Enum_Unit assert(U.IsBaseAttribute('Atk') and not U.IsBaseAttribute('atk') and U.Side.Team1 "
         "== 1)"},
        {"local t for i = 1, 1e5 do local n = E.GameObject().transform n:SetParent(t, false) t = n end", "1000 deep"},
        {"local a = Game.AS3Array() for i = 1, 1e5 do local b = Game.AS3Array() b:push(a) a = b end tostring(a)"},
        {"collectgarbage() collectgarbage()"},  // frees that array
        {"local a = Game.AS3Array() a:push(1, 2) assert(a:pushRange(a) == 3)"},
        {"Game.StringUtil.Parse('1,2', '')"},
        {"local p = E.GameObject():AddComponent(E.ParticleSystem) p:Simulate(2000000) "
         "assert(math.abs(p.particleCount - 50) <= 1)"},
    };
    StartedGame game;
    engine::LuaEnvironment& scripts = game.Start().luaEnv();
    // The scripts of the table rely on these two globals.
    scripts.DoString("E, bus = Game.Engine, Game.CBus.Instance");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.script);
        try {
            scripts.DoString(c.script);
            // Reached only if the script succeeded, so a case that names an error fails here.
            EXPECT_EQ(c.error, nullptr);
        } catch (const ScriptException& error) {
            // If the case expected success, the placeholder text makes the check fail and print
            // the message that came instead.
            EXPECT_THAT(error.Message(), testing::HasSubstr(c.error != nullptr ? c.error : "no error"));
        }
        // Lets the effects of this script play out while the trace still names it.
        game.app.Frame();
    }
}

// Most products of the battle refuse it, and the others must do without one.
TEST(ScriptMistakes, AnyProductMayBeAskedForOutsideABattle) {
    StartedGame game;
    engine::LuaEnvironment& scripts = game.Start().luaEnv();
    // Works on a copy of the names, as products are made inside the loop.
    for (const std::string& name : std::vector(CBus::Instance().factoryNameList())) {
        SCOPED_TRACE(name);
        std::string ids;
        engine::Callback::Run([&] {  // a factory without a table throws
            FactoryBase& factory = *CBus::Instance().GetFactory(name);
            for (const auto& [id, row] : factory.GetFactoryData()->dataDic) ids += std::to_string(id) + ",";
        });
        // The ids become a Lua list such as {11,12,}, where the last comma is legal. pcall
        // swallows a refusal, so one product can't stop the others. Without ids the loop does
        // nothing.
        scripts.DoString("local factory = Game.CBus.Instance:GetFactory('" + name + "') for _, id in ipairs({" + ids +
                         "}) do pcall(factory.Produce, factory, id) end");
        // Drops what was reported while reading the table and making the products. The frames
        // after it are a different matter, as the products then have to live without a battle.
        game.faults.clear();
        game.app.Frames(5);
    }
    // Gives products that act late the time to do so.
    game.app.Frames(300);
    EXPECT_EQ(game.faults, "");
}

TEST(ScriptMistakes, ACallbackMayReuseTheAddressOfADestroyedObject) {
    StartedGame game;
    // Each round stores three values, so `kept` holds 900 and the game objects sit at 1, 4, 7 and
    // so on. Destroying them frees memory while Lua still holds their wrappers. A new callback may
    // then get one of those addresses, and a lookup by address alone could return the old wrapper.
    // The assertion would notice, because that is not a function. Keeping the callbacks as well
    // prevents their early collection.
    game.Start().luaEnv().DoString(R"(
        local E, kept = Game.Engine, {}
        for i = 1, 300 do
            local object = E.GameObject()
            table.move({object, object.transform, object:AddComponent(E.AudioListener)}, 1, 3, #kept + 1, kept)
        end
        for i = 1, #kept, 3 do E.GameObject.DestroyImmediate(kept[i]) end
        for i = 1, 300 do
            local tween = E.Sequence()
            tween.onComplete = function() end
            kept[#kept + 1] = tween.onComplete
            assert(type(kept[#kept]) == 'function')
        end)");
}

}  // namespace
}  // namespace rail
