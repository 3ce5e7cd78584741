#pragma once

#include <string>
#include <string_view>

namespace rail {

class FactoryData;
class XmlDocument;

// Tables as they are edited: files of a factory's name.
struct XMLTool {
    static std::string PathOf(std::string_view fileName);                  // for loading and saving
    static void Save(std::string_view fileName, const FactoryData& data);  // with what was changed in its document
    static void Save(std::string_view fileName, const XmlDocument& doc);
};

}  // namespace rail
