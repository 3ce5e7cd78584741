/*
 * Turns members of the class registry into Lua source text that reads, assigns or calls them with
 * random arguments. The text refers to objects by index in a Lua table `o`: AddObject hands out
 * the index, and the caller must store the object there before running a chunk that uses it.
 * Choices come from one seeded generator, so the same seed and the same sequence of calls give the
 * same text.
 */
#include "tests/app/scripts/junk_calls.h"

#include <algorithm>

#include "base/registry/class_registry.h"

namespace rail {

namespace {

// Repeated entries weigh the choice: 0 and 1 are each drawn twice as often as 99.
constexpr const char* junkIntegers[] = {"0", "0", "1", "1", "2", "3", "-1", "7", "99", "-50", "-2147483648"};
constexpr const char* junkHugeIntegers[] = {"99900012", "10000001", "2147483647"};  // two are ids of records
// These take sizes and counts. A huge one is legal, but costs gigabytes or minutes.
constexpr const char* takeSizes[] = {"as3R.", "VJ.Basic.", "StringUtil.FillNum", ".processSpeed"};
constexpr const char* junkLongs[] = {"0", "1", "-1", "10000", "-25000", "math.maxinteger", "math.mininteger"};
// The entries are Lua source, so `1/0` becomes infinity and `0/0` becomes NaN.
constexpr const char* junkReals[] = {"0", "1", "-1", "0.5", "30", "1e-30", "1e38", "-1e38", "1/0", "0/0"};
constexpr const char* junkStrings[] = {"''",       "'a'",           "'a'",   "'a/b.txt'",     "','",    "'1,2|3'",
                                       "'-1'",     "'{0}{9}%s'",    "'(['",  "'\\0\\xff'",    "'车票'", "'Login'",
                                       "'Battle'", "'UnitFactory'", "'Atk'", "'{\"a\":[1]}'", "'<a/>'", "'UIManager'",
                                       "'length'", "('x'):rep(300)"};
constexpr const char* junkFunctions[] = {"function() end", "function(...) return ... end", "function() return true end",
                                         "function() return -1 end", "function() error('junk') end"};
// `loop` is a global that the script environment must provide. The fuzz prelude makes it a table
// that contains itself.
constexpr const char* junkOthers[] = {"nil", "nil", "true", "false", "{}", "{1, 'a', {}}", "{x = 1}", "loop"};

}  // namespace

// The text calls a Lua function `Named`, which the caller has to define before it runs a chunk.
std::string LuaNameOf(const Class& type) { return "Named('" + std::string(type.Name()) + "')"; }

std::string ScriptMember::Name() const {
    return std::string(owner->ShortName()) + "." +
           (field != nullptr ? field->name
            : isConstructor  ? "new"
                             : method->name);
}

std::vector<ScriptMember> AllScriptMembers() {
    std::vector<ScriptMember> members;
    for (const Class* owner : ClassRegistry::Get().Classes()) {
        for (const Method* made : owner->Constructors()) {
            members.push_back({.owner = owner, .method = made, .isConstructor = true});
        }
        for (const Field* field : owner->Fields()) members.push_back({.owner = owner, .field = field});
        for (const Method* method : owner->Methods()) members.push_back({.owner = owner, .method = method});
    }
    return members;
}

// Files the new index under the class and each of its bases, so that a parameter of a base type
// can receive a derived object. If the third object is a B derived from A, 3 goes into both lists.
int JunkCalls::AddObject(const Class& type) {
    ++_objectCount;
    for (const Class* base = &type; base != nullptr; base = base->Base()) _objects[base].push_back(_objectCount);
    return _objectCount;
}

std::string JunkCalls::Use(const ScriptMember& member) {
    // Joins the full class name and the short member name, so an entry of takeSizes can match a
    // namespace, a class or just a member. This must happen before any argument is written,
    // because ValueFor reads _allowsHuge.
    const std::string fullName = std::string(member.owner->Name()) + "/" + member.Name();
    _allowsHuge =
        std::ranges::none_of(takeSizes, [&](const char* part) { return fullName.find(part) != std::string::npos; });
    const std::string type = LuaNameOf(*member.owner);
    if (member.isConstructor) return "return " + type + "(" + Arguments(*member.method) + ")";
    const bool isStatic = member.field != nullptr ? member.field->isStatic : member.method->isStatic;
    const std::string self = isStatic ? type : ObjectOf(member.owner);
    if (member.field != nullptr) {
        const std::string place = "(" + self + ")['" + member.field->name + "']";
        // A read-only field is only read, while other fields are read or assigned with equal
        // chance. An assignment returns nothing to the caller.
        return member.field->isReadOnly || Below(2) == 0 ? "return " + place
                                                         : place + " = " + ValueFor(*member.field->type);
    }
    return "return (" + self + (isStatic ? ")." : "):") + member.method->name + "(" + Arguments(*member.method) + ")";
}

std::string JunkCalls::Arguments(const Method& method) {
    const Signature& signature = *method.signature;
    std::size_t count = signature.FixedCount() + (signature.hasRest ? Below(4) : 0);
    // One call in eight gets a random number of arguments, from none to one too many. With two
    // parameters that is 0 to 3, so it can still be the right number.
    if (Below(8) == 0) count = Below(count + 2);
    std::string list;
    for (std::size_t i = 0; i < count; ++i) {
        if (i > 0) list += ", ";
        list += i < signature.FixedCount() ? ValueFor(*signature.parameters[i]) : Anything();
    }
    return list;
}

// Mostly a value of the right type, so that calls get past the conversion of their arguments.
std::string JunkCalls::ValueFor(const Type& type) {
    if (Below(12) == 0) return Anything();
    if (type.element != nullptr) {
        std::string items;
        // Writes zero to three items. Lua accepts the comma after the last one.
        for (std::size_t i = Below(4); i > 0; --i) items += ValueFor(*type.element) + ", ";
        return "{" + items + "}";
    }
    switch (type.kind) {
        case ValueKind::Null:
        case ValueKind::Undefined: return Anything();
        case ValueKind::Bool: return Below(2) == 0 ? "true" : "false";
        case ValueKind::Int64: return Pick(junkLongs);
        case ValueKind::Float:
        case ValueKind::Double: return Pick(junkReals);
        case ValueKind::Text: return Pick(junkStrings);
        case ValueKind::Callable: return Pick(junkFunctions);
        case ValueKind::Class: {
            const auto classes = ClassRegistry::Get().Classes();
            return LuaNameOf(*classes[Below(classes.size())]);
        }
        case ValueKind::Object:
        case ValueKind::Struct:
            // Without a slot the class is unknown, so any value will do. Otherwise one in eight is
            // nil, to test missing objects.
            return type.slot == nullptr ? Anything() : Below(8) == 0 ? "nil" : ObjectOf(type.slot->described);
        default: return _allowsHuge && Below(5) == 0 ? Pick(junkHugeIntegers) : Pick(junkIntegers);
    }
}

std::string JunkCalls::ObjectOf(const Class* type) {
    // A list exists only once AddObject has put an index into it, so Below isn't asked for a
    // number below zero entries. With no object of the class, an empty table stands in for it.
    const auto found = _objects.find(type);
    if (found == _objects.end()) return "{}";
    return "o[" + std::to_string(found->second[Below(found->second.size())]) + "]";
}

std::string JunkCalls::Anything() {
    switch (Below(7)) {
        case 0: return Pick(junkIntegers);
        case 1: return Pick(junkReals);
        case 2: return Pick(junkStrings);
        case 3: return Pick(junkFunctions);
        case 4: return Pick(junkOthers);
        // Two of the seven cases end here. AddObject starts at 1, so index 0 stands for an object
        // that was not handed out.
        default: return "o[" + std::to_string(Below(static_cast<std::size_t>(_objectCount) + 1)) + "]";
    }
}

}  // namespace rail
