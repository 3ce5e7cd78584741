#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/registry/type.h"
#include "base/text/string.h"
#include "base/value/value.h"
#include "data/files/xml.h"
#include "data/framework/factory_order.h"
#include "data/framework/record_class.h"
#include "records/enum_system.h"

namespace rail {

class KindLayout;

using PropertyType = Enum_System::PropertyType;

// A column of a factory's table. Readers use only the name, the type and the two arguments; the rest is for table
// editors and exporters.
class ModPropertyVO final : public Object {
public:
    using ShowArrayDetail = std::function<String(XmlElement item)>;
    using EnumOption = std::function<std::vector<String>(XmlElement row)>;

    FactoryBase* factory = nullptr;
    String name;
    PropertyType type = PropertyType::String;
    String des;   // caption
    String memo;  // tooltip
    Value arg0;   // the default, an enum's options, or the referenced factory's name
    Value arg1;   // the default option, or a list's item class
    String etc;
    ShowArrayDetail showArrayCallBack;
    EnumOption enumOption;
    std::function<void(XmlElement row)> onEdit;
    bool isDarken = false;
    String pythonName = "";
    std::int32_t pythonType = -1;
    String arrayDetailArgs = "";
    std::vector<ModPropertyVO*> childVODic;  // for lists and trees, the item columns
    bool isPrimary = true;                   // false for item columns
    bool pythondicIgnore = false;

    const RecordClass* itemClass = nullptr;  // for lists and trees; null if the items are maps

    ModPropertyVO* SetArrayDetailArgs(const String& args);
    ModPropertyVO* SetOnEdit(std::function<void(XmlElement row)> action);
    ModPropertyVO* SetIsDarken(bool value);
    ModPropertyVO* SetPythonName(const String& value);
    ModPropertyVO* SetPythonType(std::int32_t value);
    ModPropertyVO* SetPythondicIgnore(bool ignore);

    bool IsList() const { return type == PropertyType::Array || type == PropertyType::Tree; }
    // The value for a record that lacks this column. Strings are not yet translated.
    Value DefaultValue() const;
};

// The optional arguments for registering a column.
struct PropertyArguments {
    Value arg0, arg1;
    const RecordClass* itemClass = nullptr;
    ModPropertyVO::ShowArrayDetail arrayDetailCallBack = {};
    ModPropertyVO::EnumOption enumOption = {};
    bool isDarken = false;
    String pythonName = "";
    std::int32_t pythonType = -1;
    String arrayDetailArgs = "";
    bool pythondicIgnore = false;
};

// A kind of record: its product class, its record class and its columns.
class ModVO final : public Object {
public:
    String name;
    String productName;  // the product class; null if the kind has no products
    const RecordClass* caType = nullptr;
    std::vector<ModPropertyVO*> propertyList;  // in registration order

    const Class* ClassType() const;  // null if there is no product class or it isn't registered

    ModPropertyVO* GetPrimaryPropertyVO(std::string_view key) const;  // the last with that name, or null
    // Maps a caption to its column key. Any other string is returned unchanged.
    String GetPropertyKeyByDes(const String& desOrKey) const;
    // Returns the index of the column that closes the list at `start`, or -1.
    std::int32_t FindArrayEnd(std::int32_t start, std::int32_t end) const;

    // Computed on first use. Not thread-safe.
    const KindLayout& Layout() const;

private:
    friend class FactoryBase;

    mutable const Class* _checkedClass = nullptr;  // `ClassType()`, set once it is known to read `caType` records
    mutable std::shared_ptr<const KindLayout> _layout;
    mutable std::size_t _layoutSize = 0;  // detects columns that scripts add later
};

}  // namespace rail
