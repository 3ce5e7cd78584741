#pragma once

#include <string>
#include <string_view>

#include "base/object/shared.h"

namespace rail::engine {
class Texture2D;
class WebRequest;
}  // namespace rail::engine

namespace rail::ui {

// The cache files of one notice picture: the picture as a PNG, and the "Last-Modified" and "ETag" headers it came with.
class CachedNoticeImage {
public:
    CachedNoticeImage(const std::string& folder, std::string_view url) : _path(folder + KeyOf(url)) {}

    // A hash of the address. It names files on players' devices, so it must never change.
    static std::string KeyOf(std::string_view url);

    bool Exists() const;
    bool IsOutdatedBy(const engine::WebRequest& response) const;  // false if the response has neither header
    void Store(const engine::Texture2D& picture, const engine::WebRequest& response) const;
    // Throws if the file is missing or damaged. A damaged one is deleted, so that the next request downloads it again.
    Shared<engine::Texture2D> Load() const;

private:
    std::string _path;
};

}  // namespace rail::ui
