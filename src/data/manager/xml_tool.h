#pragma once

#include <string_view>

#include "data/files/xml.h"

namespace rail {

class FactoryData;

// Loads and saves tables in their editable form, "<name>.xml".
class XMLTool {
public:
    // Loads from the table source folder, or from `folderPath`, which must end in "/". Throws, with the location, if
    // the file is missing or malformed.
    static XmlDocument Load(std::string_view fileName);
    static XmlDocument Load(std::string_view folderPath, std::string_view fileName);
    // Saves to the folder from which the game loads XML tables. Throws for a table that was loaded from binary.
    static void Save(std::string_view fileName, const XmlDocument& doc);
    static void Save(std::string_view fileName, const FactoryData& data);
};

}  // namespace rail
