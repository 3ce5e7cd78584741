#include <gmock/gmock.h>

#include "core/lua/lua_manager.h"
#include "tests/online/hotupdate/updating_game.h"
#include "ui/localisation/translate_manager.h"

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

TEST_P(ChangingVersions, ArriveWholeForAnOlderApp) {
    PublishPackage("1.0.3", {{"Config/a", "package"}});
    site.Publish({.version = "1.0.4", .baseVersion = "1.0.3", .files = {{"Config/b", "patch"}}});
    ASSERT_EQ(Open("1.0.3").Update(), "started") << "this app contains the package";
    ASSERT_EQ(Open("1.0.0").Update(), "started");
    EXPECT_EQ(Config("a") + Config("b"), "packagepatch");
    EXPECT_EQ(game->Versions(), "1.0.0\n1.0.3\n1.0.4\n");
}

TEST_P(ChangingVersions, NeedNoFolderOfAPackageThatWasTakenBack) {
    PublishPackage("1.0.2", {{"Config/a", "taken back"}, {"Config/b", "taken back"}});
    ASSERT_EQ(Open().Update(), "started");
    site.DeleteFolder("1.0.2");
    site.Publish(PatchOf({{"Config/a", "new"}, {"Config/c", "new"}}, "1.0.3"));
    site.Serve(site.PathOf("1.0.3/Config/a"), {.status = 500});
    ASSERT_NE(Open().Update(), "started");

    site.Serve(site.PathOf("1.0.3/Config/a"), {.body = "new"});
    ASSERT_EQ(Open().Update(), "started");
    EXPECT_EQ(Config("a") + Config("b") + Config("c"), "newmissingnew");
    EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.3\n");
}

TEST_P(ChangingVersions, KeepAPackageWhoseDescriptionIsDamaged) {
    PublishPackage("1.0.1", {{"Config/a", "package"}});
    ASSERT_EQ(Open().Update(), "started");
    FileTool::Write(device / "package.bin", "junk");
    site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{"Config/b", "patch"}}});
    ASSERT_EQ(Open().Update(), "started");
    EXPECT_EQ(Config("a") + Config("b"), "packagepatch");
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

TEST_F(HotUpdate, ThatWasCutOffLeavesEveryScriptReadable) {
    const auto publishCut = [&](const std::string& version) {
        site.Publish(PatchOf({{"Script/News.lua", "return '" + version + "'"}, {"Etc/a", version}}, version));
        site.Serve(site.PathOf(version + "/Etc/a"), {.status = 500});
    };
    const auto hasReplacedTheScript = [&](const std::string& version) {
        return game->Installed("Script/News.lua") == "return '" + version + "'";
    };
    site.Publish(PatchOf({{"Script/News.lua", "return 'installed'"}}));
    ASSERT_EQ(Launch().Update(), "started");
    publishCut("1.0.2");
    while (!hasReplacedTheScript("1.0.2")) ASSERT_NE(Launch().Update(), "started");

    site.DeleteFolder("1.0.1");
    site.Announce("1.0.0", "1.0.0");
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_EQ(LuaText("require('News')"), "1.0.2");

    ASSERT_TRUE(game->Reach("Login"));
    auto& languages = CBus::Instance().Get<ui::TranslateManager>();
    for (const char* version : {"1.0.3", "1.0.4"}) {
        publishCut(version);
        do {
            languages.StartDownloadRes(true, false, nullptr);
            ASSERT_NE(game->Update(), "started");
            languages.CancelDownload();
        } while (version == std::string("1.0.3") && !hasReplacedTheScript(version));
        EXPECT_FALSE(LuaManager::ReadScript("News").IsNull()) << version;
    }
    ASSERT_NE(Launch().Update(), "started");
    site.Announce("1.0.0", "1.0.0");
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_FALSE(LuaManager::ReadScript("News").IsNull());
}

// It kept no descriptions, and left what a version no longer contained.
class OlderBuild : public HotUpdate {
protected:
    void Leave(const std::string& versions, const std::map<std::string, std::string>& files) {
        FileTool::Write(device / "Version.cfg", versions);
        for (const auto& [path, bytes] : files) FileTool::Write(device / "Patch/" + path, bytes);
    }
    std::string ConfigAfterUpdate() {
        LaunchWithoutKey();
        FileTool::Write(game->packaged / "Config/a", "app");
        EXPECT_EQ(game->Update(), "started");
        return FileTool::Read(HotfixSetting::Instance().GetFilePath(FileType::Config, "a")).value_or("missing");
    }
};

TEST_F(OlderBuild, HidesNoFileOfTheApp) {
    Leave("1.0.0\n1.0.0\n1.0.1\n", {{"Config/a", "taken back"}, {"Config/b", "old"}});
    site.Publish(PatchOf({{"Config/b", "new"}}, "1.0.2"));
    EXPECT_EQ(ConfigAfterUpdate(), "app");

    FileTool::CleanDirectory(device.path);
    Leave("1.0.0\n1.0.0\n1.0.0\n", {{"Config/a", "of an update that was cut off and taken back"}});
    site.Announce("1.0.0", "1.0.0");
    EXPECT_EQ(ConfigAfterUpdate(), "app");
}

TEST_F(OlderBuild, LeavesAGameThatStartsWithoutADownload) {
    const auto archive = ContentSite::Archive({{"Asset/a.manifest", "1"}, {"Config/b", "package"}});
    site.Publish({.version = "1.0.1", .baseVersion = "1.0.1", .files = {{"all.jab", archive}}});
    Leave("1.0.0\n1.0.1\n1.0.1\n", {{"Asset/a.manifest", "1"}, {"Config/b", "package"}});
    EXPECT_EQ(LaunchWithoutKey().Run(), "started") << "all files are there";

    FileTool::CleanDirectory(device.path);
    Leave("1.0.0\n1.0.1\n1.0.1\n", {{"Asset/a.manifest", "other"}, {"Config/b", "package"}});
    LaunchWithoutKey();
    engine::Application::Get().networkReachability = engine::NetworkReachability::Carrier;
    EXPECT_NE(game->Run(), "started") << "it offers a repair";
    UpdatingGame::Tap("Btn_Cancel");
    EXPECT_EQ(game->Run(), "started");
    site.DeleteFolder("1.0.1");
    EXPECT_EQ(LaunchWithoutKey().Run(), "started") << "the repair isn't possible";
    EXPECT_EQ(game->Installed("Config/b"), "package");
}

TEST_F(OlderBuild, KeepsTheFilesOfUnlistedArchives) {
    const auto archive = ContentSite::Archive({{"Config/a", "package"}});
    site.Publish({.version = "1.0.1",
                  .baseVersion = "1.0.1",
                  .files = {{.path = "all.jab", .bytes = archive, .listsContents = false}}});
    Leave("1.0.0\n1.0.1\n1.0.1\n", {{"Config/a", "package"}});
    EXPECT_EQ(ConfigAfterUpdate(), "package");
}

TEST_F(OlderBuild, LeavesNoBundleOfAnotherVersion) {
    const std::string bundle = RandomBytes(1000);
    std::string older = bundle;
    older[500] ^= 1;
    site.Publish({.version = "1.0.1",
                  .baseVersion = "1.0.1",
                  .files = {{"all.jab", ContentSite::Archive({{"Asset/a.asset", bundle}})}}});
    site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{"Etc/a", "1"}}});
    ASSERT_EQ(Launch().Update(), "started");
    for (const auto& entry : std::filesystem::directory_iterator(device.path)) {
        const std::string name = entry.path().filename();
        if (name != "Version.cfg" && !name.ends_with(".files") && name != "Patch") remove_all(entry.path());
    }
    FileTool::Write(device / "Patch/Asset/a.asset", older);

    site.Publish({.version = "1.0.3", .baseVersion = "1.0.1", .files = {{"Etc/a", "2"}}});
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_EQ(game->Installed("Asset/a.asset"), bundle);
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
