/*
 * Unpacks a script's batch of factory names and column lists and registers each column with the
 * factory named just before its list. The command walks the pairs and hands one column table at a
 * time to RegisterProperty, which fills in defaults for several of the fields.
 */
#include "core/lua/lua_commands.h"

#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/lua/value.h"

namespace rail {

using engine::LuaTable;

namespace {

// A column without a type is registered as String, and a missing pythonType is passed as -1.
void RegisterProperty(FactoryBase& factory, const LuaTable& column) {
    factory.RegPropertyOutside(column.GetOr<String>("mod", ""), column.GetOr<String>("name", ""),
                               column.GetOr<String>("type", "String"), column.GetOr<String>("des", ""),
                               {.arg0 = column.Get("arg0"),
                                .arg1 = column.Get("arg1"),
                                .isDarken = column.GetOr<bool>("isDarken", false),
                                .pythonName = column.Get<String>("pythonName"),
                                .pythonType = column.GetOr<std::int32_t>("pythonType", -1),
                                .arrayDetailArgs = column.Get<String>("detail"),
                                .pythondicIgnore = column.GetOr<bool>("pyIgnore", false)});
}

}  // namespace

void LuaCommands::FactoryRegisterBatchCommand(const String&, const Value& args) {
    const auto batch = Convert<Shared<LuaTable>>::Unbox(args);
    const std::int64_t length = batch->Length();  // excludes index 0
    // Two pairs fill indexes 0 to 3 and give a length of 3, so i takes 0 and 2, and i + 1 ends on
    // the last entry.
    for (std::int64_t i = 0; i < length; i += 2) {
        FactoryBase& factory = *CBus::Instance().GetFactory(batch->Get<String>(i));
        batch->Get<Shared<LuaTable>>(i + 1)->EachItem(
            [&](const Value& column) { RegisterProperty(factory, *Convert<Shared<LuaTable>>::Unbox(column)); });
    }
}

}  // namespace rail
