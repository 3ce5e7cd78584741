/*
 * Turns a kind's column list into a flat table with one entry per column at the same index. The
 * constructor fills it in one pass, and the counts and the ranged lookup then walk it with
 * `NextAfter`, which steps over a list's item columns. Entries and name keys point into the kind's
 * properties, so these must outlive the layout and keep their names.
 */
#include "data/framework/kind_layout.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/value/collection.h"

namespace rail {

namespace {

const Class* ItemClassOf(const ModPropertyVO& list) {
    return list.itemClass == nullptr ? nullptr : list.itemClass->slot->described;
}

}  // namespace

KindLayout::KindLayout(const ModVO& mod) {
    const auto count = static_cast<std::int32_t>(mod.propertyList.size());
    for (std::int32_t i = 0; i < count; ++i) {
        const ModPropertyVO& property = *mod.propertyList[static_cast<std::size_t>(i)];
        // `try_emplace` keeps an index already there: for columns a, b, a the third gets
        // `firstOfName` 0. Unnamed columns stay out of the map.
        Add(property, mod.caType->slot->described).firstOfName =
            property.name.IsNullOrEmpty() ? i : _byName.try_emplace(property.name.View(), i).first->second;
        if (!property.IsList()) continue;

        const std::int32_t list = i;
        const std::int32_t end = mod.FindArrayEnd(i, count);
        if (end < 0) {
            throw InvalidOperationException("list " + property.name.Str() + " of kind " + mod.name.Str() +
                                            " isn't closed by a column \"end\"");
        }
        const Class* itemClass = ItemClassOf(property);
        std::int32_t items = list + 1;  // the first column of the innermost list
        // Includes the "end" column itself, which keeps the indexes aligned with `propertyList`
        // and lets the outer loop resume after it.
        while (i < end) {
            const ModPropertyVO& item = *mod.propertyList[static_cast<std::size_t>(++i)];
            Column& column = Add(item, itemClass);
            column.firstOfName = items;
            // Stops at this column at the latest, since `Add` has just appended it.
            while (_columns[static_cast<std::size_t>(column.firstOfName)].property->name != item.name)
                ++column.firstOfName;
            if (!item.IsList()) continue;
            items = i + 1;
            column.end = end;  // a nested list: one "end" closes both
            itemClass = ItemClassOf(item);
        }
        _columns[static_cast<std::size_t>(list)].end = end;
        // With a list at 3, a nested one at 5 and "end" at 7, this counts 4 and 5, then jumps to
        // 8.
        _columns[static_cast<std::size_t>(list)].entryCount = CountEntries(list + 1, end);
    }
    _entryCount = CountEntries(0, count);
}

// The returned reference holds only until the next `Add`, which may move the columns.
KindLayout::Column& KindLayout::Add(const ModPropertyVO& property, const Class* described) {
    Column& column = _columns.emplace_back();
    column.property = &property;
    column.field = described == nullptr ? nullptr : described->FindField(property.name.View());
    column.defaultValue = property.DefaultValue();
    if (property.type != PropertyType::Enum) return column;
    column.numberName = property.name.Str() + "Int";
    const Collection* options = property.arg0.GetCollection();
    for (std::size_t i = 0; options != nullptr && i < options->Count(); ++i)
        column.options.push_back(options->At(i).Text());
    return column;
}

int KindLayout::CountEntries(std::int32_t first, std::int32_t end) const {
    int entries = 0;
    for (std::int32_t i = first; i < end; i = NextAfter(i)) {
        // An enum with options takes a second entry for `numberName`.
        entries += _columns[static_cast<std::size_t>(i)].options.empty() ? 1 : 2;
    }
    return entries;
}

std::int32_t KindLayout::Find(std::string_view name) const {
    const auto found = _byName.find(name);
    return found == _byName.end() ? -1 : found->second;
}

std::int32_t KindLayout::Find(std::string_view name, std::int32_t first, std::int32_t end) const {
    for (std::int32_t number = first; number < end; number = NextAfter(number)) {
        if (_columns[static_cast<std::size_t>(number)].property->name == name) return number;
    }
    return -1;
}

}  // namespace rail
