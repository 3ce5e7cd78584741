#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/registry/convert.h"
#include "base/value/callable.h"
#include "base/value/collection.h"
#include "engine/lua/reference.h"

namespace rail::engine {

class LuaFunction;

// A table key: a string or an integer.
class LuaKey {
public:
    LuaKey(std::string_view name) : _name(name) {}
    LuaKey(const std::string& name) : _name(name) {}
    LuaKey(const String& name) : _name(name) {}
    LuaKey(const char* name) : _name(name) {}
    template <std::integral T>
    LuaKey(T number) : _number(number), _isNumber(true) {}

    void Push(lua_State* lua) const;
    std::string Text() const;

private:
    std::string_view _name;
    std::int64_t _number = 0;
    bool _isNumber = false;
};

// A handle to a Lua table; both sides see each other's changes. A table has one handle for as long as C++ holds it.
// Access respects metatables.
class LuaTable final : public Collection {
public:
    LuaTable(lua_State* lua, int index) : _reference(lua, index, this) {}

    Value Get(const LuaKey& key) const;  // null when missing
    // Throws if the entry is missing or doesn't convert. T may also be a list, map, callback or value type.
    template <class T>
    T Get(const LuaKey& key) const {
        return Convert<T>::Unbox(Fitting(Get(key), typeOf<T>, key));
    }
    template <class T>
    T GetOr(const LuaKey& key, T missing) const {
        const Value found = Get(key);
        return found.IsNull() ? std::move(missing) : Convert<T>::Unbox(Fitting(found, typeOf<T>, key));
    }
    // Follows a path like "PlayerData.ServerData.user_info.uid". Null if a step is missing or isn't a table.
    Value GetInPath(std::string_view path) const;
    Shared<LuaFunction> GetFunction(const LuaKey& key) const;  // null unless the entry is a function
    Shared<LuaTable> GetTable(const LuaKey& key) const;        // null unless the entry is a table

    template <std::convertible_to<LuaKey> K>
    void Set(const K& key, const Value& value) {
        SetAt(key, value);
    }
    void SetMetatable(const LuaTable* metatable);
    std::int64_t Length() const;  // Lua's "#table"

    // Indices are zero-based here, so index 0 is Lua's key 1. Keys are used as in Lua.
    std::size_t Count() const override { return static_cast<std::size_t>(Length()); }
    Value At(std::size_t index) const override { return Get(index + 1); }
    Value Find(const Value& key) const override;
    Value FindMember(std::string_view name) const override { return Get(name); }
    // Visits the array part in order, then the other keys sorted, because Lua's own order varies between runs.
    void Each(const Visit& visit) const override;
    void EachItem(const std::function<void(const Value& item)>& visit) const override;
    void Set(const Value& key, const Value& value) override;
    void SetCount(std::int32_t count) override;
    std::string ToText() const override { return "table"; }

    const LuaReference& Reference() const { return _reference; }

private:
    void SetAt(const LuaKey& key, const Value& value);
    static const Value& Fitting(const Value& value, const Type& type, const LuaKey& key);

    LuaReference _reference;
};

// A handle to a function in Lua. A function has one handle for as long as C++ holds it, so callbacks can be compared.
class LuaFunction final : public Callable {
public:
    LuaFunction(lua_State* lua, int index) : _reference(lua, index, this) {}

    Value Call(std::span<const Value> arguments) override;  // returns the first result, or null

    const LuaReference& Reference() const { return _reference; }

private:
    LuaReference _reference;
};

// A Lua coroutine driven from C++.
class LuaCoroutine final : public Object {
public:
    LuaCoroutine(lua_State* lua, int index) : _reference(lua, index, this) {}

    static Shared<LuaCoroutine> Create(const LuaFunction& function);

    // Runs until the next `coroutine.yield` or the end, and returns the yielded or returned value.
    Value Resume(std::span<const Value> arguments = {});
    bool IsOver() const;  // returned or failed

    const LuaReference& Reference() const { return _reference; }

    bool isRoutine = false;  // a running `RunCoroutine` resumes it

private:
    LuaReference _reference;
};

[[noreturn]] void ThrowNotFromScripts(const Value& value);

}  // namespace rail::engine

namespace rail {

// Converts Lua table and function handles.
template <class T>
struct ConvertLua {
    static Value Box(const Shared<T>& kept) { return kept; }
    static Shared<T> Unbox(const Value& value) {
        auto* kept = dynamic_cast<T*>(value.GetObject());
        if (kept == nullptr && !value.IsNull()) engine::ThrowNotFromScripts(value);
        return Shared<T>(kept);
    }
    static Fit Matches(const Value& value) {
        if (value.IsNull()) return Fit::Converted;
        return dynamic_cast<T*>(value.GetObject()) != nullptr ? Fit::Exact : Fit::None;
    }
};

template <>
struct Convert<Shared<engine::LuaTable>> : ConvertLua<engine::LuaTable> {
    static constexpr ValueKind kind = ValueKind::Object;
};

template <>
struct Convert<Shared<engine::LuaFunction>> : ConvertLua<engine::LuaFunction> {
    static constexpr ValueKind kind = ValueKind::Callable;
};

}  // namespace rail
