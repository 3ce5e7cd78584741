#pragma once

#include <string>
#include <string_view>

#include "base/object/shared.h"

namespace rail::engine {

class AssetFormats;
class Texture2D;

// Decodes a PNG or JPEG file. Throws FormatException for anything else. Thread-safe.
Shared<Texture2D> DecodeImage(std::string_view bytes);
std::string EncodePng(const Texture2D& texture);

// An image file yields a texture and a sprite that covers it.
void AddImageFormats(AssetFormats& formats);

}  // namespace rail::engine
