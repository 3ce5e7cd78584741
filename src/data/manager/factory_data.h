#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "data/files/binary_section.h"
#include "data/files/xml.h"

namespace rail {

// The contents of one table file. Rows stay unparsed until their record is requested.
class FactoryData : public Object {
public:
    // Both throw, with the error's position, if the table is malformed or truncated.
    static Shared<FactoryData> FromXml(std::string_view text, std::string_view name) {
        return FromXml(XmlDocument(text, name), name);
    }
    static Shared<FactoryData> FromXml(XmlDocument document, std::string_view name);
    static Shared<FactoryData> FromBinary(std::vector<std::byte> file);

    struct Row {
        XmlElement element;       // null in binary tables
        std::uint32_t start = 0;  // offset of the record's section in a binary table
        std::uint32_t size = 0;
    };

    std::unique_ptr<XmlDocument> Xmldoc;
    Shared<BinarySectionContext> binary;
    OrderedMap<std::int32_t, Row> dataDic;  // by record id, in table order

    // Record ids by name. Built on first use for a binary table, since most are only ever read by id.
    const OrderedMap<String, std::int32_t>& idCN2IdDic() const;

private:
    mutable std::mutex _namesLock;
    mutable bool _areNamesRead = false;
    mutable OrderedMap<String, std::int32_t> _idsByName;
};

}  // namespace rail
