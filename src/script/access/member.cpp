#include "script/access/member.h"

#include <array>
#include <cstdint>

#include "base/registry/class.h"
#include "base/registry/value_class.h"

namespace rail::as3r {

namespace {

struct Found {
    const Class* type = nullptr;
    String name;  // kept, so that no other text gets its place in memory
    Member member;
};

Member Search(const Class& type, std::string_view name) {
    if (const Field* field = type.FindField(name)) return {.field = field};
    const auto methods = type.FindMethods(name);
    if (methods.size() == 1) return {.method = methods.front()};
    return {.isOverloaded = !methods.empty()};
}

}  // namespace

const Member& FindMember(const Class& type, const Value& name) {
    thread_local std::array<Found, 1024> found;
    const char* text = name.TextView().data();
    const std::size_t place = (reinterpret_cast<std::uintptr_t>(&type) ^ reinterpret_cast<std::uintptr_t>(text)) / 16;
    Found& entry = found[place % found.size()];
    if (entry.type != &type || entry.name.View().data() != text) {
        entry = {.type = &type, .name = name.Text(), .member = Search(type, name.TextView())};
    }
    return entry.member;
}

const Class& MemberClassOf(const Value& value) {
    return value.Kind() == ValueKind::Class ? *value.GetClass() : ClassOf(value);
}

}  // namespace rail::as3r
