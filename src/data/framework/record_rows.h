#pragma once

// The constant data that the generator emits for each file in records/.

#include <cstddef>
#include <cstdint>
#include <span>

#include "base/registry/convert.h"
#include "data/framework/ca_base.h"
#include "data/framework/record_class.h"
#include "data/framework/record_fields.h"
#include "data/framework/record_tree.h"
#include "records/enum_system.h"

namespace rail {

using PropertyType = Enum_System::PropertyType;

struct EnumerationRows {
    struct Member {
        const char* name;
        std::int32_t value;
    };

    const char* name;
    ClassSlot* slot;
    std::span<const Member> members;
};

struct KindRow {
    const char* name;
    const char* product;  // the class name; null if the kind has no products
    const RecordClass* record;
};

struct ColumnRow {
    const char* name;
    PropertyType type;
    const char* description = "";       // "label|tooltip"
    const char* arg0 = nullptr;         // the default, or options or target factories separated by '#'
    const char* arg1 = nullptr;         // the default option, the target factory's kinds, or an image size
    const RecordClass* item = nullptr;  // for lists and trees
    const char* detail = "";
    const char* summary = nullptr;     // names the function that summarizes an item in the editor
    const char* enumOption = nullptr;  // names the function that returns a row's options
    const char* pythonName = "";
    bool isDarken = false;
    bool isUnexported = false;
    std::uint16_t firstKind = 0;  // index into the table's `kindLists`
    std::uint16_t kindCount = 0;  // 0 means all kinds
};

struct TableRows {
    const char* factory;
    const char* displayName;
    std::int32_t idHead;
    std::int32_t poolEach;
    std::int32_t poolTotal;
    std::span<const KindRow> kinds;
    std::span<const std::uint16_t> kindLists;  // kind indices
    std::span<const ColumnRow> columns;        // in registration order
};

// Everything that one file in records/ defines.
struct DescriptionRows {
    std::span<const RecordClass* const> classes;
    std::span<const EnumerationRows* const> enumerations;
    std::span<const TableRows* const> tables;
};

std::span<const DescriptionRows* const> AllDescriptions();

}  // namespace rail
