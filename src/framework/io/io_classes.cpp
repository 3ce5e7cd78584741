#include "framework/io/io_classes.h"

#include "base/registry/class_builder.h"
#include "base/registry/results.h"
#include "core/settings/game_setting.h"
#include "framework/encryption/utils_token.h"
#include "framework/io/utils_base64.h"
#include "framework/io/utils_io.h"
#include "framework/io/utils_md5.h"
#include "framework/utils/utils_bytes.h"
#include "framework/utils/utils_caller.h"

namespace rail {

namespace {

// Scripts handle all text as bytes, so these take no encoding. They return output parameters as additional results.

template <auto operation, class Out, class In>
std::tuple<std::invoke_result_t<decltype(operation), In, Out&>, Out> WithOutput(In in) {
    Out output{};
    auto result = operation(in, output);
    return {result, output};
}

void DescribeFolders(ClassBuilder<UtilsIo>& io) {
    using Io = UtilsIo;
    io.Static("Init", Io::Init)
        .StaticProperty("AppRootDir", Io::AppRootDir)
        .Static("CheckAndCreateDir", Io::CheckAndCreateDir)
        .Static("CheckAndCreateDirByFullDir", Io::CheckAndCreateDirByFullDir)
        .Static("GetFileDirByPath",
                +[](const std::string& path, bool isChecked) { return Io::GetFileDirByPath(path, isChecked); }, {false})
        .Static("GetDirName",
                +[](const std::string& dir, bool isChecked) {
                    String parent;
                    const String name = Io::GetDirName(dir, parent, isChecked);
                    return std::tuple(name, parent);
                },
                {false})
        .Static("GetAllDirectories",
                +[](const std::string& dir, bool isTopOnly) {
                    return Io::GetAllDirectories(dir, Io::DefaultDirFilter, isTopOnly);
                },
                {true})
        .Static("GetAllFiles",
                +[](const std::string& dir, bool isTopOnly, const std::string& pattern) {
                    return Io::GetAllFiles(
                        dir, isTopOnly ? Io::SearchOptions::TopDirectoryOnly : Io::SearchOptions::AllDirectories,
                        pattern);
                },
                {false, "*.*"});
}

void DescribeFiles(ClassBuilder<UtilsIo>& io) {
    using Io = UtilsIo;
    using Path = const std::string&;
    io.Static("GenerateMd5OfFile",
              WithOutput<static_cast<String (*)(Path, std::int64_t&)>(Io::GenerateMd5OfFile), std::int64_t, Path>)
        .Static("GenerateCRC", WithOutput<Io::GenerateCRC, std::int64_t, std::string_view>)
        .Static("GenerateCRCByFile", WithOutput<Io::GenerateCRCByFile, std::int64_t, Path>)
        .Static("WriteTxtFile", Io::WriteTxtFile)
        .Static("DeleteFile", Io::DeleteFile)
        .Static("GetFileSize", Io::GetFileSize)
        .Static("MoveFile", Io::MoveFile, {false})
        .Static("GetFileName", Io::GetFileName, {true})
        .Static("GetFileExtension", Io::GetFileExtension)
        .Static("GetFileNameByUrl", Io::GetFileNameByUrl)
        .Static("VerifyPath", Io::VerifyPath)
        .Static("VerifyDir", Io::VerifyDir)
        .Static("GenerateAppFileName", Io::GenerateAppFileName, {""});
}

void DescribeAssetPaths(ClassBuilder<UtilsIo>& io) {
    using Io = UtilsIo;
    using Path = const std::string&;
    io.Static("IsAssetPath",
              +[](Path path, bool ignoresCase, bool isStrict) {
                  String assetPath;
                  const bool isAsset = Io::IsAssetPath(path, assetPath, ignoresCase, isStrict);
                  return std::tuple(isAsset, assetPath);
              },
              {false, false})
        .Static("ConvertToAssetPath", Io::ConvertToAssetPath, {false, false})
        .Static("ConvertToResourcesPath", WithOutput<Io::ConvertToResourcesPath, String, Path>)
        .Static("IsResourcePath", Io::IsResourcePath)
        .Static("GetAssetFileTypeByAssetKey", Io::GetAssetFileTypeByAssetKey)
        .Static(
            "GetAssetExtensions",
            +[](AssetFileType type) {
                const auto extensions = Io::GetAssetExtensions(type);
                return std::vector<std::string>(extensions.begin(), extensions.end());
            })
        .Static("GetAssetFileType", Io::GetAssetFileType, {static_cast<std::int32_t>(AssetFileType::Unknown)})
        .Static("IsResourceFile",
                WithOutput<static_cast<bool (*)(std::string_view, AssetFileType&)>(Io::IsResourceFile), AssetFileType,
                           std::string_view>)
        .Static("IsResourceFile", static_cast<bool (*)(AssetFileType)>(Io::IsResourceFile))
        .Static("IsSceneFile", Io::IsSceneFile)
        .Static("IsLuaFile", Io::IsLuaFile)
        .Static("IsTextureFile", Io::IsTextureFile)
        .Static("IsBundleFile", Io::IsBundleFile)
        .Static("IsDllFile", Io::IsDllFile);
}

void DescribeEncodings(ClassRegistry& classes) {
    using Md5 = UtilsMd5;
    classes.Add<Md5>("ZR.Core.Utils.UtilsMd5")
        .Static("EncodeMd5", Md5::EncodeMd5, {true})
        .Static("Encode", static_cast<String (*)(const std::string&, bool)>(Md5::Encode), {true})
        .Static("EncodeTextFile", static_cast<String (*)(const std::string&, bool)>(Md5::EncodeTextFile), {true})
        .Static("EncodeContent", static_cast<String (*)(std::string_view, bool)>(Md5::EncodeContent), {true});
    classes.Add<UtilsBase64>("ZR.Core.Utils.UtilsBase64")
        .Static("Encode", static_cast<std::string (*)(std::string_view)>(UtilsBase64::Encode))
        .Static("Decode", UtilsBase64::Decode);
    classes.Add<UtilsBytes>("ZR.Core.Utils.UtilsBytes")
        .Static("CheckBytes", UtilsBytes::CheckBytes)
        .Static("SetBytes", UtilsBytes::SetBytes);
    classes.Add<UtilsCaller>("ZR.Core.Utils.UtilsCaller").Static("GetCallerStacks", UtilsCaller::GetCallerStacks);
}

void DescribeProtection(ClassRegistry& classes) {
    using E = UtilsEncrypts;
    classes.Add<E>("ZR.Core.Utils.UtilsEncrypts")
        .Static("EncodeContent",
                +[](std::string_view text, EncryptType type, std::string_view key) {
                    return E::EncodeContent(text, type, key);
                },
                {""})
        .Static("DecodeContent",
                +[](std::string_view text, EncryptType type, std::string_view key) {
                    return E::DecodeContent(text, type, key);
                },
                {""});
    using T = UtilsToken;
    constexpr auto standard = static_cast<std::int32_t>(TokenAlgorithms::Hs256);
    classes.Add<T>("ZR.Core.Utils.UtilsToken")
        .Static("Encode",
                +[](std::string_view value, std::string_view key, TokenAlgorithms algorithm, const String& tag) {
                    return T::Encode(value, key, algorithm, tag);
                },
                {"", standard, nullptr})
        .Static("Decode",
                +[](std::string_view token, std::string_view key, bool isVerified) {
                    String value;
                    const auto result = static_cast<std::int32_t>(T::Decode(token, value, key, isVerified));
                    return std::tuple(result, value);
                },
                {"", true})
        .Static("ConvertHashAlgorithms", T::ConvertHashAlgorithms)
        .Static("GenerateSegments", T::GenerateSegments)
        .Static("JoinSegments", T::JoinSegments)
        .Static(
            "GenerateToken", +[](const T::Segments& segments, TokenAlgorithms algorithm, std::string_view key) {
                return T::GenerateToken(segments, algorithm, key);
            });
}

}  // namespace

void DescribeIo(ClassRegistry& classes) {
    using K = AssetFileType;
    classes.AddEnumeration<K>("ZR.Core.Utils.AssetFileType", {{"Unknown", K::Unknown},
                                                              {"AssetBundle", K::AssetBundle},
                                                              {"Manifest", K::Manifest},
                                                              {"Prefab", K::Prefab},
                                                              {"Audio", K::Audio},
                                                              {"Video", K::Video},
                                                              {"Animation", K::Animation},
                                                              {"AnimationController", K::AnimationController},
                                                              {"IkMask", K::IkMask},
                                                              {"Mat", K::Mat},
                                                              {"Sprite", K::Sprite},
                                                              {"Texture", K::Texture},
                                                              {"Atlas", K::Atlas},
                                                              {"Font", K::Font},
                                                              {"Mesh", K::Mesh},
                                                              {"SAsset", K::SAsset},
                                                              {"Shader", K::Shader},
                                                              {"Txt", K::Txt},
                                                              {"Lua", K::Lua},
                                                              {"Json", K::Json},
                                                              {"Binary", K::Binary},
                                                              {"Scene", K::Scene},
                                                              {"CsSharp", K::CsSharp},
                                                              {"Dll", K::Dll},
                                                              {"TimelineSignal", K::TimelineSignal},
                                                              {"PlayableAsset", K::PlayableAsset},
                                                              {"Bundle", K::Bundle}});
    ClassBuilder<UtilsIo> io = classes.Add<UtilsIo>("ZR.Core.Utils.UtilsIo");
    DescribeFolders(io);
    DescribeFiles(io);
    DescribeAssetPaths(io);
    DescribeEncodings(classes);
    DescribeProtection(classes);
}

}  // namespace rail
