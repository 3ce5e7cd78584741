/*
 * Checks the static helpers of UtilsIo for checksums, moving and deleting files, making folders,
 * splitting paths, classifying assets and listing folders. Tests that write do so in the fixture's
 * temporary folder, while the splitting tests use paths that need not exist. Converting and
 * listing depend on the application's dataPath, so those tests set it first. Many helpers answer
 * with a null String when there is no result, which the tests keep apart from an empty one, and
 * several give a second result through a reference.
 */
#include "framework/io/utils_io.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "base/registry/class_registry.h"
#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

using engine::Files;
using testing::UnorderedElementsAre;

class UtilsIoTest : public testing::Test {
protected:
    engine::HeadlessApp _app;
    engine::TempFolder _folder;
};

TEST_F(UtilsIoTest, ChecksumsIgnoreTheMiddleOfLongInput) {
    struct Case {
        std::string input;
        std::uint32_t sum;
    };
    // The sums fit an XOR that starts with 1 and takes four bytes at a time, then two, then one,
    // lowest byte first. For "abc" that is 1 ^ 0x6261 ^ 0x63 = 0x6203. The second input would give
    // 1 ^ 1 = 0, but 1 is expected in its place.
    const Case cases[] = {
        {"", 1},         {std::string("\1\0\0\0", 4), 1}, {"\1\2\3\4\5", 0x04030205}, {"\1\2\3\4\5\6\7", 0x04030402},
        {"abc", 0x6203},
    };
    std::int64_t size = 0;
    for (const Case& c : cases) EXPECT_EQ(UtilsIo::GenerateCRC(c.input, size), c.sum);
    std::string input(1000, 'a');
    const std::uint32_t sum = UtilsIo::GenerateCRC(input, size);
    EXPECT_EQ(size, 1000);
    // Position 500 of the 1000 bytes is not looked at, so this change goes unnoticed, while the
    // one at 900 is seen. Equal sums don't prove equal files.
    input[500] = 'b';
    EXPECT_EQ(UtilsIo::GenerateCRC(input, size), sum);
    input[900] = 'b';
    EXPECT_NE(UtilsIo::GenerateCRC(input, size), sum);
}

TEST_F(UtilsIoTest, DigestsOfFilesHaveNoLeadingZeros) {
    std::int64_t size = -1;
    Files::Write(_folder / "abc", "abc");
    // Each byte is written without padding. The digest starts with the bytes 90 01 50, which
    // become "90", "1" and "50", so the text has 31 characters instead of 32.
    EXPECT_EQ(UtilsIo::GenerateMd5OfFile(_folder / "abc", size), "90150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(size, 3);
    Files::Write(_folder / "empty", "");
    // An empty file has no digest, just like a missing one, so a null result alone doesn't tell
    // the two apart.
    EXPECT_TRUE(UtilsIo::GenerateMd5OfFile(_folder / "empty", size).IsNull());
    EXPECT_EQ(size, 0);
    EXPECT_TRUE(UtilsIo::GenerateMd5OfFile(_folder / "missing", size).IsNull());
}

TEST_F(UtilsIoTest, MovingKeepsATargetUnlessForced) {
    Files::Write(_folder / "a", "new");
    Files::Write(_folder / "deep/b", "old");
    // True is returned although nothing was moved, so success doesn't mean that the source is
    // gone. The forced move below relies on "a" still being there.
    EXPECT_TRUE(UtilsIo::MoveFile(_folder / "a", _folder / "deep/b"));
    EXPECT_EQ(Files::Read(_folder / "deep/b"), "old");
    EXPECT_TRUE(UtilsIo::MoveFile(_folder / "a", _folder / "deep/b", true));
    EXPECT_EQ(Files::Read(_folder / "deep/b"), "new");
    // The forced move took "a" away, so there is no source left.
    EXPECT_FALSE(UtilsIo::MoveFile(_folder / "a", _folder / "c"));
    EXPECT_TRUE(UtilsIo::MoveFile(_folder / "deep/b", _folder / "made/for/it"));
    EXPECT_EQ(UtilsIo::GetFileSize(_folder / "made/for/it"), 3);
    EXPECT_TRUE(UtilsIo::DeleteFile(_folder / "missing"));
    ASSERT_TRUE(UtilsIo::CheckAndCreateDir(_folder / "empty"));
    // A folder is left alone, yet the answer is true, as it is for a missing file.
    EXPECT_TRUE(UtilsIo::DeleteFile(_folder / "empty"));
    EXPECT_TRUE(std::filesystem::is_directory(_folder / "empty"));
}

TEST_F(UtilsIoTest, PackagedFoldersAreNotCreated) {
    EXPECT_TRUE(UtilsIo::CheckAndCreateDirByFullDir("jar:file:///data/app/base.apk!/assets"));
    // Taken as an ordinary relative path, the address would have made a folder of this name in the
    // working directory.
    EXPECT_FALSE(std::filesystem::exists("jar:file:"));
    EXPECT_TRUE(UtilsIo::CheckAndCreateDirByFullDir(_folder / "a/b/c"));
    Files::Write(_folder / "file", "x");
    // A regular file stands where a parent folder is needed.
    EXPECT_FALSE(UtilsIo::CheckAndCreateDirByFullDir(_folder / "file/below"));
    EXPECT_FALSE(UtilsIo::CheckAndCreateDirByFullDir(""));
}

TEST_F(UtilsIoTest, SplitsPaths) {
    EXPECT_EQ(UtilsIo::GetFileName("a/b/c.txt", false), "c");
    EXPECT_EQ(UtilsIo::GetFileName("a\\b\\c.txt"), "c.txt");
    EXPECT_TRUE(UtilsIo::GetFileName("").IsNull());
    // Only the last dot of the last part counts; the one in the folder name "a.b" doesn't.
    EXPECT_EQ(UtilsIo::GetFileExtension("a.b/c.d.txt"), ".txt");
    EXPECT_TRUE(UtilsIo::GetFileExtension("a.b/c").IsNull());
    EXPECT_TRUE(UtilsIo::GetFileExtension("c.").IsNull());
    String parent;
    // A trailing slash means an empty name, and the parent loses the slash.
    EXPECT_EQ(UtilsIo::GetDirName("a/b/", parent), "");
    EXPECT_EQ(parent, "a/b");
    EXPECT_EQ(UtilsIo::GetDirName("abc", parent), "abc");
    // The parent must be reset, or "a/b" from the call before would still be in it.
    EXPECT_TRUE(parent.IsNull());
    EXPECT_EQ(UtilsIo::VerifyPath("/a\\b/../c"), "/a/c");
    EXPECT_EQ(UtilsIo::GenerateAppFileName(PlatformType::Android, BuildMode::Release, "1.2.0", "b7"),
              "Android_Release_1.2.0_b7.apk");
    // The optional last argument goes between the version and the build: 1.2.0, rc, b7.
    EXPECT_EQ(UtilsIo::GenerateAppFileName(PlatformType::IOS, BuildMode::Debug, "1.2.0", "b7", "rc"),
              "IOS_Debug_1.2.0_rc_b7.ipa");
}

TEST_F(UtilsIoTest, ClassifiesAssetsByExtension) {
    struct Case {
        const char* key;
        AssetFileType type;
    };
    // The double endings .lua.txt and .lua.bytes are recognized before the last extension decides.
    // That check is case-sensitive, so .LUA.bytes is merely Binary, while .PNG is still a texture.
    constexpr Case cases[] = {
        {"x/y.lua.txt", AssetFileType::Lua},   {"x/y.txt", AssetFileType::Txt},
        {"x/y.lua.bytes", AssetFileType::Lua}, {"x/y.LUA.bytes", AssetFileType::Binary},
        {"x/y.PNG", AssetFileType::Texture},   {"x/y.zzz", AssetFileType::Unknown},
        {"x/y", AssetFileType::Unknown},       {"x/y.so", AssetFileType::Dll},
    };
    for (const Case& c : cases) EXPECT_EQ(UtilsIo::GetAssetFileTypeByAssetKey(c.key), c.type) << c.key;
    AssetFileType type{};
    // An unknown extension counts as a resource, but a script doesn't.
    EXPECT_TRUE(UtilsIo::IsResourceFile("x/y.zzz", type));
    EXPECT_FALSE(UtilsIo::IsResourceFile("x/y.lua", type));
    EXPECT_FALSE(UtilsIo::IsSceneFile(_folder / "missing.scene"));
    // The name is enough for a bundle, whereas the missing scene above is refused.
    EXPECT_TRUE(UtilsIo::IsBundleFile("missing.bundle"));
    const ClassRegistry& classes = ClassRegistry::Get();
    EXPECT_EQ(UtilsIo::GetAssetFileType(classes.Get("Engine.TextAsset"), AssetFileType::Lua), AssetFileType::Lua);
    // The class corrects a type that doesn't suit it, so Mesh becomes Txt. Lua is kept above
    // because scripts are text assets too, and a class that says nothing leaves the given type.
    EXPECT_EQ(UtilsIo::GetAssetFileType(classes.Get("Engine.TextAsset"), AssetFileType::Mesh), AssetFileType::Txt);
    EXPECT_EQ(UtilsIo::GetAssetFileType(classes.Get("System.Object"), AssetFileType::Mesh), AssetFileType::Mesh);
}

TEST_F(UtilsIoTest, ConvertsToProjectPaths) {
    engine::Application::Get().dataPath = "/game/Assets";
    String path;
    EXPECT_EQ(UtilsIo::ConvertToAssetPath("/game/Assets/UI/a.png"), "Assets/UI/a.png");
    EXPECT_EQ(UtilsIo::ConvertToAssetPath("/other/a.png"), "/other/a.png");
    // With the last flag set, a path outside the project gives null instead of coming back
    // unchanged.
    EXPECT_TRUE(UtilsIo::ConvertToAssetPath("/other/a.png", false, true).IsNull());
    EXPECT_EQ(UtilsIo::ConvertToAssetPath("assets/a.png", true), "assets/a.png");
    EXPECT_FALSE(UtilsIo::IsAssetPath("/other/a.png", path, false, true));
    // The result is the part below Resources without its extension, as resources are loaded by
    // such names. Folders under Editor are refused below.
    EXPECT_TRUE(UtilsIo::ConvertToResourcesPath("Assets/Art/Resources/UI/icon.png", path));
    EXPECT_EQ(path, "UI/icon");
    EXPECT_FALSE(UtilsIo::ConvertToResourcesPath("Assets/Editor/Resources/UI/icon.png", path));
}

TEST_F(UtilsIoTest, ListingSkipsToolFiles) {
    // With the temporary folder as dataPath, the results start with "Assets/" whatever its real
    // name is.
    engine::Application::Get().dataPath = _folder.path;
    for (const char* name : {"a.png", "a.png.meta", "sub/b.txt", "sub/ReadMe.txt", "sub/.svn/c.txt", ".git/d"}) {
        Files::Write(_folder / name, "x");
    }
    using Options = UtilsIo::SearchOptions;
    EXPECT_THAT(UtilsIo::GetAllFiles(_folder.path),
                UnorderedElementsAre("Assets/a.png", "Assets/sub/b.txt", "Assets/.git/d"));
    EXPECT_THAT(UtilsIo::GetAllFiles(_folder.path, Options::TopDirectoryOnly, "*.png"),
                UnorderedElementsAre("Assets/a.png"));
    // A filter passed in replaces the default one, so ReadMe.txt shows up again.
    EXPECT_THAT(UtilsIo::GetAllFiles(_folder.path, Options::AllDirectories, "*.*", {"png", "svn", "git"}),
                UnorderedElementsAre("Assets/sub/b.txt", "Assets/sub/ReadMe.txt"));
    // Here .git is left out, although the default file listing above keeps the file in it.
    EXPECT_THAT(UtilsIo::GetAllDirectories(_folder.path, UtilsIo::DefaultDirFilter, false),
                UnorderedElementsAre("Assets/sub"));
    EXPECT_TRUE(UtilsIo::GetAllFiles(_folder / "missing").empty());
}

}  // namespace
}  // namespace rail
