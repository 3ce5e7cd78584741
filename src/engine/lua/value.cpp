/*
 * Lets C++ read, change and run Lua values through handles. Operations open a LuaScope, which
 * locks the environment and restores the stack at the end, so helpers may leave values behind.
 * Whatever can run script code, such as a metamethod or a function, goes through CallProtected
 * with DescribeError pushed below the function, while tables without a metatable take the faster
 * raw access. Coroutines have a stack of their own, and Resume moves arguments and results between
 * it and C++.
 */
#include "engine/lua/value.h"

#include <algorithm>
#include <lua.hpp>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "engine/lua/errors.h"
#include "engine/lua/stack.h"
#include "engine/lua/state.h"

namespace rail::engine {

namespace {

// Runs as a Lua function with the table at 1 and the key at 2, so that an error from `__index` is
// raised inside the protected call.
int ReadEntry(lua_State* lua) {
    lua_gettable(lua, 1);
    return 1;
}

int WriteEntry(lua_State* lua) {
    lua_settable(lua, 1);
    return 0;
}

// `luaL_len` respects `__len` and raises an error if the result isn't an integer.
int MeasureLength(lua_State* lua) {
    lua_pushinteger(lua, luaL_len(lua, 1));
    return 1;
}

bool HasMetatable(lua_State* lua, int index) {
    if (lua_getmetatable(lua, index) == 0) return false;
    lua_pop(lua, 1);
    return true;
}

// Replaces the key on top with the entry from the table below. Only metamethods can raise errors.
void GetEntry(lua_State* lua) {
    if (!HasMetatable(lua, -2)) {
        lua_rawget(lua, -2);
        return;
    }
    lua_pushcfunction(lua, DescribeError);
    lua_pushcfunction(lua, ReadEntry);
    // The stack is table, key, handler, function here. Each push shifts it by one, so the same
    // index -4 copies first the table and then the key.
    lua_pushvalue(lua, -4);
    lua_pushvalue(lua, -4);
    CallProtected(lua, 2, 1);
    // The result takes the key's place, and the pop then removes the handler.
    lua_replace(lua, -3);
    lua_pop(lua, 1);
}

// Pops a key and a value into the table below them.
void SetEntry(lua_State* lua) {
    // Checked before the raw path too, because `lua_rawset` would raise its error outside a
    // protected call.
    if (lua_isnil(lua, -2)) throw NullArgumentException("a table key can't be null");
    if (!HasMetatable(lua, -3)) {
        lua_rawset(lua, -3);
        return;
    }
    lua_pushcfunction(lua, DescribeError);
    lua_pushcfunction(lua, WriteEntry);
    lua_pushvalue(lua, -5);
    lua_pushvalue(lua, -5);
    lua_pushvalue(lua, -5);
    CallProtected(lua, 3, 0);
    lua_pop(lua, 3);
}

// Numbers sort first, then strings. Other keys keep their order.
bool ComesBefore(const Value& a, const Value& b) {
    const auto rank = [](const Value& key) { return key.IsNumber() ? 0 : key.Kind() == ValueKind::Text ? 1 : 2; };
    if (rank(a) != rank(b)) return rank(a) < rank(b);
    // Large integers are compared as such, because doubles can't tell neighbours above 2^53 apart.
    if (a.IsInteger() && b.IsInteger()) return a.Integer() < b.Integer();
    if (a.IsNumber()) return ToReal(a) < ToReal(b);
    return a.Kind() == ValueKind::Text && a.TextView() < b.TextView();
}

// Calls the function and leaves its first result on the stack.
void Run(lua_State* lua, const LuaReference& function, std::span<const Value> arguments) {
    const int count = static_cast<int>(arguments.size());
    // The extra slots hold the handler, the function and the working space for pushing plain
    // arguments.
    if (!lua_checkstack(lua, count + 8)) throw OutOfRangeException("too many arguments for a script function");
    lua_pushcfunction(lua, DescribeError);
    function.Push(lua);
    for (const Value& argument : arguments) PushValue(lua, argument);
    CallProtected(lua, count, 1);
}

enum class Progress { Waiting, Running, Over };

// Lua reports LUA_OK for a coroutine that is unstarted, running or finished. An active frame means
// it is running, or waiting for one that it resumed itself. Without a frame, only an empty stack
// tells a finished coroutine from an unstarted one, so results must be popped after each resume.
Progress ProgressOf(lua_State* coroutine) {
    const int status = lua_status(coroutine);
    if (status == LUA_YIELD) return Progress::Waiting;
    if (status != LUA_OK) return Progress::Over;
    lua_Debug frame;
    if (lua_getstack(coroutine, 0, &frame) != 0) return Progress::Running;
    // An unstarted coroutine holds its function.
    return lua_gettop(coroutine) == 0 ? Progress::Over : Progress::Waiting;
}

}  // namespace

void LuaKey::Push(lua_State* lua) const {
    if (_isNumber) {
        lua_pushinteger(lua, _number);
    } else {
        lua_pushlstring(lua, _name.data(), _name.size());
    }
}

std::string LuaKey::Text() const { return _isNumber ? std::to_string(_number) : std::string(_name); }

Value LuaTable::Get(const LuaKey& key) const {
    const LuaScope lua(_reference);
    key.Push(lua);
    GetEntry(lua);
    return ReadValue(lua, -1);
}

// In a plain table a null key just finds nothing, since Lua forbids nil keys only when writing.
Value LuaTable::Find(const Value& key) const {
    const LuaScope lua(_reference);
    PushValue(lua, key);
    GetEntry(lua);
    return ReadValue(lua, -1);
}

// Each step replaces the table on the stack with its entry, so long paths need no more slots. For
// "a.b", `start` goes 0, 2, 4 and the loop ends past the size of 3. Steps are string keys:
// "list.1" looks for "1" and not for the number 1.
Value LuaTable::GetInPath(std::string_view path) const {
    const LuaScope lua(_reference);
    for (std::size_t start = 0; start <= path.size();) {
        if (!lua_istable(lua, -1)) return {};
        const std::size_t end = std::min(path.find('.', start), path.size());
        lua_pushlstring(lua, path.data() + start, end - start);
        GetEntry(lua);
        lua_replace(lua, -2);
        start = end + 1;
    }
    return ReadValue(lua, -1);
}

Shared<LuaFunction> LuaTable::GetFunction(const LuaKey& key) const {
    const LuaScope lua(_reference);
    key.Push(lua);
    GetEntry(lua);
    return lua_isfunction(lua, -1) ? LuaReference::Keep<LuaFunction>(lua, -1) : nullptr;
}

Shared<LuaTable> LuaTable::GetTable(const LuaKey& key) const {
    const LuaScope lua(_reference);
    key.Push(lua);
    GetEntry(lua);
    return lua_istable(lua, -1) ? LuaReference::Keep<LuaTable>(lua, -1) : nullptr;
}

void LuaTable::SetAt(const LuaKey& key, const Value& value) {
    const LuaScope lua(_reference);
    key.Push(lua);
    PushValue(lua, value);
    SetEntry(lua);
}

void LuaTable::Set(const Value& key, const Value& value) {
    const LuaScope lua(_reference);
    PushValue(lua, key);
    PushValue(lua, value);
    SetEntry(lua);
}

void LuaTable::SetMetatable(const LuaTable* metatable) {
    const LuaScope lua(_reference);
    if (metatable != nullptr) {
        metatable->_reference.Push(lua);
    } else {
        lua_pushnil(lua);
    }
    lua_setmetatable(lua, -2);
}

std::int64_t LuaTable::Length() const {
    const LuaScope lua(_reference);
    if (!HasMetatable(lua, -1)) return static_cast<std::int64_t>(lua_rawlen(lua, -1));
    lua_pushcfunction(lua, DescribeError);
    lua_pushcfunction(lua, MeasureLength);
    lua_pushvalue(lua, -3);
    CallProtected(lua, 1, 1);
    return lua_tointeger(lua, -1);
}

// Only shortens: with 5 items, a count of 2 clears keys 5, 4 and 3, and a count of 8 changes
// nothing. Negative counts clear the list. Metatables are bypassed.
void LuaTable::SetCount(std::int32_t count) {
    const LuaScope lua(_reference);
    for (auto last = static_cast<lua_Integer>(lua_rawlen(lua, -1)); last > std::max(count, 0); --last) {
        lua_pushnil(lua);
        lua_rawseti(lua, -2, last);
    }
}

void LuaTable::EachItem(const std::function<void(const Value& item)>& visit) const {
    const LuaScope lua(_reference);
    // The length and the kind of access are settled once. If `visit` shortens a plain table, the
    // remaining items arrive as null.
    const std::int64_t length = Length();
    const bool isPlain = !HasMetatable(lua, -1);
    for (std::int64_t i = 1; i <= length; ++i) {
        if (isPlain) {
            lua_rawgeti(lua, -1, i);
        } else {
            lua_pushinteger(lua, i);
            GetEntry(lua);
        }
        const Value item = ReadValue(lua, -1);
        // Popped before the visit, so the stack doesn't grow with the list.
        lua_pop(lua, 1);
        visit(item);
    }
}

// Visits the list part first, then the rest from a copy. The copy is needed for sorting, and also
// because adding keys during `lua_next` isn't allowed, which a visitor might do.
void LuaTable::Each(const Visit& visit) const {
    std::vector<std::pair<Value, Value>> others;
    const std::int64_t length = Length();
    for (std::int64_t i = 1; i <= length; ++i) visit(i, Get(i));
    {
        const LuaScope lua(_reference);
        lua_pushnil(lua);
        while (lua_next(lua, -2) != 0) {
            // With a length of 3, keys 1 to 3 were visited above, while 0, 7 and "x" are collected
            // here.
            const bool isInList =
                lua_isinteger(lua, -2) && lua_tointeger(lua, -2) >= 1 && lua_tointeger(lua, -2) <= length;
            if (!isInList) others.emplace_back(ReadValue(lua, -2), ReadValue(lua, -1));
            // Removes only the value, as `lua_next` needs the key to find the next entry.
            lua_pop(lua, 1);
        }
    }
    std::ranges::stable_sort(others, ComesBefore, &std::pair<Value, Value>::first);
    for (const auto& [key, value] : others) visit(key, value);
}

// Returns the very reference it was given, so the result is valid only as long as the caller's
// value.
const Value& LuaTable::Fitting(const Value& value, const Type& type, const LuaKey& key) {
    if (type.fit(value) == Fit::None) {
        throw InvalidCastException("the table's " + key.Text() + ": expected " + type.Name() + ", got " +
                                   Describe(value));
    }
    return value;
}

Value LuaFunction::Call(std::span<const Value> arguments) {
    // Opens the scope without pushing the function, because Run has to put the error handler below
    // it.
    const LuaScope lua(_reference.State());
    Run(lua, _reference, arguments);
    return ReadValue(lua, -1);
}

Shared<LuaCoroutine> LuaCoroutine::Create(const LuaFunction& function) {
    const LuaScope lua(function.Reference().State());
    // The new thread stays on the stack until Keep has made a reference, or it could be collected.
    // The function alone on its own stack is what ProgressOf takes for an unstarted coroutine.
    lua_State* coroutine = lua_newthread(lua);
    function.Reference().Push(coroutine);
    return LuaReference::Keep<LuaCoroutine>(lua, -1);
}

Value LuaCoroutine::Resume(std::span<const Value> arguments) {
    const LuaScope lua(_reference);
    lua_State* coroutine = lua_tothread(lua, -1);
    // Must come before the arguments are pushed, which would disturb the stack of a running
    // coroutine.
    const Progress progress = ProgressOf(coroutine);
    if (progress == Progress::Running) throw InvalidOperationException("a script's coroutine can't resume itself");
    if (progress == Progress::Over) throw InvalidOperationException("a finished coroutine can't be resumed");
    const int count = static_cast<int>(arguments.size());
    if (!lua_checkstack(coroutine, count + LUA_MINSTACK)) {
        throw OutOfRangeException("too many arguments for a script's coroutine");
    }
    for (const Value& argument : arguments) PushValue(coroutine, argument);
    // From here, C++ code that the script calls opens its scopes on this coroutine's stack. The
    // destructor switches back, also when a failure is thrown below.
    const LuaSwitch entry(coroutine);
    int resultCount = 0;
    const int status = lua_resume(coroutine, lua, count, &resultCount);
    if (status != LUA_OK && status != LUA_YIELD) ThrowFailure(lua, coroutine);
    // After `coroutine.yield(0.5, "x")` there are two results, and index -2 is the first, 0.5. The
    // others are dropped.
    const Value result = resultCount > 0 ? ReadValue(coroutine, -resultCount) : Value();
    // Leftover results would make a finished coroutine look unstarted to ProgressOf.
    lua_pop(coroutine, resultCount);
    return result;
}

bool LuaCoroutine::IsOver() const {
    const LuaScope lua(_reference);
    return ProgressOf(lua_tothread(lua, -1)) == Progress::Over;
}

void ThrowNotFromScripts(const Value& value) {
    throw InvalidCastException("expected a Lua table or function, got " + Describe(value));
}

}  // namespace rail::engine
