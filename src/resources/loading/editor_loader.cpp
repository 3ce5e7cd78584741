/*
 * Works out source file paths for use in the editor, where assets are addressed without packed
 * bundles. GetFinalPath adds the extension that belongs to the kind of resource, or looks it up by
 * class in a table. Loading and preloading aren't supported here: GetRes throws, and the preload
 * methods only log a warning.
 */
#include "resources/loading/editor_loader.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/animation/animator.h"
#include "engine/animation/timeline.h"
#include "engine/assets/sprite_atlas.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/media/audio.h"
#include "engine/media/video_player.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/post_profile.h"
#include "engine/render/shader.h"
#include "engine/render/sprite.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_data.h"
#include "resources/loading/reference_key.h"
#include "resources/loading/resource_path.h"

namespace rail {

namespace {

// The first row whose class is the requested one or a base of it wins, so a base class placed
// above its derived class would hide that row.
struct SourceKind {
    const ClassSlot* type;  // including derived classes
    std::string_view extension;
};
constexpr SourceKind sourceKinds[] = {
    {.type = &slotOf<engine::GameObject>, .extension = ".prefab"},
    {.type = &slotOf<engine::Sprite>, .extension = ".png"},
    {.type = &slotOf<engine::Texture>, .extension = ".png"},
    {.type = &slotOf<engine::SpriteAtlas>, .extension = ".spriteatlas"},
    {.type = &slotOf<engine::Material>, .extension = ".mat"},
    {.type = &slotOf<engine::Shader>, .extension = ".shader"},
    {.type = &slotOf<engine::Mesh>, .extension = ".mesh"},
    {.type = &slotOf<engine::SkeletonData>, .extension = ".asset"},
    {.type = &slotOf<engine::PostProfile>, .extension = ".asset"},
    {.type = &slotOf<engine::AudioClip>, .extension = ".mp3"},
    {.type = &slotOf<engine::AudioMixer>, .extension = ".mixer"},
    {.type = &slotOf<engine::VideoClip>, .extension = ".mp4"},
    {.type = &slotOf<engine::AnimatorController>, .extension = ".controller"},
    {.type = &slotOf<engine::TimelineAsset>, .extension = ".playable"},
    {.type = &slotOf<engine::TextAsset>, .extension = ".txt"},
};

// Returns an empty extension both for a path that already has its own and for a class without a
// row; only the second, which includes a null class, is logged as an error.
std::string_view SourceExtensionFor(std::string_view path, const Class* type) {
    const auto kind =
        type == nullptr
            ? std::end(sourceKinds)
            : std::ranges::find_if(sourceKinds, [&](const SourceKind& row) { return type->IsA(*row.type->described); });
    if (kind == std::end(sourceKinds)) {
        engine::Log::Error(Format("未知素材类型：{0}", type == nullptr ? "" : type->ShortName()));
        return {};
    }
    // Models and text files may be requested with their own extension.
    if (kind->extension == ".prefab" && path.ends_with(".fbx")) return {};
    // A dot anywhere in the path counts as an extension: "config/a.json" stays as it is, while
    // "config/a" gets ".txt".
    if (kind->extension == ".txt" && path.find('.') != path.npos) return {};
    return kind->extension;
}

}  // namespace

ResLoaderEditor::ResLoaderEditor() {
    const GameSetting& setting = GameSetting::Instance();
    if (!setting.IsUseAtlasData) return;
    const auto text =
        FileTool::Read(HotfixSetting::Instance().GetFilePathInEditor(FileType::Config, setting.atlasData));
    // A missing file isn't an error here, while ResLoaderBundle throws. The dictionary just stays
    // empty, and OnAtlasRequested then returns at once.
    if (text) _atlasDic = ReadAtlasDictionary(*text);
}

Object* ResLoaderEditor::GetRes(std::string_view path, const Class& type, const ResKey&, bool) {
    throw NotImplementedException(Format("the editor's loader can't load {0} as {1}", path, type.ShortName()));
}

void ResLoaderEditor::OnAtlasRequested(std::string_view name, const ProvideAtlas&) {
    if (!_atlasDic) return;
    const String* folder = _atlasDic->Find(name);
    if (folder != nullptr) {
        GetRes(Format("{0}/{1}", *folder, name), ClassIn(slotOf<engine::SpriteAtlas>), nullptr, false);
    } else {
        engine::Log::Error(Format("ResLoaderBundle::OnAtlasRequested虽然开启但是无法找到为{0}分配的图集", name));
    }
}

// The order is dropped. An empty list is enough, as AddPreloadList ignores its argument and only
// warns.
void ResLoaderEditor::AddPreload(const Shared<PreloadOrder>&) { AddPreloadList({}); }

void ResLoaderEditor::AddPreloadList(PreloadOrders) {
    engine::Log::Warning(
        "The editor's loader can't preload. Callers must test the loader's class; a switch of the build "
        "doesn't tell, since the build machine uses bundles inside the editor");
}

// The kind of resource decides first, and the class is looked at only for AssetBundle, so the
// other kinds can do with a null class. A path "effect/fire" ends in ".mat" as a Material, but
// stays without an extension as Other, even if the class is known.
std::string ResLoaderEditor::GetFinalPath(std::string_view path, const Class* type, ResType resType) {
    std::string source = HotfixSetting::Instance().GetFilePathInEditor(FileType::Asset, path, true);
    switch (resType) {
        case ResType::Prefab:
            // A scenery model is loaded as a prefab by its own file name.
            return path.ends_with(".fbx") ? source : source + ".prefab";
        case ResType::Scene: return source.append(ResourcePath::sceneExtension);
        case ResType::Material: return source + ".mat";
        case ResType::Other: return source;
        // Leaves the switch, so that the extension is chosen by class below.
        case ResType::AssetBundle: break;
    }
    return source.append(SourceExtensionFor(path, type));
}

}  // namespace rail
