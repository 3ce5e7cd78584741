/*
 * Decides from a file's extension, and where needed its class, how the file is decoded and which
 * assets it yields. The built-in rows are JSON formats, and others are appended with `Add`.
 * `FormatOf` serves the loading of one asset of known class, while `ClassesOf` lists the classes
 * of a file before any is chosen. Both fall back to `plain`, so that an unknown extension still
 * loads as a text asset.
 */
#include "engine/assets/asset_formats.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/json_reader.h"
#include "base/text/path.h"
#include "engine/assets/text_asset.h"

namespace rail::engine {

namespace {

Shared<Asset> DecodeText(std::string bytes) { return MakeShared<TextAsset>(std::move(bytes)); }

// Unknown formats are loaded as raw bytes.
constexpr AssetFormat plain{.extension = "", .className = "Engine.TextAsset", .decode = DecodeText};

// These rows have no `decode`, which is what marks them as JSON. An empty class name fits whatever
// class the file names.
constexpr AssetFormat trees[] = {
    {.extension = ".prefab", .className = "Engine.GameObject"},
    {.extension = ".fbx", .className = "Engine.GameObject"},  // a model with several meshes
    {.extension = ".scene", .className = "Engine.Scene"},
    {.extension = ".spriteatlas", .className = "Engine.SpriteAtlas"},
    {.extension = ".mat", .className = "Engine.Material"},
    {.extension = ".shader", .className = "Engine.Shader"},
    {.extension = ".mesh", .className = "Engine.Mesh"},
    {.extension = ".anim", .className = "Engine.AnimationClip"},
    {.extension = ".controller", .className = "Engine.AnimatorController"},
    {.extension = ".playable", .className = "Engine.TimelineAsset"},
    {.extension = ".asset", .className = ""},
};

}  // namespace

// The rows are copied into a deque, where a later `Add` leaves references to existing rows valid.
// Asset files hold such pointers. The text of a row isn't copied, so it must outlive the registry,
// as literals do.
AssetFormats::AssetFormats() : _formats(std::begin(trees), std::end(trees)) {}

// The first fitting row wins. Both parts must fit: a ".mat" file requested as "Engine.Shader"
// matches no row and gets `plain`.
const AssetFormat& AssetFormats::FormatOf(std::string_view path, std::string_view className) const {
    const std::string_view extension = ExtensionOf(path);
    const auto found = std::ranges::find_if(_formats, [&](const AssetFormat& format) {
        return format.extension == extension && (format.className.empty() || format.className == className);
    });
    return found == _formats.end() ? plain : *found;
}

bool AssetFormats::IsJson(std::string_view path) const {
    return std::ranges::any_of(_formats, [extension = ExtensionOf(path)](const AssetFormat& format) {
        return format.extension == extension && format.decode == nullptr;
    });
}

// Goes by the extension alone, unlike `FormatOf`, which also returns `plain` when only the class
// doesn't fit.
bool AssetFormats::IsPlain(std::string_view path) const {
    return std::ranges::find(_formats, ExtensionOf(path), &AssetFormat::extension) == _formats.end();
}

std::vector<std::string> AssetFormats::ClassesOf(std::string_view path, std::string_view bytes) const {
    std::vector<std::string> names;
    for (const AssetFormat& format : _formats) {
        if (format.extension != ExtensionOf(path)) continue;
        // Only a row without a class reads the bytes, since the name is then in the file's "class"
        // field. For other rows `bytes` has no effect.
        names.emplace_back(format.className.empty() ? TextIn(ReadJson(bytes), "class") : format.className);
    }
    // Callers thus get at least one class.
    if (names.empty()) names.emplace_back(plain.className);
    return names;
}

}  // namespace rail::engine
