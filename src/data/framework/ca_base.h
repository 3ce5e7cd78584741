#pragma once

#include <cstdint>
#include <string_view>
#include <typeinfo>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"
#include "base/value/value.h"
#include "data/framework/record_class.h"

namespace rail {

namespace engine {
class LuaTable;
}
class FactoryBase;
class ModVO;
class PreloadCollector;

// One row of a factory's table. Its factory makes and keeps it; all others read it.
class CABase : public Object {
public:
    static const RecordClass recordClass;

    String mod;  // the kind's name
    std::int32_t id = 0;
    String idCN;
    bool isInformalData = false;
    OrderedMap<String, Value> extraXml;  // values of columns that the class has no field for
    const ModVO* modVO = nullptr;
    FactoryBase* factory = nullptr;

    // Runs once on every record that was read; for what is computed from other fields.
    virtual void Init() {}
    // Adds what a battle with this record loads beforehand.
    virtual void GetBattleResPath(PreloadCollector& preload);

    // By name, for readers and scripts. An unknown name goes to `extraXml`, where the first value stays.
    virtual void SetValue(std::string_view fieldName, const Value& value);
    virtual Value GetValue(std::string_view fieldName) const;
    // From text, converted as the column's type asks.
    virtual void SetValueCompatible(std::string_view fieldName, const String& text, bool throwOnUndefined);

    String DebugName() const;                                         // "[name(id)]"
    [[noreturn]] void ThrowNotA(const std::type_info& wanted) const;  // names the table, the id and both classes

    // The record as scripts read it, kept for the next call; `shownId` may be that of a copy.
    Shared<engine::LuaTable> GenerateLuaTable(std::int32_t shownId, bool isRefresh);
    Shared<engine::LuaTable> GenerateLuaTableNotCache(std::int32_t cpyId);

private:
    Shared<Object> _luaTableCache;
};

}  // namespace rail
