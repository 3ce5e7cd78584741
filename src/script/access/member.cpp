#include "script/access/member.h"

#include <array>
#include <cstdint>
#include <memory>
#include <typeinfo>

#include "base/registry/class.h"
#include "base/registry/value_class.h"
#include "script/dynamic/air_object.h"

namespace rail::as3r {

namespace {

struct Found {
    const void* mark = nullptr;  // identifies the class; for objects, the cheap RTTI pointer
    const char* text = nullptr;
    String name;  // kept, so that no other string reuses its address
    Member member{};
};
using Cache = std::array<Found, 1024>;

constinit thread_local Cache* cache = nullptr;

Cache& MakeCache() {
    thread_local const std::unique_ptr<Cache> made = std::make_unique<Cache>();
    return *(cache = made.get());
}

Found& PlaceOf(const void* mark, const char* text) {
    const std::size_t place = (reinterpret_cast<std::uintptr_t>(mark) ^ reinterpret_cast<std::uintptr_t>(text)) / 16;
    return (cache != nullptr ? *cache : MakeCache())[place % std::tuple_size_v<Cache>];
}

Member Search(const Class& type, std::string_view name) {
    Member member{.type = &type};
    member.field = type.FindField(name);
    if (member.field != nullptr) return member;
    const auto methods = type.FindMethods(name);
    if (methods.size() == 1) member.method = methods.front();
    member.isOverloaded = methods.size() > 1;
    return member;
}

// Out of line, to keep the fast path small.
[[gnu::noinline]] const Member& Remember(Found& found, const void* mark, const Value& name, const Member& member) {
    found = {.mark = mark, .text = name.TextView().data(), .name = name.Text(), .member = member};
    return found.member;
}

[[gnu::noinline]] Member SearchObject(const Object& object, const Value& name) {
    Member member = Search(object.GetClass(), name.TextView());
    member.isOfAirObject = dynamic_cast<const AirObject*>(&object) != nullptr;
    return member;
}

}  // namespace

const Member& FindMember(const Object& object, const Value& name) {
    const void* mark = &typeid(object);
    const char* text = name.TextView().data();
    Found& found = PlaceOf(mark, text);
    if (found.mark == mark && found.text == text) [[likely]]
        return found.member;
    return Remember(found, mark, name, SearchObject(object, name));
}

const Member& FindMember(const Value& from, const Value& name) {
    if (const Object* object = from.GetObject()) return FindMember(*object, name);
    const Class& type = MemberClassOf(from);
    const char* text = name.TextView().data();
    Found& found = PlaceOf(&type, text);
    if (found.mark == &type && found.text == text) return found.member;
    return Remember(found, &type, name, Search(type, name.TextView()));
}

const Class& MemberClassOf(const Value& value) {
    return value.Kind() == ValueKind::Class ? *value.GetClass() : ClassOf(value);
}

}  // namespace rail::as3r
