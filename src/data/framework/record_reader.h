#pragma once

#include <string_view>

#include "core/util/tree_node_base.h"
#include "data/framework/factory_order.h"
#include "data/framework/kind_layout.h"
#include "data/framework/record_list.h"

namespace rail {

class CABase;
class FactoryLanguagePack;

// What the readers of both table forms share: they fill records of one kind column by column.
class RecordReader {
protected:
    using Column = KindLayout::Column;
    enum class Missing : std::uint8_t { GetDefaults, StayAsTheyAre };  // what becomes of columns without a value

    RecordReader(const ModVO& mod, const FactoryLanguagePack* languagePack)
        : _layout(mod.Layout()), _languagePack(languagePack) {}

    const Column& ColumnAt(std::int32_t number) const { return _layout.Columns()[static_cast<std::size_t>(number)]; }
    Value Translated(const Column& column, std::string_view text) const;
    // What a record without the column gets.
    Value Default(const Column& column) const;
    static const RecordClass& ItemClassOf(const Column& list) {
        return list.property->itemClass == nullptr ? valueMapClass : *list.property->itemClass;
    }
    static void Store(const Column& column, Object& target, const Value& value);
    static void StoreOrder(const Column& column, Object& target, FactoryOrder order);
    static void StoreDefaultOrder(const Column& column, Object& target) {
        if (column.field == nullptr) StoreOrder(column, target, {});  // fields start as that
    }

    const KindLayout& _layout;
    const FactoryLanguagePack* _languagePack;
};

// Links the nodes of a tree, which stand in one row, each before its children. A node without content
// closes the one opened last; what comes behind the end of the root is read and dropped.
class TreeBuilder {
public:
    void Open(Shared<TreeNodeBase> node);
    void Close();
    Shared<TreeNodeBase> Root() const { return _root; }

private:
    static constexpr int deepest = 1000;  // the game walks trees by calls

    int _depth = 0;
    Shared<TreeNodeBase> _root;
    std::vector<Shared<TreeNodeBase>> _strays;
    TreeNodeBase* _current = nullptr;
};

}  // namespace rail
