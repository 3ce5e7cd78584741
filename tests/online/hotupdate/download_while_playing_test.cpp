#include "engine/lua/environment.h"
#include "resources/loading/split_package_controller.h"
#include "tests/online/hotupdate/updating_game.h"
#include "ui/localisation/translate_manager.h"

namespace rail::online {
namespace {

Value RunInLua(const std::string& code) {
    const auto results = CBus::Instance().luaEnv().DoString("local rest = Game.DownloadAndPlayController " + code);
    return results.empty() ? Value() : results[0];
}

void PollUntil(UpdatingGame& game, const std::string& condition) {
    EXPECT_TRUE(Eventually([&] {
        game.app.Frame();
        return RunInLua("rest.UpdateDownloadInfo() return " + condition).Bool();
    }));
}

std::string UpdateSplitPackage(UpdatingGame& game) {
    GameSetting::Instance().SetIsSplitPackage(true);
    // The sample's bundles stand in for the guide's.
    std::filesystem::create_directory_symlink(".", game.packaged / "Asset/generate_guide");
    return game.Update();
}

TEST_F(HotUpdate, OfASplitPackageFetchesTheGuideFirstAndTheRestWhilePlaying) {
    site.Publish({.version = "1.0.1",
                  .baseVersion = "1.0.1",
                  .files = {{"guide.jab", ContentSite::Archive({{"Asset/generate_guide/a.asset", "guide"}})},
                            {"rest.jab", ContentSite::Archive({{"Asset/a.asset", "rest"}})}}});
    site.Publish({.version = "1.0.2",
                  .baseVersion = "1.0.1",
                  .files = {{"Asset/generate_guide/b.asset", "guide"}, {"Asset/b.asset", "rest"}}});
    const auto launchSplit = [&] {
        EXPECT_EQ(UpdateSplitPackage(Launch()), "started");
        return SplitPackageController::CurrentPhase().IsGuideAsset;
    };
    EXPECT_TRUE(launchSplit());
    EXPECT_TRUE(game->Installed("Asset/generate_guide/a.asset") && game->Installed("Asset/generate_guide/b.asset"));
    EXPECT_FALSE(game->Installed("Asset/a.asset") || game->Installed("Asset/b.asset"));

    EXPECT_TRUE(launchSplit()) << "the phase survives a restart";
    site.Serve(site.PathOf("1.0.2/Asset/b.asset"), {.status = 500});
    EXPECT_NE(RunInLua("rest.Init() return rest.CompareFile()").TextView(), "0");
    RunInLua("rest.failCallback = function() failed = true end rest.StartDownload(function() done = true end)");
    PollUntil(*game, "failed == true");
    EXPECT_TRUE(RunInLua("return rest.IsGuideAsset and not rest.IsDownloading and not done").Bool());

    site.Serve(site.PathOf("1.0.2/Asset/b.asset"), {.body = "rest"});
    RunInLua("rest.StartDownload(function() done = true end)");
    PollUntil(*game, "done == true");
    EXPECT_EQ(game->Installed("Asset/a.asset"), "rest");
    EXPECT_EQ(game->Installed("Asset/b.asset"), "rest");
    EXPECT_EQ(RunInLua("return rest.CompareFile()").TextView(), "0");
    EXPECT_EQ(site.RequestsFor("1.0.1/guide.jab"), 1);
    EXPECT_FALSE(launchSplit());
}

TEST_F(HotUpdate, OfASplitPackageKeepsThePatchedGuideWhenItsArchiveComesLater) {
    const std::string guide = "Asset/generate_guide/a.asset", rest = "Asset/a.asset";
    site.Publish({.version = "1.0.1",
                  .baseVersion = "1.0.1",
                  .files = {{"all.jab", ContentSite::Archive({{guide, "old"}, {rest, "rest"}})}}});
    site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{guide, "patched"}}});
    ASSERT_EQ(UpdateSplitPackage(Launch()), "started");
    ASSERT_EQ(game->Installed(rest), std::nullopt);
    RunInLua("rest.Init() rest.CompareFile() rest.StartDownload(function() done = true end)");
    PollUntil(*game, "done == true");
    EXPECT_EQ(game->Installed(rest), "rest");
    EXPECT_EQ(game->Installed(guide), "patched");
}

TEST_F(HotUpdate, OfASplitPackageMissesOnlyTheGuideBeforeItsRest) {
    const std::string guide = "Asset/generate_guide/a.asset";
    site.Publish({.version = "1.0.1",
                  .baseVersion = "1.0.1",
                  .files = {{"guide.jab", ContentSite::Archive({{guide, "guide"}})},
                            {"rest.jab", ContentSite::Archive({{"Config/GuideAsset.bin", "newer"}})}}});
    const auto launch = [&] {
        Launch();
        FileTool::Write(game->packaged / "Config/GuideAsset.bin", "the app's");
        EXPECT_EQ(UpdateSplitPackage(*game), "started");
    };
    launch();
    launch();
    const auto requests = site.Requests().size();
    launch();
    EXPECT_EQ(site.Requests().size(), requests + 2) << "only for the index and its signature";
    std::filesystem::remove(device / "Patch/" + guide);
    launch();
    EXPECT_EQ(game->Installed(guide), "guide");
}

TEST_F(HotUpdate, OfASplitPackageFetchesTheRestFirstIfItsScriptsCantStart) {
    const std::string main = std::string("require('News') ").append(UpdatingGame::plainMain);
    site.Publish(PatchOf({{"Script/Main.lua", main}, {"Script/News.lua", "return 1"}}));
    const auto reachesLogin = [&] { return UpdateSplitPackage(Launch()) == "started" && game->Reach("Login"); };
    EXPECT_TRUE(reachesLogin());
    FileTool::Write(device / "Patch/Script/Main.lua", main);  // all that a cut download has brought
    EXPECT_FALSE(reachesLogin());
    EXPECT_TRUE(reachesLogin());
}

TEST_F(HotUpdate, OfASplitPackageMakesRoomForTheDescriptionOfTheRest) {
    site.Publish({.version = "1.0.1", .baseVersion = "1.0.0", .files = {{"Asset/b.asset", "rest"}}});
    FileTool::Write(device / "patch.bin/in the way", "");
    ASSERT_EQ(UpdateSplitPackage(Launch()), "started");
    EXPECT_EQ(RunInLua("rest.Init() return rest.CompareFile()").TextView(), "4B");
}

TEST_F(HotUpdate, OfASplitPackageFetchesNoRestOfAnOlderApp) {
    for (const bool hasKey : {true, false}) {
        const auto launch = [&](const char* appVersion) -> UpdatingGame& {
            return hasKey ? Launch(appVersion) : LaunchWithoutKey(appVersion);
        };
        site.Publish({.version = "1.0.1", .baseVersion = "1.0.0", .files = {{"Asset/b.asset", "rest"}}});
        ASSERT_EQ(UpdateSplitPackage(launch("1.0.0")), "started");
        site.Announce("1.0.3", "1.0.3");
        ASSERT_EQ(UpdateSplitPackage(launch("1.0.3")), "started");
        EXPECT_EQ(RunInLua("rest.Init() return rest.CompareFile()").TextView(), "0");
        std::filesystem::remove_all(device.path);
    }
}

TEST_F(HotUpdate, OfASplitPackageFetchesNoRestOfAnUpdateThatAnOlderBuildDidntFinish) {
    site.Publish({.version = "1.0.1",
                  .baseVersion = "1.0.1",
                  .files = {{"rest.jab", ContentSite::Archive({{"Asset/a.asset", "rest"}})}}});
    site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{"Asset/b.asset", "rest"}}});
    ASSERT_EQ(UpdateSplitPackage(LaunchWithoutKey()), "started");
    for (const char* name : {"Patch", "Patch.cfg", "Version.cfg"}) std::filesystem::remove_all(device / name);
    site.Announce("1.0.0", "1.0.0");
    ASSERT_EQ(UpdateSplitPackage(LaunchWithoutKey()), "started");
    EXPECT_EQ(RunInLua("rest.Init() return rest.CompareFile()").TextView(), "0");
}

// The parameter says whether the platform's background service downloads.
class DownloadWhilePlaying : public HotUpdate, public testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        Launch();
        if (GetParam()) UseBackgroundDownloads();
        site.Publish({.version = "1.0.1", .baseVersion = "1.0.0", .files = {{"Asset/b.asset", "rest"}}});
        ASSERT_EQ(UpdateSplitPackage(*game), "started");
        ASSERT_TRUE(game->Reach("Login"));
        RunInLua(R"(
            rest.Init()
            rest.failCallback = function() outcome = "failed" end
            function Start() outcome = nil rest.StartDownload(function() outcome = "done" end) end)");
    }

    std::string AwaitOutcome() {
        PollUntil(*game, "outcome ~= nil");
        return std::string(RunInLua("return outcome").TextView());
    }
};

TEST_P(DownloadWhilePlaying, CanBeStartedAgainAfterAFailure) {
    site.Serve(site.PathOf("1.0.1/Asset/b.asset"), {.status = 500});
    EXPECT_EQ(RunInLua(R"(
        return rest.CompareFile() .. rest.processDownloadPatch:GetPatchDownloadSize(true, true)
            .. rest.processHotfixCompareFile:GetPatchSizeByPath("1.0.1/Asset/b.asset"))")
                  .TextView(),
              "4B44");
    RunInLua("Start()");
    EXPECT_EQ(AwaitOutcome(), "failed");

    site.Serve(site.PathOf("1.0.1/Asset/b.asset"), {.body = "rest"});
    RunInLua("Start() Start()");
    EXPECT_EQ(AwaitOutcome(), "done");
    EXPECT_EQ(game->Installed("Asset/b.asset"), "rest");
    RunInLua("target = {savePath = '" + game->device + "/Patch/Asset/b.asset'}");
    for (const auto& [size, isThere] : {std::pair("4", true), std::pair("5", false)}) {
        const std::string check = "Game.BackgroundDownloadManager.CheckLocalResExistInSavePathWithInfo(target, false)";
        EXPECT_EQ(RunInLua(Format("target.size = {0} return {1}", size, check)).Bool(), isThere);
    }
}

TEST_P(DownloadWhilePlaying, WaitsForALanguagesUpdateAndThenFetchesTheNewVersion) {
    site.Serve(site.PathOf("1.0.1/Asset/b.asset"), {.body = "rest", .delay = std::chrono::seconds(1)});
    RunInLua("rest.CompareFile() Start()");
    site.Publish({.version = "1.0.2",
                  .baseVersion = "1.0.0",
                  .files = {{"Asset/b.asset", "newer"}, {"Asset/generate_guide/en.asset", "words"}}});
    CBus::Instance().Get<ui::TranslateManager>().StartDownloadRes(true, false, nullptr);
    EXPECT_THROW(RunInLua("rest.CompareFile()"), Exception) << "it would replace the update's plan";
    EXPECT_EQ(game->Update(), "started");
    EXPECT_EQ(game->Installed("Asset/generate_guide/en.asset"), "words");

    EXPECT_EQ(AwaitOutcome(), "done");
    EXPECT_EQ(game->Installed("Asset/b.asset"), "newer");
}

TEST_P(DownloadWhilePlaying, GoesOnAfterALanguagesUpdateWasCancelled) {
    site.Publish({.version = "1.0.2",
                  .baseVersion = "1.0.0",
                  .files = {{"Asset/b.asset", "newer"}, {"Asset/generate_guide/en.asset", "words"}}});
    auto& translations = CBus::Instance().Get<ui::TranslateManager>();
    translations.StartDownloadRes(true, false, nullptr);
    ASSERT_TRUE(game->Run().starts_with("发现"));
    translations.CancelDownload();

    EXPECT_EQ(RunInLua("return rest.CompareFile()").TextView(), "4B");
    RunInLua("Start()");
    EXPECT_EQ(AwaitOutcome(), "done");
    EXPECT_EQ(game->Installed("Asset/b.asset"), "rest");
}

INSTANTIATE_TEST_SUITE_P(InEachWay, DownloadWhilePlaying, testing::Bool());

}  // namespace
}  // namespace rail::online
