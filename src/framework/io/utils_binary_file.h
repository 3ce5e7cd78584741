#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"
#include "base/registry/type.h"
#include "base/text/string.h"
#include "framework/data/json_data.h"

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

    // Parts of arrays, without a size: the reader must know how much there is. Writing what the array
    // doesn't have writes nothing and answers false; reading stops where the data ends.
    static bool PushBytes(ByteWriter& iWriter, std::span<const std::byte> iArray, std::int64_t iIndex,
                          std::int64_t iLength);
    static std::span<const std::byte> PopBytes(ByteReader& iReader, std::size_t iLength);
    static bool PushChars(ByteWriter& iWriter, std::u16string_view iArray, std::int64_t iIndex, std::int64_t iLength);
    static std::u16string PopChars(ByteReader& iReader, std::size_t iLength);

    // A whole record, as its file holds it. Reading throws for bytes that are no such record, or more than one.
    static String ToBytes(const JsonData& iData);
    static void FromBytes(std::string_view iBytes, JsonData& oData);
};

}  // namespace rail
