/*
 * Fills a record from one XML row, guided by the kind's columns and not by the row's elements, so
 * that columns without an element get their defaults. Read matches elements to columns by name,
 * then ReadColumn picks a reader by type. Lists and trees call ReadColumn again for the columns
 * nested in them. All text is read through `_buffer`, so a view of it must be used before the next
 * element is read.
 */
#include "data/framework/xml_record_reader.h"

#include <vector>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/number_text.h"
#include "core/util/tree_node_base.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_order.h"

namespace rail {

namespace {

constexpr std::string_view itemName = "_item";

}  // namespace

void XmlRecordReader::Read(XmlElement row, CABase& record) {
    std::vector<XmlElement> elements(_layout.Columns().size());
    for (XmlElement child = row.FirstChild(); child; child = child.Next()) {
        const std::int32_t number = _layout.Find(child.Name());
        // The first element of a name wins. Repeated elements and names without a column are
        // ignored.
        if (number >= 0 && !elements[static_cast<std::size_t>(number)])
            elements[static_cast<std::size_t>(number)] = child;
    }
    for (std::int32_t i = 0; i < static_cast<std::int32_t>(elements.size()); i = _layout.NextAfter(i)) {
        const std::string_view name = ColumnAt(i).property->name.View();
        if (name.empty() || name == "id" || name == "idCN") continue;
        // Columns can share a name. They all read the element that is stored under the first of
        // them.
        ReadColumn(i, elements[static_cast<std::size_t>(ColumnAt(i).firstOfName)], record);
    }
}

void XmlRecordReader::ReadColumn(std::int32_t number, XmlElement element, Object& target) try {
    const Column& column = ColumnAt(number);
    switch (column.property->type) {
        case PropertyType::Factory: {
            const std::string_view text = element.InnerText(_buffer);
            // Empty text gives an empty order and doesn't reach Parse. The column's default plays
            // no part here.
            StoreOrder(column, target, text.empty() ? FactoryOrder() : FactoryOrder(Parse<std::int32_t>(text)));
            return;
        }
        case PropertyType::Array: return Store(column, target, ReadList(number, element));
        case PropertyType::Tree: return Store(column, target, ReadTree(number, element));
        default: return Store(column, target, ReadValue(column, element));
    }
} catch (Exception& error) {
    // Each level of the recursion adds its column's name as the error passes through, so a fault
    // within a list names the inner column first, then the list.
    error.AddPlace(ColumnAt(number).property->name);
    throw;
}

Value XmlRecordReader::ReadValue(const Column& column, XmlElement element) {
    // A missing element gives the default, translated if the type requires it. An empty element
    // also gives the default for numbers and booleans, but for strings it counts as an empty text.
    if (!element) return Default(column);
    const std::string_view text = element.InnerText(_buffer);
    switch (column.property->type) {
        case PropertyType::Int: return text.empty() ? column.defaultValue : Value(Parse<std::int32_t>(text));
        case PropertyType::Double: return text.empty() ? column.defaultValue : Value(Parse<double>(text));
        case PropertyType::SafeNumber:
        case PropertyType::Long: return text.empty() ? column.defaultValue : Value(Parse<std::int64_t>(text));
        case PropertyType::Bool: return text.empty() ? column.defaultValue : Value(Parse<bool>(text));
        case PropertyType::StringT:
        case PropertyType::TextT: return Translated(column, text);
        case PropertyType::SysButton:
        case PropertyType::SysLine:
        case PropertyType::Array_Item_VO: return {};
        default: return text;
    }
}

Shared<RecordArray> XmlRecordReader::ReadList(std::int32_t list, XmlElement element) {
    const Column& column = ColumnAt(list);
    std::vector<XmlElement> items;
    for (XmlElement item = element.FirstChild(); item; item = item.Next()) {
        // The items are collected first because the array is created at its full size.
        if (item.Name() == itemName) items.push_back(item);
    }
    auto array = MakeShared<RecordArray>(ItemClassOf(column), items.size());
    for (std::size_t i = 0; i < items.size(); ++i) {
        // The columns of a list follow it directly: if the list is column 4 and its `end` is 7,
        // its items have columns 5 and 6.
        for (std::int32_t number = list + 1; number < column.end; number = _layout.NextAfter(number)) {
            const String& name = ColumnAt(number).property->name;
            // A missing child is passed on too, so that ReadColumn stores the column's default in
            // the item.
            if (!name.IsNullOrEmpty()) ReadColumn(number, items[i].Child(name.View()), *array->Item(i));
        }
    }
    return array;
}

Shared<TreeNodeBase> XmlRecordReader::ReadTree(std::int32_t tree, XmlElement element) {
    const Column& column = ColumnAt(tree);
    TreeBuilder nodes;
    for (XmlElement item = element.FirstChild(); item; item = item.Next()) {
        if (item.Name() != itemName) continue;
        // An item without content ends the innermost open node. The items A, B, empty, C make a
        // node A with the children B and C.
        if (!item.HasContent()) {
            nodes.Close();
            continue;
        }
        auto node =
            Shared<TreeNodeBase>::Adopt(static_cast<TreeNodeBase*>(column.property->itemClass->make(nullptr, nullptr)));
        for (std::int32_t number = tree + 1; number < column.end; number = _layout.NextAfter(number)) {
            // Unlike in lists, absent children are skipped, so the node keeps the values it was
            // made with.
            if (const XmlElement child = item.Child(ColumnAt(number).property->name.View()))
                ReadColumn(number, child, *node);
        }
        nodes.Open(node);
    }
    return nodes.Root();
}

}  // namespace rail
