// Exports a record to Lua. Safe numbers become plain numbers and references become ids. Each enum column also gets its
// zero-based index, under the column's name plus "Int".

#include <algorithm>

#include "base/registry/class.h"
#include "core/bus/cbus.h"
#include "data/framework/ca_base.h"
#include "data/framework/kind_layout.h"
#include "data/framework/mod_vo.h"
#include "engine/lua/environment.h"

namespace rail {

namespace {

using Column = KindLayout::Column;

void SetEntry(engine::LuaTable& table, const Column& column, const Value& value) {
    const String& name = column.property->name;
    switch (column.property->type) {
        case PropertyType::SafeNumber:
            table.Set(name, value.IsNull() ? 0.0 : static_cast<double>(value.Integer()) / 10000);
            return;
        case PropertyType::Factory:
            if (!value.IsNull()) table.Set(name, Convert<FactoryOrder>::Unbox(value).id);
            return;
        case PropertyType::Enum: {
            table.Set(name, value);
            const std::string_view text = value.TextView();
            const auto option = std::ranges::find(column.options, text, &String::View);
            if (!text.empty() && option != column.options.end()) {
                table.Set(column.numberName, static_cast<std::int32_t>(option - column.options.begin()));
            }
            return;
        }
        default: table.Set(name, value);
    }
}

class Exporter {
public:
    Exporter(const engine::LuaEnvironment& scripts, const KindLayout& layout) : _scripts(scripts), _layout(layout) {}

    Shared<engine::LuaTable> Record(const CABase& record) const {
        const auto count = static_cast<std::int32_t>(_layout.Columns().size());
        Shared<engine::LuaTable> table = _scripts.NewTable(0, _layout.EntryCount());
        for (std::int32_t i = 0; i < count; i = _layout.NextAfter(i)) {
            const Column& column = At(i);
            switch (column.property->type) {
                case PropertyType::Array: {
                    const Value items = ValueOf(record, column);
                    if (const Collection* list = items.GetCollection())
                        table->Set(column.property->name, List(i, *list));
                    break;
                }
                case PropertyType::Tree:
                case PropertyType::SysButton:
                case PropertyType::SysLine: break;
                default: SetEntry(*table, column, ValueOf(record, column));
            }
        }
        return table;
    }

private:
    const Column& At(std::int32_t number) const { return _layout.Columns()[static_cast<std::size_t>(number)]; }

    static Value ValueOf(const CABase& record, const Column& column) {
        return column.field != nullptr ? column.field->Get(&record) : record.GetValue(column.property->name);
    }

    Shared<engine::LuaTable> List(std::int32_t list, const Collection& items) const {
        const auto count = static_cast<int>(items.Count());
        Shared<engine::LuaTable> table = _scripts.NewTable(count);
        for (int i = 0; i < count; ++i) table->Set(i + 1, Item(list, items.At(static_cast<std::size_t>(i))));
        return table;
    }

    Shared<engine::LuaTable> Item(std::int32_t list, const Value& item) const {
        const std::int32_t end = At(list).end;
        Shared<engine::LuaTable> table = _scripts.NewTable(0, At(list).entryCount);
        const Collection* map = item.GetCollection();
        for (std::int32_t i = list + 1; i < end; i = _layout.NextAfter(i)) {
            const Column& column = At(i);
            SetEntry(*table, column,
                     map != nullptr            ? map->Find(column.property->name)
                     : column.field != nullptr ? column.field->Get(item.GetObject())
                                               : Value());
        }
        return table;
    }

    const engine::LuaEnvironment& _scripts;
    const KindLayout& _layout;
};

}  // namespace

Shared<engine::LuaTable> CABase::GenerateLuaTable(std::int32_t shownId, bool isRefresh) {
    const engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
    const auto lock = scripts.Lock();
    if (_luaTableCache == nullptr || isRefresh) {
        const Shared<engine::LuaTable> table = Exporter(scripts, modVO->Layout()).Record(*this);
        table->Set("id", shownId);
        _luaTableCache = table;
    }
    return Shared(static_cast<engine::LuaTable*>(_luaTableCache.Get()));
}

Shared<engine::LuaTable> CABase::GenerateLuaTableNotCache(std::int32_t cpyId) {
    Shared<engine::LuaTable> table = GenerateLuaTable(cpyId, true);
    _luaTableCache = nullptr;
    return table;
}

}  // namespace rail
