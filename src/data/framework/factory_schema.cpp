/*
 * Builds a factory's kinds and columns, from its fixed tables and from calls made by scripts.
 * SetUp registers the kinds, and InitRegProperty must come after it, because Register attaches a
 * column to the kinds that exist at that moment. Table rows and script calls alike end in RegMod
 * and Register; the Outside methods first turn what a script gives into the types these take.
 * Register also remembers the list column that is open, so the order of calls decides which
 * columns belong to a list.
 */
#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/split.h"
#include "base/value/collection.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/dynamic_ca.h"
#include "data/framework/factory_base.h"
#include "data/framework/item_summary.h"
#include "data/framework/record_rows.h"
#include "records/buff_tree_node_fvo.h"

namespace rail {

namespace {

Value Options(std::string_view joined) {
    auto options = MakeShared<ValueList>();
    for (const std::string_view option : Split(joined, "#")) options->items.emplace_back(option);
    return options;
}

PropertyArguments ArgumentsOf(const ColumnRow& row, std::string_view factory) {
    // A missing `arg0` stays null. An enum's "a#b" becomes the two options "a" and "b", and other
    // types keep the text whole.
    PropertyArguments arguments{
        .arg0 = row.arg0 == nullptr              ? Value()
                : row.type == PropertyType::Enum ? Options(row.arg0)
                                                 : Value(row.arg0),
        .arg1 = row.arg1 == nullptr ? Value() : Value(row.arg1),
        .itemClass = row.item,
        .arrayDetailCallBack = row.summary == nullptr ? nullptr : FindItemSummary(factory, row.summary),
        .isDarken = row.isDarken,
        .pythonName = row.pythonName,
        .arrayDetailArgs = row.detail,
        .pythondicIgnore = row.isUnexported,
    };
    return arguments;
}

}  // namespace

// `rows` is kept as a pointer and must outlive the factory. If it is null, RegMods adds no kinds
// and RegProperties adds only the four common columns.
FactoryBase::FactoryBase(const TableRows* rows) : _rows(rows) {
    if (rows == nullptr) return;
    alias = rows->factory;
    nameCN = rows->displayName;
}

void FactoryBase::SetUp() {
    Init();
    RegMods();
}

void FactoryBase::RegMods() {
    HOT_PATCH(FactoryBase, RegMods);
    if (_rows == nullptr) return;
    for (const KindRow& kind : _rows->kinds) RegMod(kind.name, kind.product, *kind.record);
}

// `_modDic` and the records point into `_mods`, so its elements must stay where they are when it
// grows. Registering a name again redirects it to a new kind without columns, while existing
// records keep the old one.
void FactoryBase::RegMod(const String& name, const String& productName, const RecordClass& caType) {
    const std::lock_guard guard(_recordLock);
    ModVO& mod = _mods.emplace_back();
    mod.name = name;
    mod.productName = productName;
    mod.caType = &caType;
    _modDic[name] = &mod;
    _modNames.push_back(name);
}

void FactoryBase::RegModOutside(const String& modName) {
    HOT_PATCH(FactoryBase, RegModOutside, modName);
    RegMod(modName, nullptr, DynamicCA::recordClass);
}

void FactoryBase::RegModsOutside(std::span<const String> modNames) {
    HOT_PATCH(FactoryBase, RegModsOutside, modNames);
    for (const String& name : modNames) RegModOutside(name);
}

ModVO* FactoryBase::GetMod(std::string_view name) const {
    ModVO* const* found = _modDic.Find(name);
    return found == nullptr ? nullptr : *found;
}

void FactoryBase::RegProperties() {
    HOT_PATCH(FactoryBase, RegProperties);
    auto kindNames = MakeShared<ValueList>();
    // The options of the "mod" column are the kinds known by now; later ones aren't added to it.
    for (const String& name : _modNames) kindNames->items.emplace_back(name);
    RegProperty(nullptr, "idCN", PropertyType::String, "中文ID");
    RegProperty(nullptr, "id", PropertyType::Int, "唯一ID", {.isDarken = true});
    RegProperty(nullptr, "mod", PropertyType::Enum, "模型", {.arg0 = kindNames});
    RegProperty(nullptr, "isInformalData", PropertyType::Bool, "非正式数据|用于测试或未确认，不需要翻译",
                {.arg0 = "False"});
    if (_rows == nullptr) return;

    std::vector<ModVO*> described;  // scripts may have added or replaced kinds since
    for (const KindRow& kind : _rows->kinds) described.push_back(_modDic.Get(kind.name));
    for (const ColumnRow& row : _rows->columns) {
        Kinds kinds;
        // A row's kinds are a stretch of `kindLists`, whose numbers are positions in the table's
        // `kinds`. With lists {0, 2, 1}, `firstKind` 1 and `kindCount` 2, the column goes to kinds
        // 2 and 1.
        for (const std::uint16_t number : _rows->kindLists.subspan(row.firstKind, row.kindCount)) {
            kinds.push_back(described[number]);
        }
        Register(row.kindCount == 0 ? nullptr : &kinds, row.name, row.type, row.description,
                 ArgumentsOf(row, _rows->factory));
    }
}

void FactoryBase::InitRegProperty() {
    RegProperties();
    RegProperty(nullptr, "", PropertyType::SysLine, "下面是用Lua增加的配置");
}

ModPropertyVO* FactoryBase::RegProperty(const String& modNames, const String& name, PropertyType type,
                                        const String& des, PropertyArguments arguments) {
    if (modNames.IsNullOrEmpty()) return Register(nullptr, name, type, des, std::move(arguments));
    Kinds kinds;
    // Names may be separated by ASCII or full-width commas, so "a,b，c" gives three kinds.
    for (const std::string_view part : Split(modNames.View(), ",")) {
        for (const std::string_view kind : Split(part, "，")) kinds.push_back(_modDic.Get(kind));
    }
    return Register(&kinds, name, type, des, std::move(arguments));
}

ModPropertyVO* FactoryBase::RegPropertyOutside(const String& modNames, const String& name, std::string_view type,
                                               const String& des, PropertyArguments arguments) {
    HOT_PATCH(FactoryBase, RegPropertyOutside, modNames, name, type, des, arguments);
    const Enumeration::Member* member = slotOf<PropertyType>.enumeration->Find(type);
    if (member == nullptr)
        throw ArgumentException("there is no column type " + std::string(type) + ", asked for " + name.Str());
    const auto columnType = static_cast<PropertyType>(member->value);
    const bool isEnum = columnType == PropertyType::Enum;
    // An empty text means no default, as a missing `arg0` does in a table row.
    if (isEnum || arguments.arg0.Kind() == ValueKind::Text) {  // other defaults may also be numbers or bools
        if (arguments.arg0.TextView().empty()) {
            arguments.arg0 = nullptr;
        } else if (isEnum) {
            arguments.arg0 = Options(arguments.arg0.TextView());
        }
    }
    // Scripts can't name a node class, and buff trees have the only one.
    if (columnType == PropertyType::Tree && arguments.itemClass == nullptr) {
        arguments.itemClass = &BuffTreeNodeFVO::recordClass;
    }
    return RegProperty(modNames, name, columnType, des, std::move(arguments));
}

ModPropertyVO* FactoryBase::Register(const Kinds* kinds, const String& name, PropertyType type, const String& des,
                                     PropertyArguments&& arguments) {
    const std::lock_guard guard(_recordLock);
    ModPropertyVO& added = _properties.emplace_back();
    // A description has up to three parts. "非正式数据|用于测试" puts the first in `des` and the second in
    // `memo`, and leaves `etc` empty; without a second part `memo` gets a stock text.
    const std::vector<std::string_view> texts = Split(des.View(), "|");
    added.factory = this;
    added.name = name;
    added.type = type;
    added.des = texts[0];
    added.memo = texts.size() > 1 ? texts[1] : "程序员很懒，没有写注释";
    added.etc = texts.size() > 2 ? texts[2] : "";
    added.arg0 = std::move(arguments.arg0);
    added.arg1 = std::move(arguments.arg1);
    added.itemClass = arguments.itemClass;
    added.showArrayCallBack = std::move(arguments.arrayDetailCallBack);
    added.enumOption = std::move(arguments.enumOption);
    added.isDarken = arguments.isDarken;
    added.pythonName = arguments.pythonName;
    added.pythonType = arguments.pythonType;
    added.arrayDetailArgs = arguments.arrayDetailArgs;
    added.pythondicIgnore = arguments.pythondicIgnore;

    // An item column always belongs to its list's kinds.
    const Kinds scope = _openKinds.has_value() ? *_openKinds : kinds != nullptr ? *kinds : Kinds();
    // No kinds means all that are registered by now.
    const bool isForAll = scope.empty();
    // While a list is open, each further column becomes its child and isn't primary, "end"
    // included. For "drops", "itemId", "end", with "drops" a list, its children are the last two,
    // and the next column is primary again.
    if (_openList != nullptr) {
        _openList->childVODic.push_back(&added);
        added.isPrimary = false;
    }
    if (added.IsList()) {
        // Lists don't stack: a list inside a list becomes its child, then takes its place as the
        // open one, and a single "end" closes it all.
        _openList = &added;
        _openKinds = isForAll ? std::nullopt : std::optional(scope);
    }
    if (name == "end") {
        _openList = nullptr;
        _openKinds.reset();
    }
    // Item columns are added to the kinds as well, so users of `propertyList` have to tell them
    // apart by `isPrimary`.
    if (isForAll) {
        for (auto& [kindName, mod] : _modDic) mod->propertyList.push_back(&added);
    } else {
        for (ModVO* mod : scope) mod->propertyList.push_back(&added);
    }
    return &added;
}

String FactoryBase::GetPropertyKeyByDes(const String& desOrKey, std::string_view mod) const {
    return _modDic.Get(mod)->GetPropertyKeyByDes(desOrKey);
}

}  // namespace rail
