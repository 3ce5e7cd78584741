#pragma once

#include <cstdint>
#include <functional>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/string.h"

namespace rail {

class Class;
enum class BuildMode : std::int32_t;
enum class PlatformType : std::int32_t;

enum class AssetFileType : std::int32_t {
    Unknown = 0,
    AssetBundle = 1,
    Manifest = 2,
    Prefab = 100010,
    Audio = 100020,
    Video = 100030,
    Animation = 100040,
    AnimationController = 100041,
    IkMask = 100042,
    Mat = 100050,
    Sprite = 100060,
    Texture = 100070,
    Atlas = 100080,
    Font = 100090,
    Mesh = 100100,
    SAsset = 100110,
    Shader = 100120,
    Txt = 100130,
    Lua = 100131,
    Json = 100132,
    Binary = 100133,
    Scene = 100990,
    CsSharp = 200000,
    Dll = 200100,
    TimelineSignal = 1001400,
    PlayableAsset = 1001401,
    Bundle = 2001001,
};

// File, folder and path helpers for loaders, settings and hot updates. Empty input returns null or false; I/O errors
// throw. Thread-safe.
class UtilsIo {
public:
    static constexpr std::string_view TEXT_FILE_EXT = ".txt";
    static constexpr std::string_view BINARY_FILE_EXT_0 = ".byte";
    static constexpr std::string_view BINARY_FILE_EXT_1 = ".bytes";
    static constexpr std::string_view BINARY_FILE_EXT_2 = ".bin";
    static constexpr std::string_view SPRITE_ATLAS_EXT = ".spriteatlas";
    static constexpr std::string_view AB_DEFAUAT_EXT = ".ab";
    static constexpr std::string_view SCENE_EXT = ".scene";
    static constexpr std::string_view PREFAB_EXT = ".prefab";
    // For file dialogs: a label, then its extensions.
    static std::span<const std::string_view> FileDefaultExtensions();

    static void Init();  // logs the application's root folder, once
    static const std::string& AppRootDir();

    // --- Hashes; see `UtilsMd5` and `HashTool`. The CRC ignores the middle of a long file, so also compare the size or
    // MD5 if they are known.

    static String GenerateMd5OfFile(const std::string& iFilePath, std::int64_t& oFileSize);
    static String GenerateMd5OfFile(std::string_view iData);
    static std::uint32_t GenerateCRC(std::string_view iInput, std::int64_t& oDataSize);
    static std::uint32_t GenerateCRCByFile(const std::string& iFilePath, std::int64_t& oFileSize);

    // --- Folders, see folders.cpp.

    static bool CheckAndCreateDir(const std::string& iDir);
    // Also creates the parents. A folder inside the read-only application package is assumed to exist.
    static bool CheckAndCreateDirByFullDir(const std::string& iDir);
    static String GetFileDirByPath(const std::string& iFilePath, bool iExistCheck = false,
                                   char iDirSeparatorChar = '/');
    static String GetDirName(const std::string& iDir, String& oParentDir, bool iExistCheck = false);

    // Decides whether a folder is listed, and under which name.
    using DirFilter = std::function<bool(const std::string& iDir, std::string& oAssetDir)>;
    // Accepts project folders except tool folders.
    static bool DefaultDirFilter(const std::string& iDir, std::string& oAssetDir);
    static std::vector<std::string> GetAllDirectories(const std::string& iDir,
                                                      const DirFilter& iDirFilter = DefaultDirFilter,
                                                      bool iIsTopDirOnly = true);
    enum class SearchOptions : std::uint8_t { AllDirectories, TopDirectoryOnly };
    // Skips files that match one of the regular expressions. By default, those are tool files.
    static std::vector<std::string> GetAllFiles(const std::string& iDir,
                                                SearchOptions iSearchOptions = SearchOptions::AllDirectories,
                                                const std::string& iSearchPattern = "*.*",
                                                const std::vector<std::string>& iExcludes = {});

    // --- Files.

    static bool WriteToFile(std::ostream& iFs, std::string_view iBytes, bool iFlush = true);
    // Replaces the file atomically.
    static bool WriteTxtFile(const std::string& iFile, std::string_view iContent);
    static bool DeleteFile(const std::string& iFile);  // true if it no longer exists
    static std::int64_t GetFileSize(const std::string& iFilePath);
    // An existing target counts as success and is kept, unless `iForce` replaces it.
    static bool MoveFile(const std::string& iSrcFile, const std::string& iDstFile, bool iForce = false);

    // --- Path manipulation, see paths.cpp.

    static String GetFileName(std::string_view iFilePath, bool iIncludeExtension = true);
    // With the dot; warns and returns null if there is none.
    static String GetFileExtension(std::string_view iFilePath);
    static String GetFileNameByUrl(std::string_view iUrl);
    static std::string VerifyPath(std::string iPath);  // normalizes to "/" and resolves ".."
    static std::string VerifyDir(std::string iDir);    // the same, with backslashes
    // "Android_Release_1.2.0_b7.apk"
    static std::string GenerateAppFileName(PlatformType iPlatform, BuildMode iBuildMode, std::string_view iAppVersion,
                                           std::string_view iBuildTime, std::string_view iTag = {});

    // --- Project asset paths, which start with "Assets/".

    static bool IsAssetPath(const std::string& iPath, String& oAssetPath, bool iIgnoreCase = false,
                            bool iStrict = false);
    static String ConvertToAssetPath(const std::string& iPath, bool iIgnoreCase = false, bool iStrict = false);
    static bool ConvertToResourcesPath(const std::string& iPath, String& oResPath);  // "UI/icon", for `Resources`
    static bool IsResourcePath(std::string_view iPath);

    // --- Asset types, see asset_kinds.cpp.

    static AssetFileType GetAssetFileTypeByAssetKey(std::string_view iAssetKey);
    static std::span<const std::string_view> GetAssetExtensions(AssetFileType iType);
    // Matches the exact class, not its bases.
    static AssetFileType GetAssetFileType(const Class& iAssetType, AssetFileType iDefaultType = AssetFileType::Unknown);
    static bool IsResourceFile(std::string_view iAssetKey, AssetFileType& oAssetType);
    static bool IsResourceFile(AssetFileType iAssetFile);
    static bool IsSceneFile(const std::string& iFilePath);
    static bool IsLuaFile(const std::string& iFilePath, bool iFileExistCheck);
    static bool IsTextureFile(const std::string& iFilePath);
    static bool IsBundleFile(const std::string& iFilePath);
    static bool IsDllFile(const std::string& iFilePath);
};

}  // namespace rail
