#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "data/files/binary_section.h"
#include "data/files/xml.h"

namespace rail {

// What one table file holds. The rows stay as they are in the file until someone asks for a record.
class FactoryData : public Object {
public:
    // Both throw, with the place of the fault, for text or bytes that are no whole table.
    static Shared<FactoryData> FromXml(std::string_view text, std::string_view name) {
        return FromXml(XmlDocument(text, name), name);
    }
    static Shared<FactoryData> FromXml(XmlDocument document, std::string_view name);
    static Shared<FactoryData> FromBinary(std::vector<std::byte> file);

    struct Row {
        XmlElement element;       // none in binary tables
        std::uint32_t start = 0;  // of the record's section in a binary one
        std::uint32_t size = 0;
    };

    std::unique_ptr<XmlDocument> Xmldoc;
    Shared<BinarySectionContext> binary;
    OrderedMap<std::int32_t, Row> dataDic;  // by record id, in the table's order

    // Record ids by name. Built on first use for a binary table, since most are only ever read by id.
    const OrderedMap<String, std::int32_t>& idCN2IdDic() const;

private:
    mutable std::mutex _namesLock;
    mutable bool _areNamesRead = false;
    mutable OrderedMap<String, std::int32_t> _idsByName;
};

}  // namespace rail
