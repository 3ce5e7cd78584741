#include "data/framework/property_map_reader.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/util/tree_node_base.h"
#include "data/files/binary_section.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_order.h"
#include "script/dynamic/dynamic_dictionary.h"

namespace rail {

namespace {

BinarySection* SectionIn(const Value& value) { return dynamic_cast<BinarySection*>(value.GetObject()); }

}  // namespace

void PropertyMapReader::Read(const Collection& properties, CABase& record) {
    ReadColumns(properties, 0, static_cast<std::int32_t>(_layout.Columns().size()), Missing::UseDefaults, record);
}

void PropertyMapReader::ReadColumns(const Collection& properties, std::int32_t first, std::int32_t end, Missing missing,
                                    Object& target) {
    for (std::int32_t number = first; number < end; number = _layout.NextAfter(number)) {
        const Column& column = ColumnAt(number);
        if (column.property->name.IsNullOrEmpty()) continue;
        if (BinarySection* property = SectionIn(properties.Find(column.property->name))) {
            ReadColumn(number, *property, target);
        } else if (missing == Missing::UseDefaults) {
            StoreMissing(column, target);
        }
    }
}

void PropertyMapReader::ReadColumn(std::int32_t number, BinarySection& property, Object& target) {
    const Column& column = ColumnAt(number);
    const Value& value = property.GetValue("value");
    switch (column.property->type) {
        case PropertyType::Factory: return StoreOrder(column, target, FactoryOrder(ToNumber<std::int32_t>(value)));
        case PropertyType::StringT:
        case PropertyType::TextT: return Store(column, target, Translated(column, value.TextView()));
        case PropertyType::Array:
        case PropertyType::Tree: {
            BinarySection* items = SectionIn(value);
            if (items == nullptr)
                throw InvalidCastException(Format("{0} is not stored as a list", column.property->name));
            if (column.property->type == PropertyType::Tree) return Store(column, target, ReadTree(number, *items));
            return Store(column, target, ReadList(number, *items));
        }
        case PropertyType::SysButton:
        case PropertyType::SysLine:
        case PropertyType::Array_Item_VO: return Store(column, target, Default(column));
        default: return Store(column, target, value);
    }
}

void PropertyMapReader::StoreMissing(const Column& column, Object& target) const {
    switch (column.property->type) {
        case PropertyType::Factory: return StoreOrder(column, target, FactoryOrder(0));
        case PropertyType::Array: return Store(column, target, MakeShared<RecordArray>(ItemClassOf(column), 0));
        default: return Store(column, target, Default(column));
    }
}

Shared<RecordArray> PropertyMapReader::ReadList(std::int32_t list, BinarySection& stored) {
    const Column& column = ColumnAt(list);
    const std::span<const Value> items = stored.GetList("items");
    auto array = MakeShared<RecordArray>(ItemClassOf(column), items.size());
    for (std::size_t i = 0; i < items.size(); ++i) {
        const auto properties = SectionIn(items[i])->GenerateDictionary("key");
        ReadColumns(*properties, list + 1, column.end, Missing::UseDefaults, *array->Item(i));
    }
    return array;
}

Shared<TreeNodeBase> PropertyMapReader::ReadTree(std::int32_t tree, BinarySection& stored) {
    const Column& column = ColumnAt(tree);
    TreeBuilder nodes;
    for (const Value& item : stored.GetList("items")) {
        const auto properties = SectionIn(item)->GenerateDictionary("key");
        if (properties->Count() == 0) {
            nodes.Close();
            continue;
        }
        auto node =
            Shared<TreeNodeBase>::Adopt(static_cast<TreeNodeBase*>(column.property->itemClass->make(nullptr, nullptr)));
        ReadColumns(*properties, tree + 1, column.end, Missing::LeaveUnchanged, *node);
        nodes.Open(node);
    }
    return nodes.Root();
}

}  // namespace rail
