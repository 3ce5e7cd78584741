#pragma once

#include <cstdint>
#include <string_view>

#include "base/error/exception.h"
#include "base/value/value.h"
#include "script/bytes/endian.h"

namespace rail::as3r {

class ByteArray;

using EOFException = EndOfDataException;

// Typed reads from a byte source. Each advances the position, and throws EOFException if too few bytes remain.
class IDataInput {
public:
    virtual String getEndian() const = 0;
    virtual void setEndian(const String& name) = 0;
    virtual std::uint32_t getBytesAvailable() const = 0;

    bool readBoolean() { return Read<std::uint8_t>() != 0; }
    virtual std::int32_t readByte() { return Read<std::uint8_t>(); }  // unsigned, 0 to 255
    std::uint32_t readUnsignedByte() { return Read<std::uint8_t>(); }
    std::int32_t readShort() { return Read<std::int16_t>(); }
    std::uint32_t readUnsignedShort() { return Read<std::uint16_t>(); }
    std::int32_t readInt() { return Read<std::int32_t>(); }
    std::uint32_t readUnsignedInt() { return Read<std::uint32_t>(); }
    float readFloat() { return Read<float>(); }
    double readDouble() { return Read<double>(); }
    virtual String readUTF();  // with a 16-bit length prefix
    String readUTFBytes(std::uint32_t length) { return Take(length); }
    String readMultiByte(std::uint32_t length, const String& charSet);
    // Reads into `dest` at `offset`. A length of 0 reads everything available.
    void readBytes(ByteArray& dest, std::uint32_t offset = 0, std::uint32_t length = 0);
    virtual Value readObject() { return {}; }

protected:
    IDataInput() = default;
    IDataInput(const IDataInput&) = default;
    IDataInput& operator=(const IDataInput&) = default;
    ~IDataInput() = default;

    virtual std::string_view Take(std::size_t count) = 0;  // valid until the next operation
    virtual bool IsBigEndian() const = 0;
    [[noreturn]] static void ThrowEnd(std::size_t wanted, std::size_t left);

private:
    template <class T>
    T Read() {
        return endian::Load<T>(Take(sizeof(T)).data(), IsBigEndian());
    }
};

}  // namespace rail::as3r
