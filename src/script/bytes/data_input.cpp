/*
 * Implements the reads that need more than a fixed-size number. They are built on Take, which a
 * subclass supplies and which checks the end and moves the position.
 */
#include "script/bytes/data_input.h"

#include "base/text/format.h"
#include "script/bytes/byte_array.h"
#include "script/bytes/character_sets.h"

namespace rail::as3r {

// The prefix counts bytes and follows the current byte order. In big-endian, 00 03 61 62 63 gives
// "abc" and moves the position by 5.
String IDataInput::readUTF() { return Take(readUnsignedShort()); }

String IDataInput::readMultiByte(std::uint32_t length, const String& charSet) {
    return character_sets::Decode(Take(length), charSet.Str());
}

void IDataInput::readBytes(ByteArray& dest, std::uint32_t offset, std::uint32_t length) {
    dest.SetPosition(static_cast<std::int32_t>(offset));
    if (length > getBytesAvailable()) throw EOFException("Error! ByteArray::readBytes length > bytesAvailable");
    // The view points into the source and is valid only until its next operation, so it is stored
    // at once.
    const std::string_view taken = Take(length == 0 ? getBytesAvailable() : length);
    if (&dest == this) {
        dest.Put(std::string(taken));  // copied, since growing may reallocate the source
    } else {
        dest.Put(taken);
    }
}

void IDataInput::ThrowEnd(std::size_t wanted, std::size_t left) {
    throw EOFException(Format("{0} bytes were to be read, but only {1} are left", wanted, left));
}

}  // namespace rail::as3r
