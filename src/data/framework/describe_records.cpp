/*
 * Fills the class registry so that records can be reached by name. FactoryOrder, RecordArray and
 * CABase are described by hand; DynamicCA and the generated classes go through RecordClassBuilder,
 * which turns a RecordClass into registry entries. Control runs from the hand-written classes to
 * the factory names, then to the enumerations and last to the generated classes.
 */
#include "data/framework/describe_records.h"

#include <deque>

#include "base/registry/class_builder.h"
#include "core/util/tree_node_base.h"
#include "data/framework/dynamic_ca.h"
#include "data/framework/factory_base.h"
#include "data/framework/record_list.h"
#include "data/framework/record_rows.h"
#include "engine/lua/value.h"

namespace rail {

namespace {

class RecordClassBuilder : ClassBuilderBase {
public:
    // Register base classes first, whichever file defines them.
    static void Add(ClassRegistry& classes, const RecordClass& described) {
        // A class can be reached twice, in its own turn and as the base of another. If a list
        // holds a derived class before its base, the recursion below adds the base, and the base's
        // own turn ends here.
        if (described.slot->described != nullptr) return;
        if (described.base != nullptr) Add(classes, *described.base);
        RecordClassBuilder builder(AddClass(classes, described.name, *described.type, *described.slot,
                                            described.base == nullptr ? nullptr : described.base->slot, Kind::Object));
        constexpr bool isReadOnly = false;
        for (const RecordField& field : described.fields) {
            builder.AddField(field.name, *field.type, field.offset, isReadOnly, Scope::Instance);
        }
    }

private:
    using ClassBuilderBase::ClassBuilderBase;
};

void AddEnumeration(ClassRegistry& classes, const EnumerationRows& rows) {
    Enumeration enumeration{.name = rows.name, .members = {}};
    for (const auto& [name, value] : rows.members) enumeration.members.push_back({.name = name, .value = value});
    classes.AddEnumeration(*rows.slot, std::move(enumeration));
}

// Factory name constants for scripts: FactoryName.UnitFactory.
class FactoryName : public Object {};

void DescribeFactoryNames(ClassRegistry& classes) {
    // The static fields are registered by the address of their string. The deque is static so that
    // the strings outlive this call, and it doesn't move its elements when it grows at the end, as
    // a vector would.
    static std::deque<String> names;
    ClassBuilder<FactoryName> builder = classes.Add<FactoryName>("FactoryName");
    for (const DescriptionRows* description : AllDescriptions()) {
        for (const TableRows* table : description->tables) {
            builder.StaticField(table->factory, &std::as_const(names.emplace_back(table->factory)));
        }
    }
}

}  // namespace

void DescribeRecords(ClassRegistry& classes) {
    classes.Add<FactoryOrder>("FactoryOrder")
        .Field("id", &FactoryOrder::id)
        .Property("factoryName", &FactoryOrder::factoryName, &FactoryOrder::SetFactoryName)
        .Property("factory", &FactoryOrder::factory)
        .Method("GetCA", static_cast<CABase* (FactoryOrder::*)() const>(&FactoryOrder::GetCA));
    classes.Add<RecordArray>("R.RecordList").Property("Count", &RecordArray::Count);
    // Must come before the first RecordClassBuilder call. Otherwise the recursion to base classes
    // would register CABase from its RecordClass, which lists no fields.
    classes.Add<CABase>("CABase")
        .Field("mod", &CABase::mod)
        .Field("id", &CABase::id)
        .Field("idCN", &CABase::idCN)
        .Field("isInformalData", &CABase::isInformalData)
        .ReadOnlyField("factory", &CABase::factory)
        .Property(
            "modVO", +[](const CABase& record) { return const_cast<ModVO*>(record.modVO); })
        .Property("DebugName", &CABase::DebugName)
        .Method("GetValue", &CABase::GetValue)
        .Method("SetValue", &CABase::SetValue)
        .Method("SetValueCompatible", &CABase::SetValueCompatible)
        .Method("GenerateLuaTable", &CABase::GenerateLuaTable)
        .Method("GenerateLuaTableNotCache", &CABase::GenerateLuaTableNotCache);
    RecordClassBuilder::Add(classes, DynamicCA::recordClass);
    DescribeFactoryNames(classes);
    // Two passes over the descriptions, so that the enumerations of the last one are registered
    // before the classes of the first.
    for (const DescriptionRows* description : AllDescriptions()) {
        for (const EnumerationRows* enumeration : description->enumerations) AddEnumeration(classes, *enumeration);
    }
    for (const DescriptionRows* description : AllDescriptions()) {
        for (const RecordClass* described : description->classes) RecordClassBuilder::Add(classes, *described);
    }
}

}  // namespace rail
