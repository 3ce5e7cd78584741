#pragma once

#include <string>
#include <string_view>

#include "engine/assets/asset.h"

namespace rail::engine {

// The raw contents of a file.
class TextAsset final : public Asset {
public:
    TextAsset() = default;
    explicit TextAsset(std::string given) : bytes(std::move(given)) {}

    std::string_view Text() const {
        const std::string_view text = bytes;
        return text.starts_with("\xef\xbb\xbf") ? text.substr(3) : text;  // skip the byte order mark
    }

    std::string bytes;
};

}  // namespace rail::engine
