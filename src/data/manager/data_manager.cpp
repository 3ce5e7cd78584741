/*
 * Loads the factories' tables from XML or binary files, keeps them by factory name and hands them
 * to the factories. Init empties the store, Load fills it, and SetFactoryData passes on whatever
 * is there, so it must come after Load. A missing binary file falls back to XML, and a broken one
 * is replaced and read again if possible. Questions about characters are forwarded to a separate
 * object that knows the rules.
 */
#include "data/manager/data_manager.h"

#include <algorithm>
#include <cstring>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/xml_tool.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"

namespace rail {

using engine::Log;

namespace {

// Its records are created in code, so it needs no file.
constexpr std::string_view factoryWithoutFile = "ProtocolFactory";

}  // namespace

// The methods below go through this check, so a manager without the rules throws a clear error
// instead of using a null pointer.
CharacterSheets& DataManager::Characters() const {
    if (characters == nullptr) throw Exception("DataManager can't describe characters: it was made without the rules");
    return *characters;
}

std::string DataManager::GetUnitCard(std::int32_t unitId, std::int32_t awakeLv, std::int32_t vorantineLv) {
    HOT_PATCH(DataManager, GetUnitCard, unitId, awakeLv, vorantineLv);
    return Characters().GetUnitCard(unitId, awakeLv, vorantineLv);
}
std::string DataManager::GetCardDes(std::int32_t cardId) const {
    HOT_PATCH(DataManager, GetCardDes, cardId);
    return Characters().GetCardDes(cardId);
}
Object& DataManager::GetUnitBaseAttribute(const UnitBuild& build) {
    HOT_PATCH(DataManager, GetUnitBaseAttribute, build);
    return Characters().GetUnitBaseAttribute(build);
}
std::string DataManager::GetUnitBaseAttributeLua(const UnitBuild& build) {
    HOT_PATCH(DataManager, GetUnitBaseAttributeLua, build);
    return Characters().GetUnitBaseAttributeLua(build);
}

void DataManager::Init() {
    HOT_PATCH(DataManager, Init);
    ManagerBase::Init();
    _factoryDataDic.Clear();
    // Clear leaves this setting as it is; only Init resets it.
    _factorySetting = {};
}

void DataManager::Clear() {
    ManagerBase::Clear();
    _factoryDataDic.Clear();
}

void DataManager::Load(std::span<const String> loadingList, bool useCache) {
    HOT_PATCH(DataManager, Load, loadingList, useCache);
    for (const String& factory : loadingList) {
        // The setting is read again for each factory. A form other than "xml" or "bin" loads
        // nothing and reports no error.
        const String form = GameSetting::Instance().factoryDataType();
        if (form == "xml") loadSingleFactoryXML(factory, useCache);
        if (form == "bin") loadSingleFactoryBIN(factory, useCache);
    }
}

bool DataManager::UsesCached(const char* operation, const String& factoryName, bool useCache) const {
    // False tells the caller to load: either the cache isn't wanted or it has no entry for this
    // factory.
    if (!useCache || !_factoryDataDic.Contains(factoryName)) return false;
    Log::Info(Format("DataManager/{0}::{1}的XML使用缓存数据，没有重新加载", operation, factoryName));
    return true;
}

void DataManager::loadSingleFactoryXML(const String& factoryName, bool useCache) {
    HOT_PATCH(DataManager, loadSingleFactoryXML, factoryName, useCache);
    if (UsesCached("loadSingleFactoryXML", factoryName, useCache)) return;
    Shared<FactoryData> data;
    try {
        // Load from the source folder. Packaged and patched tables are binary.
        data = FactoryData::FromXml(XMLTool::Load(factoryName), factoryName);
    } catch (const Exception& error) {
        // A missing file and malformed XML both end up here and become a FormatException that
        // names the factory.
        throw FormatException(Format("正在加载工厂{0}发生XML丢失或格式错误: {1}", factoryName, error.Message()));
    }
    _cbus->GetFactory(factoryName);  // throws if there is no such factory
    // An entry can be present here only on a forced reload, because with `useCache` the method has
    // already returned.
    if (_factoryDataDic.Contains(factoryName)) {
        Log::Info(Format(
            "DataManager/"
            "loadSingleFactoryXML::强制重新加载，覆盖{0}的XML数据，除需要热响应的配置编辑外，此步骤通常是多余且高耗的",
            factoryName));
    }
    _factoryDataDic.Set(factoryName, data);
}

void DataManager::loadSingleFactoryBIN(const String& factoryName, bool useCache) {
    HOT_PATCH(DataManager, loadSingleFactoryBIN, factoryName, useCache);
    if (UsesCached("loadSingleFactoryBIN", factoryName, useCache)) return;
    const std::string path = HotfixSetting::Instance().GetFilePath(FileType::Binary, factoryName.Str() + ".bin");
    const auto file = FileTool::Read(path);
    if (!file) {
        // For this factory a missing file is normal and isn't logged. The XML is read in either
        // case.
        if (factoryName != factoryWithoutFile)
            Log::Error(Format("二进制数据文件不存在!(Bin:{0})。改读取Xml备用信息!", path));
        // The cache was already ruled out above, so it isn't consulted again.
        loadSingleFactoryXML(factoryName, false);
        return;
    }
    // The bytes are copied into a vector that can be moved into the data, which then doesn't
    // depend on `file`.
    std::vector<std::byte> bytes(file->size());
    std::memcpy(bytes.data(), file->data(), file->size());
    // As in the XML loader, an unknown factory throws before anything is stored under its name.
    _cbus->GetFactory(factoryName);
    try {
        // FromBinary runs before Set, so if it throws, an earlier entry for the factory stays in
        // place.
        _factoryDataDic.Set(factoryName, FactoryData::FromBinary(std::move(bytes)));
    } catch (const Exception& error) {
        const std::string fault = path + ": " + error.Message();
        // Without a replacement the error goes on to the caller, with its kind kept and the path
        // added.
        if (!HotfixSetting::ReplaceBroken(FileType::Binary, factoryName.Str() + ".bin")) {
            throw Exception(error.Kind(), fault);
        }
        Log::Error(fault);
        // The retry asks for the path again, since it may differ after the replacement. It ends
        // when a file loads, when none is found and the XML is used, or when ReplaceBroken returns
        // false.
        loadSingleFactoryBIN(factoryName, useCache);
    }
}

bool DataManager::HasData(std::span<const String> loadingList) const {
    // An empty list counts as loaded, because all_of is true for an empty range.
    return std::ranges::all_of(loadingList,
                               [this](const String& factory) { return _factoryDataDic.Contains(factory); });
}

Shared<FactoryData> DataManager::GetFactoryData(std::string_view factoryName) const {
    const Shared<FactoryData>* found = _factoryDataDic.Find(factoryName);
    // Null means that nothing is loaded for this factory.
    return found == nullptr ? nullptr : *found;
}

void DataManager::SetFactoryData() {
    HOT_PATCH(DataManager, SetFactoryData);
    for (const std::string& factory : _cbus->factoryNameList()) {
        // This covers all factories on the bus, not only those in the last loading list. A factory
        // without loaded data is given null.
        _cbus->GetFactory(factory)->SetData(GetFactoryData(factory));
    }
}

void DataManager::PrepareAllCA() {
    HOT_PATCH(DataManager, PrepareAllCA);
    for (const std::string& factory : _cbus->factoryNameList()) _cbus->GetFactory(factory)->PrepareAllCA();
}

}  // namespace rail
