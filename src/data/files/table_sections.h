#pragma once

#include "data/files/binary_section.h"

// The sections of a table's binary file:
//
//     root  meta section · menu: id, name and place of every record · data: the records
//     record  its properties, each with key, type and value; the first three are id, idCN and mod
//
// The menu repeats what the records say, so that all ids and names are known without reading one.
namespace rail {

extern const BinarySectionPropertyTable singleBinTable;
extern const BinarySectionPropertyTable metaSectionTable;
extern const BinarySectionPropertyTable menuSectionTable;
extern const BinarySectionPropertyTable caIndexTable;
extern const BinarySectionPropertyTable dataSectionTable;
extern const BinarySectionPropertyTable propertyMapTable;
extern const BinarySectionPropertyTable caPropertyTable;
extern const BinarySectionPropertyTable arrayInfoTable;

// How values of a property type are stored. Types that only editors know throw.
SectionValue KindOfProperty(std::uint8_t type);

}  // namespace rail
