/*
 * Defines typed writes on top of two things a sink supplies: Put, which takes raw bytes, and
 * IsBigEndian. Numbers go through the private Write, which arranges their bytes and passes them to
 * Put in one piece.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "base/value/value.h"
#include "script/bytes/endian.h"

namespace rail::as3r {

class ByteArray;

// Typed writes to a byte sink.
class IDataOutput {
public:
    virtual String getEndian() const = 0;
    virtual void setEndian(const String& name) = 0;
    // Not pure, so that a sink without an object encoding needn't define it.
    virtual std::uint32_t getObjectEncoding() const;  // these two throw NotImplementedException except on sockets
    virtual void setObjectEncoding(std::uint32_t encoding);

    void writeBoolean(bool value) { Write<std::uint8_t>(value); }
    // Keeps the low 8 bits: 300 is written as 44, and -1 as 255.
    virtual void writeByte(std::int32_t value) { Write(static_cast<std::uint8_t>(value)); }
    // Keeps the low 16 bits, so signed and unsigned values share this method: -2 is written as
    // 0xFFFE.
    virtual void writeShort(std::int32_t value) { Write(static_cast<std::uint16_t>(value)); }
    void writeInt(std::int32_t value) { Write(value); }
    void writeUnsignedInt(std::uint32_t value) { Write(value); }
    void writeFloat(float value) { Write(value); }
    void writeDouble(double value) { Write(value); }
    virtual void writeUTF(const String& value);  // with a length prefix
    // Has no length prefix, so a reader must know the number of bytes from elsewhere.
    void writeUTFBytes(const String& value) { Put(value); }
    virtual void writeMultiByte(const String& value, const String& charSet);
    // Starts at `offset`. A length of 0 writes the rest.
    virtual void writeBytes(ByteArray& source, std::uint32_t offset = 0, std::uint32_t length = 0);
    virtual void writeObject(const Value&) {}

    virtual void Put(std::string_view bytes) = 0;

protected:
    IDataOutput() = default;
    IDataOutput(const IDataOutput&) = default;
    IDataOutput& operator=(const IDataOutput&) = default;
    // Protected and not virtual, so an object can't be deleted through a pointer to this
    // interface.
    ~IDataOutput() = default;

    virtual bool IsBigEndian() const = 0;

private:
    // T alone decides how many bytes are written, which is why the callers above cast or name it.
    template <class T>
    void Write(T value) {
        char bytes[sizeof(T)];
        endian::Store(bytes, value, IsBigEndian());
        Put({bytes, sizeof bytes});
    }
};

}  // namespace rail::as3r
