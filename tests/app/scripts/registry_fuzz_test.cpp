/*
 * Starts a real game in a sandboxed child process and lets Lua chunks misuse the registered
 * members. Sixteen parameters split the classes between them. Each game first collects objects,
 * then uses its share of members, and results are kept in the Lua table `o` as arguments for later
 * chunks. Script exceptions are acceptable answers, while a crash, a hang or another early end
 * fails the test. Every chunk is announced before it runs, so the report ends with the step that
 * was under way.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "base/registry/class_registry.h"
#include "base/value/collection.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "engine/time/callback.h"
#include "tests/app/scripts/junk_calls.h"
#include "tests/app/scripts/sandbox.h"
#include "tests/core/started_game.h"
#include "tests/damage.h"

namespace rail {
namespace {

// Entries must equal ScriptMember::Name exactly, so they use the short class name.
constexpr std::string_view neverCalled[] = {
    // These end the game, and with it the run.
    "Application.Quit",
    "GameSetting.Quit",
    "CBus.Restore",
    "CBus.Destroy",
};

// `o` has to be global, because Run looks it up there from C++. Named walks down from Game, so
// Named('Engine.GameObject') gives Game.Engine.GameObject.
constexpr std::string_view fuzzPrelude = R"(
    o, loop = {}, {}
    loop[1] = loop
    local Game = Game
    function Named(name)
        local found = Game
        for part in name:gmatch('[^.]+') do found = found[part] end
        return found
    end
    bus = Game.CBus.Instance)";

// Each role starts with 9 numbers, gains 21 pairs of -1 and 0, and ends with 4 more, so AddRole
// receives 9 + 42 + 4 = 55 arguments.
constexpr std::string_view fuzzBattle = R"(
    local replays = bus:GetManager('ReplayManager')
    replays:InitBattle(bus:GetFactory('LevelFactory'):GetCA('The blocked tunnel').id, 1)
    for _, name in ipairs({'Guard', 'Stoker', 'Doctor'}) do
        local role = {bus:GetFactory('UnitFactory'):GetCA(name).id, -1, 1, 1, 1, 5, 0, 0, 0}
        for _ = 1, 3 * 7 do table.move({-1, 0}, 1, 2, #role + 1, role) end
        replays:AddRole(table.unpack(table.move({-1, -1, -1, 1}, 1, 4, #role + 1, role)))
    end
    bus:ChangeScene('Battle'))";

// One run of the game, in which a script misuses some of the members.
class FuzzedGame {
public:
    // Only a reference to `announce` is kept, so it must outlive this object. The prelude needs
    // the bus and therefore runs after Start.
    FuzzedGame(std::uint32_t seed, const Sandbox::Announce& announce) : _calls(seed), _announce(announce) {
        _announce("start of the game");
        _game.Start("require('BattleFormula') " + std::string(StartedGame::plainMain)).luaEnv().DoString(fuzzPrelude);
    }

    void StartBattle() {
        _announce("start of the battle");
        CBus::Instance().luaEnv().DoString(fuzzBattle);
        _game.app.Frames(300);
        // The change of scene takes frames, so the result is checked after 300 of them. The
        // exception leaves `work`, which ends the child and is reported as a failure.
        if (!CBus::Instance().IsInBattleScene()) throw Exception("the battle doesn't start: " + _game.faults);
        Run("return bus:GetManager('UnitManager'):GetUnitList(1)");
        Run("return bus:GetManager('BattleControlManager'):GetTeamData(1)");
    }

    // Collects managers, factories, records and products, and whatever their fields and constructors give.
    void CollectObjects(std::span<const ScriptMember> members) {
        Run("return bus");
        for (const Class* type : ClassRegistry::Get().Classes()) {
            if (type->IsA(ClassRegistry::Get().Get("R.ManagerBase"))) {
                Run("return bus:GetManager('" + std::string(type->ShortName()) + "', true)");
            }
        }
        // Loops over a copy of the names, so the chunks run inside can't disturb the iteration.
        for (const std::string& name : std::vector(CBus::Instance().factoryNameList())) CollectFrom(name);
        for (const ScriptMember& member : members) {
            // Only static object fields can be read here without an instance.
            if (member.field == nullptr || member.field->type->kind != ValueKind::Object) continue;
            if (member.field->isStatic) Run("return " + LuaNameOf(*member.owner) + "." + member.field->name);
        }
    }

    // Uses each of `wanted`, and in between random ones of `all`.
    void Use(std::span<const ScriptMember> wanted, std::span<const ScriptMember> all) {
        for (const ScriptMember& member : wanted) {
            Provide(*member.owner);
            // Repeated use varies the arguments: two rounds for a field, three for a method or
            // constructor.
            for (int i = member.field != nullptr ? 2 : 3; i > 0; --i) Run(_calls.Use(member), member.Name());
            const ScriptMember& other = all[_calls.Below(all.size())];
            // The random member comes from the whole registry and can disturb state across shares.
            // It is skipped if no object of its class has been collected.
            if (_calls.HasObject(*other.owner)) Run(_calls.Use(other), other.Name());
            if (_calls.Below(20) == 0) Frame();
        }
        // Collects the garbage of the junk calls while a step is announced, so a crash in a
        // finalizer is caught here. Objects in `o` stay referenced.
        Run("collectgarbage()");
        Frame();
        // The game is destroyed after this returns. Announcing it restarts the time limit and
        // names the step if the shutdown fails.
        _announce("end of the game");
    }

private:
    void CollectFrom(const std::string& name) {
        const std::string factory = "bus:GetFactory('" + name + "')";
        Run("return " + factory);
        std::vector<std::int32_t> ids;
        engine::Callback::Run([&] {
            for (const auto& [id, row] : CBus::Instance().GetFactory(name)->GetFactoryData()->dataDic)
                ids.push_back(id);
        });
        // Draws up to three records, possibly the same one twice. With no ids the loop is skipped,
        // since Below can't draw from zero choices.
        for (int i = 0; i < 3 && !ids.empty(); ++i) {
            const std::string id = std::to_string(ids[_calls.Below(ids.size())]);
            Run("return " + factory + ":GetCA(" + id + ")");
            Run("return " + factory + ":Produce(" + id + ")");
        }
    }

    // Tries to make an object of the class if there is none yet.
    void Provide(const Class& type) {
        if (_calls.HasObject(type)) return;
        // A component is made by adding it to a new game object. Its constructors are tried as
        // well.
        if (type.IsA(ClassRegistry::Get().Get("Engine.Component"))) {
            Run("return Named('Engine.GameObject')('a'):AddComponent(" + LuaNameOf(type) + ")");
        }
        for (const Method* made : type.Constructors()) {
            Run(_calls.Use({.owner = &type, .method = made, .isConstructor = true}));
        }
    }

    void Frame() {
        _announce("frame");
        _game.app.Frame();
        // Faults are expected after junk calls, and this test judges only whether the game
        // survives.
        _game.faults.clear();
    }

    // Runs the chunk inside an engine callback, like all of the game's scripts.
    void Run(const std::string& chunk, const std::string& remark = "") {
        if (!CBus::HasInstance()) return;  // the script destroyed the entry behaviour
        // The remark follows `--`, so the announced line is still a valid Lua chunk.
        _announce(chunk + " -- " + remark);
        engine::Callback::Run([&] {
            engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
            // The table is fetched for each chunk. Without it, results couldn't be kept, so the
            // chunk is skipped.
            const auto objects = scripts.Global()->Get<Shared<engine::LuaTable>>("o");
            if (objects == nullptr) return;
            try {
                for (const Value& result : scripts.DoString(chunk)) Keep(*objects, result);
            } catch (const ScriptException&) {  // the proper answer to junk
            }
        });
    }

    void Keep(engine::LuaTable& objects, const Value& result) {
        const auto keep = [&](const Value& value) {
            if (const Object* object = value.GetObject()) objects.Set(_calls.AddObject(object->GetClass()), value);
        };
        // A returned table isn't kept itself, only up to five of its items with integer keys. They
        // are gathered first, so `o` isn't changed during the walk even if it is the table
        // returned.
        if (const auto* list = dynamic_cast<const engine::LuaTable*>(result.GetObject())) {
            std::vector<Value> items;
            list->Each([&](const Value& key, const Value& item) {
                if (key.IsInteger() && items.size() < 5) items.push_back(item);
            });
            std::ranges::for_each(items, keep);
        } else {
            keep(result);
        }
    }

    StartedGame _game;
    JunkCalls _calls;
    const Sandbox::Announce& _announce;
};

constexpr std::size_t fuzzedGames = 16;

// The parameter selects a share of the classes. The seed decides which shares run in a battle.
class RegistryFuzz : public testing::TestWithParam<std::size_t> {};

TEST_P(RegistryFuzz, NoCallFromAScriptCrashesOrHangs) {
    if (!Sandbox::IsAvailable()) GTEST_SKIP() << "this kernel can't confine the calls to a folder";
    std::vector<ScriptMember> all = AllScriptMembers();
    std::erase_if(all, [](const ScriptMember& member) { return std::ranges::count(neverCalled, member.Name()) > 0; });
    std::vector<ScriptMember> share;
    std::ranges::copy_if(all, std::back_inserter(share), [](const ScriptMember& member) {
        // The hash depends on the class name alone, so all members of a class land in the same one
        // of the 16 shares.
        return std::hash<std::string_view>()(member.owner->Name()) % fuzzedGames == GetParam();
    });
    // Gives each share its own seed: with a base seed of 3, share 5 gets 3 * 16 + 5 = 53.
    const auto seed = static_cast<std::uint32_t>(Damage::Seed() * fuzzedGames + GetParam());
    std::shuffle(share.begin(), share.end(), std::mt19937(seed));

    const std::string find = Sandbox::Run(std::chrono::seconds(20), [&](const Sandbox::Announce& announce) {
        FuzzedGame game(seed, announce);
        // Half of the shares run in a battle. Raising the base seed by one swaps the halves, so
        // two consecutive seeds cover each share both ways.
        if ((Damage::Seed() + GetParam()) % 2 == 0) game.StartBattle();
        game.CollectObjects(all);
        game.Use(share, all);
    });
    EXPECT_TRUE(find.empty()) << find;
}

INSTANTIATE_TEST_SUITE_P(, RegistryFuzz, testing::Range<std::size_t>(0, fuzzedGames));

}  // namespace
}  // namespace rail
