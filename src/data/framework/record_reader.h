#pragma once

#include <string_view>

#include "core/util/tree_node_base.h"
#include "data/framework/factory_order.h"
#include "data/framework/kind_layout.h"
#include "data/framework/record_list.h"

namespace rail {

class CABase;
class FactoryLanguagePack;

// The base of the XML and binary readers, which fill records of one kind column by column.
class RecordReader {
protected:
    using Column = KindLayout::Column;
    enum class Missing : std::uint8_t { UseDefaults, LeaveUnchanged };  // how to treat columns without a value

    RecordReader(const ModVO& mod, const FactoryLanguagePack* languagePack)
        : _layout(mod.Layout()), _languagePack(languagePack) {}

    const Column& ColumnAt(std::int32_t number) const { return _layout.Columns()[static_cast<std::size_t>(number)]; }
    Value Translated(const Column& column, std::string_view text) const;
    // The value for a record that lacks the column.
    Value Default(const Column& column) const;
    static const RecordClass& ItemClassOf(const Column& list) {
        return list.property->itemClass == nullptr ? valueMapClass : *list.property->itemClass;
    }
    static void Store(const Column& column, Object& target, const Value& value);
    static void StoreOrder(const Column& column, Object& target, FactoryOrder order);
    static void StoreDefaultOrder(const Column& column, Object& target) {
        if (column.field == nullptr) StoreOrder(column, target, {});  // a field already has this value
    }

    const KindLayout& _layout;
    const FactoryLanguagePack* _languagePack;
};

// Builds a tree from nodes listed in pre-order. An empty node closes the innermost open one. Anything after the end of
// the root is read and discarded.
class TreeBuilder {
public:
    void Open(Shared<TreeNodeBase> node);
    void Close();
    Shared<TreeNodeBase> Root() const { return _root; }

private:
    static constexpr int deepest = 1000;  // the game traverses trees recursively

    int _depth = 0;
    Shared<TreeNodeBase> _root;
    std::vector<Shared<TreeNodeBase>> _discarded;
    TreeNodeBase* _current = nullptr;
};

}  // namespace rail
