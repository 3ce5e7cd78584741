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

// A column of a factory's table. Readers use the name, the type and the two arguments; the rest is
// kept for table editors and exporters.
class ModPropertyVO final : public Object {
public:
    using ShowArrayDetail = std::function<String(XmlElement item)>;
    using EnumOption = std::function<std::vector<String>(XmlElement row)>;

    FactoryBase* factory = nullptr;
    String name;
    PropertyType type = PropertyType::String;
    String des;   // caption
    String memo;  // tooltip
    Value arg0;   // default; an enumeration's options; the name of the factory that is referred to
    Value arg1;   // default option; the class of a list's items
    String etc;
    ShowArrayDetail showArrayCallBack;
    EnumOption enumOption;
    std::function<void(XmlElement row)> onEdit;
    bool isDarken = false;
    String pythonName = "";
    std::int32_t pythonType = -1;
    String arrayDetailArgs = "";
    std::vector<ModPropertyVO*> childVODic;  // of a list or tree: its items' columns
    bool isPrimary = true;                   // false for the columns of items
    bool pythondicIgnore = false;

    const RecordClass* itemClass = nullptr;  // of a list or tree; none for items that are maps

    ModPropertyVO* SetArrayDetailArgs(const String& args);
    ModPropertyVO* SetOnEdit(std::function<void(XmlElement row)> action);
    ModPropertyVO* SetIsDarken(bool value);
    ModPropertyVO* SetPythonName(const String& value);
    ModPropertyVO* SetPythonType(std::int32_t value);
    ModPropertyVO* SetPythondicIgnore(bool ignore);

    bool IsList() const { return type == PropertyType::Array || type == PropertyType::Tree; }
    // The value of a record that doesn't have this column. Texts aren't translated yet.
    Value DefaultValue() const;
};

// What few columns need to say when they are registered.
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

// A kind of record: which product its records make, which class holds them, which columns they have.
class ModVO final : public Object {
public:
    String name;
    String productName;  // of the class; none for kinds whose records are only read
    const RecordClass* caType = nullptr;
    std::vector<ModPropertyVO*> propertyList;  // in the order of their registration

    const Class* ClassType() const;  // null when there is none, or its room hasn't described it

    ModPropertyVO* GetPrimaryPropertyVO(std::string_view key) const;  // the last of that name; null when there is none
    // Takes a caption for the key that it belongs to; any other text comes back as it is.
    String GetPropertyKeyByDes(const String& desOrKey) const;
    // The number of the column that closes the list at `start`, or -1.
    std::int32_t FindArrayEnd(std::int32_t start, std::int32_t end) const;

    // Made on the first record; not for use by two threads at once.
    const KindLayout& Layout() const;

private:
    friend class FactoryBase;

    mutable const Class* _checkedClass = nullptr;  // `ClassType()`, once a product of it has accepted `caType`
    mutable std::shared_ptr<const KindLayout> _layout;
    mutable std::size_t _layoutSize = 0;  // scripts may still add columns
};

}  // namespace rail
