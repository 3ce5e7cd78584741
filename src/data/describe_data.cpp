#include "data/describe_data.h"

#include "base/registry/class_builder.h"
#include "data/framework/ca_base.h"
#include "data/framework/describe_records.h"
#include "data/framework/product.h"
#include "data/framework/table_classes.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "records/battle_info_number_ca.h"
#include "records/growth_attribute_multi_ca.h"

namespace rail {

void DescribeData(ClassRegistry& classes) {
    classes.Include(DescribeRecords);

    classes.Add<ManagerBase>("R.ManagerBase")
        .ReadOnlyField("alias", &ManagerBase::alias)
        .Field("name", &ManagerBase::name)
        .Field("changeSceneOperation", &ManagerBase::changeSceneOperation)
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
        .Method("Recycle", &Product::Recycle);
    classes.Include(DescribePlainProducts);
    DescribeTables(classes);
    classes.Add<BattleConfig, ConfigBase>("BattleConfig")
        .Property("cardCostNormalCA", &BattleConfig::cardCostNormalCA)
        .Property("cardCostBuffCA", &BattleConfig::cardCostBuffCA)
        .Property("cardCostDebuffCA", &BattleConfig::cardCostDebuffCA)
        .Property("growthAttributeMultiCA", &BattleConfig::growthAttributeMultiCA);
    classes.Add<DataManager, ManagerBase>("R.DataManager")
        .Field("pid", &DataManager::pid)
        .Field("serverTimeOffset", &DataManager::serverTimeOffset)
        .Field("levelUid", &DataManager::levelUid)
        .ReadOnlyField("luaFactoryDataNumMax", &DataManager::luaFactoryDataNumMax)
        .Property(
            "luaFactoryDataNumLoaded", +[](const DataManager& data) { return data.luaFactoryDataNumLoaded.load(); })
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
