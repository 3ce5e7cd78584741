/*
 * Reads typed values from a buffer that the caller holds, at a cursor that the caller keeps. An
 * EndianSocketReader carries only its fixed byte order. For each read, an Input is built from the
 * reader, the buffer and the cursor; it does the reading and then reports the new cursor.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "base/object/object.h"
#include "script/bytes/data_input.h"

namespace rail::as3r {

// The reads of sockets, in a byte order that can change.
class SocketInput : public IDataInput {
public:
    Value readObject() final;  // always throws

protected:
    ~SocketInput() = default;
    bool IsBigEndian() const final { return _isBigEndian; }
    bool _isBigEndian = true;
};

// Reads typed values at a cursor in raw bytes.
class EndianSocketReader : public Object {
public:
    // Being nested, it may read the private byte order of the reader.
    class Input;

protected:
    explicit EndianSocketReader(bool isBigEndian) : _isBigEndian(isBigEndian) {}

private:
    // Constant, so a change of order through an Input affects that Input alone.
    const bool _isBigEndian;
};

class EndianSocketReader::Input final : public SocketInput {
public:
    Input(const EndianSocketReader& reader, std::string_view buffer, std::int32_t cursor);

    std::int32_t Cursor() const { return static_cast<std::int32_t>(_cursor); }  // behind what was read
    String getEndian() const override { return _isBigEndian ? Endian::bigEndian : Endian::littleEndian; }
    // Any name other than "bigEndian" selects little-endian.
    void setEndian(const String& name) override { _isBigEndian = name == Endian::bigEndian; }
    // Can't wrap, since _cursor never passes the buffer's size.
    std::uint32_t getBytesAvailable() const override { return static_cast<std::uint32_t>(_buffer.size() - _cursor); }

private:
    std::string_view Take(std::size_t count) override;

    // Only a view, so the buffer must outlive this Input and the views that Take returns.
    const std::string_view _buffer;
    std::size_t _cursor;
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
