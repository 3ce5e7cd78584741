/*
 * Turns the bytes of one file into an asset or into the objects of a scene. The constructor does
 * the part that needs no other assets: it parses JSON into `_tree` or lets the format decode the
 * bytes into `_decoded`. `Make` and `MakeScene` then create what is missing, fill the fields and
 * resolve links through the caller's `FindAsset`. The asset is handed to `keep` before its links
 * are followed, so that files may refer to each other in a circle.
 */
#include "engine/assets/asset_file.h"

#include <filesystem>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/text/json_reader.h"
#include "base/text/path.h"
#include "engine/assets/asset.h"
#include "engine/assets/asset_formats.h"
#include "engine/assets/template.h"
#include "engine/assets/template_reader.h"
#include "engine/scene/game_object.h"
#include "engine/scene/object_life.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

// An empty path means the root itself. Returns null if nothing lies at the path.
GameObject* FindBelow(GameObject& root, std::string_view path) {
    Transform* found = path.empty() ? &root.GetTransform() : root.GetTransform().Find(path);
    return found == nullptr ? nullptr : &found->Owner();
}

}  // namespace

AssetFile::AssetFile(std::string path, std::string className, std::string bytes)
    : _path(std::move(path)),
      _className(std::move(className)),
      _format(&AssetFormats::Get().FormatOf(_path, _className)),
      _tree(_format->decode == nullptr ? ReadJson(bytes) : Value()),
      _decoded(_format->decode == nullptr ? nullptr : _format->decode(std::move(bytes))) {}

// The result refers to `find` and to this file, so it must not outlive either.
FindAsset AssetFile::RelativeFinder(const FindAsset& find) const {
    return [this, &find](std::string_view link, const Class& type) { return find(LinkedPath(_path, link), type); };
}

void AssetFile::Make(const FindAsset& find, const Keep& keep) const {
    ObjectReader reader(_path, RelativeFinder(find));
    const Shared<Asset> asset = _decoded == nullptr ? Create() : _decoded;
    asset->name = AssetNameOf(_path);

    if (auto* prefab = dynamic_cast<Template*>(asset.Get())) {
        TemplateReader objects(reader);
        // The objects must exist before `keep` runs, because a template's `Content` is the first
        // root of its scene and `keep` may ask for it. Their fields are filled last, when links
        // within the file and back to it can be found.
        GameObject& root = objects.Make(_tree, prefab->scene);
        reader.SetObjects([&](std::string_view path) { return FindBelow(root, path); });
        keep(asset);
        objects.Fill();
        return;
    }
    keep(asset);
    // A decoded asset already has its data and there is no tree to fill it from.
    if (_decoded == nullptr) reader.Fill(*asset, _tree);
    if (_format->link != nullptr) _format->link(*asset, FileNameOf(_path), RelativeFinder(find));
}

void AssetFile::MakeScene(Scene& scene, const FindAsset& find) const {
    ObjectReader reader(_path, RelativeFinder(find));
    reader.SetObjects([&](std::string_view path) -> GameObject* {
        // Splits off the root's name. "Car/Wheel" gives "Car" and "Wheel". "Car" has no slash, so
        // `end` is 3 and the rest is empty, which means the root itself.
        const std::size_t end = std::min(path.find('/'), path.size());
        for (const auto& root : scene.Roots()) {
            if (root->name == path.substr(0, end)) return FindBelow(*root, path.substr(std::min(end + 1, path.size())));
        }
        return nullptr;
    });
    TemplateReader objects(reader);
    // All objects are made before the first is filled, so that one can refer to another further
    // down the list.
    for (const Value& tree : ItemsOf(_tree, "objects")) objects.Make(tree, scene);
    objects.Fill();
}

Shared<Asset> AssetFile::Create() const {
    const Class& type = ClassRegistry::Get().Get(_className);
    // A game object isn't an asset, so a template wraps it.
    if (type.IsA(ClassIn(slotOf<GameObject>))) return MakeShared<Template>();
    std::unique_ptr<Object> made = type.Create();
    // Checked while `made` still owns the object, so that it is freed if this throws.
    if (dynamic_cast<Asset*>(made.get()) == nullptr) throw InvalidCastException("a " + _className + " is not an asset");
    return Shared<Asset>::Adopt(static_cast<Asset*>(made.release()));
}

// Needs at least one root, so it may be called only after the template's objects are made.
Object& Template::Content() { return *scene.Roots().front(); }

void Template::End() {
    // The template's objects live in its own scene and have to go with it.
    ObjectLife::Get().DestroyNow(scene);
    EndLife();
}

// Also accepts backslashes as folder separators. Without one, `rfind` returns `npos`, and adding 1
// wraps to 0, which keeps the whole path.
std::string_view AssetNameOf(std::string_view path) { return StemOf(path.substr(path.rfind('\\') + 1)); }

std::string LinkedPath(std::string_view file, std::string_view link) {
    if (link.starts_with('/')) return std::string(link.substr(1));
    // Purely textual, without looking at the disk. In "ui/menu/a.prefab" the link "../b.mat"
    // becomes "ui/b.mat".
    return (std::filesystem::path(file).parent_path() / link).lexically_normal().string();
}

}  // namespace rail::engine
