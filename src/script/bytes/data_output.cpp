/*
 * Implements the writes that consist of more than one number. They end in Put, which the concrete
 * sink supplies.
 */
#include "script/bytes/data_output.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "script/bytes/byte_array.h"
#include "script/bytes/character_sets.h"

namespace rail::as3r {

std::uint32_t IDataOutput::getObjectEncoding() const { throw NotImplementedException("not implemented"); }

void IDataOutput::setObjectEncoding(std::uint32_t) { throw NotImplementedException("not implemented"); }

void IDataOutput::writeUTF(const String& value) {
    // The prefix follows the sink's byte order: "abc" becomes 00 03 61 62 63 in big-endian and 03
    // 00 61 62 63 in little-endian.
    Write(static_cast<std::uint16_t>(value.Size()));
    Put(value);
}

void IDataOutput::writeMultiByte(const String& value, const String& charSet) {
    Put(character_sets::Encode(value, charSet.Str()));
}

void IDataOutput::writeBytes(ByteArray& source, std::uint32_t offset, std::uint32_t length) {
    const std::string_view bytes = source.Bytes();
    // The offset is tested first, so the subtraction can't wrap below zero. An offset equal to the
    // size is allowed and, with length 0, writes nothing.
    if (offset > bytes.size() || length > bytes.size() - offset) {
        throw OutOfRangeException(
            Format("{0} bytes at offset {1} exceed a byte array of {2}", length, offset, bytes.size()));
    }
    Put(bytes.substr(offset, length == 0 ? bytes.npos : length));
}

}  // namespace rail::as3r
