/*
 * Converts attribute tables to and from script values, where unboxing ignores the map's names and
 * files each unit under its own type, so the last unit of a repeated type wins and null gives an
 * empty table.
 */
#include "battle/units/property_table.h"

#include "base/value/collection.h"

namespace rail {

Value Convert<PropertyTable>::Box(const PropertyTable& table) {
    auto map = MakeShared<ValueMap>();
    for (const PropertyUnit& unit : table) {
        map->items.emplace_back(Convert<AttributeName>::Box(unit.type), Convert<PropertyUnit>::Box(unit));
    }
    return map;
}

PropertyTable Convert<PropertyTable>::Unbox(const Value& value) {
    PropertyTable table;
    if (value.IsNull()) return table;
    convert::CollectionOf(value).Each(
        [&](const Value& /*name*/, const Value& unit) { table.Set(Convert<PropertyUnit>::Unbox(unit)); });
    return table;
}

}  // namespace rail
