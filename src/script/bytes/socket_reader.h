#pragma once

#include <cstdint>
#include <string_view>

#include "base/error/exception.h"
#include "base/object/object.h"
#include "base/text/format.h"
#include "script/bytes/endian.h"

namespace rail::as3r {

// Reads numbers at a cursor in raw bytes, and moves the cursor behind them. Throws if too few bytes are left.
class EndianSocketReader : public Object {
public:
    template <class T>
    T Read(std::string_view buffer, std::int32_t& cursor) const {
        if (cursor < 0 || static_cast<std::size_t>(cursor) + sizeof(T) > buffer.size()) {
            throw EndOfDataException(
                Format("{0} bytes were to be read at {1}, but there are only {2}", sizeof(T), cursor, buffer.size()));
        }
        const T number = endian::Load<T>(buffer.data() + cursor, _isBigEndian);
        cursor += sizeof(T);
        return number;
    }

protected:
    explicit EndianSocketReader(bool isBigEndian) : _isBigEndian(isBigEndian) {}

private:
    const bool _isBigEndian;
};

class BESocketReader final : public EndianSocketReader {
public:
    BESocketReader() : EndianSocketReader(true) {}
};

class LESocketReader final : public EndianSocketReader {
public:
    LESocketReader() : EndianSocketReader(false) {}
};

}  // namespace rail::as3r
