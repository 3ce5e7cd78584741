#pragma once

#include <cstdint>
#include <random>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/registry/class.h"

namespace rail {

// A field, method or constructor of the class registry.
struct ScriptMember {
    const Class* owner;
    const Field* field = nullptr;
    const Method* method = nullptr;
    bool isConstructor = false;

    std::string Name() const;  // "Transform.SetParent"
};

std::vector<ScriptMember> AllScriptMembers();

// Writes Lua expressions and statements that use members with junk arguments. Objects are named `o[1]`, `o[2]` and so
// on; the caller keeps that table.
class JunkCalls {
public:
    explicit JunkCalls(std::uint32_t seed) : _random(seed) {}

    int AddObject(const Class& type);  // returns its index in `o`
    bool HasObject(const Class& type) const { return _objects.contains(&type); }
    // Returns a chunk that returns the member's result, if any.
    std::string Use(const ScriptMember& member);
    std::size_t Below(std::size_t end) { return _random() % end; }

private:
    std::string Pick(std::span<const char* const> choices) { return choices[Below(choices.size())]; }
    std::string Arguments(const Method& method);
    std::string ValueFor(const Type& type);
    std::string ObjectOf(const Class* type);
    std::string Anything();

    std::mt19937 _random;
    std::unordered_map<const Class*, std::vector<int>> _objects;  // also under their base classes
    int _objectCount = 0;
    bool _allowsHuge = true;
};

std::string LuaNameOf(const Class& type);

}  // namespace rail
