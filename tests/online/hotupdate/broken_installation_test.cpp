#include <gmock/gmock.h>

#include "engine/platform/player_prefs.h"
#include "engine/platform/system_info.h"
#include "tests/online/hotupdate/updating_game.h"

// Whatever was downloaded or lies on the disk, the game starts and can be updated.
namespace rail::online {
namespace {

PublishedVersion NextVersion(std::vector<PublishedVersion::File> files, const std::string& version) {
    return {.version = version, .baseVersion = "1.0.0", .files = std::move(files)};
}

TEST_F(HotUpdate, AsksTheNextServerIfTheIndexNeverEnds) {
    site.Publish(NextVersion({{"Etc/a", "bytes"}}, "1.0.1"));
    site.ServeSigned("/backup/index_Release.txt",
                     Format("// index_Release.txt\n*,*,*,*,1.0.0,1.0.1,{0},{0},{0}", site.Url("")));
    site.Serve("/index_Release.txt", {.body = std::string(17 << 20, '\n'), .saysLength = false});
    EXPECT_EQ(Launch().Update(), "started");
    EXPECT_EQ(game->Installed("Etc/a"), "bytes");
}

TEST_F(HotUpdate, AFileMayBecomeAFolderAndTheOtherWayRound) {
    const std::string file = "Asset/train", below = "Asset/train/coaches";
    for (const bool isInBackground : {false, true}) {
        SCOPED_TRACE(isInBackground ? "through the background service" : "through the download manager");
        game.reset();
        FileTool::CleanDirectory(device.path);
        const auto update = [&] {
            Launch();
            if (isInBackground) UseBackgroundDownloads();
            return game->Update();
        };
        if (isInBackground) site.platform = "IOS";
        site.Publish(NextVersion({{file, "file"}}, "1.0.1"));
        ASSERT_EQ(update(), "started");
        site.Publish(NextVersion({{below, "below"}, {file + "/oil", "oil"}}, "1.0.2"));
        ASSERT_EQ(update(), "started");
        EXPECT_EQ(game->Installed(below), "below");
        site.Publish(NextVersion({{file, "file"}}, "1.0.3"));
        ASSERT_EQ(update(), "started");
        EXPECT_EQ(game->Installed(file), "file");

        // The package brings one of them in an archive, and its patch the other.
        site.Publish({.version = "1.0.4",
                      .baseVersion = "1.0.4",
                      .files = {{"all.jab", ContentSite::Archive({{below, "old"}, {"Asset/tender", "old"}})}}});
        site.Publish({.version = "1.0.5", .baseVersion = "1.0.4", .files = {{file, "newer"}}});
        ASSERT_EQ(update(), "started");
        EXPECT_EQ(game->Installed(file), "newer");
        EXPECT_EQ(game->Installed("Asset/tender"), "old");
        site.Publish({.version = "1.0.6",
                      .baseVersion = "1.0.6",
                      .files = {{"all.jab", ContentSite::Archive({{file, "old"}, {"Asset/tender", "newer"}})}}});
        site.Publish({.version = "1.0.7", .baseVersion = "1.0.6", .files = {{below, "newest"}}});
        ASSERT_EQ(update(), "started");
        EXPECT_EQ(game->Installed(below), "newest");
        EXPECT_EQ(game->Installed("Asset/tender"), "newer");
        EXPECT_EQ(game->Versions(), "1.0.0\n1.0.6\n1.0.7\n");
    }
}

TEST_F(HotUpdate, RepairsItsFolder) {
    site.Publish(NextVersion({{"Etc/a", "bytes"}}, "1.0.1"));
    for (const char* misplaced : {"Version.cfg/a/b", "index_Debug.txt/a", "Config.bin/a", "patch.files/a",
                                  "package.files/a", "Patch", "Temp", "Next"}) {
        SCOPED_TRACE(misplaced);
        game.reset();
        FileTool::CleanDirectory(device.path);
        FileTool::Write(device / misplaced, "in the way");
        EXPECT_EQ(Launch().Update(), "started");
        EXPECT_EQ(game->Installed("Etc/a"), "bytes");
        EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.1\n");
    }
}

TEST_F(HotUpdate, ForgetsAnImpossibleLanguage) {
    FileTool::Write(device / "Version.cfg", "1.0.0\n1.0.0\n1.0.0\n");
    site.Publish(NextVersion({{"Etc/a", "bytes"}}, "1.0.1"));
    for (const std::string& language : {std::string(100'000, 'x'), std::string("../en")}) {
        Launch();
        engine::PlayerPrefs::Get().SetString("LanguageType", language);
        engine::PlayerPrefs::Get().SetString("LanguageSVType", language);
        EXPECT_EQ(game->Update(), "started");
        EXPECT_EQ(GameSetting::Instance().currentTextLanguage, GameSetting::Instance().defaultLanguage());
        EXPECT_TRUE(game->Reach("Login"));
    }
}

TEST_F(HotUpdate, NeedsNothingThatWasDownloaded) {
    constexpr const char* needed[] = {"Asset/Asset",
                                      "Asset/originpack/ui/loading.asset",
                                      "Asset/originpack/ui/tips.asset",
                                      "Config/PackingStrategy.data",
                                      "Config/AtlasDic.data",
                                      "Config/SceneRenderSettings.data",
                                      "Translate/zh/OriginPackTxt"};
    const auto packagedFile = [&](std::string_view path) {
        return FileTool::Read(Launch().packaged / std::string(path)).value_or("missing");
    };
    for (const char* path : needed) {
        SCOPED_TRACE(path);
        std::string flipped = packagedFile(path);
        flipped[flipped.size() * 3 / 4] ^= 4;
        const std::string mistakes[] = {"junk", flipped, packagedFile("Asset/ui/login.asset")};
        for (const std::string& mistake : mistakes) {
            game.reset();
            FileTool::CleanDirectory(device.path);
            site.Publish(NextVersion({{path, mistake}}, "1.0.1"));
            ASSERT_EQ(Launch().Update(), "started");
            EXPECT_TRUE(game->Reach("Login")) << game->faults;
            site.Publish(NextVersion({{"Etc/a", "bytes"}}, "1.0.2"));
            ASSERT_EQ(Launch().Update(), "started");
            EXPECT_EQ(game->Installed("Etc/a"), "bytes");
        }
    }
}

}  // namespace
}  // namespace rail::online
