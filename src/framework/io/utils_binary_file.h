#pragma once

#include <string_view>

#include "base/registry/type.h"
#include "base/text/string.h"
#include "data/files/byte_reader.h"
#include "data/files/byte_writer.h"

namespace rail {

// The values of binary records, one behind the other without names or tags. Numbers are little-endian;
// a value type is the sequence of its fields, a colour four floats.
class UtilsBinaryFile {
public:
    static void PushValue(ByteWriter& iWriter, const Value& iValue, const Type& iType);
    static Value PopValue(ByteReader& iReader, const Type& iType);

    // Behind its size in bytes, seven bits a byte. Null and "" become a placeholder, which reads as null.
    static void PushText(ByteWriter& iWriter, std::string_view iValue);
    static String PopText(ByteReader& iReader);
};

}  // namespace rail
