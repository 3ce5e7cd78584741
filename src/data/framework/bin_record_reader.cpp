/*
 * Fills a record from its stored properties, matching them by name to the columns of the layout.
 * ReadColumns runs in two passes: it passes each stored property with a matching column to
 * ReadColumn, then may give defaults to columns that had none. ReadColumn converts one value and
 * stores it; for lists and trees it calls ReadList or ReadTree, which call ReadColumns again for
 * each item with the range of nested columns. Every property and item has a size prefix and gets
 * its own reader, so one that is skipped or partly read doesn't shift what follows.
 */
#include "data/framework/bin_record_reader.h"

#include <vector>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/util/tree_node_base.h"
#include "data/files/table_sections.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_order.h"

namespace rail {

namespace {

// Returns a reader over a nested section and skips it in the outer reader.
ByteReader TakeSection(ByteReader& reader) {
    const auto size = reader.Read<std::int32_t>();
    // Has to precede the cast, which would turn a negative size into a huge one.
    if (size < 0) throw FormatException(Format("a section of {0} bytes at {1}", size, reader.Position()));
    return reader.TakePart(static_cast<std::size_t>(size));
}

}  // namespace

void BinRecordReader::Read(ByteReader properties, std::int32_t count, CABase& record) {
    // Skip idCN, id and mod. A kind that a script adds late lacks them, and may have fewer than three columns.
    const auto end = static_cast<std::int32_t>(_layout.Columns().size());
    const bool hasCommonColumns = end >= 3 && ColumnAt(0).property->name == "idCN";
    // A layout of 8 columns gives the range 3 to 8, or 0 to 8 without the common columns. Stored
    // properties of the three skipped columns are ignored too, as their numbers lie below the
    // range.
    const Range columns{.first = hasCommonColumns ? 3 : 0, .end = end};
    ReadColumns(properties, count, columns, Missing::UseDefaults, record);
}

std::int32_t BinRecordReader::FindColumn(std::string_view key, Range columns) const {
    const bool isRecord = columns.end == static_cast<std::int32_t>(_layout.Columns().size());
    return isRecord ? _layout.Find(key) : _layout.Find(key, columns.first, columns.end);
}

// Takes `count` properties from the reader, in whatever order they were stored. If a column is
// stored twice, both values are stored in turn.
void BinRecordReader::ReadColumns(ByteReader& properties, std::int32_t count, Range columns, Missing missing,
                                  Object& target) {
    // Indexed from the start of the range: in the range 3 to 8, column 5 has index 2.
    std::vector<bool> isSet(static_cast<std::size_t>(columns.end - columns.first));
    for (std::int32_t i = 0; i < count; ++i) {
        ByteReader property = TakeSection(properties);
        const String key = _file.GetStringFromPool(property.Read<std::int32_t>());
        const auto storedType = property.Read<std::uint8_t>();
        const std::int32_t number = FindColumn(key, columns);
        if (number < columns.first) continue;
        ReadColumn(number, storedType, property, target);
        isSet[static_cast<std::size_t>(number - columns.first)] = true;
    }
    if (missing == Missing::LeaveUnchanged) return;
    for (std::int32_t number = columns.first; number < columns.end; number = _layout.NextAfter(number)) {
        const Column& column = ColumnAt(number);
        const std::int32_t first = column.firstOfName - columns.first;
        // Columns can share a name, and the flag of the first one counts for all of them. If that
        // one lies before the range, there is no flag to look up.
        if (first < 0 || isSet[static_cast<std::size_t>(first)] || column.property->name.IsNullOrEmpty()) continue;
        switch (column.property->type) {
            case PropertyType::Factory: StoreDefaultOrder(column, target); break;
            // The target gets a new empty array of its own, not a shared one.
            case PropertyType::Array: Store(column, target, MakeShared<RecordArray>(ItemClassOf(column), 0)); break;
            default: Store(column, target, Default(column));
        }
    }
}

void BinRecordReader::ReadColumn(std::int32_t number, std::uint8_t storedType, ByteReader& reader, Object& target) {
    const Column& column = ColumnAt(number);
    const PropertyType type = column.property->type;
    // Must come before the calls of KindOfProperty, which can throw for types above Long. The
    // stored value stays unread.
    if (type > PropertyType::Long) return Store(column, target, Default(column));
    const SectionValue stored = KindOfProperty(storedType);
    // Compares storage types, not property types: a stored Int fits a Factory column, as both are
    // Int32, but not a Double column.
    if (stored != KindOfProperty(static_cast<std::uint8_t>(type))) {
        throw InvalidCastException(Format("the column {0} is stored as type {1} instead of {2}", column.property->name,
                                          storedType, static_cast<std::int32_t>(type)));
    }
    switch (stored) {
        case SectionValue::Int32: {
            const auto value = reader.Read<std::int32_t>();
            if (type == PropertyType::Factory) return StoreOrder(column, target, FactoryOrder(value));
            return Store(column, target, value);
        }
        case SectionValue::Int64: return Store(column, target, reader.Read<std::int64_t>());
        case SectionValue::Double: return Store(column, target, reader.Read<double>());
        case SectionValue::Bool: return Store(column, target, reader.Read<std::uint8_t>() != 0);
        case SectionValue::Section:
            if (type == PropertyType::Tree) return Store(column, target, ReadTree(number, TakeSection(reader)));
            return Store(column, target, ReadList(number, TakeSection(reader)));
        default: break;
    }
    // The remaining storage type is the string pool offset, as KindOfProperty returns no others.
    const String text = _file.GetStringFromPool(reader.Read<std::int32_t>());
    const bool isTranslated = type == PropertyType::StringT || type == PropertyType::TextT;
    Store(column, target, isTranslated ? Translated(column, text) : Value(text));
}

Shared<RecordArray> BinRecordReader::ReadList(std::int32_t list, ByteReader items) {
    const Column& column = ColumnAt(list);
    items.Read<std::uint8_t>();  // the item type, already known from the column
    const auto count = items.Read<std::int32_t>();
    // Each item needs at least its 4-byte size, so 40 remaining bytes hold at most 10 items.
    // Checking first keeps a wrong count from causing a huge allocation.
    if (count < 0 || static_cast<std::size_t>(count) > items.Left() / sizeof(std::int32_t)) {
        throw EndOfDataException(Format("{0} has {1} items in {2} bytes", column.property->name, count, items.Left()));
    }
    auto array = MakeShared<RecordArray>(ItemClassOf(column), static_cast<std::size_t>(count));
    for (std::int32_t i = 0; i < count; ++i) {
        ByteReader item = TakeSection(items);
        const auto properties = item.Read<std::int32_t>();
        // The nested columns directly follow the list's own: for a list at column 4 with end 7,
        // they are 5 and 6. An item without properties gets defaults for them.
        ReadColumns(item, properties, {.first = list + 1, .end = column.end}, Missing::UseDefaults,
                    *array->Item(static_cast<std::size_t>(i)));
    }
    return array;
}

// A tree is stored as a flat sequence: an item with properties opens a node, and one without
// closes a node. The order of the items therefore carries the structure.
Shared<TreeNodeBase> BinRecordReader::ReadTree(std::int32_t tree, ByteReader items) {
    const Column& column = ColumnAt(tree);
    items.Read<std::uint8_t>();
    const auto count = items.Read<std::int32_t>();
    TreeBuilder nodes;
    for (std::int32_t i = 0; i < count; ++i) {
        ByteReader item = TakeSection(items);
        const auto properties = item.Read<std::int32_t>();
        if (properties == 0) {
            nodes.Close();
            continue;
        }
        // The cast is unchecked, so the item class of a tree column must derive from TreeNodeBase.
        auto node =
            Shared<TreeNodeBase>::Adopt(static_cast<TreeNodeBase*>(column.property->itemClass->make(nullptr, nullptr)));
        // Columns that aren't stored keep the values the new node was created with, unlike in
        // lists.
        ReadColumns(item, properties, {.first = tree + 1, .end = column.end}, Missing::LeaveUnchanged, *node);
        nodes.Open(node);
    }
    return nodes.Root();
}

}  // namespace rail
