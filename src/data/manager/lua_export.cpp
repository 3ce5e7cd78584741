// Exports records as Lua tables.

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/time/jobs.h"

namespace rail {

using engine::LuaEnvironment;
using engine::LuaTable;

namespace {

// Each table is built under the interpreter's lock, so several threads can export at once.
Shared<LuaTable> ExportAll(const LuaEnvironment& scripts, FactoryBase& factory) {
    const Shared<FactoryData> data = factory.GetFactoryData();  // keeps it alive if an editor replaces it
    const Shared<LuaTable> table = scripts.NewTable(0, static_cast<int>(data->dataDic.Size()));
    for (const auto& [id, row] : data->dataDic) {
        if (CABase* record = factory.GetCA(id, false)) table->Set(id, record->GenerateLuaTable(id, false));
    }
    return table;
}

Shared<LuaTable> GlobalTable(const LuaEnvironment& scripts, std::string_view name) {
    const auto table = scripts.Global()->Get<Shared<LuaTable>>(name);
    if (table == nullptr) throw MissingKeyException("the scripts have no global table " + std::string(name));
    return table;
}

}  // namespace

void DataManager::CacheCAToLua(std::int32_t id, bool isRefresh) {
    HOT_PATCH(DataManager, CacheCAToLua, id, isRefresh);
    FactoryBase* factory = _cbus->GetFactory(GetFactoryNameById(id));
    CABase* record = factory->GetCA(id, isRefresh);
    if (record == nullptr) return;
    GlobalTable(_cbus->luaEnv(), "_dataCache")->Set(id, record->GenerateLuaTable(id, isRefresh));
}

void DataManager::CacheFactory(const String& factoryName) {
    HOT_PATCH(DataManager, CacheFactory, factoryName);
    const LuaEnvironment& scripts = _cbus->luaEnv();
    GlobalTable(scripts, "_dataCache")->Set(factoryName.View(), ExportAll(scripts, *_cbus->GetFactory(factoryName)));
}

void DataManager::CreateLuaData(const std::function<void()>& afterLoaded) {
    HOT_PATCH(DataManager, CreateLuaData, afterLoaded);
    // Waiting instead would deadlock: a calling script holds the lock that the jobs need.
    if (luaFactoryDataNumLoaded < luaFactoryDataNumMax) {
        throw InvalidOperationException("CreateLuaData was called while the last export is still running");
    }
    const LuaEnvironment& scripts = _cbus->luaEnv();
    const Shared<LuaTable> tables = scripts.NewTable();
    scripts.Global()->Set("_data", tables);
    luaFactoryDataNumMax = 0;
    luaFactoryDataNumLoaded = 0;
    for (const auto& [factoryName, data] : _factoryDataDic) GenerateLuaFactoryAsync(factoryName, *tables);
    if (afterLoaded) afterLoaded();
}

void DataManager::GenerateLuaFactory(const String& factoryName, LuaTable& table) {
    HOT_PATCH(DataManager, GenerateLuaFactory, factoryName, table);
    table.Set(factoryName.View(), ExportAll(_cbus->luaEnv(), *_cbus->GetFactory(factoryName)));
    ++luaFactoryDataNumMax;
    ++luaFactoryDataNumLoaded;
}

void DataManager::GenerateLuaFactoryAsync(const String& factoryName, LuaTable& table) {
    FactoryBase* factory = _cbus->GetFactory(factoryName);
    factory->GetFactoryData();  // load it now: worker threads can't
    const LuaEnvironment& scripts = _cbus->luaEnv();
    ++luaFactoryDataNumMax;
    engine::Jobs::Get().Run([this, &scripts, all = Shared<LuaTable>(&table), factory, key = factoryName]() mutable {
        try {
            all->Set(key.View(), ExportAll(scripts, *factory));
        } catch (const Exception& error) {
            engine::Log::Exception(
                Exception(error.Kind(), key.Str() + " isn't exported to the scripts: " + error.Message()));
        }
        all = nullptr;              // release before the interpreter can shut down
        ++luaFactoryDataNumLoaded;  // also on failure, or the waiter would hang
        luaFactoryDataNumLoaded.notify_all();
    });
}

void DataManager::FinishLuaData() const {
    HOT_PATCH(DataManager, FinishLuaData);
    for (std::int32_t done = luaFactoryDataNumLoaded; done < luaFactoryDataNumMax; done = luaFactoryDataNumLoaded) {
        luaFactoryDataNumLoaded.wait(done);
    }
}

}  // namespace rail
