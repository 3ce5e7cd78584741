#pragma once

#include <string_view>

#include "data/files/xml.h"

namespace rail {

class FactoryData;

// Tables in the form in which people and tools edit them: "<name>.xml".
class XMLTool {
public:
    // From where tables are written, or from a folder, whose path ends with "/". Throws, with the place, for a file
    // that is missing or damaged.
    static XmlDocument Load(std::string_view fileName);
    static XmlDocument Load(std::string_view folderPath, std::string_view fileName);
    // To where the game looks for files of this form. Throws for a table that came in binary form.
    static void Save(std::string_view fileName, const XmlDocument& doc);
    static void Save(std::string_view fileName, const FactoryData& data);
};

}  // namespace rail
