#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

class Class;
class Object;

namespace engine {
class AssetBundle;
}

// Opens all bundles of a package folder, and closes them when it is destroyed.
class PackedAssets {
public:
    explicit PackedAssets(const std::string& folder);
    ~PackedAssets();
    PackedAssets(const PackedAssets&) = delete;

    const std::vector<engine::AssetBundle*>& Bundles() const { return _bundles; }
    // By a path below the asset folder, with extension. Null if there is none of that class.
    Object* Find(std::string_view path, const Class& type) const;

private:
    std::vector<engine::AssetBundle*> _bundles;
    std::map<std::string_view, engine::AssetBundle*> _bundleOf;
};

}  // namespace rail
