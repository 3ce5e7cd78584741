/*
 * Compresses the content if asked, has libqrencode turn it into a grid of modules, and paints that
 * grid into a texture.
 */
#include "framework/errors/cqr_encoder.h"

#include <qrencode.h>

#include <memory>

#include "data/files/binary_utils.h"

namespace rail {

using engine::Color;
using engine::Texture2D;

Shared<Texture2D> CQREncoder::EncodeByContent(std::string_view iContent, std::string& oQrCodes, bool compress) {
    // Binary data is fine here, because QRcode_encodeData takes a length and doesn't stop at a
    // zero byte.
    oQrCodes = compress && !iContent.empty() ? BinaryUtils::Compress(iContent) : std::string(iContent);
    constexpr int smallestThatFits = 0;
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeData(static_cast<int>(oQrCodes.size()), reinterpret_cast<const unsigned char*>(oQrCodes.data()),
                          smallestThatFits, QR_ECLEVEL_L),
        &QRcode_free);
    if (code == nullptr) {
        oQrCodes.clear();
        return nullptr;
    }

    constexpr int margin = 4;
    const int size = code->width + 2 * margin;
    auto picture = MakeShared<Texture2D>(size, size, engine::TextureFormat::RGB24);
    picture->filterMode = engine::FilterMode::Point;
    for (int place = 0; place < code->width * code->width; ++place) {
        // The lowest bit of each byte holds the colour; the others describe the module's role.
        const bool isDark = (code->data[place] & 1) != 0;
        const int row = place / code->width;  // from the top
        // Rows are flipped: with 21 modules, size is 29 and row 0 lands at y = 24.
        if (isDark) picture->SetPixel(margin + place % code->width, size - 1 - margin - row, Color::black);
    }
    picture->Apply();
    return picture;
}

}  // namespace rail
