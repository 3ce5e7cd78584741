#pragma once

#include <utility>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"
#include "framework/io/text_encoding.h"

namespace rail {

// The byte streams of binary records, with their string encoding.
class RecordWriter : public ByteWriter {
public:
    explicit RecordWriter(TextEncoding given = {}) : encoding(std::move(given)) {}

    const TextEncoding encoding;
};

class RecordReader : public ByteReader {
public:
    explicit RecordReader(std::span<const std::byte> bytes, TextEncoding given = {})
        : ByteReader(bytes), encoding(std::move(given)) {}

    const TextEncoding encoding;
};

}  // namespace rail
