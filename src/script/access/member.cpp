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
    const void* mark = nullptr;
    String name;  // kept, so that no other text gets its place in memory
    Member member{};
};
using Cache = std::array<Found, 1024>;

constinit thread_local Cache* cache = nullptr;

Cache& MakeCache() {
    thread_local const std::unique_ptr<Cache> made = std::make_unique<Cache>();
    return *(cache = made.get());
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

// `mark` stands for the class: of an object the compiler's own, which is at hand.
template <class Look>
Member Find(const void* mark, const Value& name, const Look& look) {
    const char* text = name.TextView().data();
    const std::size_t place = (reinterpret_cast<std::uintptr_t>(mark) ^ reinterpret_cast<std::uintptr_t>(text)) / 16;
    Found& found = (cache != nullptr ? *cache : MakeCache())[place % std::tuple_size_v<Cache>];
    if (found.mark != mark || found.name.View().data() != text) [[unlikely]] {
        found = {.mark = mark, .name = name.Text(), .member = look(name.TextView())};
    }
    return found.member;
}

}  // namespace

Member FindMember(const Object& object, const Value& name) {
    return Find(&typeid(object), name, [&](std::string_view text) {
        Member member = Search(object.GetClass(), text);
        member.isOfAirObject = dynamic_cast<const AirObject*>(&object) != nullptr;
        return member;
    });
}

Member FindMember(const Value& from, const Value& name) {
    if (const Object* object = from.GetObject()) return FindMember(*object, name);
    const Class& type = MemberClassOf(from);
    return Find(&type, name, [&](std::string_view text) { return Search(type, text); });
}

const Class& MemberClassOf(const Value& value) {
    return value.Kind() == ValueKind::Class ? *value.GetClass() : ClassOf(value);
}

}  // namespace rail::as3r
