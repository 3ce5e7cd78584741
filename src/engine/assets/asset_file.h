#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/object/shared.h"
#include "base/value/value.h"
#include "engine/assets/object_reader.h"

namespace rail::engine {

class Asset;
class Scene;
struct AssetFormat;

// A file on its way to become an asset: decoded on any thread, made on the main one.
class AssetFile {
public:
    // Throws what is wrong with the bytes.
    AssetFile(std::string path, std::string className, std::string bytes);

    // What doesn't suit is an error line, the rest is made. `keep` gets the asset before its links to
    // others are followed, since those may lead back to it.
    using Keep = std::function<void(const Shared<Asset>& asset)>;
    void Make(const FindAsset& find, const Keep& keep) const;
    // The objects of a scene file: {"objects": [...]}, each as in a template. Throws when that isn't its form.
    void MakeScene(Scene& scene, const FindAsset& find) const;

private:
    FindAsset FromHere(const FindAsset& find) const;
    Shared<Asset> Create() const;

    std::string _path;
    std::string _className;
    const AssetFormat* _format;
    Value _tree;             // of JSON files
    Shared<Asset> _decoded;  // of all others
};

// The file's name without folder and extension.
std::string_view AssetNameOf(std::string_view path);
// Where a link of a file leads: from its folder, or from the project's root if it starts with "/".
std::string LinkedPath(std::string_view file, std::string_view link);

}  // namespace rail::engine
