#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "engine/assets/object_reader.h"
#include "engine/time/service.h"

namespace rail::engine {

class Asset;

// Maps a file extension to an asset class. An extension that yields several assets (an image is both a texture and a
// sprite) has a row for each.
struct AssetFormat {
    std::string_view extension;  // including the dot
    std::string_view className;  // "" for JSON files that name their own class
    // Decodes the file, on any thread. Throws if it is malformed. Null for JSON files.
    Shared<Asset> (*decode)(std::string bytes) = nullptr;
    // Resolves references to other assets, including those from the same file. Runs on the main thread after the asset
    // is registered.
    void (*link)(Asset& made, std::string_view fileName, const FindAsset& find) = nullptr;
};

// The registry of asset file formats. Each engine folder adds its own.
class AssetFormats : public Service<AssetFormats> {
public:
    AssetFormats();

    void Add(const AssetFormat& format) { _formats.push_back(format); }
    const AssetFormat& FormatOf(std::string_view path, std::string_view className) const;
    bool IsJson(std::string_view path) const;   // a JSON file, which may reference other assets
    bool IsPlain(std::string_view path) const;  // an unknown format, loaded as raw bytes
    // The asset classes that a file yields. Used for packing and for loading loose files.
    std::vector<std::string> ClassesOf(std::string_view path, std::string_view bytes) const;

private:
    std::deque<AssetFormat> _formats;
};

}  // namespace rail::engine
