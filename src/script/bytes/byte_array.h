#pragma once

#include <limits>
#include <string>

#include "script/bytes/data_input.h"
#include "script/bytes/data_output.h"

namespace rail::as3r {

// Bytes with a place at which the next read or write happens, and an order for numbers of several
// bytes. It grows as it is written, unless it was made of given bytes: then their count is the limit.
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
    void SetPosition(std::int32_t position);  // may lie beyond the end; a write there fills the gap with zeros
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
    String readUTF() override;         // texts of 65535 bytes and more have a size of 32 bits behind the first

    using IDataOutput::writeFloat;
    void writeFloat(double value) { writeDouble(value); }  // 8 bytes: files rely on it
    void writeUTF(const String& value) override;
    void writeUTFInt(const String& value);  // its size always has 32 bits
    // These two write what there is when that is less, and the first leaves `source` at `offset`.
    void writeBytes(ByteArray& source, std::uint32_t offset = 0, std::uint32_t length = 0) override;
    void writeBytes(std::string_view bytes, std::uint32_t offset = 0, std::uint32_t length = 0);
    void Put(std::string_view bytes) final;

    // The whole content, as "zlib" or "deflate" data; the place is then its start.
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
