#pragma once

#include <string>
#include <string_view>

#include "engine/render/texture_2d.h"

namespace rail {

// Texts as QR codes, for phones that are pointed at the screen.
class CQREncoder {
public:
    // One pixel for each square, with the margin that readers need. `oQrCodes` gets the bytes that the code holds:
    // the text's own, or these as raw deflate data. None for an empty text and for more than a code has room for.
    static Shared<engine::Texture2D> EncodeByContent(std::string_view iContent, std::string& oQrCodes, bool compress);
};

}  // namespace rail
