#include <algorithm>
#include <filesystem>

#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "engine/log/log.h"
#include "framework/io/utils_io.h"

namespace rail {

using engine::Log;

namespace {

constexpr std::string_view fileDefaultExtensions[] = {
    "All Files",
    "*",
    "Plist Files",
    "plist",
    "Image files",
    "png,jpg,jpeg",
    "Json/Txt/Xml/Plist files",
    "txt,bytes,asset,json,xml,plist,strings",
    "CSharp&C",
    "cs,c,cpp,m,mm,h,hpp",
    "Lib&Framework",
    "dll,so,aar",
    "Bundles",
    "bundle",
};

struct Kind {
    AssetFileType type;
    std::initializer_list<std::string_view> extensions;
};
// The first kind with a matching extension wins.
const Kind kinds[] = {
    {AssetFileType::AssetBundle, {UtilsIo::AB_DEFAUAT_EXT}},
    {AssetFileType::Prefab, {UtilsIo::PREFAB_EXT}},
    {AssetFileType::Audio, {".mp3", ".ogg", ".wav"}},
    {AssetFileType::Video, {".mp4"}},
    {AssetFileType::Animation, {".anim"}},
    {AssetFileType::AnimationController, {".controller"}},
    {AssetFileType::IkMask, {".mask"}},
    {AssetFileType::Mat, {".mat"}},
    {AssetFileType::Texture, {".png", ".tga", ".bmp", ".jpg", ".dds", ".jpeg", ".psd", ".hdr", ".exr"}},
    {AssetFileType::Atlas, {UtilsIo::SPRITE_ATLAS_EXT}},
    {AssetFileType::Font, {".ttf"}},
    {AssetFileType::Mesh, {".fbx"}},
    {AssetFileType::SAsset, {".asset"}},
    {AssetFileType::PlayableAsset, {".playable"}},
    {AssetFileType::Shader, {".shader", ".cg", ".cginc", ".shadervariants", ".compute"}},
    {AssetFileType::Lua, {".lua", ".lua.txt", ".lua.bytes"}},
    {AssetFileType::Txt, {UtilsIo::TEXT_FILE_EXT, ".xml"}},
    {AssetFileType::Json, {".json"}},
    {AssetFileType::Binary, {UtilsIo::BINARY_FILE_EXT_0, UtilsIo::BINARY_FILE_EXT_1, UtilsIo::BINARY_FILE_EXT_2}},
    {AssetFileType::TimelineSignal, {".signal"}},
    {AssetFileType::Scene, {UtilsIo::SCENE_EXT}},
    {AssetFileType::CsSharp, {".cs"}},
    {AssetFileType::Dll, {".dll", ".so", ".a"}},
    {AssetFileType::Bundle, {".bundle"}},
};

// Scripts use extensions that also belong to other kinds.
struct ScriptEnding {
    AssetFileType kind;
    std::string_view ending;
};
constexpr ScriptEnding scriptEndings[] = {
    {.kind = AssetFileType::Binary, .ending = ".lua.byte"},
    {.kind = AssetFileType::Binary, .ending = ".lua.bytes"},
    {.kind = AssetFileType::Txt, .ending = ".lua.txt"},
};

struct EngineClass {
    std::string_view name;
    AssetFileType type;
};
constexpr EngineClass engineClasses[] = {
    {.name = "GameObject", .type = AssetFileType::Prefab},
    {.name = "AudioClip", .type = AssetFileType::Audio},
    {.name = "VideoClip", .type = AssetFileType::Video},
    {.name = "AnimationClip", .type = AssetFileType::Animation},
    {.name = "Animator", .type = AssetFileType::Animation},
    {.name = "AnimatorController", .type = AssetFileType::AnimationController},
    {.name = "SignalAsset", .type = AssetFileType::TimelineSignal},
    {.name = "Material", .type = AssetFileType::Mat},
    {.name = "Texture", .type = AssetFileType::Texture},
    {.name = "Texture2D", .type = AssetFileType::Texture},
    {.name = "Sprite", .type = AssetFileType::Sprite},
    {.name = "SpriteAtlas", .type = AssetFileType::Atlas},
    {.name = "Font", .type = AssetFileType::Font},
    {.name = "Shader", .type = AssetFileType::Shader},
    {.name = "TextAsset", .type = AssetFileType::Txt},
};

constexpr AssetFileType noResources[] = {AssetFileType::AssetBundle, AssetFileType::Manifest, AssetFileType::Lua,
                                         AssetFileType::CsSharp,     AssetFileType::Dll,      AssetFileType::Bundle};

bool IsOfKind(const std::string& path, AssetFileType kind) {
    if (path.empty() || path.find("/.svn/") != path.npos || path.find("\\.svn\\") != path.npos) return false;
    return UtilsIo::GetAssetFileTypeByAssetKey(path) == kind;
}

bool IsFileOfKind(const std::string& path, AssetFileType kind) {
    return std::filesystem::is_regular_file(path) && IsOfKind(path, kind);
}

}  // namespace

std::span<const std::string_view> UtilsIo::FileDefaultExtensions() { return fileDefaultExtensions; }

AssetFileType UtilsIo::GetAssetFileTypeByAssetKey(std::string_view iAssetKey) {
    const String extension = GetFileExtension(iAssetKey);
    if (extension.IsNull()) {
        Log::Error(Format("UtilsIo::GetAssetFileTypeByAssetKey():UnKnow file extension!(AssetKey:{0})",
                          iAssetKey.empty() ? "null or empty" : iAssetKey));
        return AssetFileType::Unknown;
    }
    const std::string lowered = ToLowerAscii(extension);
    for (const Kind& kind : kinds) {
        if (std::ranges::find(kind.extensions, lowered) == kind.extensions.end()) continue;
        const bool isScript = std::ranges::any_of(scriptEndings, [&](const ScriptEnding& script) {
            return script.kind == kind.type && iAssetKey.ends_with(script.ending);
        });
        return isScript ? AssetFileType::Lua : kind.type;
    }
    Log::Error(Format("UtilsIo::GetAssetFileTypeByAssetKey():Unknown Asset Type!(AssetKey={0}))", iAssetKey));
    return AssetFileType::Unknown;
}

std::span<const std::string_view> UtilsIo::GetAssetExtensions(AssetFileType iType) {
    const auto found = std::ranges::find(kinds, iType, &Kind::type);
    return found == std::end(kinds) ? std::span<const std::string_view>() : found->extensions;
}

AssetFileType UtilsIo::GetAssetFileType(const Class& iAssetType, AssetFileType iDefaultType) {
    const auto found = std::ranges::find(engineClasses, iAssetType.ShortName(), &EngineClass::name);
    if (found == std::end(engineClasses) || !iAssetType.Name().starts_with("Engine.")) return iDefaultType;
    const bool isText = found->type == AssetFileType::Txt;
    return isText && (iDefaultType == AssetFileType::Lua || iDefaultType == AssetFileType::Json) ? iDefaultType
                                                                                                 : found->type;
}

bool UtilsIo::IsResourceFile(std::string_view iAssetKey, AssetFileType& oAssetType) {
    oAssetType = iAssetKey.empty() ? AssetFileType::Unknown : GetAssetFileTypeByAssetKey(iAssetKey);
    return !iAssetKey.empty() && IsResourceFile(oAssetType);
}

bool UtilsIo::IsResourceFile(AssetFileType iAssetFile) {
    return std::ranges::find(noResources, iAssetFile) == std::end(noResources);
}

bool UtilsIo::IsSceneFile(const std::string& iFilePath) { return IsFileOfKind(iFilePath, AssetFileType::Scene); }

bool UtilsIo::IsLuaFile(const std::string& iFilePath, bool iFileExistCheck) {
    return iFileExistCheck ? IsFileOfKind(iFilePath, AssetFileType::Lua) : IsOfKind(iFilePath, AssetFileType::Lua);
}

bool UtilsIo::IsTextureFile(const std::string& iFilePath) { return IsFileOfKind(iFilePath, AssetFileType::Texture); }

bool UtilsIo::IsBundleFile(const std::string& iFilePath) { return IsOfKind(iFilePath, AssetFileType::Bundle); }

bool UtilsIo::IsDllFile(const std::string& iFilePath) { return IsOfKind(iFilePath, AssetFileType::Dll); }

}  // namespace rail
