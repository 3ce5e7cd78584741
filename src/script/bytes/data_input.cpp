#include "script/bytes/data_input.h"

#include "script/bytes/byte_array.h"
#include "script/bytes/character_sets.h"

namespace rail::as3r {

String IDataInput::readUTF() { return Take(readUnsignedShort()); }

String IDataInput::readMultiByte(std::uint32_t length, const String& charSet) {
    return character_sets::Decode(Take(length), charSet);
}

void IDataInput::readBytes(ByteArray& dest, std::uint32_t offset, std::uint32_t length) {
    if (length > getBytesAvailable()) throw EOFException("Error! ByteArray::readBytes length > bytesAvailable");
    const std::string_view taken = Take(length == 0 ? getBytesAvailable() : length);
    dest.SetPosition(static_cast<std::int32_t>(offset));
    dest.Put(taken);
}

void IDataInput::ThrowEnd(std::size_t wanted, std::size_t left) {
    throw EOFException("the data ends: " + std::to_string(wanted) + " bytes were to be read, " + std::to_string(left) +
                       " are left");
}

}  // namespace rail::as3r
