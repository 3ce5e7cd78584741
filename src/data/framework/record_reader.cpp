/*
 * Stores column values in the object being read and rebuilds trees from a flat list of nodes. A
 * value goes into the column's own field if it has one, otherwise by name into a record or a value
 * map. Defaults of translated columns go through the language pack like values that were read.
 */
#include "data/framework/record_reader.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/util/tree_node_base.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_language_pack.h"

namespace rail {

Value RecordReader::Translated(const Column& column, std::string_view text) const {
    if (_languagePack == nullptr) return text;
    return _languagePack->GetText(column.property->name, text);
}

Value RecordReader::Default(const Column& column) const {
    const PropertyType type = column.property->type;
    const bool isTranslated = type == PropertyType::StringT || type == PropertyType::TextT;
    return isTranslated ? Translated(column, column.defaultValue.TextView()) : column.defaultValue;
}

void RecordReader::Store(const Column& column, Object& target, const Value& value) {
    const String& name = column.property->name;
    if (column.field != nullptr) {
        column.field->Set(&target, value);
    } else if (auto* record = dynamic_cast<CABase*>(&target)) {
        record->SetValue(name, value);
    } else if (auto* map = dynamic_cast<ValueMap*>(&target)) {
        map->items.emplace_back(name, value);
    }
}

void RecordReader::StoreOrder(const Column& column, Object& target, FactoryOrder order) {
    if (column.field != nullptr && column.field->type == &typeOf<FactoryOrder>) {
        std::byte* const place = reinterpret_cast<std::byte*>(&target) + column.field->offset;
        *reinterpret_cast<FactoryOrder*>(place) = std::move(order);
    } else {
        Store(column, target, Convert<FactoryOrder>::Box(order));
    }
}

void TreeBuilder::Open(Shared<TreeNodeBase> node) {
    // The depth counts open nodes, so the 1001st nested node throws before it is linked to its
    // parent.
    if (++_depth > deepest) throw FormatException(Format("a tree is nested more than {0} deep", deepest));
    if (_current != nullptr) {
        _current->childList.push_back(node);
        node->parent = _current;
    } else if (_root != nullptr) {
        // Parent links and `_current` are raw pointers, so a node outside the root needs this
        // owner while its own children are read.
        _discarded.push_back(node);
    }
    if (_root == nullptr) _root = node;
    _current = node.Get();
}

void TreeBuilder::Close() {
    // A surplus close is ignored, which keeps the depth from going below zero.
    if (_current == nullptr) return;
    _current = _current->parent;
    --_depth;
}

}  // namespace rail
