/*
 * Times calls, member reads and table conversions between C++ and Lua, once through the engine's
 * wrapper and once through hand-written C API code. Ours and Plain each run the same script in a
 * Lua state of their own and publish a wagon as a global. Their Loop methods run one of the
 * script's loops, which reach into C++ from the Lua side. The CallScript and CallFormulaOf21 pairs
 * go the other way, calling a script function that was looked up once before the timing.
 */
#include <benchmark/benchmark.h>

#include <lua.hpp>

#include "base/registry/class_builder.h"
#include "engine/lua/call.h"
#include "engine/lua/environment.h"

// The cost of calls between C++ and Lua, compared with Lua's plain C API.

namespace rail::engine {
namespace {

// The functions with a count repeat one operation, so that a single call from C++ covers many of
// them; Nothing is the same loop with an empty body. The list at the end feeds the table
// conversions.
constexpr const char* script = R"(
    function Add(a, b) return a + b end
    function Damage(a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u)
        return a * (10000 + c - d) // 10000 * b // 10000
    end
    function Read(wagon, count) local sum = 0; for i = 1, count do sum = sum + wagon.load end; return sum end
    function Call(wagon, count) local sum = 0; for i = 1, count do sum = sum + wagon:Sum(i, 2) end; return sum end
    function Next(wagon, count) for i = 1, count do wagon = wagon.next end end
    function Place(wagon, count) for i = 1, count do local place = wagon.place end end
    function Nothing(wagon, count) for i = 1, count do end end
    function Swap(wagon, count) local a, b = wagon, {}; for i = 1, count do local spare = a; a = b; b = spare end end
    list = {}
    for i = 1, 1000 do list[i] = i end
)";

struct Place {
    float x = 1, y = 2, z = 3;
};

// The object that the script works on. next points back to the wagon itself, so the script's Next
// can follow it any number of times without meeting nil. A copied wagon would still point to the
// original.
class Wagon : public Object {
public:
    // With load at 3, the script's wagon:Sum(1, 2) gives 6.
    std::int64_t Sum(std::int64_t a, std::int64_t b) { return a + b + load; }

    std::int64_t load = 3;
    Wagon* next = this;
    Place place;
    std::vector<int> seats;
};

// The script finds members by these names, so load, next, place and Sum must match what it writes.
void DescribeWagon(ClassRegistry& classes) {
    classes.Add<Place>("LuaBench.Place").Field("x", &Place::x).Field("y", &Place::y).Field("z", &Place::z);
    classes.Add<Wagon>("LuaBench.Wagon")
        .Field("load", &Wagon::load)
        .Field("next", &Wagon::next)
        .Field("place", &Wagon::place)
        .Field("seats", &Wagon::seats)
        .Method("Sum", &Wagon::Sum);
}

// A script function bound by its global name. The lookup happens once, in the constructor, so
// later calls don't pay for it.
template <class F>
struct Function : LuaCall<F> {
    Function(const Shared<LuaTable>& global, const char* name) : LuaCall<F>(name) {
        this->Bind(global->GetFunction(name));
    }
};

// The wrapper's side of the comparison. The members are destroyed in reverse order: first the
// global table, then the Lua state, then the wagon, which therefore outlives the state that refers
// to it. The state holds the wagon's address, so an Ours must not be copied or moved.
struct Ours {
    Ours() {
        // The class is described before the wagon is handed to Lua, and the script runs before its
        // functions are looked up.
        ClassRegistry::Get().Include(DescribeWagon);
        lua.DoString(script);
        global = lua.Global();
        global->Set("wagon", &wagon);
    }
    // Runs the script's loop long enough to amortize the call into it.
    void Loop(benchmark::State& state, const char* name) {
        // Bound before the timing starts. One call runs 1000 turns and is booked as 1000
        // iterations, so the reported time is that of a single turn.
        const Function<void(Wagon*, std::int64_t)> loop(global, name);
        while (state.KeepRunningBatch(1000)) loop(&wagon, 1000);
    }

    Wagon wagon;
    LuaEnvironment lua;
    Shared<LuaTable> global;
};

// The hand-written baseline: a userdata that points to the wagon, with two metamethods.
struct Plain {
    Plain() {
        luaL_openlibs(lua);
        luaL_dostring(lua, script);
        *static_cast<Wagon**>(lua_newuserdatauv(lua, sizeof(Wagon*), 0)) = &wagon;
        // Two tables go on the stack above the userdata: first its metatable, then a table of
        // methods that ends up as an upvalue of __index.
        lua_newtable(lua);
        lua_newtable(lua);
        // Self arrives as argument 1, because the script calls with a colon. The userdata holds a
        // pointer to the wagon, hence the double indirection.
        lua_pushcfunction(lua, [](lua_State* l) {
            const Wagon* self = *static_cast<Wagon**>(lua_touserdata(l, 1));
            lua_pushinteger(l, luaL_checkinteger(l, 2) + luaL_checkinteger(l, 3) + self->load);
            return 1;
        });
        lua_setfield(lua, -2, "Sum");
        lua_pushcclosure(
            lua,
            [](lua_State* l) {
                // Looks the key up among the methods first. When that gives nil, the answer is the
                // load, whatever the key was, so this baseline serves the script's Read and Call
                // but has no separate next or place.
                lua_pushvalue(l, 2);
                if (lua_rawget(l, lua_upvalueindex(1)) != LUA_TNIL) return 1;
                lua_pushinteger(l, (*static_cast<Wagon**>(lua_touserdata(l, 1)))->load);
                return 1;
            },
            1);
        lua_setfield(lua, -2, "__index");
        lua_setmetatable(lua, -2);
        lua_setglobal(lua, "wagon");
    }
    // Closing the state frees the userdata, which is just a pointer; the wagon is a member and
    // goes afterwards.
    ~Plain() { lua_close(lua); }
    void Loop(benchmark::State& state, const char* name) {
        while (state.KeepRunningBatch(1000)) {
            // The function and the wagon are fetched by name for each batch, a cost spread over
            // 1000 turns.
            lua_getglobal(lua, name);
            lua_getglobal(lua, "wagon");
            lua_pushinteger(lua, 1000);
            lua_pcall(lua, 2, 0, 0);
        }
    }

    Wagon wagon;
    // Initialized before the constructor's body, which already works with the state.
    lua_State* lua = luaL_newstate();
};

void CallScript(benchmark::State& state) {
    Ours ours;
    const Function<std::int64_t(std::int64_t, std::int64_t)> add(ours.global, "Add");
    std::int64_t sum = 0;
    // Each sum feeds the next call, so the calls form a chain and none can be dropped.
    for (auto _ : state) sum = add(sum, 1);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallScript);

void CallScript_Plain(benchmark::State& state) {
    Plain plain;
    lua_getglobal(plain.lua, "Add");
    // luaL_ref takes the function off the stack and returns an integer key, so the loop fetches it
    // without looking up a name, much as a bound Function does.
    const int function = luaL_ref(plain.lua, LUA_REGISTRYINDEX);
    std::int64_t sum = 0;
    for (auto _ : state) {
        lua_rawgeti(plain.lua, LUA_REGISTRYINDEX, function);
        lua_pushinteger(plain.lua, sum);
        lua_pushinteger(plain.lua, 1);
        lua_pcall(plain.lua, 2, 1, 0);
        sum = lua_tointeger(plain.lua, -1);
        // Without this pop the stack would grow by one result per pass.
        lua_pop(plain.lua, 1);
    }
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallScript_Plain);

void CallFormulaOf21(benchmark::State& state) {
    Ours ours;
    using L = std::int64_t;
    const Function<L(L, L, L, L, L, L, L, L, L, L, L, L, L, L, L, L, L, L, L, bool, bool)> damage(ours.global,
                                                                                                  "Damage");
    L sum = 0;
    for (auto _ : state) {
        // The script computes 12000 * (10000 + 3 - 4) // 10000 = 11998, then 11998 * 15000 //
        // 10000 = 17997. The other 17 arguments are there to be passed.
        sum += damage(12000, 15000, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, true, false);
    }
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallFormulaOf21);

void CallFormulaOf21_Plain(benchmark::State& state) {
    Plain plain;
    lua_getglobal(plain.lua, "Damage");
    const int function = luaL_ref(plain.lua, LUA_REGISTRYINDEX);
    std::int64_t sum = 0;
    for (auto _ : state) {
        lua_rawgeti(plain.lua, LUA_REGISTRYINDEX, function);
        lua_pushinteger(plain.lua, 12000);
        lua_pushinteger(plain.lua, 15000);
        // Adds 3 to 19, which makes 19 integers in all; with the two booleans that is the 21 that
        // lua_pcall is told to expect.
        for (int i = 3; i < 20; ++i) lua_pushinteger(plain.lua, i);
        lua_pushboolean(plain.lua, 1);
        lua_pushboolean(plain.lua, 0);
        lua_pcall(plain.lua, 21, 1, 0);
        sum += lua_tointeger(plain.lua, -1);
        lua_pop(plain.lua, 1);
    }
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallFormulaOf21_Plain);

// The temporary lives until the end of the full expression, so the state is open for the whole
// loop. Its setup isn't timed.
void ReadField(benchmark::State& state) { Ours().Loop(state, "Read"); }
BENCHMARK(ReadField);

void ReadField_Plain(benchmark::State& state) { Plain().Loop(state, "Read"); }
BENCHMARK(ReadField_Plain);

void CallMethod(benchmark::State& state) { Ours().Loop(state, "Call"); }
BENCHMARK(CallMethod);

void CallMethod_Plain(benchmark::State& state) { Plain().Loop(state, "Call"); }
BENCHMARK(CallMethod_Plain);

// Three copies between the registers of a script machine, as in the script's Swap.
void SwapObjectValues(benchmark::State& state) {
    // The third register starts empty and serves as the spare.
    Value registers[3] = {MakeShared<Wagon>(), MakeShared<Wagon>()};
    const auto copy = [&](int to, int from) {
        registers[to] = registers[from];
        // Forces the store to happen, as otherwise the compiler could merge the three copies into
        // fewer.
        benchmark::ClobberMemory();
    };
    // Lets the address escape, since ClobberMemory affects only memory that other code could
    // reach.
    benchmark::DoNotOptimize(&registers[0]);
    for (auto _ : state) {
        // The spare takes the first value, the first takes the second, and the second takes the
        // spare, so each pass swaps the two objects.
        copy(2, 0);
        copy(0, 1);
        copy(1, 2);
    }
}
BENCHMARK(SwapObjectValues);

void SwapObjectValues_Lua(benchmark::State& state) { Plain().Loop(state, "Swap"); }
BENCHMARK(SwapObjectValues_Lua);

// Each turn hands the same wagon back to Lua through its next pointer, so this measures passing an
// object that Lua already knows.
void ReadObject(benchmark::State& state) { Ours().Loop(state, "Next"); }
BENCHMARK(ReadObject);

void ReadValueType(benchmark::State& state) { Ours().Loop(state, "Place"); }
BENCHMARK(ReadValueType);

void ConvertTableOf1000(benchmark::State& state) {
    Ours ours;
    for (auto _ : state) {
        // Builds a new vector in each pass, as the plain version does, so both pay for the
        // allocation.
        const auto numbers = ours.global->Get<std::vector<int>>("list");
        benchmark::DoNotOptimize(numbers.data());
    }
}
BENCHMARK(ConvertTableOf1000);

void ConvertTableOf1000_Plain(benchmark::State& state) {
    Plain plain;
    for (auto _ : state) {
        lua_getglobal(plain.lua, "list");
        std::vector<int> numbers(lua_rawlen(plain.lua, -1));
        for (std::size_t i = 0; i < numbers.size(); ++i) {
            // Lua counts from 1, so element i of the vector is entry i + 1 of the list.
            lua_rawgeti(plain.lua, -1, static_cast<lua_Integer>(i + 1));
            numbers[i] = static_cast<int>(lua_tointeger(plain.lua, -1));
            // Brings the list back to the top of the stack, where the next read expects it at
            // index -1.
            lua_pop(plain.lua, 1);
        }
        lua_pop(plain.lua, 1);
        benchmark::DoNotOptimize(numbers.data());
    }
}
BENCHMARK(ConvertTableOf1000_Plain);

void FillTableOf1000(benchmark::State& state) {
    Ours ours;
    const std::vector<int> numbers(1000, 7);
    // The boxing is part of the time, and each pass replaces the table that the one before left
    // under this name.
    for (auto _ : state) ours.global->Set("filled", Convert<std::vector<int>>::Box(numbers));
}
BENCHMARK(FillTableOf1000);

// Mimics the record export: one table per record, filled key by key.
void ExportRecordOf10(benchmark::State& state) {
    Ours ours;
    constexpr const char* names[] = {"id", "idCN", "mod", "name", "power", "speed", "cost", "skill", "icon", "level"};
    for (auto _ : state) {
        // The 10 matches the number of names below; change them together.
        const Shared<LuaTable> record = ours.lua.NewTable(0, 10);
        for (const char* name : names) record->Set(name, 5);
    }
}
BENCHMARK(ExportRecordOf10);

}  // namespace
}  // namespace rail::engine
