/*
 * Builds the Lua metatables and class values for described classes, and runs the calls, reads and
 * writes that scripts make through them. `PushMetatable` creates a class's metatable on first use
 * and caches it in the Lua registry under the class's address; `PushClass` keeps the class's own
 * Lua value inside that metatable. A method call goes from the `LuaMethod` in the closure's
 * upvalue to `CallWithStack`, which invokes a lone overload directly if the arguments can be
 * passed as they are. Otherwise `CallBest` converts arguments, fills in defaults or picks an
 * overload.
 */
#include "engine/lua/binder.h"

#include <algorithm>
#include <lua.hpp>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/results.h"
#include "base/value/conversion.h"
#include "engine/lua/arguments.h"
#include "engine/lua/errors.h"
#include "engine/lua/lists.h"
#include "engine/lua/objects.h"
#include "engine/lua/stack.h"
#include "engine/lua/state.h"

namespace rail::engine {

namespace {

// Indices in an object metatable.
constexpr int membersPlace = 1;  // name to function or field pointer
constexpr int classPlace = 2;    // the class's own Lua value

// Gives empty text for anything but a string. The type is tested first because `lua_tolstring`
// would change a number on the stack into a string in place. The view points into Lua's memory, so
// it must not outlive the string.
std::string_view TextAt(lua_State* lua, int index) {
    std::size_t size = 0;
    const char* text = lua_type(lua, index) == LUA_TSTRING ? lua_tolstring(lua, index, &size) : "";
    return {text, size};
}

ScriptObject* ObjectAt(lua_State* lua, int index) {
    return lua_type(lua, index) == LUA_TUSERDATA ? static_cast<ScriptObject*>(lua_touserdata(lua, index)) : nullptr;
}

std::string NameOf(const Class& owner, std::string_view member) {
    return std::string(owner.ShortName()) + "." + std::string(member);
}

// nil also selects a parameter's default.
bool IsLeftOut(const Method& method, std::size_t index, const Value& given) {
    // A nil that the parameter can accept is passed on as nil; only where it doesn't fit does it
    // stand for the default.
    return given.IsNull() && index >= method.RequiredCount() &&
           method.signature->parameters[index]->fit(given) == Fit::None;
}

// Tells whether the values can be passed as given, which spares `CallBest` the copy that
// `Completed` makes. Only the given values are examined, so too few of them still count as
// complete.
bool IsComplete(const Method& method, std::span<const Value> given) {
    const std::size_t count = method.signature->FixedCount();
    if (given.size() > count && !method.signature->hasRest) return false;
    for (std::size_t i = 0; i < std::min(given.size(), count); ++i) {
        if (NeedsAdapting(given[i], *method.signature->parameters[i]) || IsLeftOut(method, i, given[i])) return false;
    }
    return true;
}

std::vector<Value> Completed(const Method& method, std::span<const Value> given) {
    const std::size_t count = method.signature->FixedCount();
    // Surplus nils at the end are dropped: `f(1, nil, nil)` on a method with two parameters
    // shrinks to two values. The loop stops at the first surplus value that isn't nil.
    while (given.size() > count && !method.signature->hasRest && given.back().IsNull())
        given = given.first(given.size() - 1);
    std::vector<Value> arguments(given.begin(), given.end());
    for (std::size_t i = 0; i < std::min(given.size(), count); ++i) {
        // `defaults` covers only the optional parameters, so with one required parameter, index 1
        // takes `defaults[0]`.
        arguments[i] = IsLeftOut(method, i, given[i]) ? method.defaults[i - method.RequiredCount()]
                                                      : Adapted(given[i], *method.signature->parameters[i]);
    }
    return arguments;
}

// Puts the class and method in front of the message. Both callers wrap the whole call, so a cast
// error that escapes from the method's own body gets this prefix too.
[[noreturn]] void ThrowInCall(const Method& method, const InvalidCastException& error) {
    throw InvalidCastException(std::string(method.owner->ShortName()) + "." + method.Describe() + ": " +
                               error.Message());
}

Value CallOne(const Method& method, void* self, std::span<const Value> arguments) {
    try {
        return method.Call(self, arguments);
    } catch (const InvalidCastException& error) {
        ThrowInCall(method, error);
    }
}

// Goes straight to the body instead of through `Method::Call`, so the caller must already have
// matched the argument count to the parameter count.
[[gnu::always_inline]] inline Value CallDirect(const Method& method, void* self, std::span<const Value> arguments) {
    try {
        return method.signature->invoke(method.body, self, arguments);
    } catch (const InvalidCastException& error) {
        ThrowInCall(method, error);
    }
}

Value CallBest(const LuaMethod& method, void* self, std::span<const Value> given) {
    if (method.overloads.size() == 1) {
        const Method& only = *method.overloads[0];
        return IsComplete(only, given) ? CallOne(only, self, given) : CallOne(only, self, Completed(only, given));
    }
    // Overloads that fit the values as given win over those that need conversion or defaults. Only
    // when there are none is each overload tried with completed arguments, and then the first
    // match in list order is taken.
    if (const Method* best = FindOverload(method.overloads, given)) return CallOne(*best, self, given);
    for (const Method* overload : method.overloads) {
        const std::vector<Value> completed = Completed(*overload, given);
        if (overload->Match(completed) > 0) return CallOne(*overload, self, completed);
    }
    ThrowNoOverload(method.overloads, NameOf(*method.owner, method.name), given);
}

constexpr std::size_t maxDirectArguments = 6;

// An array on the stack that constructs only the values that are added.
class DirectArguments {
public:
    // Written out because a union member with a non-trivial constructor would otherwise delete the
    // default constructor. No slot is constructed here.
    DirectArguments() {}
    ~DirectArguments() { std::destroy_n(_values, _count); }

    template <class Make>
    const Value& Add(Make make) {
        const Value* added = new (&_values[_count]) Value(make());
        // Counted only once the value exists: if `make` throws, the destructor must not touch the
        // unfinished slot.
        ++_count;
        return *added;
    }
    std::span<const Value> All() const { return {_values, _count}; }

private:
    std::size_t _count = 0;
    union {
        Value _values[maxDirectArguments];
    };
};

// Returns the only overload if calls may skip `CallBest`, else null.
const Method* DirectMethodOf(const LuaMethod& method) {
    if (method.overloads.size() != 1) return nullptr;
    const Signature& signature = *method.overloads[0]->signature;
    // The limit on parameters keeps `CallWithStack` within the array of `DirectArguments`, which
    // it fills with exactly one value per parameter.
    return signature.hasRest || signature.parameters.size() > maxDirectArguments ? nullptr : method.overloads[0];
}

// Returns how many values it pushed.
int PushResult(lua_State* lua, const Value& result) {
    // A `ResultList` turns into several Lua results, or none if it is empty. Any other value,
    // including other collections, is a single result.
    const auto* list = dynamic_cast<const ResultList*>(result.GetCollection());
    if (list == nullptr) {
        PushValue(lua, result);
        return 1;
    }
    for (const Value& each : list->items) PushValue(lua, each);
    return static_cast<int>(list->items.size());
}

// Calls the method with the values from stack index `first` on, and pushes its result.
[[gnu::always_inline]] inline int CallWithStack(lua_State* lua, const LuaMethod& method, void* self, int first) {
    // For `object:Move(5, 6)` the top is 3 and `first` is 2, which gives 3 - 2 + 1 = 2 arguments.
    const auto count = static_cast<std::size_t>(std::max(lua_gettop(lua) - first + 1, 0));
    const Method* direct = method.direct;
    if (direct == nullptr || count != direct->signature->parameters.size()) [[unlikely]] {
        // The temporary `LuaArguments` lives until the end of the full expression, so the span
        // stays valid throughout the call.
        return PushResult(lua, CallBest(method, self, LuaArguments(lua, first).All()));
    }
    DirectArguments values;
    bool isComplete = true;
    for (std::size_t i = 0; i < count; ++i) {
        const int index = first + static_cast<int>(i);
        const Value& value = lua_isinteger(lua, index) ? values.Add([&] { return Value(lua_tointeger(lua, index)); })
                                                       : values.Add([&] { return ReadValue(lua, index); });
        // A nil may stand for a default, and a number passed for text needs converting, so either
        // one sends the call to `CallBest`. The loop still reads the remaining values, because
        // `CallBest` needs the whole list.
        const bool wantsText = direct->signature->parameters[i]->kind == ValueKind::Text;
        if (value.IsNull() || (wantsText && value.IsNumber())) isComplete = false;
    }
    const Value result = isComplete ? CallDirect(*direct, self, values.All()) : CallBest(method, self, values.All());
    // An integer can't be a `ResultList`, so it skips the `dynamic_cast` in `PushResult`.
    if (!result.IsInteger()) return PushResult(lua, result);
    lua_pushinteger(lua, result.Integer());
    return 1;
}

const LuaMethod& CalledMethod(lua_State* lua) {
    return *static_cast<const LuaMethod*>(lua_touserdata(lua, lua_upvalueindex(1)));
}

// The usual way to get here is a dot instead of a colon: in `object.Move(5)`, index 1 holds 5 and
// not the object.
[[noreturn]] void ThrowWrongSelf(lua_State* lua, const LuaMethod& method) {
    throw ArgumentException(NameOf(*method.owner, method.name) + " is called on " + Describe(ReadValue(lua, 1)) +
                            "; write object:" + std::string(method.name) + "(...)");
}

int CallMethod(lua_State* lua) {
    const LuaMethod& method = CalledMethod(lua);
    ScriptObject* object = ObjectAt(lua, 1);
    // Comparing the class pointers first saves the `IsA` call when the method belongs to the
    // object's own class. Inherited methods need it.
    if (object == nullptr || (object->described != method.owner && !object->described->IsA(*method.owner))) {
        ThrowWrongSelf(lua, method);
    }
    return CallWithStack(lua, method, SelfOf(*object), 2);
}

int CallStatic(lua_State* lua) { return CallWithStack(lua, CalledMethod(lua), nullptr, 1); }

// Lua passes the operand of a unary operator twice.
int CallUnary(lua_State* lua) {
    // Keeps the argument count at one, so that a one-parameter `__unm` can still take the direct
    // path.
    lua_settop(lua, 1);
    return CallStatic(lua);
}

// Calls a constructor. The stack holds the class, then the arguments.
int Construct(lua_State* lua) {
    const LuaMethod& constructor = CalledMethod(lua);
    // `PushClass` installs this function even for classes without constructors, so that calling
    // such a class gives an error with its name.
    if (constructor.overloads.empty()) {
        throw InvalidOperationException("scripts can't construct a " + std::string(constructor.owner->Name()));
    }
    const LuaArguments arguments(lua, 2);
    PushValue(lua, CallBest(constructor, nullptr, arguments.All()));
    return 1;
}

// Pushes the named member from the table in the upvalue and returns its Lua type.
int PushMember(lua_State* lua) {
    // `lua_rawget` replaces the key with the result, so it works on a copy. The original at index
    // 2 is still needed for error messages and for looking up nested classes.
    lua_pushvalue(lua, 2);
    return lua_rawget(lua, lua_upvalueindex(1));
}

// Valid only while the light userdata that `PushMember` found is still on top of the stack.
const Field& PushedField(lua_State* lua) { return *static_cast<const Field*>(lua_touserdata(lua, -1)); }

[[noreturn]] void ThrowNoMember(lua_State* lua, const ScriptObject& object) {
    const bool isClass = object.value.Kind() == ValueKind::Class;
    throw MissingKeyException(std::string(object.described->Name()) +
                              (isClass ? " has no static member " : " has no member ") +
                              std::string(luaL_tolstring(lua, 2, nullptr)));
}

// Runs when the key names no member, so that an item can be looked up before the error is raised.
int ReadItemOrThrow(lua_State* lua) {
    if (!PushListItem(lua)) ThrowNoMember(lua, *ObjectAt(lua, 1));
    return 1;
}

int ReadPushedField(lua_State* lua) {
    ScriptObject& object = *ObjectAt(lua, 1);
    const Field& field = PushedField(lua);
    void* self = SelfOf(object);
    // A plain field is pushed from its address inside the object, without boxing it in a `Value`
    // first. A field with a getter has to go through `Get`, whatever its type.
    if (field.type->plainSize != 0 && field.getter == nullptr) {
        PushPlain(lua, ClassIn(*field.type->slot), static_cast<const std::byte*>(self) + field.offset);
    } else {
        PushValue(lua, field.Get(self));
    }
    return 1;
}

// Finding a method can't throw, so that path needs no guard.
int ReadMember(lua_State* lua) {
    const int type = PushMember(lua);
    if (type == LUA_TFUNCTION) return 1;
    // The guarded functions are called directly from C++, not through Lua, so they share this
    // stack and find the pushed field on top.
    return type == LUA_TLIGHTUSERDATA ? Guarded<ReadPushedField>(lua) : Guarded<ReadItemOrThrow>(lua);
}

int ReadStatic(lua_State* lua) {
    switch (PushMember(lua)) {
        case LUA_TNIL: break;
        case LUA_TLIGHTUSERDATA: PushValue(lua, PushedField(lua).Get(nullptr)); return 1;
        default: return 1;
    }
    // Nested classes are resolved like namespace members.
    const Class& owner = *ObjectAt(lua, 1)->described;
    // For the class `Engine.Panel`, the key `Mode` is looked up as `Engine.Panel.Mode`.
    if (!PushNamed(lua, std::string(owner.Name()) + "." + std::string(TextAt(lua, 2)))) {
        ThrowNoMember(lua, *ObjectAt(lua, 1));
    }
    return 1;
}

void WriteField(const Field& field, void* self, const Value& value) {
    try {
        field.Set(self, Adapted(value, *field.type));
    } catch (const InvalidCastException& error) {
        throw InvalidCastException(NameOf(*field.owner, field.name) + ": " + error.Message());
    }
}

// Serves both objects and classes, depending on which member table is in the upvalue. Methods are
// stored as functions, not light userdata, so assigning to one fails just like assigning to an
// unknown name.
int WriteMember(lua_State* lua) {
    ScriptObject& object = *ObjectAt(lua, 1);
    if (PushMember(lua) != LUA_TLIGHTUSERDATA) ThrowNoMember(lua, object);
    const bool isClass = object.value.Kind() == ValueKind::Class;
    WriteField(PushedField(lua), isClass ? nullptr : SelfOf(object), ReadValue(lua, 3));
    return 0;
}

// Lua owns the userdata's memory and frees it afterwards, so only the `ScriptObject` inside it is
// destroyed.
int Finalize(lua_State* lua) {
    std::destroy_at(ObjectAt(lua, 1));
    return 0;
}

int ToText(lua_State* lua) {
    const ScriptObject& object = *ObjectAt(lua, 1);
    // `ReadObject` is for instances; a class value is used as it is. A null instance still shows
    // its class, as in "null (Engine.Panel)".
    const Value value = object.value.Kind() == ValueKind::Class ? object.value : ReadObject(lua, 1);
    const std::string text =
        value.IsNull() ? "null (" + std::string(object.described->Name()) + ")" : TextOf(value).Str();
    lua_pushlstring(lua, text.data(), text.size());
    return 1;
}

// Lua calls `__eq` only for two operands that aren't already the same userdata, so this lets
// distinct userdata with equal values compare equal.
int AreEqual(lua_State* lua) {
    lua_pushboolean(lua, ReadObject(lua, 1) == ReadObject(lua, 2));
    return 1;
}

int IsNull(lua_State* lua) {
    // A missing argument counts as nil. Numbers, strings and tables pass neither test and give
    // false.
    lua_pushboolean(lua, lua_isnoneornil(lua, 1) || (lua_isuserdata(lua, 1) && ReadObject(lua, 1).IsNull()));
    return 1;
}

void SetText(lua_State* lua, const char* key, std::string_view text) {
    lua_pushlstring(lua, text.data(), text.size());
    lua_setfield(lua, -2, key);
}

void SetFunction(lua_State* lua, const char* key, lua_CFunction function) {
    lua_pushcfunction(lua, function);
    lua_setfield(lua, -2, key);
}

void PushMethod(lua_State* lua, LuaMethod method, lua_CFunction call) {
    method.direct = DirectMethodOf(method);
    // The closure keeps the address of the new entry, so entries in `methods` must neither move
    // nor disappear while scripts can still call it.
    lua_pushlightuserdata(lua, &LuaState::Of(lua).methods.emplace_back(std::move(method)));
    lua_pushcclosure(lua, call, 1);
}

// Adds the class's own members to the table on top of the stack.
void AddMembers(lua_State* lua, const Class& described, bool isStatic) {
    for (const Field* field : described.Fields()) {
        if (field->isStatic != isStatic) continue;
        lua_pushlstring(lua, field->name.data(), field->name.size());
        // The Lua type tells the two sorts of member apart later: light userdata is a field, a
        // function is a method.
        lua_pushlightuserdata(lua, const_cast<Field*>(field));
        lua_rawset(lua, -3);
    }
    for (const Method* method : described.Methods()) {
        if (method->isStatic != isStatic) continue;
        LuaMethod all{.owner = &described, .name = method->name, .overloads = {}};
        for (const Method* overload : described.FindMethods(method->name)) {
            // Static and instance overloads of the same name go into separate tables, so a call
            // chooses only among one sort.
            if (overload->isStatic == isStatic) all.overloads.push_back(overload);
        }
        if (all.overloads.front() != method) continue;  // already added with its first overload
        lua_pushlstring(lua, method->name.data(), method->name.size());
        PushMethod(lua, std::move(all), isStatic ? Guarded<CallStatic> : Guarded<CallMethod>);
        lua_rawset(lua, -3);
    }
}

// Adds the static members of the bases, then of the class.
void AddStatics(lua_State* lua, const Class& described) {
    // The order lets a class's own static member overwrite an inherited one of the same name.
    if (described.Base() != nullptr) AddStatics(lua, *described.Base());
    AddMembers(lua, described, true);
}

// Copies the top table's entries into the table below it, and pops it.
void MoveEntries(lua_State* lua) {
    lua_pushnil(lua);
    while (lua_next(lua, -2) != 0) {
        // The key is duplicated because `lua_rawset` consumes one copy and `lua_next` needs the
        // other to continue. The stack is then target, source, key, key, value, which puts the
        // target at -5.
        lua_pushvalue(lua, -2);
        lua_insert(lua, -2);
        lua_rawset(lua, -5);
    }
    lua_pop(lua, 1);
}

// The metamethods common to objects and classes.
void AddCommonEvents(lua_State* lua, const Class& described) {
    SetText(lua, "__name", described.Name());
    SetText(lua, "__metatable", described.Name());  // hides the metatable from scripts
    SetFunction(lua, "__tostring", Guarded<ToText>);
    SetFunction(lua, "__eq", Guarded<AreEqual>);
}

// Routes reads and writes through the member table on top of the stack, which is popped.
void AddAccess(lua_State* lua, lua_CFunction read) {
    // Each closure consumes one copy of the table as its upvalue, and both refer to the same
    // table. The metatable is at -3 while the second copy is still waiting, and at -2 after that.
    lua_pushvalue(lua, -1);
    lua_pushcclosure(lua, read, 1);
    lua_setfield(lua, -3, "__index");
    lua_pushcclosure(lua, Guarded<WriteMember>, 1);
    lua_setfield(lua, -2, "__newindex");
}

// Static methods named like metamethods, such as "__add", implement the operators.
void AddOperators(lua_State* lua, const Class& described) {
    for (const Class* owner = &described; owner != nullptr; owner = owner->Base()) {
        for (const Method* method : owner->Methods()) {
            if (!method->isStatic || !method->name.starts_with("__")) continue;
            // Overloads are looked up from `described`, not `owner`. When a base repeats a name,
            // its entry replaces the earlier one but has the same overloads; only the owner
            // differs.
            const auto overloads = described.FindMethods(method->name);
            PushMethod(lua, {.owner = owner, .name = method->name, .overloads = {overloads.begin(), overloads.end()}},
                       method->name == "__unm" ? Guarded<CallUnary> : Guarded<CallStatic>);
            lua_setfield(lua, -2, method->name.c_str());
        }
    }
}

}  // namespace

void PushMetatable(lua_State* lua, const Class& described) {
    if (lua_rawgetp(lua, LUA_REGISTRYINDEX, &described) == LUA_TTABLE) return;
    lua_pop(lua, 1);
    // Building a base's metatable happens inside this call, with the unfinished tables of the
    // derived classes still on the stack, so each level has to ask for room.
    luaL_checkstack(lua, 16, "class with too many bases");

    lua_newtable(lua);
    AddCommonEvents(lua, described);
    // This must be set before an object receives the metatable: Lua marks an object for
    // finalization only if `__gc` is present at that moment.
    if (!described.HasPlainValues()) SetFunction(lua, "__gc", Finalize);
    AddListEvents(lua);
    AddOperators(lua, described);
    lua_newtable(lua);
    if (described.Base() != nullptr) {
        // Inherited members are copied into this class's table, so finding one takes a single raw
        // lookup. The class's own members are added afterwards and replace inherited ones of the
        // same name.
        PushMetatable(lua, *described.Base());
        lua_rawgeti(lua, -1, membersPlace);
        lua_remove(lua, -2);
        MoveEntries(lua);
    }
    AddMembers(lua, described, false);
    lua_pushvalue(lua, -1);
    lua_rawseti(lua, -3, membersPlace);
    AddAccess(lua, ReadMember);

    // Cached last, so an error during the build can't leave an incomplete metatable for the next
    // call to find.
    lua_pushvalue(lua, -1);
    lua_rawsetp(lua, LUA_REGISTRYINDEX, &described);
}

void PushClass(lua_State* lua, const Class& described) {
    PushMetatable(lua, described);
    if (lua_rawgeti(lua, -1, classPlace) == LUA_TNIL) {
        lua_pop(lua, 1);
        // The class value is a `ScriptObject` too, told apart from an instance by its kind,
        // `ValueKind::Class`. It gets a separate metatable with the static members and `__call`.
        std::construct_at(static_cast<ScriptObject*>(lua_newuserdatauv(lua, sizeof(ScriptObject), 0)), Value(described),
                          &described);
        lua_newtable(lua);
        AddCommonEvents(lua, described);
        PushMethod(lua,
                   {.owner = &described,
                    .name = described.ShortName(),
                    .overloads = {described.Constructors().begin(), described.Constructors().end()}},
                   Guarded<Construct>);
        lua_setfield(lua, -2, "__call");
        lua_newtable(lua);
        AddStatics(lua, described);
        AddAccess(lua, Guarded<ReadStatic>);
        lua_setmetatable(lua, -2);

        lua_pushvalue(lua, -1);
        lua_rawseti(lua, -3, classPlace);
    }
    // Removes the metatable from below, so that only the class value is left, whether it was
    // cached or new.
    lua_remove(lua, -2);
}

void AddBinder(lua_State* lua) {
    // Weak values, so that unused userdata can be collected.
    lua_newtable(lua);
    lua_newtable(lua);
    SetText(lua, "__mode", "v");
    lua_setmetatable(lua, -2);
    // The registry reference keeps the table itself alive; the weak mode applies only to its
    // entries.
    LuaState::Of(lua).objects = luaL_ref(lua, LUA_REGISTRYINDEX);

    PushNamespace(lua, "");
    lua_setglobal(lua, "Game");
    lua_pushcfunction(lua, IsNull);
    lua_setglobal(lua, "IsNull");
}

}  // namespace rail::engine
