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

// What files of one kind become. A kind that becomes several things, a picture that is a texture and
// a sprite, has a row for each.
struct AssetFormat {
    std::string_view extension;  // with its dot
    std::string_view className;  // "" for trees that name their class themselves
    // Makes the asset of the file's bytes, on any thread; throws what is wrong with them. Null for JSON trees.
    Shared<Asset> (*decode)(std::string bytes) = nullptr;
    // On the main thread, once the asset can be found itself: links it to others, of the same file too.
    void (*link)(Asset& made, std::string_view fileName, const FindAsset& find) = nullptr;
};

// All kinds of files that become assets. Each folder of the engine adds its own.
class AssetFormats : public Service<AssetFormats> {
public:
    AssetFormats();

    void Add(const AssetFormat& format) { _formats.push_back(format); }
    const AssetFormat& FormatOf(std::string_view path, std::string_view className) const;
    bool IsTree(std::string_view path) const;   // a JSON file, which may link to others
    bool IsPlain(std::string_view path) const;  // handed over as it is, since its kind isn't known
    // What the file becomes; packers and loose files ask it.
    std::vector<std::string> ClassesOf(std::string_view path, std::string_view bytes) const;

private:
    std::deque<AssetFormat> _formats;
};

}  // namespace rail::engine
