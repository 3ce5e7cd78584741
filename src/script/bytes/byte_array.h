#pragma once

#include <limits>
#include <string>

#include "script/bytes/data_input.h"
#include "script/bytes/data_output.h"

namespace rail::as3r {

// A byte buffer with a read/write position and a byte order. It grows on write, unless it was constructed from existing
// bytes, in which case its size is fixed.
class ByteArray : public Object, public IDataInput, public IDataOutput {
public:
    static constexpr std::string_view CompressionAlgorithm_zlib = "zlib";
    static constexpr std::string_view CompressionAlgorithm_deflate = "deflate";
    static constexpr std::string_view CompressionAlgorithm_lzma = "lzma";

    explicit ByteArray(std::string_view endian = Endian::bigEndian) : _isBigEndian(endian == Endian::bigEndian) {}
    ByteArray(std::string bytes, std::string_view endian)
        : _content(std::move(bytes)), _capacity(_content.size()), _isBigEndian(endian == Endian::bigEndian) {}

    std::string_view Bytes() const { return _content; }
    std::int32_t Length() const { return static_cast<std::int32_t>(_content.size()); }
    void SetLength(std::int32_t length);
    std::int32_t Position() const { return static_cast<std::int32_t>(_position); }
    void SetPosition(std::int32_t position);  // may be past the end; a write there zero-fills the gap
    std::uint32_t getBytesAvailable() const override {
        return _position < _content.size() ? static_cast<std::uint32_t>(_content.size() - _position) : 0;
    }
    std::uint8_t ByteAt(std::int32_t index) const;
    void SetByteAt(std::int32_t index, std::uint8_t byte);
    void clear();
    void Dispose();

    String getEndian() const override { return _isBigEndian ? Endian::bigEndian : Endian::littleEndian; }
    void setEndian(const String& name) override { _isBigEndian = name == Endian::bigEndian; }

    std::int32_t readByte() override;  // -1 at the end
    String readUTF() override;         // a 16-bit length; from 65535 bytes on, followed by a 32-bit one

    using IDataOutput::writeFloat;
    void writeFloat(double value) { writeDouble(value); }  // 8 bytes: files rely on it
    void writeUTF(const String& value) override;
    void writeUTFInt(const String& value);  // always with a 32-bit length
    // Both clamp `length` to the available bytes. The first leaves `source` positioned at `offset`.
    void writeBytes(ByteArray& source, std::uint32_t offset = 0, std::uint32_t length = 0) override;
    void writeBytes(std::string_view bytes, std::uint32_t offset = 0, std::uint32_t length = 0);
    void Put(std::string_view bytes) final;

    // Process the whole content as "zlib" or "deflate" and reset the position.
    void compress(const String& algorithm);
    void uncompress(const String& algorithm);

    std::string ToText() const override;  // "0A-FF-00"

protected:
    std::string_view Take(std::size_t count) final;
    bool IsBigEndian() const final { return _isBigEndian; }

private:
    static constexpr std::size_t maxLength = std::numeric_limits<std::int32_t>::max();

    void Resize(std::size_t length);
    void Replace(std::string content);

    std::string _content;
    std::size_t _capacity = maxLength;
    std::size_t _position = 0;
    bool _isBigEndian;
};

}  // namespace rail::as3r
