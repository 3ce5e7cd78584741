/*
 * Gives access to a record's values by name. A name is looked up first among the fields of the
 * record's class, and one without a field goes to or comes from `extraXml`. SetValueCompatible
 * takes text instead: it finds the column in the record's kind, converts the text by the column's
 * type and hands the result to the virtual SetValue, so a DynamicCA stores it in its own map.
 */
#include "data/framework/ca_base.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "data/framework/dynamic_ca.h"
#include "data/framework/factory_base.h"
#include "data/framework/factory_order.h"

namespace rail {

namespace {

// The comparison is exact and everything outside the list is true, so "FALSE" and "no" count as
// true.
bool IsTrue(std::string_view text) {
    for (const std::string_view no : {"", "false", "False", "0", "F", "f"}) {
        if (text == no) return false;
    }
    return true;
}

template <class T>
T NumberIn(const String& text) {
    return text.IsNullOrEmpty() ? 0 : Parse<T>(text.View());
}

Value ValueFromText(PropertyType type, const String& text) {
    switch (type) {
        case PropertyType::Int: return NumberIn<std::int32_t>(text);
        case PropertyType::Double: return NumberIn<double>(text);
        case PropertyType::SafeNumber: return NumberIn<std::int64_t>(text);
        case PropertyType::Bool: return IsTrue(text.View());
        case PropertyType::Factory:
            // Empty text gives the default id of -1 here, whereas an empty number becomes 0. Both
            // are null references.
            return Convert<FactoryOrder>::Box(text.IsNullOrEmpty() ? FactoryOrder()
                                                                   : FactoryOrder(NumberIn<std::int32_t>(text)));
        default: return text;
    }
}

}  // namespace

constinit const RecordClass CABase::recordClass{
    .name = "CABase",
    .base = nullptr,
    .size = sizeof(CABase),
    .make = MakeAt<CABase>,
    .type = &typeid(CABase),
    .slot = &slotOf<CABase>,
};

constinit const RecordClass DynamicCA::recordClass{
    .name = "DynamicCA",
    .base = &CABase::recordClass,
    .size = sizeof(DynamicCA),
    .make = MakeAt<DynamicCA>,
    .type = &typeid(DynamicCA),
    .slot = &slotOf<DynamicCA>,
};

void CABase::SetValue(std::string_view fieldName, const Value& value) {
    if (const Field* field = GetClass().FindField(fieldName)) {
        // A field is overwritten by each call, unlike a name in `extraXml`.
        field->Set(this, value);
    } else if (!extraXml.Contains(fieldName)) {
        extraXml.Add(fieldName, value);
    }
}

Value CABase::GetValue(std::string_view fieldName) const {
    if (const Field* field = GetClass().FindField(fieldName)) return field->Get(this);
    const Value* extra = extraXml.Find(fieldName);
    return extra == nullptr ? Value() : *extra;
}

void CABase::SetValueCompatible(std::string_view fieldName, const String& text, bool throwOnUndefined) {
    if (modVO == nullptr) throw InvalidOperationException("record " + DebugName().Str() + " has no kind");
    const ModPropertyVO* property = modVO->GetPrimaryPropertyVO(fieldName);
    if (property != nullptr) {
        SetValue(fieldName, ValueFromText(property->type, text));
    } else if (throwOnUndefined) {
        throw Exception("正在修改" + DebugName().Str() + "不存在的属性[" + std::string(fieldName) +
                        "]，属性名称可能写错");
    }
}

String CABase::DebugName() const { return "[" + idCN.Str() + "(" + rail::ToText(id) + ")]"; }

// Goes past the class's fields: setting "id" by name stores an entry in `data` and leaves the
// member `id` as it was.
void DynamicCA::SetValue(std::string_view fieldName, const Value& value) { data.Set(fieldName, value); }

Value DynamicCA::GetValue(std::string_view fieldName) const {
    const Value* value = data.Find(fieldName);
    // Names that were never set here can still be fields of CABase, such as `mod`, or entries in
    // `extraXml`.
    return value != nullptr ? *value : CABase::GetValue(fieldName);
}

void CABase::ThrowNotA(const std::type_info& wanted) const {
    // A record needn't belong to a table, so the message must cope with a null factory.
    throw InvalidCastException(Format("{0} row {1} is a {2}, not a {3}",
                                      factory == nullptr ? "no table's" : factory->alias, id,
                                      ReadableTypeName(typeid(*this).name()), ReadableTypeName(wanted.name())));
}

}  // namespace rail
