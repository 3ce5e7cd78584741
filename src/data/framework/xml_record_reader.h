#pragma once

#include <string>

#include "data/files/xml.h"
#include "data/framework/kind_layout.h"
#include "data/framework/record_list.h"

namespace rail {

class CABase;
class FactoryLanguagePack;
class TreeNodeBase;

// Fills records of one kind from the elements of an XML table.
class XmlRecordReader {
public:
    XmlRecordReader(const ModVO& mod, const FactoryLanguagePack* languagePack)
        : _layout(mod.Layout()), _languagePack(languagePack) {}

    // All columns but the id and the name, which may stand elsewhere. Throws Format for a text that
    // isn't what its column asks for.
    void Read(XmlElement row, CABase& record);

private:
    using Column = KindLayout::Column;

    void ReadColumn(std::int32_t number, XmlElement element, Object& target);
    Value ReadValue(const Column& column, XmlElement element);
    Value Translated(const Column& column, std::string_view text) const;
    void Store(const Column& column, Object& target, const Value& value) const;
    Shared<RecordArray> ReadList(std::int32_t list, XmlElement element);
    Shared<TreeNodeBase> ReadTree(std::int32_t tree, XmlElement element);

    const KindLayout& _layout;
    const FactoryLanguagePack* _languagePack;
    std::string _room;
};

}  // namespace rail
