#pragma once

#include "data/framework/record_reader.h"

namespace rail {

class BinarySection;
class Collection;

// Reads records of one kind from a map of column name to section, as `BinarySection::GenerateDictionary` returns it.
// The sections may come from a file or be built in memory.
class PropertyMapReader : RecordReader {
public:
    PropertyMapReader(const ModVO& mod, const FactoryLanguagePack* languagePack) : RecordReader(mod, languagePack) {}

    void Read(const Collection& properties, CABase& record);

private:
    void ReadColumns(const Collection& properties, std::int32_t first, std::int32_t end, Missing missing,
                     Object& target);
    void ReadColumn(std::int32_t number, BinarySection& property, Object& target);
    void StoreMissing(const Column& column, Object& target) const;
    Shared<RecordArray> ReadList(std::int32_t list, BinarySection& stored);
    Shared<TreeNodeBase> ReadTree(std::int32_t tree, BinarySection& stored);
};

}  // namespace rail
