#include <gmock/gmock.h>

#include "tests/online/hotupdate/updating_game.h"

// Whatever versions a phone has seen, it ends up with the files of the latest.
namespace rail::online {
namespace {

class ChangingVersions : public HotUpdate, public testing::WithParamInterface<bool> {
protected:
    UpdatingGame& Open(const std::string& appVersion = "1.0.0") {
        return GetParam() ? Launch(appVersion) : LaunchWithoutKey(appVersion);
    }
    void PublishPackage(const std::string& version, const std::map<std::string, std::string>& files) {
        site.Publish({.version = version, .baseVersion = version, .files = {{"all.jab", ContentSite::Archive(files)}}});
    }
    static std::string Config(const std::string& name) {
        return FileTool::Read(HotfixSetting::Instance().GetFilePath(FileType::Config, name)).value_or("missing");
    }
};
INSTANTIATE_TEST_SUITE_P(WithAndWithoutAKey, ChangingVersions, testing::Bool());

TEST_P(ChangingVersions, TakeBackWhatANewPatchNoLongerContains) {
    PublishPackage("1.0.1", {{"Config/a", "package"}, {"Config/b", "package"}});
    site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{"Config/a", "mistake"}, {"Config/c", "new"}}});
    ASSERT_EQ(Open().Update(), "started");
    EXPECT_EQ(Config("a") + Config("b") + Config("c"), "mistakepackagenew");

    site.Publish({.version = "1.0.3", .baseVersion = "1.0.1", .files = {{"Config/d", "new"}}});
    ASSERT_EQ(Open().Update(), "started");
    EXPECT_EQ(Config("a") + Config("b") + Config("c"), "packagepackagemissing");

    site.Publish({.version = "1.0.4", .baseVersion = "1.0.1", .files = {{"Config/d", "newer"}}});
    ASSERT_EQ(Open().Update(), "started");
    EXPECT_EQ(site.RequestsFor("1.0.1/all.jab"), 2) << "only when it was needed";
}

TEST_P(ChangingVersions, GiveWayToANewerAppThatContainsThem) {
    PublishPackage("1.0.1", {{"Config/a", "old"}});
    site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{"Config/b", "old"}}});
    ASSERT_EQ(Open().Update(), "started");

    site.Announce("1.0.3", "1.0.3");  // this version has no files, since the app contains them
    Open("1.0.3");
    FileTool::Write(game->packaged / "Config/a", "app");
    FileTool::Write(game->packaged / "Config/b", "app");
    ASSERT_EQ(game->Update(), "started");
    EXPECT_EQ(Config("a") + Config("b"), "appapp");
    EXPECT_EQ(game->Versions(), "1.0.3\n1.0.3\n1.0.3\n");
}

// The new version replaces one file and fails at the other.
TEST_P(ChangingVersions, AreRepairedAfterAnUpdateThatWasTakenBackHalfWay) {
    site.Publish(PatchOf({{"Config/a", "good"}, {"Config/b", "good"}}));
    ASSERT_EQ(Open().Update(), "started");
    site.Publish(PatchOf({{"Config/a", "evil"}, {"Config/b", "evil"}, {"Config/c", "evil"}}, "1.0.2"));
    site.Serve(site.PathOf("1.0.2/Config/b"), {.status = 500});
    do {
        ASSERT_NE(Open().Update(), "started");
    } while (game->Installed("Config/a") == "good");  // the failure may come before that file

    site.Announce("1.0.0", "1.0.1");
    ASSERT_EQ(Open().Update(), "started");
    EXPECT_EQ(Config("a") + Config("b") + Config("c"), "goodgoodmissing");
    EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.1\n");
}

TEST_F(HotUpdate, ThatWasCutOffLetsNobodyBringBackAnOldVersion) {
    site.Publish(PatchOf({{"Script/News.lua", "return 'with a hole'"}}));
    site.Publish(PatchOf({{"Script/News.lua", "return 'mended'"}, {"Etc/a", "1"}}, "1.0.2"));
    ASSERT_EQ(Launch().Update(), "started");
    site.Publish(PatchOf({{"Script/News.lua", "return 'newest'"}, {"Etc/a", "2"}}, "1.0.3"));
    site.Serve(site.PathOf("1.0.3/Script/News.lua"), {.status = 500});
    ASSERT_NE(Launch().Update(), "started");

    site.Announce("1.0.0", "1.0.1");
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_EQ(LuaText("require('News')"), "mended");
    EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.2\n");
}

TEST_F(HotUpdate, ReachesTheLoginDespiteAFlippedBitAndIsRepaired) {
    std::vector<PublishedVersion::File> files;
    Launch();
    for (const auto& entry : std::filesystem::recursive_directory_iterator(game->packaged / "Asset")) {
        const std::string path = entry.path().string().substr(game->packaged.path.size() + 1);
        const bool isForLogin = path == "Asset/Asset" || path.find("login") != path.npos;
        if (entry.is_regular_file() && isForLogin) files.push_back({path, *FileTool::Read(entry.path())});
    }
    site.Publish(PatchOf(files));
    ASSERT_EQ(game->Update(), "started");
    std::string repaired;
    for (const PublishedVersion::File& file : files) {
        SCOPED_TRACE(file.path);
        std::string flipped = file.bytes;
        flipped[flipped.size() * 3 / 4] ^= 4;
        FileTool::Write(device / "Patch/" + file.path, flipped);
        ASSERT_EQ(Launch().Update(), "started");
        EXPECT_TRUE(game->Reach("Login")) << game->faults;
        ASSERT_EQ(Launch().Update(), "started");
        if (game->Installed(file.path) == file.bytes) repaired += file.path + " ";
    }
    EXPECT_THAT(repaired, testing::HasSubstr("login.scene")) << "the others are repaired once the game reads the bit";
}

}  // namespace
}  // namespace rail::online
