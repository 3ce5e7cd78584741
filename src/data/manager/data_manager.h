#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "data/framework/factory_setting.h"
#include "data/framework/manager_base.h"
#include "data/manager/character_sheets.h"
#include "data/manager/factory_data.h"

namespace rail {

class BattleConfig;
class BattleConfigAttCtrlFVO;
class DamageFormulaConstantConfig;
class DefaultConfig;
class ExpConfig;
class GuideConfig;
class HomeConfig;
class TrainCameraConfig;
class TrainConfig;
class TranslateConfig;
class UIBgmConfig;

namespace engine {
class LuaTable;
}

// An icon shown inline in text.
struct TextIconConfig {
    float x, y, size;
};

// Loads each table file once, when its factory first needs a record, and maps ids to factories.
class DataManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "DataManager";

    void Init() override;
    void Clear() override;

    // Loading. With `useCache`, tables that are already loaded are kept.
    void Load(std::span<const String> loadingList, bool useCache);
    void loadSingleFactoryXML(const String& factoryName, bool useCache);
    void loadSingleFactoryBIN(const String& factoryName, bool useCache);  // falls back to the XML file
    bool HasData(std::span<const String> loadingList) const;
    Shared<FactoryData> GetFactoryData(std::string_view factoryName) const;  // null if not loaded
    void SetFactoryData();                                                   // gives every factory on the bus its table
    void PrepareAllCA();                                                     // reads every record of every factory

    // Start-up
    void RegFactoryProperty();  // registers generated and script-defined kinds and columns
    void LoadLanguage();
    // Caches the global config records and copies a few of their values into the settings.
    void CreateDefaultConfig(bool useCache);
    const BattleConfigAttCtrlFVO* GetAttCtrlFVO(std::string_view type) const;  // an attribute's limits, or null

    // Export records as Lua tables into the globals "_data" and "_dataCache".
    void CacheCAToLua(std::int32_t id, bool isRefresh);
    void CacheFactory(const String& factoryName);
    void CreateLuaData(const std::function<void()>& afterLoaded);  // exports all loaded tables on worker threads
    // Export one table into `table[factoryName]`, at once or on a worker thread.
    void GenerateLuaFactory(const String& factoryName, engine::LuaTable& table);
    void GenerateLuaFactoryAsync(const String& factoryName, engine::LuaTable& table);
    void StopLuaExport();  // for good; returns once no worker thread is exporting

    // Characters outside of battles. These throw while `characters` is null.
    std::string GetUnitCard(std::int32_t unitId, std::int32_t awakeLv, std::int32_t vorantineLv);
    std::string GetCardDes(std::int32_t cardId) const;
    Object& GetUnitBaseAttribute(const UnitBuild& build);
    std::string GetUnitBaseAttributeLua(const UnitBuild& build);

    // Ids
    void RegFactoryIdOutside(const String& factoryName, std::int32_t head) {
        _factorySetting.RegFactoryIdOutside(factoryName, head);
    }
    std::int32_t GetStartID(std::string_view factoryName) const { return _factorySetting.GetStartID(factoryName); }
    String GetFactoryNameById(std::int32_t id) const { return _factorySetting.GetFactoryName(id); }

    std::unique_ptr<CharacterSheets> characters;

    // Weak, because scripts can destroy them.
    Ref<DefaultConfig> defaultConfig;
    Ref<BattleConfig> battleConfig;
    Ref<DamageFormulaConstantConfig> damageConfig;
    Ref<HomeConfig> homeConfig;
    Ref<UIBgmConfig> uiBgmConfig;
    Ref<ExpConfig> roleExpConfig;
    Ref<GuideConfig> guideConfig;
    Ref<TranslateConfig> translateConfig;
    Ref<TrainConfig> trainConfig;
    Ref<TrainCameraConfig> trainCameraConfig;
    OrderedMap<String, TextIconConfig> textIconConfig;

    std::int32_t luaFactoryDataNumMax = 0;                  // the number of tables that `CreateLuaData` exports
    std::atomic<std::int32_t> luaFactoryDataNumLoaded = 0;  // how many have finished, including failures

    String pid = "undefined pid";
    std::int32_t serverTimeOffset = 0;
    String levelUid;
    std::int32_t editorUnitStateId = 0;

private:
    struct LuaExport;
    void ContinueLuaExport(const std::shared_ptr<LuaExport>& work);  // on a worker thread

    CharacterSheets& Characters() const;
    void LoadTextIcons();
    bool UsesCached(const char* operation, const String& factoryName, bool useCache) const;

    std::atomic<bool> _isLuaExportStopped = false;
    OrderedMap<String, Shared<FactoryData>> _factoryDataDic;
    FactorySetting _factorySetting;
};

}  // namespace rail
