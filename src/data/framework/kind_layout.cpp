#include "data/framework/kind_layout.h"

#include "base/error/exception.h"
#include "base/registry/class.h"

namespace rail {

namespace {

const Class* ItemClassOf(const ModPropertyVO& list) {
    return list.itemClass == nullptr ? nullptr : list.itemClass->slot->described;
}

}  // namespace

KindLayout::KindLayout(const ModVO& mod) {
    const auto count = static_cast<std::int32_t>(mod.propertyList.size());
    const Class* described = mod.caType->slot->described;
    for (std::int32_t i = 0; i < count; ++i) {
        const ModPropertyVO& property = *mod.propertyList[static_cast<std::size_t>(i)];
        Column& column =
            _columns.emplace_back(Column{.property = &property, .field = described->FindField(property.name.View())});
        column.defaultValue = property.DefaultValue();
        if (!property.name.IsNullOrEmpty()) _byName.try_emplace(property.name.View(), i);
        if (!property.IsList()) continue;

        column.end = mod.FindArrayEnd(i, count);
        if (column.end < 0) {
            throw InvalidOperationException("list " + property.name.Str() + " of kind " + mod.name.Str() +
                                            " isn't closed by a column \"end\"");
        }
        const Class* itemClass = ItemClassOf(property);
        const std::int32_t end = column.end;  // the list moves as its items join it
        while (++i <= end) {
            const ModPropertyVO& item = *mod.propertyList[static_cast<std::size_t>(i)];
            const Field* field = itemClass == nullptr ? nullptr : itemClass->FindField(item.name.View());
            _columns.push_back({.property = &item, .field = field, .defaultValue = item.DefaultValue()});
            if (!item.IsList()) continue;
            _columns.back().end = end;  // a list within the items: one "end" closes both
            itemClass = ItemClassOf(item);
        }
        --i;
    }
}

std::int32_t KindLayout::Find(std::string_view name) const {
    const auto found = _byName.find(name);
    return found == _byName.end() ? -1 : found->second;
}

}  // namespace rail
