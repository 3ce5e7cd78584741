/*
 * Compresses bytes as a raw deflate stream, without a zlib or gzip wrapper.
 */
#pragma once

#include <string>
#include <string_view>

#include "base/bytes/deflate.h"

namespace rail {

class BinaryUtils {
public:
    static std::string Compress(std::string_view bytes) { return Deflate(bytes, DeflateForm::Raw); }
};

}  // namespace rail
