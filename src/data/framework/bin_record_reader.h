#pragma once

#include "data/files/binary_section.h"
#include "data/framework/record_reader.h"

namespace rail {

// Reads records of one kind from a binary table. Records share their strings.
class BinRecordReader : RecordReader {
public:
    BinRecordReader(const ModVO& mod, const FactoryLanguagePack* languagePack, const BinarySectionContext& file)
        : RecordReader(mod, languagePack), _file(file) {}

    // Reads the properties after the first three, which identify the record. Unknown properties are skipped and missing
    // ones get their defaults.
    void Read(ByteReader properties, std::int32_t count, CABase& record);

private:
    struct Range {  // of column indices
        std::int32_t first, end;
    };

    void ReadColumns(ByteReader& properties, std::int32_t count, Range columns, Missing missing, Object& target);
    void ReadColumn(std::int32_t number, std::uint8_t storedType, ByteReader& reader, Object& target);
    Shared<RecordArray> ReadList(std::int32_t list, ByteReader items);
    Shared<TreeNodeBase> ReadTree(std::int32_t tree, ByteReader items);
    std::int32_t FindColumn(std::string_view key, Range columns) const;

    const BinarySectionContext& _file;
};

}  // namespace rail
