#pragma once

#include <cstddef>
#include <vector>

#include "data/files/xml.h"
#include "data/manager/factory_data.h"

namespace rail {

class FactoryBase;

// Converts tables between XML and binary. All values round-trip; empty elements, which mean the column's default, are
// omitted.
class TableConverter {
public:
    // The factory supplies the column types. Throws, naming row and column, if a value doesn't match its type.
    static std::vector<std::byte> ToBinary(const FactoryBase& factory, const XmlDocument& table);
    static XmlDocument ToXml(const FactoryData& binaryTable);
};

}  // namespace rail
