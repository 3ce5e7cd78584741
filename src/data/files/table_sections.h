#pragma once

#include "data/files/binary_section.h"

// The sections of a binary table file:
//
//     root    meta section · menu (id, name and offset of every record) · data (the records)
//     record  its properties, each with key, type and value; the first three are id, idCN and mod
//
// The menu is an index, so ids and names can be listed without reading any record.
namespace rail {

extern const BinarySectionPropertyTable singleBinTable;
extern const BinarySectionPropertyTable metaSectionTable;
extern const BinarySectionPropertyTable menuSectionTable;
extern const BinarySectionPropertyTable caIndexTable;
extern const BinarySectionPropertyTable dataSectionTable;
extern const BinarySectionPropertyTable propertyMapTable;
extern const BinarySectionPropertyTable caPropertyTable;
extern const BinarySectionPropertyTable arrayInfoTable;

// Returns how a property type is stored. Throws for editor-only types.
SectionValue KindOfProperty(std::uint8_t type);

}  // namespace rail
