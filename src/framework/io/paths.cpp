/*
 * Takes paths apart and converts them between absolute, project-relative and resource form, mostly
 * as pure string work. VerifyPath is the common first step of the conversions: it unifies the
 * slashes, and only then can ".." be resolved. ConvertToAssetPath builds on it, and IsAssetPath
 * and ConvertToResourcesPath build on that. The root folder comes from AppRootDir.
 */
#include <filesystem>

#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/path.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "framework/io/utils_io.h"

namespace rail {

using engine::Log;

namespace {

constexpr std::string_view assetRoot = "Assets/";
constexpr std::string_view resources = "Resources/";

// Leaves a path without ".." as it is, so a relative one stays relative. Otherwise the result is
// absolute, based on the current working directory, and symbolic links aren't followed.
std::string WithoutParents(std::string path) {
    if (path.find("..") == path.npos) return path;
    return std::filesystem::absolute(path).lexically_normal().string();
}

bool BeginsWith(std::string_view path, std::string_view start, bool ignoresCase) {
    return ignoresCase ? ToLowerAscii(path).starts_with(ToLowerAscii(start)) : path.starts_with(start);
}

}  // namespace

// If no separator is found, rfind returns npos, and npos + 1 wraps to 0, so the whole path is the
// name. A path that ends in a separator gives an empty name.
String UtilsIo::GetFileName(std::string_view iFilePath, bool iIncludeExtension) {
    if (iFilePath.empty()) return nullptr;
    // Backslashes separate only in a path that has no slashes.
    const std::string_view name =
        iFilePath.substr(iFilePath.rfind(iFilePath.find('/') == iFilePath.npos ? '\\' : '/') + 1);
    return iIncludeExtension ? name : WithoutExtension(name);
}

String UtilsIo::GetFileExtension(std::string_view iFilePath) {
    if (iFilePath.empty()) {
        Log::Warning("UtilsIo::GetFileExtension():The file path is null or empty!");
        return nullptr;
    }
    // A lone dot, as in "name.", doesn't count as an extension.
    if (const std::string_view extension = ExtensionOf(iFilePath); extension.size() > 1) return extension;
    Log::Warning(Format("UtilsIo::GetFileExtension():No valid file extension exist!(Path:{0})", iFilePath));
    return nullptr;
}

String UtilsIo::GetFileNameByUrl(std::string_view iUrl) { return iUrl.empty() ? String() : String(FileNameOf(iUrl)); }

// The slashes must come first: on POSIX, std::filesystem doesn't see the parts of "a\..\b".
std::string UtilsIo::VerifyPath(std::string iPath) { return WithoutParents(WithSlashes(std::move(iPath))); }

std::string UtilsIo::VerifyDir(std::string iDir) { return WithBackslashes(VerifyPath(std::move(iDir))); }

std::string UtilsIo::GenerateAppFileName(PlatformType iPlatform, BuildMode iBuildMode, std::string_view iAppVersion,
                                         std::string_view iBuildTime, std::string_view iTag) {
    // A tag brings its own underscore: "beta" gives "Android_Release_1.2.0_beta_b7.apk".
    return Format("{0}_{1}_{2}{3}{4}_{5}{6}", iPlatform, iBuildMode, iAppVersion, iTag.empty() ? "" : "_", iTag,
                  iBuildTime, iPlatform == PlatformType::IOS ? ".ipa" : ".apk");
}

bool UtilsIo::IsAssetPath(const std::string& iPath, String& oAssetPath, bool iIgnoreCase, bool iStrict) {
    oAssetPath = iPath;
    if (iPath.empty()) return false;
    // Tests the path as given, before any slash conversion. A path outside both roots is handed
    // back unchanged, or as null if strict.
    if (!BeginsWith(iPath, assetRoot, iIgnoreCase) && !BeginsWith(iPath, AppRootDir(), iIgnoreCase)) {
        if (iStrict) oAssetPath = nullptr;
        return false;
    }
    oAssetPath = ConvertToAssetPath(iPath, iIgnoreCase, iStrict);
    // Checked again because resolving ".." can lead out of both roots.
    return BeginsWith(oAssetPath, assetRoot, iIgnoreCase);
}

String UtilsIo::ConvertToAssetPath(const std::string& iPath, bool iIgnoreCase, bool iStrict) {
    if (iPath.empty()) return nullptr;
    const std::string path = VerifyPath(iPath);
    if (BeginsWith(path, assetRoot, iIgnoreCase)) return path;
    const std::string& root = AppRootDir();
    // Lowering only ASCII keeps the length, so the offset also fits the original path. With the
    // root "/data/app", "/data/app/UI/a.png" leaves "/UI/a.png" and becomes "Assets/UI/a.png".
    const std::size_t found = ToLowerAscii(path).find(ToLowerAscii(root));
    if (found == path.npos) return iStrict ? String() : String(path);
    std::string_view below = std::string_view(path).substr(found + root.size());
    if (below.starts_with('/')) below.remove_prefix(1);
    return below.starts_with(iIgnoreCase ? ToLowerAscii(assetRoot) : assetRoot) ? String(below)
                                                                                : String(assetRoot, below);
}

bool UtilsIo::ConvertToResourcesPath(const std::string& iPath, String& oResPath) {
    oResPath = iPath;
    // "Editor" anywhere in the path rules it out, even within a file name. On each failure,
    // oResPath keeps the input.
    if (iPath.empty() || iPath.find("Editor") != iPath.npos) return false;
    const String path = ConvertToAssetPath(iPath);
    const std::size_t found = path.View().find(resources);
    if (found == std::string_view::npos) return false;
    // "Assets/Resources/UI/icon.png" leaves "UI/icon.png", then "UI/icon".
    const std::string_view below = path.View().substr(found + resources.size());
    oResPath = WithoutExtension(below);
    return true;
}

bool UtilsIo::IsResourcePath(std::string_view iPath) {
    return iPath.find("Editor") == iPath.npos && iPath.find(resources) != iPath.npos;
}

}  // namespace rail
