#pragma once

#include <string>
#include <string_view>

#include "engine/render/texture_2d.h"

namespace rail {

// Encodes strings as QR codes, to be scanned from the screen.
class CQREncoder {
public:
    // One pixel per module, including the quiet zone. `oQrCodes` receives the encoded bytes, which are raw deflate data
    // if `compress` is set. Returns null for empty input or input that is too long.
    static Shared<engine::Texture2D> EncodeByContent(std::string_view iContent, std::string& oQrCodes, bool compress);
};

}  // namespace rail
