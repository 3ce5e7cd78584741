/*
 * Describes the columns of a kind and answers questions about them. A column turns its untyped
 * arguments into a typed default, while the kind searches its columns by key, caption or closing
 * "end". `Layout` builds on both, because the `KindLayout` it caches calls `DefaultValue` and
 * `FindArrayEnd` as it is constructed.
 */
#include "data/framework/mod_vo.h"

#include <algorithm>

#include "base/registry/class_registry.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "data/framework/kind_layout.h"

namespace rail {

namespace {

// Anything after a colon is the editor's range, and is ignored.
template <class T>
T NumberIn(const Value& value) {
    if (value.IsNull()) return 0;
    const String text = TextOf(value);
    // "5:0-10" is read as "5". Without a colon `find` returns npos and the whole text is parsed;
    // text that doesn't parse gives 0.
    return TryParse<T>(text.View().substr(0, text.View().find(':'))).value_or(0);
}

String FirstOption(const Value& options) {
    const auto* list = dynamic_cast<const Collection*>(options.GetObject());
    return list == nullptr || list->Count() == 0 ? String() : list->At(0).Text();
}

std::string_view UpToBar(std::string_view text) { return text.substr(0, text.find('|')); }

}  // namespace

// Like the setters below, returns the column itself so that calls can be chained.
ModPropertyVO* ModPropertyVO::SetArrayDetailArgs(const String& args) {
    arrayDetailArgs = args;
    return this;
}

ModPropertyVO* ModPropertyVO::SetOnEdit(std::function<void(XmlElement row)> action) {
    onEdit = std::move(action);
    return this;
}

ModPropertyVO* ModPropertyVO::SetIsDarken(bool value) {
    isDarken = value;
    return this;
}

ModPropertyVO* ModPropertyVO::SetPythonName(const String& value) {
    pythonName = value;
    return this;
}

ModPropertyVO* ModPropertyVO::SetPythonType(std::int32_t value) {
    pythonType = value;
    return this;
}

ModPropertyVO* ModPropertyVO::SetPythondicIgnore(bool ignore) {
    pythondicIgnore = ignore;
    return this;
}

Value ModPropertyVO::DefaultValue() const {
    switch (type) {
        case PropertyType::Int: return NumberIn<std::int32_t>(arg0);
        case PropertyType::Double: return NumberIn<double>(arg0);
        // Stored multiplied by 10000, so a default of "3" becomes 30000.
        case PropertyType::SafeNumber: return NumberIn<std::int64_t>(arg0) * 10000;
        case PropertyType::Long: return NumberIn<std::int64_t>(arg0);
        case PropertyType::Bool: {
            const String text = TextOf(arg0);
            if (text.IsNullOrEmpty() || text == "0") return false;
            return text == "1" || Parse<bool>(text.View());
        }
        // An explicit default in `arg1` wins over the first option; with no options either, the
        // result is an empty string.
        case PropertyType::Enum: return arg1.IsNull() ? Value(FirstOption(arg0)) : Value(TextOf(arg1));
        case PropertyType::String:
        case PropertyType::Png:
        case PropertyType::Rect:
        case PropertyType::Text:
        case PropertyType::StringT:
        case PropertyType::TextT:
        case PropertyType::Path: return arg0.IsNull() ? Value("") : Value(TextOf(arg0));
        default: return {};
    }
}

const Class* ModVO::ClassType() const {
    return productName.IsNullOrEmpty() ? nullptr : ClassRegistry::Get().Find(productName.View());
}

ModPropertyVO* ModVO::GetPrimaryPropertyVO(std::string_view key) const {
    const auto found = std::find_if(propertyList.rbegin(), propertyList.rend(), [&](const ModPropertyVO* property) {
        return property->isPrimary && property->name == key;
    });
    return found == propertyList.rend() ? nullptr : *found;
}

String ModVO::GetPropertyKeyByDes(const String& desOrKey) const {
    // Searches backwards, so the last registered of several equal captions wins. Only the column's
    // caption is cut at the bar: "Speed|x" is found by "Speed".
    const auto found = std::find_if(propertyList.rbegin(), propertyList.rend(), [&](const ModPropertyVO* property) {
        return property->isPrimary && UpToBar(property->des.View()) == desOrKey.View();
    });
    return found == propertyList.rend() ? desOrKey : (*found)->name;
}

std::int32_t ModVO::FindArrayEnd(std::int32_t start, std::int32_t end) const {
    // Starts two past the list, so its first item column is never taken for the end: a list at 3
    // is closed at 5 or later. The first "end" found also closes lists nested inside.
    for (std::int32_t i = start + 2; i < end; ++i) {
        if (propertyList[static_cast<std::size_t>(i)]->name == "end") return i;
    }
    return -1;
}

const KindLayout& ModVO::Layout() const {
    // Only a changed column count triggers a rebuild, not an edit to an existing column. A rebuild
    // replaces the old layout, so don't keep the returned reference across added columns.
    if (_layout == nullptr || _layoutSize != propertyList.size()) {
        _layout = std::make_shared<const KindLayout>(*this);
        _layoutSize = propertyList.size();
    }
    return *_layout;
}

}  // namespace rail
