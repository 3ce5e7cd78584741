#include "script/bytes/byte_array.h"

#include <algorithm>
#include <cstring>

#include "base/bytes/deflate.h"
#include "base/text/format.h"
#include "base/text/hex.h"
#include "script/dynamic/script_error.h"

namespace rail::as3r {

namespace {

constexpr std::uint16_t longText = 0xFFFF;  // escape value: a 32-bit length follows

DeflateForm FormOf(const String& algorithm) {
    if (algorithm == ByteArray::CompressionAlgorithm_zlib) return DeflateForm::Zlib;
    if (algorithm == ByteArray::CompressionAlgorithm_deflate) return DeflateForm::Raw;
    throw Error("TODO");
}

}  // namespace

void ByteArray::SetLength(std::int32_t length) {
    if (length < 0) throw OutOfRangeException(Format("a byte array can't have the length {0}", length));
    Resize(static_cast<std::size_t>(length));
    _position = std::min(_position, _content.size());
}

void ByteArray::SetPosition(std::int32_t position) {
    if (position < 0) throw ArgumentException(Format("a byte array has no position {0}", position));
    _position = static_cast<std::size_t>(position);
}

std::uint8_t ByteArray::ByteAt(std::int32_t index) const {
    if (index < 0 || index >= Length()) {
        throw OutOfRangeException(Format("index {0} is outside a byte array of {1}", index, Length()));
    }
    return static_cast<std::uint8_t>(_content[static_cast<std::size_t>(index)]);
}

void ByteArray::SetByteAt(std::int32_t index, std::uint8_t byte) {
    if (index < 0) throw OutOfRangeException(Format("a byte array has no byte {0}", index));
    const auto place = static_cast<std::size_t>(index);
    if (place >= _content.size()) Resize(place + 1);
    _content[place] = static_cast<char>(byte);
}

void ByteArray::clear() { SetLength(0); }

void ByteArray::Dispose() { Replace({}); }

std::int32_t ByteArray::readByte() { return getBytesAvailable() == 0 ? -1 : IDataInput::readByte(); }

String ByteArray::readUTF() {
    const std::uint32_t size = readUnsignedShort();
    return Take(size == longText ? readUnsignedInt() : size);
}

void ByteArray::writeUTF(const String& value) {
    if (value.Size() < longText) {
        writeShort(static_cast<std::int32_t>(value.Size()));
        Put(value);
    } else {
        writeShort(longText);
        writeUTFInt(value);
    }
}

void ByteArray::writeUTFInt(const String& value) {
    writeInt(static_cast<std::int32_t>(value.Size()));
    Put(value);
}

void ByteArray::writeBytes(ByteArray& source, std::uint32_t offset, std::uint32_t length) {
    source.SetPosition(static_cast<std::int32_t>(offset));
    writeBytes(source.Bytes(), offset, length);
}

void ByteArray::writeBytes(std::string_view bytes, std::uint32_t offset, std::uint32_t length) {
    if (offset > bytes.size()) {
        throw OutOfRangeException(Format("offset {0} is past the length {1}", offset, bytes.size()));
    }
    Put(bytes.substr(offset, length == 0 ? bytes.npos : length));
}

void ByteArray::Put(std::string_view bytes) {
    if (bytes.empty()) return;
    const std::size_t end = _position + bytes.size();
    if (_position == _content.size() && end <= _capacity) {
        _content += bytes;
    } else {
        if (end > _content.size()) Resize(end);
        // The ranges may overlap when an array is written to itself.
        std::memmove(_content.data() + _position, bytes.data(), bytes.size());
    }
    _position = end;
}

void ByteArray::compress(const String& algorithm) { Replace(Deflate(_content, FormOf(algorithm))); }

void ByteArray::uncompress(const String& algorithm) { Replace(Inflate(_content, FormOf(algorithm))); }

std::string ByteArray::ToText() const { return ToHex(_content, "-"); }

std::string_view ByteArray::Take(std::size_t count) {
    if (count > getBytesAvailable()) [[unlikely]]
        ThrowEnd(count, getBytesAvailable());
    if (count == 0) return {};
    const std::string_view taken(_content.data() + _position, count);
    _position += count;
    return taken;
}

void ByteArray::Resize(std::size_t length) {
    if (length > _capacity) {
        throw NotSupportedException(Format("a byte array for {0} bytes can't hold {1}", _capacity, length));
    }
    _content.resize(length);
}

void ByteArray::Replace(std::string content) {
    if (content.size() > maxLength)
        throw OverflowException(Format("a byte array can't hold {0} bytes", content.size()));
    _content = std::move(content);
    _capacity = maxLength;
    _position = 0;
}

}  // namespace rail::as3r
