#include "resources/archives/jab_records.h"

#include <algorithm>

#include "framework/data/describe_record.h"

namespace rail {

bool JabHeader::AddChild(const JabChildFile& iChild) {
    const auto equals = [&](const JabChildFile& child) { return child.Equals(iChild); };
    if (!iChild.Valid() || std::ranges::any_of(children, equals)) return false;
    children.push_back(iChild);
    return true;
}

void DescribeArchives(ClassRegistry& classes) {
    DescribeRecord<JabChildFile>(classes, "ZR.Core.IO.Data.JabChildFile")
        .Field("jabName", &JabChildFile::jabName)
        .Field("path", &JabChildFile::path)
        .Field("size", &JabChildFile::size)
        .Field("uncSize", &JabChildFile::uncSize)
        .Field("time", &JabChildFile::time)
        .Field("crc", &JabChildFile::crc)
        .Field("dataLocalOffset", &JabChildFile::dataLocalOffset);
    DescribeRecord<JabHeader>(classes, "ZR.Core.IO.Data.JabHeader")
        .Field("version", &JabHeader::version)
        .Field("compress", &JabHeader::compress)
        .Field("dataSectionGOffset", &JabHeader::dataSectionGOffset)
        .Field("childCount", &JabHeader::childCount)
        .Field("prefix", &JabHeader::prefix)
        .Field("children", &JabHeader::children);
}

}  // namespace rail
