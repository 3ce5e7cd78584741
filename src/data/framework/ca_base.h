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

// A record: one row of a factory's table. Owned by the factory and read-only for everyone else.
class CABase : public Object {
public:
    static const RecordClass recordClass;

    String mod;  // the name of its kind
    std::int32_t id = 0;
    String idCN;
    bool isInformalData = false;
    OrderedMap<String, Value> extraXml;  // columns that have no matching field
    const ModVO* modVO = nullptr;
    FactoryBase* factory = nullptr;

    // Called once after the record is read, to compute derived fields.
    virtual void Init() {}
    // Adds the resources that a battle must preload for this record.
    virtual void GetBattleResPath(PreloadCollector& preload);

    // Access by name, for readers and scripts. Unknown names go to `extraXml`, where the first value wins.
    virtual void SetValue(std::string_view fieldName, const Value& value);
    virtual Value GetValue(std::string_view fieldName) const;
    // Parses the string according to the column's type.
    virtual void SetValueCompatible(std::string_view fieldName, const String& text, bool throwOnUndefined);

    String DebugName() const;                                         // "[name(id)]"
    [[noreturn]] void ThrowNotA(const std::type_info& wanted) const;  // names the table, the id and both classes

    // Returns the record as a Lua table, which is cached. `shownId` may be the id of a copy.
    Shared<engine::LuaTable> GenerateLuaTable(std::int32_t shownId, bool isRefresh = false);
    Shared<engine::LuaTable> GenerateLuaTableNotCache(std::int32_t cpyId);

private:
    Shared<Object> _luaTableCache;
};

}  // namespace rail
