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

// A decoded asset file. Construct it on any thread, then call `Make` on the main thread.
class AssetFile {
public:
    // Throws if the bytes are malformed.
    AssetFile(std::string path, std::string className, std::string bytes);

    // Invalid fields are logged and skipped. `keep` receives the asset before its references are resolved, because they
    // may be circular.
    using Keep = std::function<void(const Shared<Asset>& asset)>;
    void Make(const FindAsset& find, const Keep& keep) const;
    // Builds a scene from {"objects": [...]}, each object in template format. Throws if the file isn't of that form.
    void MakeScene(Scene& scene, const FindAsset& find) const;

private:
    FindAsset RelativeFinder(const FindAsset& find) const;
    Shared<Asset> Create() const;

    std::string _path;
    std::string _className;
    const AssetFormat* _format;
    Value _tree;             // for JSON files
    Shared<Asset> _decoded;  // for all other files
};

// The file's name without folder and extension.
std::string_view AssetNameOf(std::string_view path);
// Resolves a reference in `file`: relative to its folder, or to the project root if it starts with "/".
std::string LinkedPath(std::string_view file, std::string_view link);

}  // namespace rail::engine
