#pragma once

#include <cstddef>
#include <vector>

#include "data/files/xml.h"
#include "data/manager/factory_data.h"

namespace rail {

class FactoryBase;

// Turns a table from one file form into the other. All values come back as they were; an element
// without text, which reads as its column's default, is left out.
class TableConverter {
public:
    // The factory knows the columns' types. Throws, naming row and column, for a value that isn't what
    // its column asks for.
    static std::vector<std::byte> ToBinary(const FactoryBase& factory, const XmlDocument& table);
    static XmlDocument ToXml(const FactoryData& binaryTable);
};

}  // namespace rail
