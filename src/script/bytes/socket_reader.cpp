/*
 * Implements the checks around a socket reader's cursor: the constructor of Input tests where it
 * starts, and Take tests each step.
 */
#include "script/bytes/socket_reader.h"

#include "base/text/format.h"

namespace rail::as3r {

Value SocketInput::readObject() { throw Exception("以 AMF 序列化格式编码的套接字读取一个对象 readObject TODO"); }

EndianSocketReader::Input::Input(const EndianSocketReader& reader, std::string_view buffer, std::int32_t cursor)
    : _buffer(buffer), _cursor(static_cast<std::size_t>(cursor)) {
    _isBigEndian = reader._isBigEndian;
    // The signed value is tested first, because a negative cursor has already become a huge
    // _cursor. A cursor equal to the size is valid and leaves nothing to read.
    if (cursor >= 0 && _cursor <= buffer.size()) return;
    throw OutOfRangeException(Format("the cursor {0} is outside of the buffer's {1} bytes", cursor, buffer.size()));
}

std::string_view EndianSocketReader::Input::Take(std::size_t count) {
    // Throws before the cursor moves, so a failed Take consumes nothing.
    if (count > getBytesAvailable()) ThrowEnd(count, getBytesAvailable());
    const std::string_view taken = _buffer.substr(_cursor, count);
    _cursor += count;
    return taken;
}

}  // namespace rail::as3r
