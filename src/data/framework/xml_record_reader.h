#pragma once

#include <string>

#include "data/files/xml.h"
#include "data/framework/record_reader.h"

namespace rail {

// Reads records of one kind from the elements of an XML table.
class XmlRecordReader : RecordReader {
public:
    XmlRecordReader(const ModVO& mod, const FactoryLanguagePack* languagePack) : RecordReader(mod, languagePack) {}

    // Reads all columns except id and name, which may be stored elsewhere. Throws FormatException if a value doesn't
    // match its column's type.
    void Read(XmlElement row, CABase& record);

private:
    void ReadColumn(std::int32_t number, XmlElement element, Object& target);
    Value ReadValue(const Column& column, XmlElement element);
    Shared<RecordArray> ReadList(std::int32_t list, XmlElement element);
    Shared<TreeNodeBase> ReadTree(std::int32_t tree, XmlElement element);

    std::string _buffer;
};

}  // namespace rail
