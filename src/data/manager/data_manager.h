#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <unordered_map>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "data/framework/factory_setting.h"
#include "data/framework/manager_base.h"
#include "data/manager/factory_data.h"

namespace rail {

// Reads the table files, each once, when its factory first needs a record; knows which factory an id
// belongs to.
class DataManager : public ManagerBase {
public:
    void Init() override;
    void Clear() override;

    // Loading. With the cache on, a table that is there stays.
    void Load(std::span<const String> loadingList, bool useCache);
    void loadSingleFactoryXML(const String& factoryName, bool useCache);
    void loadSingleFactoryBIN(const String& factoryName, bool useCache);  // falls back to the XML file
    bool HasData(std::span<const String> loadingList) const;
    Shared<FactoryData> GetFactoryData(std::string_view factoryName) const;  // none when it isn't loaded
    void SetFactoryData();  // gives every factory on the bus its table
    void PrepareAllCA();    // makes every record of every factory

    // Ids
    void RegFactoryIdOutside(const String& factoryName, std::int32_t head) {
        _factorySetting.RegFactoryIdOutside(factoryName, head);
    }
    std::int32_t GetStartID(std::string_view factoryName) const { return _factorySetting.GetStartID(factoryName); }
    String GetFactoryNameById(std::int32_t id) const { return _factorySetting.GetFactoryName(id); }

    String pid = "undefined pid";
    std::int32_t serverTimeOffset = 0;
    String levelUid;
    std::int32_t editorUnitStateId = 0;

private:
    bool UsesCached(const char* operation, const String& factoryName, bool useCache) const;

    OrderedMap<String, Shared<FactoryData>> _factoryDataDic;
    FactorySetting _factorySetting;
};

}  // namespace rail
