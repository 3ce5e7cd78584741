#pragma once

// What the generated sources say of a description: plain rows that need no code to exist.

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
    const char* product;  // the class's name; null for kinds that are only read
    const RecordClass* record;
};

struct ColumnRow {
    const char* name;
    PropertyType type;
    const char* description = "";       // label and tooltip, with a bar between
    const char* arg0 = nullptr;         // default; options or target factories, joined by '#'
    const char* arg1 = nullptr;         // default option, kinds of the target factory, size of a picture
    const RecordClass* item = nullptr;  // of a list or tree
    const char* detail = "";
    const char* summary = nullptr;     // the factory's function that sums up an item for the editor
    const char* enumOption = nullptr;  // its function that answers the options of a row
    const char* pythonName = "";
    bool isDarken = false;
    bool isUnexported = false;
    std::uint16_t firstKind = 0;  // in the table's kind lists
    std::uint16_t kindCount = 0;  // 0 for a column of all kinds
};

struct TableRows {
    const char* factory;
    const char* displayName;
    std::int32_t idHead;
    std::int32_t poolEach;
    std::int32_t poolTotal;
    std::span<const KindRow> kinds;
    std::span<const std::uint16_t> kindLists;  // numbers of kinds
    std::span<const ColumnRow> columns;        // in the order of their registration
};

// All that one file below records/ describes.
struct DescriptionRows {
    std::span<const RecordClass* const> classes;
    std::span<const EnumerationRows* const> enumerations;
    std::span<const TableRows* const> tables;
};

std::span<const DescriptionRows* const> AllDescriptions();

}  // namespace rail
