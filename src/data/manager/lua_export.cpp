// Exports records as Lua tables.

#include <chrono>
#include <mutex>
#include <thread>
#include <vector>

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

using ScriptLock = std::unique_lock<std::recursive_mutex>;

Shared<LuaTable> NewTable(const LuaEnvironment& scripts, FactoryBase& factory) {
    // Records are keyed by id and not by position, so the room goes to the hash part and none to
    // the array part, which spares the table from growing as it is filled.
    return scripts.NewTable(0, static_cast<int>(factory.GetFactoryData()->dataDic.Size()));
}

Shared<LuaTable> Export(const LuaEnvironment& scripts, FactoryBase& factory) {
    Shared<LuaTable> table = NewTable(scripts, factory);
    const Shared<FactoryData> data = factory.GetFactoryData();  // keeps it alive if an editor replaces it
    for (const auto& [id, row] : data->dataDic) {
        if (CABase* record = factory.GetCA(id)) table->Set(id, record->GenerateLuaTable(id));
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
    // Single records stand in _dataCache directly under their id, while CacheFactory puts a whole
    // factory there under its name.
    GlobalTable(_cbus->luaEnv(), "_dataCache")->Set(id, record->GenerateLuaTable(id, isRefresh));
}

void DataManager::CacheFactory(const String& factoryName) {
    HOT_PATCH(DataManager, CacheFactory, factoryName);
    const LuaEnvironment& scripts = _cbus->luaEnv();
    GlobalTable(scripts, "_dataCache")->Set(factoryName.View(), Export(scripts, *_cbus->GetFactory(factoryName)));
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
    // Runs once the jobs are queued, not when they are done. To learn that, compare
    // luaFactoryDataNumLoaded with luaFactoryDataNumMax, which has its final value only after the
    // loop.
    if (afterLoaded) afterLoaded();
}

void DataManager::GenerateLuaFactory(const String& factoryName, LuaTable& table) {
    HOT_PATCH(DataManager, GenerateLuaFactory, factoryName, table);
    table.Set(factoryName.View(), Export(_cbus->luaEnv(), *_cbus->GetFactory(factoryName)));
    ++luaFactoryDataNumMax;
    ++luaFactoryDataNumLoaded;
}

// The export of one factory into a Lua table. It takes the interpreter's lock anew for each record.
struct DataManager::LuaExport {
    // Returns false while a script holds the lock.
    bool Advance() {
        for (; next < ids.size(); ++next) {
            // Fetched before taking the lock, so that scripts aren't held up by it. After a
            // refused lock, the next call starts again with this id, since `next` hasn't moved.
            CABase* record = factory->GetCA(ids[next]);
            const ScriptLock lock(*mutex, std::try_to_lock);
            if (!lock) return false;
            if (record != nullptr) records->Set(ids[next], record->GenerateLuaTable(ids[next]));
        }
        const ScriptLock lock(*mutex, std::try_to_lock);
        // The table is hung into `all` only when it is filled, so scripts don't see a part of it.
        // If this lock is refused, the next call skips the loop and only tries this again.
        if (lock) all->Set(name.View(), records);
        return lock.owns_lock();
    }

    FactoryBase* factory;
    String name;
    std::recursive_mutex* mutex;
    Shared<LuaTable> all, records;
    // Copied on the calling thread, so that the jobs don't walk the factory's table while it could
    // be replaced.
    std::vector<std::int32_t> ids;
    std::size_t next = 0;
};

void DataManager::GenerateLuaFactoryAsync(const String& factoryName, LuaTable& table) {
    FactoryBase* factory = _cbus->GetFactory(factoryName);
    const LuaEnvironment& scripts = _cbus->luaEnv();
    const auto work = std::make_shared<LuaExport>(
        LuaExport{.factory = factory,
                  .name = factoryName,
                  .mutex = scripts.Lock().mutex(),
                  .all = Shared<LuaTable>(&table),
                  .records = NewTable(scripts, *factory),  // also loads the data, which worker threads can't
                  .ids = {}});
    for (const auto& [id, row] : factory->GetFactoryData()->dataDic) work->ids.push_back(id);
    // Raised before the job is queued: a fast worker could otherwise count as loaded what isn't
    // yet announced, and StopLuaExport could return too early.
    ++luaFactoryDataNumMax;
    engine::Jobs::Get().Run([this, work] { ContinueLuaExport(work); });
}

// One turn of an export. A turn that couldn't get the lock queues a further one and returns
// without counting. Success, a caught failure and a stop reach the end, where the export is
// counted once.
void DataManager::ContinueLuaExport(const std::shared_ptr<LuaExport>& work) {
    try {
        if (!_isLuaExportStopped && !work->Advance()) {
            // The script may be waiting for another job, so this one goes to the end of the queue.
            std::this_thread::sleep_for(std::chrono::microseconds(50));
            return engine::Jobs::Get().Run([this, work] { ContinueLuaExport(work); });
        }
    } catch (const Exception& error) {
        engine::Log::Exception(
            Exception(error.Kind(), work->name.Str() + " isn't exported to the scripts: " + error.Message()));
    }
    work->all = work->records = nullptr;  // release before the interpreter can shut down
    ++luaFactoryDataNumLoaded;            // also on failure, or the waiter would hang
    luaFactoryDataNumLoaded.notify_all();
}

void DataManager::StopLuaExport() {
    HOT_PATCH(DataManager, StopLuaExport);
    // Set before waiting, so that queued jobs finish without needing the lock, even if the caller
    // holds it. The flag isn't cleared again, so a later asynchronous export is counted but writes
    // nothing.
    _isLuaExportStopped = true;
    // `wait` returns at once if the number already differs from `done`, so a job that ends between
    // the reading and the waiting isn't missed.
    for (std::int32_t done = luaFactoryDataNumLoaded; done < luaFactoryDataNumMax; done = luaFactoryDataNumLoaded) {
        luaFactoryDataNumLoaded.wait(done);
    }
}

}  // namespace rail
