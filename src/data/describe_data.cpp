/*
 * Publishes the data layer to scripts: the records, the bases of managers and products, the
 * tables, the configurations and the data manager. DescribeData does the registering, and the
 * templates before it turn member pointers into plain functions with the parameters scripts pass,
 * dropping those the data manager doesn't need. ReportMessageTo bridges the two kinds of error
 * callback, so that a product can report an exception to a script as text.
 */
#include "data/describe_data.h"

#include "base/registry/class_builder.h"
#include "data/framework/ca_base.h"
#include "data/framework/describe_records.h"
#include "data/framework/factory_base.h"
#include "data/framework/product.h"
#include "data/framework/table_classes.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "data/manager/translate_config.h"
#include "engine/lua/environment.h"
#include "records/battle_config_att_ctrl_fvo.h"
#include "records/battle_info_number_ca.h"
#include "records/damage_formula_constant_config.h"
#include "records/default_config.h"
#include "records/exp_config.h"
#include "records/growth_attribute_multi_ca.h"
#include "records/guide_config.h"
#include "records/home_config.h"
#include "records/train_camera_config.h"
#include "records/train_config.h"
#include "records/ui_bgm_config.h"

namespace rail {

namespace {

// Scripts must pass the context; the four nulls at the registration are the defaults for args and
// the three callbacks. Only onError needs converting, since scripts take a message and the product
// hands over an exception.
Value ApplyProduct(Product& product, const Value& context, const Value& args, const Product::OnEnd& onEnd,
                   const Product::OnCancel& onCancel, const ScriptErrorCallback& onError) {
    return product.OnApply(context, args, onEnd, onCancel, ReportMessageTo(onError));
}

// The member pointer is a template argument, so each configuration gets its own plain function
// without captured state. The result is widened to Product*, and the data manager's own handle
// isn't passed on.
template <auto config>
Product* ConfigOf(const DataManager& data) {
    return (data.*config).Get();
}

// Serves the immediate and the Async export alike, since both take a factory name and a table.
template <auto exportTable>
void ExportInto(DataManager& data, const String& factoryName, const Shared<engine::LuaTable>& table) {
    // The export takes the table by reference, so a null one is refused before it is dereferenced,
    // with the factory's name in the message.
    if (table == nullptr) throw NullArgumentException("there is no table to export " + factoryName.Str() + " into");
    (data.*exportTable)(factoryName, *table);
}

// Scripts also pass the factory and its records, which the data manager finds by itself.
template <auto exportTable>
void ExportAllInto(DataManager& data, const String& factoryName, const Value&, FactoryBase*,
                   const Shared<engine::LuaTable>& table) {
    ExportInto<exportTable>(data, factoryName, table);
}
// The factory that scripts may pass last is ignored and defaults to null. No default covers
// useCache, so scripts have to give it.
template <auto load>
void LoadTable(DataManager& data, const String& factoryName, bool useCache, FactoryBase*) {
    (data.*load)(factoryName, useCache);
}

}  // namespace

Product::OnError ReportMessageTo(const ScriptErrorCallback& onError) {
    // A missing callback must stay an empty OnError. Wrapped in the lambda it would look present,
    // and calling it would throw std::bad_function_call.
    if (!onError) return {};
    // The callback is captured by copy because the returned function can outlive the reference.
    // Just the message is passed on, so a script can't see the exception's class.
    return [onError](const Value& where, const Exception& error) { onError(where, error.Message()); };
}

// Bases go in before the classes that name them: ManagerBase is added ahead of DataManager.
void DescribeData(ClassRegistry& classes) {
    classes.Include(DescribeRecords);

    // Scripts can change the name, while alias and changeSceneOperation are only readable.
    classes.Add<ManagerBase>("R.ManagerBase")
        .ReadOnlyField("alias", &ManagerBase::alias)
        .Field("name", &ManagerBase::name)
        .ReadOnlyField("changeSceneOperation", &ManagerBase::changeSceneOperation)
        .Method("InitParams", &ManagerBase::InitParams)
        .Method("Clear", &ManagerBase::Clear)
        .Method("Destroy", &ManagerBase::Destroy);
    classes.Add<Product>("R.Product")
        .Property("ca", &Product::ca)
        .ReadOnlyField("produceFrame", &Product::produceFrame)
        .ReadOnlyField("produceIndex", &Product::produceIndex)
        .ReadOnlyField("isRecycled", &Product::isRecycled)
        .Property("uniqueId", &Product::uniqueId)
        .Method("GetDebugInfo", &Product::GetDebugInfo)
        .Method("ToString", &Product::ToString)
        .Method("OnApply", ApplyProduct, {nullptr, nullptr, nullptr, nullptr})
        .Method("Recycle", &Product::Recycle);
    classes.Include(DescribePlainProducts);
    DescribeTables(classes);
    classes.Add<TranslateConfig, ConfigBase>("TranslateConfig")
        .Method("FindTranslateResListIdByLanguage", &TranslateConfig::FindTranslateResListIdByLanguage);
    classes.Add<BattleConfig, ConfigBase>("BattleConfig")
        .Property("cardCostNormalCA", &BattleConfig::cardCostNormalCA)
        .Property("cardCostBuffCA", &BattleConfig::cardCostBuffCA)
        .Property("cardCostDebuffCA", &BattleConfig::cardCostDebuffCA)
        .Property("growthAttributeMultiCA", &BattleConfig::growthAttributeMultiCA);
    // The loaded count is read with load(), so a script gets a snapshot of a number that may
    // change later. HasData accepts useCache but ignores it. Each GenerateLuaFactory function is
    // registered twice: the short form takes a name and a table, and the long form has two more
    // arguments in between, which are dropped. The two GetUnitBaseAttribute methods collect their
    // remaining arguments in Rest and let UnitBuild::Read interpret them.
    classes.Add<DataManager, ManagerBase>("R.DataManager")
        .Field("pid", &DataManager::pid)
        .Field("serverTimeOffset", &DataManager::serverTimeOffset)
        .Field("levelUid", &DataManager::levelUid)
        .ReadOnlyField("luaFactoryDataNumMax", &DataManager::luaFactoryDataNumMax)
        .Property(
            "luaFactoryDataNumLoaded", +[](const DataManager& data) { return data.luaFactoryDataNumLoaded.load(); })
        .Property("defaultConfig", ConfigOf<&DataManager::defaultConfig>)
        .Property("battleConfig", ConfigOf<&DataManager::battleConfig>)
        .Property("damageConfig", ConfigOf<&DataManager::damageConfig>)
        .Property("homeConfig", ConfigOf<&DataManager::homeConfig>)
        .Property("uiBgmConfig", ConfigOf<&DataManager::uiBgmConfig>)
        .Property("roleExpConfig", ConfigOf<&DataManager::roleExpConfig>)
        .Property("guideConfig", ConfigOf<&DataManager::guideConfig>)
        .Property("translateConfig", ConfigOf<&DataManager::translateConfig>)
        .Property("trainConfig", ConfigOf<&DataManager::trainConfig>)
        .Property("trainCameraConfig", ConfigOf<&DataManager::trainCameraConfig>)
        .Field("editorUnitStateId", &DataManager::editorUnitStateId)
        .Method("Load",
                +[](DataManager& data, const std::vector<String>& names, bool useCache) { data.Load(names, useCache); },
                {true})
        .Method(
            "HasData",
            +[](DataManager& data, const std::vector<String>& names, bool /*useCache*/) { return data.HasData(names); },
            {true})
        .Method("loadSingleFactoryXML", LoadTable<&DataManager::loadSingleFactoryXML>, {nullptr})
        .Method("loadSingleFactoryBIN", LoadTable<&DataManager::loadSingleFactoryBIN>, {nullptr})
        .Method("CreateDefaultConfig", &DataManager::CreateDefaultConfig)
        .Method(
            "GetAttCtrlFVO", +[](DataManager& data, std::string_view type) { return Value(data.GetAttCtrlFVO(type)); })
        .Method("SetFactoryData", &DataManager::SetFactoryData)
        .Method("PrepareAllCA", &DataManager::PrepareAllCA)
        .Method("GenerateLuaFactory", ExportInto<&DataManager::GenerateLuaFactory>)
        .Method("GenerateLuaFactory", ExportAllInto<&DataManager::GenerateLuaFactory>)
        .Method("GenerateLuaFactoryAsync", ExportInto<&DataManager::GenerateLuaFactoryAsync>)
        .Method("GenerateLuaFactoryAsync", ExportAllInto<&DataManager::GenerateLuaFactoryAsync>)
        .Method("LoadLanguage", &DataManager::LoadLanguage)
        .Method("CacheCAToLua", &DataManager::CacheCAToLua)
        .Method("CacheFactory", &DataManager::CacheFactory)
        .Method("CreateLuaData", &DataManager::CreateLuaData)
        .Method("GetUnitCard", &DataManager::GetUnitCard)
        .Method("GetCardDes", &DataManager::GetCardDes)
        .Method(
            "GetUnitBaseAttribute",
            +[](DataManager& data, Rest build) { return &data.GetUnitBaseAttribute(UnitBuild::Read(build)); })
        .Method(
            "GetUnitBaseAttributeLua",
            +[](DataManager& data, Rest build) { return data.GetUnitBaseAttributeLua(UnitBuild::Read(build)); })
        .Method("RegFactoryIdOutside", &DataManager::RegFactoryIdOutside)
        .Method("GetStartID", &DataManager::GetStartID)
        .Method("GetFactoryNameById", &DataManager::GetFactoryNameById);
}

}  // namespace rail
