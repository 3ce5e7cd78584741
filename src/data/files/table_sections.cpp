/*
 * Describes the binary table file as nested schemas: a line array for each kind of section, and a
 * table object that gives the array a name. A Section line points to the table of its nested
 * sections, and countLine is the index, in the same array, of the line with the item count.
 * Records and list items share propertyMapTable, so the tables form a loop and lists can nest
 * inside lists. KindOfProperty supplies the storage type that the ByType line leaves open, based
 * on the type byte stored before the value.
 */
#include "data/files/table_sections.h"

#include "base/error/exception.h"
#include "records/enum_system.h"

namespace rail {

namespace {

using Line = VO_BinarySectionPropertyLine;
using enum SectionValue;
using PropertyType = Enum_System::PropertyType;

// These arrays can point to tables defined further down, because the header declares those and
// only their addresses are needed here.
constexpr Line rootLines[] = {
    {.key = "metaSection", .type = Section, .table = &metaSectionTable, .memo = "作者和校验信息等"},
    {.key = "menuSection",
     .type = Section,
     .table = &menuSectionTable,
     .memo =
         "根据CAID，在数据段查找CA数据位置的字典。此字典用于在不展开读取dataSection的前提下，低功耗获得所有CA的id列表。"
         "如希望快速获得cnName列表，也可以写到此处。"},
    {.key = "dataSection", .type = Section, .table = &dataSectionTable, .memo = "有效数据"},
};
constexpr Line metaLines[] = {
    {.key = "author", .type = Text, .memo = "作者"},
    {.key = "date", .type = Int64, .memo = "生成bin文件时间戳"},
    {.key = "etc", .type = Text, .memo = "任何其它信息，可能是base64字符串"},
};
constexpr Line menuLines[] = {
    {.key = "numCAs", .type = Int32, .memo = "包含CA数据个数"},
    {.key = "caIndexes", .type = Section, .table = &caIndexTable, .countLine = 0},
};
constexpr Line indexLines[] = {
    {.key = "id", .type = Int32, .memo = "唯一ID"},
    {.key = "idCN",
     .type = StringPoolOffset,
     .memo = "为方便在不读取所有数据时便能将名称形成可搜索的列表，放在menuSection"},
    {.key = "index", .type = Int32, .memo = "这是数组中的第多少项，用于从dataSection查找对应数据"},
};
constexpr Line dataLines[] = {
    {.key = "numCAs",
     .type = Int32,
     .memo =
         "包含CA数据个数，虽然上一段menuSection也有此值，此数据结构下每个section不得直接访问其他section变量，避免耦合"},
    {.key = "caData", .type = Section, .table = &propertyMapTable, .countLine = 0, .memo = "具体CA数据"},
};
constexpr Line recordLines[] = {
    {.key = "numProperties", .type = Int32, .memo = "此CA在bin中拥有属性的个数"},
    {.key = "propertyLines", .type = Section, .table = &caPropertyTable, .countLine = 0, .memo = "属性数组"},
};
// BinRecordReader reads these fields by position, without this schema: a 4-byte pool offset, one
// type byte, then the value. A change of order or type here needs the same change there.
constexpr Line propertyLines[] = {
    {.key = "key", .type = StringPoolOffset, .memo = "属性键名"},
    {.key = "type", .type = Byte, .memo = "属性类型枚举，对应Enum_System.PropertyType"},
    {.key = "value",
     .type = ByType,
     .table = &arrayInfoTable,
     .memo = "属性值的容器，此其中类型会根据GetLineTypeRealTime动态改变"},
};
// The count is the second line here, hence countLine 1. Trees use this layout too, and in them an
// item with zero properties closes a node.
constexpr Line arrayLines[] = {
    {.key = "itemType",
     .type = Byte,
     .memo = "数组元素类型，对应Enum_System.PropertyType。仅此处可能出现PropertyType.ARRAY_ITEM_VO"},
    {.key = "numItems", .type = Int32, .memo = "数组元素个数"},
    {.key = "items",
     .type = Section,
     .table = &propertyMapTable,
     .countLine = 1,
     .memo = "属性数组元素，根据上面两个参数描述类型和数量，其中元素允许是null"},
};

}  // namespace

constinit const BinarySectionPropertyTable singleBinTable{.name = "SingleBinTable", .lines = rootLines};
constinit const BinarySectionPropertyTable metaSectionTable{.name = "MetaSectionTable", .lines = metaLines};
constinit const BinarySectionPropertyTable menuSectionTable{.name = "MenuSectionTable", .lines = menuLines};
constinit const BinarySectionPropertyTable caIndexTable{.name = "CAIndexTable", .lines = indexLines};
constinit const BinarySectionPropertyTable dataSectionTable{.name = "DataSectionTable", .lines = dataLines};
constinit const BinarySectionPropertyTable propertyMapTable{.name = "PropertyMapTable", .lines = recordLines};
constinit const BinarySectionPropertyTable caPropertyTable{.name = "CAPropertyTable", .lines = propertyLines};
constinit const BinarySectionPropertyTable arrayInfoTable{.name = "ArrayInfoTable", .lines = arrayLines};

// Several property types share a storage type, for example Int and Factory. A type up to Long
// without a case of its own is stored as a string pool offset, so a new numeric type needs a case
// here.
SectionValue KindOfProperty(std::uint8_t type) {
    switch (static_cast<PropertyType>(type)) {
        case PropertyType::Int:
        case PropertyType::Factory: return Int32;
        case PropertyType::Double: return Double;
        case PropertyType::SafeNumber:
        case PropertyType::Long: return Int64;
        case PropertyType::Bool: return Bool;
        case PropertyType::Array:
        case PropertyType::Tree: return Section;
        default: break;
    }
    // Types with a case have already returned, so this limit applies just to the others.
    if (type > static_cast<std::uint8_t>(PropertyType::Long)) {
        throw FormatException("BinaryStruct::发现不支持读取的类型" + std::to_string(type));
    }
    return StringPoolOffset;
}

}  // namespace rail
