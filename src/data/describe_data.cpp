#include "data/describe_data.h"

#include "base/registry/class_builder.h"
#include "data/framework/describe_records.h"
#include "data/framework/factory_base.h"
#include "data/framework/product.h"
#include "data/manager/data_manager.h"
#include "data/manager/unit_attributes.h"

namespace rail {

namespace {

// Scripts pass one after the other what the program names.
void RegPropertyOutside(FactoryBase& factory, const String& modNames, const String& name, std::string_view type,
                        const String& des, const Value& arg0, const Value& arg1, bool isDarken,
                        const String& pythonName, std::int32_t pythonType, const String& arrayDetailArgs,
                        bool pythondicIgnore) {
    factory.RegPropertyOutside(modNames, name, type, des,
                               {.arg0 = arg0,
                                .arg1 = arg1,
                                .isDarken = isDarken,
                                .pythonName = pythonName,
                                .pythonType = pythonType,
                                .arrayDetailArgs = arrayDetailArgs,
                                .pythondicIgnore = pythondicIgnore});
}

}  // namespace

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
        .Method("GetDebugInfo", &Product::GetDebugInfo)
        .Method("ToString", &Product::ToString)
        .Method("Recycle", &Product::Recycle);
    classes.Include(DescribePlainProducts);
    classes.Add<FactoryBase>("R.FactoryBase")
        .ReadOnlyField("alias", &FactoryBase::alias)
        .Field("nameCN", &FactoryBase::nameCN)
        .Method("RegModOutside", &FactoryBase::RegModOutside)
        .Method(
            "RegModsOutside",
            +[](FactoryBase& factory, const std::vector<String>& modNames) { factory.RegModsOutside(modNames); })
        .Method("RegPropertyOutside", RegPropertyOutside, {nullptr, nullptr, false, "", -1, "", false})
        .Method("GetCA", static_cast<CABase* (FactoryBase::*)(std::int32_t, bool)>(&FactoryBase::GetCA), {false})
        .Method("GetCA", static_cast<CABase* (FactoryBase::*)(std::string_view, bool)>(&FactoryBase::GetCA), {false})
        .Method("Produce", static_cast<Product* (FactoryBase::*)(std::int32_t)>(&FactoryBase::Produce))
        .Method("Produce", static_cast<Product* (FactoryBase::*)(std::string_view)>(&FactoryBase::Produce))
        .Method("ClearCADicCache", &FactoryBase::ClearCADicCache)
        .Method("GetAllCA", &FactoryBase::GetAllCA);
    classes.Add<DataManager, ManagerBase>("R.DataManager")
        .Field("pid", &DataManager::pid)
        .Field("serverTimeOffset", &DataManager::serverTimeOffset)
        .Field("levelUid", &DataManager::levelUid)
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
