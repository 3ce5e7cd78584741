#pragma once

#include <string>
#include <string_view>

#include "engine/assets/asset.h"

namespace rail::engine {

// A file as it is, for whoever can read it.
class TextAsset final : public Asset {
public:
    TextAsset() = default;
    explicit TextAsset(std::string given) : bytes(std::move(given)) {}

    std::string_view Text() const {
        const std::string_view text = bytes;
        return text.starts_with("\xef\xbb\xbf") ? text.substr(3) : text;  // without the byte-order mark
    }

    std::string bytes;
};

}  // namespace rail::engine
