/*
 * Publishes factories, kinds, columns and a few helpers to scripts under fixed names.
 * DescribeTables fills the class registry, and the free functions before it adapt C++ signatures
 * to what scripts can pass or keep: flat arguments, XML text, owned copies and nested Lua tables.
 * The bound functions run when a script calls them, not during registration. Those that build Lua
 * tables take the environment from the bus, which must have one by then.
 */
#include "data/framework/table_classes.h"

#include "base/registry/class_builder.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/manager/xml_tool.h"
#include "engine/lua/environment.h"
#include "engine/scene/layers.h"

namespace rail {

namespace {

// Scripts pass the optional arguments positionally.
void RegPropertyOutside(FactoryBase& factory, const String& modNames, const String& name, std::string_view type,
                        const String& des, const Value& arg0, const Value& arg1, bool isDarken,
                        const String& pythonName, std::int32_t pythonType, const String& arrayDetailArgs,
                        bool pythondicIgnore) {
    // The trailing arguments are packed into one aggregate. The designators must follow the order
    // in which its members are declared, or this doesn't compile.
    factory.RegPropertyOutside(modNames, name, type, des,
                               {.arg0 = arg0,
                                .arg1 = arg1,
                                .isDarken = isDarken,
                                .pythonName = pythonName,
                                .pythonType = pythonType,
                                .arrayDetailArgs = arrayDetailArgs,
                                .pythondicIgnore = pythondicIgnore});
}

// The script owns the copy.
Shared<CABase> CloneRecord(FactoryBase& factory, const CABase& from, bool deepCopy) {
    // CloneCA returns a unique owner. It releases the copy and Adopt takes it over, so the two
    // never own it at the same time.
    return Shared<CABase>::Adopt(factory.CloneCA(from, deepCopy).release());
}

// The new row is passed as XML text.
CABase* ReplaceRecord(FactoryBase& factory, std::int32_t id, std::string_view item) {
    // The temporary document lives until ReplaceCA returns, so the element passed here is valid
    // only during the call.
    return factory.ReplaceCA(id, XmlDocument(item, "the row").Root());
}

// Access to any object's members by name.
class Dynamic {
public:
    static void SetValue(Object& obj, std::string_view fieldName, const Value& value) {
        // A name that the class doesn't have is ignored, and the object stays as it was.
        if (const Field* field = obj.GetClass().FindField(fieldName)) field->Set(&obj, value);
    }
    static Value GetValue(const Value& obj, std::string_view fieldName) {
        // Maps are asked by key, other objects by the fields of their class. A value without an
        // object, or an object without such a field, gives an empty Value instead of an error.
        if (const Collection* map = obj.GetCollection()) return map->Find(fieldName);
        const Object* object = obj.GetObject();
        const Field* field = object == nullptr ? nullptr : object->GetClass().FindField(fieldName);
        return field == nullptr ? Value() : field->Get(object);
    }
};

// For scripts that fill their own records. The target is an object or a map.
void SetValueToVO(FactoryBase&, const Value& target, std::string_view fieldName, const Value& value) {
    // A map takes the name as a key, while an object accepts only names of its fields. A target
    // that is neither is left alone without an error.
    if (Collection* map = target.GetCollection()) {
        map->Set(fieldName, value);
    } else if (Object* object = target.GetObject()) {
        Dynamic::SetValue(*object, fieldName, value);
    }
}

// Converts like the record export, except that lists are zero-based and their items are already tables.
void SetValueToLuaTable(FactoryBase&, const Shared<engine::LuaTable>& caTable, const ModPropertyVO& pro,
                        const Value& value) {
    // The column's type decides the form in the table. Trees, buttons, lines and item markers are
    // skipped, so the table gets no key for them and scripts read nil there.
    switch (pro.type) {
        case PropertyType::Tree:
        case PropertyType::SysButton:
        case PropertyType::SysLine:
        case PropertyType::Array_Item_VO: return;
        // An order is reduced to its id, so scripts see the id and not the FactoryOrder.
        case PropertyType::Factory: caTable->Set(pro.name, Convert<FactoryOrder>::Unbox(value).id); return;
        case PropertyType::Array: {
            const Shared<engine::LuaTable> list = CBus::Instance().luaEnv().NewTable();
            std::int32_t index = 0;
            // The index is raised after use, so two items get the keys 0 and 1. Scripts must loop
            // from 0, because Lua's ipairs would start at the second item.
            convert::ListOf(value).EachItem([&](const Value& item) { list->Set(index++, item); });
            caTable->Set(pro.name, list);
            return;
        }
        default: caTable->Set(pro.name, value);
    }
}

// Scripts get a document as nested tables, with `name`, `attributes`, the children from index 1, and `text` in leaves.
Shared<engine::LuaTable> TableOfXml(XmlElement element, int depth = 0) {
    // The root has depth 0, so 200 levels below it are accepted and the next one throws. The limit
    // bounds the recursion, which would otherwise go as deep as the document.
    constexpr int maxDepth = 200;
    if (depth > maxDepth) throw FormatException("the XML document is nested too deeply");
    const engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
    const Shared<engine::LuaTable> table = scripts.NewTable(), attributes = scripts.NewTable();
    // Attributes have a table of their own, so one called `name` or `text` can't overwrite the
    // element's key of that name.
    for (const auto& [name, value] : element.Attributes()) attributes->Set(name, value);
    table->Set("name", element.Name());
    table->Set("attributes", attributes);
    // An element with children gets no `text` key, so a script can tell a leaf by its presence.
    if (!element.FirstChild()) table->Set("text", element.InnerText());
    std::int32_t index = 0;
    // Children are keyed by position, not by name, so repeated elements all survive in document
    // order. The index is raised before use: three children get the keys 1, 2 and 3, which suits
    // ipairs.
    for (XmlElement child = element.FirstChild(); child; child = child.Next())
        table->Set(++index, TableOfXml(child, depth + 1));
    return table;
}

class Layout {};  // the engine's layer numbers, by purpose

void DescribeColumns(ClassRegistry& classes) {
    using ColumnVO = ModPropertyVO;
    // These fields are registered as writable, so scripts can change a column by assignment as
    // well as through the Set methods. ModVO's property list, below, is registered as read-only.
    classes.Add<ColumnVO>("R.ModPropertyVO")
        .Field("factory", &ColumnVO::factory)
        .Field("name", &ColumnVO::name)
        .Field("type", &ColumnVO::type)
        .Field("des", &ColumnVO::des)
        .Field("memo", &ColumnVO::memo)
        .Field("arg0", &ColumnVO::arg0)
        .Field("arg1", &ColumnVO::arg1)
        .Field("etc", &ColumnVO::etc)
        .Field("isDarken", &ColumnVO::isDarken)
        .Field("pythonName", &ColumnVO::pythonName)
        .Field("pythonType", &ColumnVO::pythonType)
        .Field("arrayDetailArgs", &ColumnVO::arrayDetailArgs)
        .Field("childVODic", &ColumnVO::childVODic)
        .Field("isPrimary", &ColumnVO::isPrimary)
        .Field("pythondicIgnore", &ColumnVO::pythondicIgnore)
        .Method("SetArrayDetailArgs", &ColumnVO::SetArrayDetailArgs)
        .Method("SetIsDarken", &ColumnVO::SetIsDarken)
        .Method("SetPythonName", &ColumnVO::SetPythonName)
        .Method("SetPythonType", &ColumnVO::SetPythonType)
        .Method("SetPythondicIgnore", &ColumnVO::SetPythondicIgnore);
    // `caType` gives scripts the registered class, not the RecordClass that the kind holds. It
    // follows the slot when the property is read, so the slot must be filled by then.
    classes.Add<ModVO>("R.ModVO")
        .Property("classType", &ModVO::ClassType)
        .Property(
            "caType", +[](const ModVO& mod) -> const Class* { return mod.caType->slot->described; })
        .ReadOnlyField("propertyList", &ModVO::propertyList)
        .Method("GetPrimaryPropertyVO", &ModVO::GetPrimaryPropertyVO)
        .Method("GetPropertyKeyByDes", &ModVO::GetPropertyKeyByDes);
}

}  // namespace

// The strings are the names that scripts use. Changing one breaks the scripts that rely on it,
// while the C++ member behind it can be renamed freely.
void DescribeTables(ClassRegistry& classes) {
    DescribeColumns(classes);
    // A name registered more than once is an overload: GetCA and Produce take an id or a name, and
    // CloneCA also takes a record. The braces after a function hold the defaults of its last
    // parameters. RegPropertyOutside has seven, from `arg0` to `pythondicIgnore`, so scripts must
    // pass at least the kind names, name, type and description.
    classes.Add<FactoryBase>("R.FactoryBase")
        .ReadOnlyField("alias", &FactoryBase::alias)
        .Property("Name", &FactoryBase::Name)
        .Field("nameCN", &FactoryBase::nameCN)
        .ReadOnlyField("changeSceneOperation", &FactoryBase::changeSceneOperation)
        .Field("isUseProductList", &FactoryBase::isUseProductList)
        .Field("exportTableForZelt", &FactoryBase::exportTableForZelt)
        .Property(
            "ModNames",
            +[](const FactoryBase& factory) {
                // The names are copied, so a script that edits the list doesn't change the
                // factory's.
                return std::vector<String>(factory.ModNames().begin(), factory.ModNames().end());
            })
        .Method("GetMod", &FactoryBase::GetMod)
        .Method("RegModOutside", &FactoryBase::RegModOutside)
        .Method(
            "RegModsOutside",
            +[](FactoryBase& factory, const std::vector<String>& modNames) { factory.RegModsOutside(modNames); })
        .Method("RegPropertyOutside", RegPropertyOutside, {nullptr, nullptr, false, "", -1, "", false})
        .Method("RegPropertyToMod", &FactoryBase::RegPropertyToMod)
        .Method("GetPropertyKeyByDes", &FactoryBase::GetPropertyKeyByDes)
        .Method("setValueToVO", SetValueToVO)
        .Method("setValueToLuaTable", SetValueToLuaTable)
        .Method("GetCA", static_cast<CABase* (FactoryBase::*)(std::int32_t, bool)>(&FactoryBase::GetCA), {false})
        .Method("GetCA", static_cast<CABase* (FactoryBase::*)(std::string_view, bool)>(&FactoryBase::GetCA), {false})
        .Method("CloneCA", CloneRecord)
        .Method(
            "CloneCA", +[](FactoryBase& factory, std::int32_t from,
                           bool deepCopy) { return CloneRecord(factory, factory.GetCA<CABase>(from), deepCopy); })
        .Method(
            "CloneCA", +[](FactoryBase& factory, std::string_view from,
                           bool deepCopy) { return CloneRecord(factory, factory.GetCA<CABase>(from), deepCopy); })
        .Method("ReplaceCA", ReplaceRecord)
        .Method("LoadData", &FactoryBase::LoadData)
        .Property("hasData", &FactoryBase::hasData)
        .Method("PrepareAllCA", &FactoryBase::PrepareAllCA)
        .Method("GetAllCA", &FactoryBase::GetAllCA)
        .Method("ClearCADicCache", &FactoryBase::ClearCADicCache)
        .Method("Produce", static_cast<Product* (FactoryBase::*)(std::int32_t)>(&FactoryBase::Produce))
        .Method("Produce", static_cast<Product* (FactoryBase::*)(std::string_view)>(&FactoryBase::Produce))
        .Method("ClearProducts", &FactoryBase::ClearProducts)
        .Method("ClearMemoryPool", &FactoryBase::ClearMemoryPool);
    // Both are static, so scripts pass the object as the first argument and not as the receiver.
    classes.Add<Dynamic>("R.Dynamic").Static("SetValue", Dynamic::SetValue).Static("GetValue", Dynamic::GetValue);
    // Load takes a file name, or a folder and a file name. The tables are complete before the
    // temporary document is destroyed, so scripts never hold its elements. Save takes a factory
    // and writes the data that it holds, so the factory must have its data by then.
    classes.Add<XMLTool>("XMLTool")
        .Static(
            "Load", +[](std::string_view fileName) { return TableOfXml(XMLTool::Load(fileName).Root()); })
        .Static(
            "Load", +[](std::string_view folderPath,
                        std::string_view fileName) { return TableOfXml(XMLTool::Load(folderPath, fileName).Root()); })
        .Static(
            "Save",
            +[](std::string_view fileName, FactoryBase& table) { XMLTool::Save(fileName, *table.GetFactoryData()); });
    // Each getter looks its layer up when it is called, so registration doesn't depend on the
    // layers being set up.
    classes.Add<Layout>("R.Layout")
        .StaticProperty(
            "layerBackground", +[] { return engine::Layers::Find("Background"); })
        .StaticProperty(
            "layerUnit", +[] { return engine::Layers::Find("Unit"); })
        .StaticProperty(
            "layerEffect", +[] { return engine::Layers::Find("Effect"); })
        .StaticProperty(
            "layerForeground", +[] { return engine::Layers::Find("Foreground"); });
}

}  // namespace rail
