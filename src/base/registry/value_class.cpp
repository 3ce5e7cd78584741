/*
 * Gives values that aren't objects a class too, through a table indexed by `ValueKind`.
 * `DescribeValueClasses` registers the classes and fills the table, so it must run before
 * `ClassOf` is asked about such a value. The table holds plain pointers, so the registered classes
 * must stay in place.
 */
#include "base/registry/value_class.h"

#include <array>
#include <cstdint>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/text/utf16.h"
#include "base/value/value.h"

namespace rail {

namespace {

// Gives the undefined kind a `typeid` and a slot of its own, as it has no C++ type.
struct UndefinedMarker {};

struct ValueClass {
    ValueKind kind;
    std::string_view name;
    const std::type_info& type;
    ClassSlot& slot;
};

template <class T>
ValueClass Row(ValueKind kind, std::string_view name) {
    return {.kind = kind, .name = name, .type = typeid(T), .slot = slotOf<T>};
}

const ValueClass valueClasses[] = {
    Row<UndefinedMarker>(ValueKind::Undefined, "as3R.Undefined"),
    Row<bool>(ValueKind::Bool, "System.Boolean"),
    Row<std::int8_t>(ValueKind::Int8, "System.SByte"),
    Row<std::int16_t>(ValueKind::Int16, "System.Int16"),
    Row<std::int32_t>(ValueKind::Int32, "System.Int32"),
    Row<std::int64_t>(ValueKind::Int64, "System.Int64"),
    Row<std::uint8_t>(ValueKind::UInt8, "System.Byte"),
    Row<std::uint16_t>(ValueKind::UInt16, "System.UInt16"),
    Row<std::uint32_t>(ValueKind::UInt32, "System.UInt32"),
    Row<std::uint64_t>(ValueKind::UInt64, "System.UInt64"),
    Row<float>(ValueKind::Float, "System.Single"),
    Row<double>(ValueKind::Double, "System.Double"),
    Row<const Class*>(ValueKind::Class, "System.Type"),
};

// `Callable` must stay the highest kind; a higher one would index past the table.
constexpr std::size_t kindCount = static_cast<std::size_t>(ValueKind::Callable) + 1;
std::array<const Class*, kindCount> classByKind{};

class Builder : ClassBuilderBase {
public:
    // Takes the C++ type from the row at run time, which lets one loop register them all.
    static const Class& Add(ClassRegistry& classes, const ValueClass& row) {
        return AddClass(classes, row.name, row.type, row.slot, nullptr, Kind::Struct);
    }
};

std::int32_t Length(const String& text) { return static_cast<std::int32_t>(utf16::Length(text)); }

}  // namespace

const Class& ClassOf(const Value& value) {
    if (const Object* object = value.GetObject()) return object->GetClass();
    const Class* described = classByKind[static_cast<std::size_t>(value.Kind())];
    // Reached for null and for any other kind without an entry.
    if (described == nullptr) throw NullReferenceException("null has no class");
    return *described;
}

void DescribeValueClasses(ClassRegistry& classes) {
    for (const ValueClass& row : valueClasses)
        classByKind[static_cast<std::size_t>(row.kind)] = &Builder::Add(classes, row);
    classes.Add<String>("System.String").Property("Length", Length);
    // The slot is filled by the registration above, so this must come after it.
    classByKind[static_cast<std::size_t>(ValueKind::Text)] = slotOf<String>.described;
}

}  // namespace rail
