#include "script/bytes/byte_array.h"

#include <algorithm>
#include <limits>

#include "script/bytes/deflate.h"
#include "script/dynamic/script_error.h"

namespace rail::as3r {

namespace {

constexpr std::uint32_t longText = 0xFFFF;  // in place of a size, which then follows

DeflateForm FormOf(const String& algorithm) {
    if (algorithm == ByteArray::CompressionAlgorithm_zlib) return DeflateForm::Zlib;
    if (algorithm == ByteArray::CompressionAlgorithm_deflate) return DeflateForm::Raw;
    throw Error("TODO");
}

}  // namespace

void ByteArray::SetLength(std::int32_t length) {
    if (length < 0) throw OutOfRangeException("a byte array can't have the length " + std::to_string(length));
    Resize(static_cast<std::size_t>(length));
    _position = std::min(_position, _content.size());
}

void ByteArray::SetPosition(std::int32_t position) {
    if (position < 0) throw ArgumentException("a byte array has no position " + std::to_string(position));
    _position = static_cast<std::size_t>(position);
}

std::uint8_t ByteArray::ByteAt(std::int32_t index) const {
    CheckIndex(index);
    if (index >= Length()) {
        throw OutOfRangeException("byte " + std::to_string(index) + " of a byte array that has " +
                                  std::to_string(Length()));
    }
    return static_cast<std::uint8_t>(_content[static_cast<std::size_t>(index)]);
}

void ByteArray::SetByteAt(std::int32_t index, std::uint8_t byte) {
    CheckIndex(index);
    if (index >= Length()) Resize(static_cast<std::size_t>(index) + 1);
    _content[static_cast<std::size_t>(index)] = static_cast<char>(byte);
}

void ByteArray::clear() {
    Resize(0);
    _position = 0;
}

void ByteArray::Dispose() { Replace({}); }

std::int32_t ByteArray::readByte() { return getBytesAvailable() == 0 ? -1 : IDataInput::readByte(); }

String ByteArray::readUTF() {
    const std::size_t start = _position;
    std::uint32_t size = readUnsignedShort();
    if (size == longText) size = readUnsignedInt();
    if (size > getBytesAvailable()) _position = start;
    return Take(size);
}

void ByteArray::writeUTF(const String& value) {
    const bool isLong = value.Size() >= longText;
    writeShort(static_cast<std::int32_t>(isLong ? longText : value.Size()));
    if (isLong) writeUnsignedInt(static_cast<std::uint32_t>(value.Size()));
    Put(value);
}

void ByteArray::writeUTFInt(const String& value) {
    writeInt(static_cast<std::int32_t>(value.Size()));
    Put(value);
}

void ByteArray::writeBytes(ByteArray& source, std::uint32_t offset, std::uint32_t length) {
    source.SetPosition(static_cast<std::int32_t>(offset));
    if (&source == this) {
        writeBytes(std::string(_content), offset, length);
    } else {
        writeBytes(source.Bytes(), offset, length);
    }
}

void ByteArray::writeBytes(std::string_view bytes, std::uint32_t offset, std::uint32_t length) {
    if (offset > bytes.size()) {
        throw OutOfRangeException("bytes from " + std::to_string(offset) + " on were to be written, but there are only " +
                                  std::to_string(bytes.size()));
    }
    Put(bytes.substr(offset, length == 0 ? bytes.npos : length));
}

void ByteArray::Put(std::string_view bytes) {
    if (bytes.empty()) return;
    if (_position == _content.size() && !_isFixed) {
        _content += bytes;
    } else {
        if (_position + bytes.size() > _content.size()) Resize(_position + bytes.size());
        std::ranges::copy(bytes, _content.begin() + static_cast<std::ptrdiff_t>(_position));
    }
    _position += bytes.size();
}

void ByteArray::compress(const String& algorithm) { Replace(Deflate(_content, FormOf(algorithm))); }

void ByteArray::uncompress(const String& algorithm) { Replace(Inflate(_content, FormOf(algorithm))); }

std::string ByteArray::ToText() const {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    text.reserve(_content.size() * 3);
    for (const char byte : _content) {
        if (!text.empty()) text += '-';
        text += digits[static_cast<std::uint8_t>(byte) >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::string_view ByteArray::Take(std::size_t count) {
    if (count > getBytesAvailable()) [[unlikely]]
        ThrowEnd(count, getBytesAvailable());
    const std::string_view taken = Bytes().substr(std::min(_position, _content.size()), count);
    _position += count;
    return taken;
}

void ByteArray::CheckIndex(std::int32_t index) const {
    if (index < 0) throw OutOfRangeException("a byte array has no byte " + std::to_string(index));
}

void ByteArray::Resize(std::size_t length) {
    if (_isFixed && length > _content.size()) {
        throw NotSupportedException("a byte array that was made of " + std::to_string(_content.size()) +
                                    " bytes can't grow");
    }
    if (length > std::numeric_limits<std::int32_t>::max()) throw OverflowException("a byte array can't be so long");
    _content.resize(length);
}

void ByteArray::Replace(std::string content) {
    _content = std::move(content);
    _position = 0;
    _isFixed = false;
}

}  // namespace rail::as3r
