#pragma once

#include <string>
#include <string_view>

#include "base/object/shared.h"

namespace rail::engine {

class AssetFormats;
class Texture2D;

// The pixels of a PNG or JPEG file; throws Format for what is none. For any thread.
Shared<Texture2D> DecodePicture(std::string_view bytes);
std::string EncodePng(const Texture2D& texture);

// A picture file becomes a texture, and a sprite that shows the whole of it.
void AddPictureFormats(AssetFormats& formats);

}  // namespace rail::engine
