#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <csignal>

#include "base/value/conversion.h"
#include "core/hotpatch/bdhu_manager.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/system_info.h"
#include "tests/online/hotupdate/updating_game.h"

namespace {

bool hasRoom = true;

}  // namespace

// This replaces the C library's, for the whole test program.
extern "C" int statvfs(const char* path, struct statvfs* state) noexcept {
    const int folder = ::open(path, O_RDONLY);
    const int result = ::fstatvfs(folder, state);
    ::close(folder);
    if (!hasRoom) state->f_bavail = 0;
    return result;
}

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

TEST_F(HotUpdate, DeletesWhatAKilledGameWasUnpacking) {
    FileTool::Write(device / "Patch/.unpacking_all.jab/0", "half a file");
    site.Announce("1.0.0", "1.0.0");
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_FALSE(std::filesystem::exists(device / "Patch/.unpacking_all.jab"));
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

TEST_F(HotUpdate, StartsInTheDefaultLanguageWhileTheChosenOneIsMissing) {
    const std::string pack = FileTool::Read("content/patch/Translate/en/Config/ConfigLanguage.bin").value();
    const auto startWithEnglish = [&](const char* appVersion) {
        Launch(appVersion);
        engine::PlayerPrefs::Get().SetString("LanguageType", "en");
        EXPECT_EQ(game->Update(), "started");
        EXPECT_TRUE(game->Reach("Login")) << game->faults;
        EXPECT_EQ(engine::PlayerPrefs::Get().GetString("LanguageType"), "en");
        return GameSetting::Instance().currentTextLanguage;
    };
    site.Publish(PatchOf({{"Translate/en/Config/ConfigLanguage.bin", pack}}));
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_EQ(startWithEnglish("1.0.0"), "en");
    site.Announce("1.0.3", "1.0.3");
    EXPECT_EQ(startWithEnglish("1.0.3"), GameSetting::Instance().defaultLanguage());
    site.Publish(PatchOf({{"Translate/en/Config/ConfigLanguage.bin", pack}}, "1.0.4"));
    EXPECT_EQ(startWithEnglish("1.0.3"), "en") << "as soon as an update has brought it back";
}

// No file can grow while it lives.
class FullDisk {
public:
    FullDisk() {
        getrlimit(RLIMIT_FSIZE, &_before);
        const rlimit none{.rlim_cur = 0, .rlim_max = _before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &_before);
        std::signal(SIGXFSZ, _handler);
        std::clearerr(stdout);
    }

private:
    rlimit _before{};
    const sighandler_t _handler = std::signal(SIGXFSZ, SIG_IGN);
};

TEST_F(HotUpdate, StartsWithADamagedScriptThatAFullDiskKeepsFromRepair) {
    const std::string path = "Script/PlayerData.lua";
    const std::string script = *FileTool::Read(Launch().packaged / path) + "-- newer";
    site.Publish(PatchOf({{path, script}}));
    ASSERT_EQ(game->Update(), "started");
    FileTool::Write(device / "Patch/" + path, "junk");
    const auto startOnFullDisk = [&](const char* appVersion = "1.0.0") {
        Launch(appVersion);
        const FullDisk full;
        return game->Update() == "started" && game->Reach("Login");
    };
    EXPECT_TRUE(startOnFullDisk()) << "the damage can't be noted";
    EXPECT_TRUE(startOnFullDisk());
    ASSERT_EQ(Launch().Update(), "started");
    ASSERT_TRUE(game->Reach("Login"));
    EXPECT_TRUE(startOnFullDisk()) << "it is noted, but the download fails";
    hasRoom = false;
    EXPECT_EQ(Launch().Run(), "started") << "and nobody is asked to download what has no room";
    hasRoom = true;
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_EQ(game->Installed(path), script);

    site.Announce("1.0.3", "1.0.3");
    EXPECT_TRUE(startOnFullDisk("1.0.3")) << "a newer app";
}

TEST_F(HotUpdate, WithoutAPublicKeyRepairsWhatCantBeRead) {
    struct Case {
        std::string folder, path;
        bool isRowDamaged = false;  // only the last one, which the game reads later
    };
    const Case cases[] = {{"content/streaming/", "Script/PlayerData.lua"},
                          {"content/streaming/", "BinaryConfig/BuffFactory.bin"},
                          {"content/streaming/", "BinaryConfig/BuffFactory.bin", true},
                          {"content/patch/", "Translate/en/Config/ConfigLanguage.bin"}};
    for (const auto& [folder, path, isRowDamaged] : cases) {
        SCOPED_TRACE(path);
        FileTool::CleanDirectory(device.path);
        const std::string bytes = FileTool::Read(folder + path).value();
        site.Publish(PatchOf({{path, bytes}}));
        ASSERT_EQ(LaunchWithoutKey().Update(), "started");
        std::string damaged = bytes;
        std::fill(isRowDamaged ? damaged.end() - 20 : damaged.begin(), damaged.end(), '\xff');
        FileTool::Write(device / "Patch/" + path, damaged);

        LaunchWithoutKey();
        engine::PlayerPrefs::Get().SetString("LanguageType", "en");
        EXPECT_EQ(game->Update(), "started");
        EXPECT_TRUE(game->Reach("Login")) << "with the packaged file";
        auto& tables = CBus::Instance().Get<DataManager>();
        FactoryBase& buffs = *CBus::Instance().GetFactory("BuffFactory");
        tables.loadSingleFactoryBIN("BuffFactory", false);
        buffs.SetData(tables.GetFactoryData("BuffFactory"));
        if (isRowDamaged) {
            EXPECT_THROW(buffs.PrepareAllCA(), Exception);
        }
        game->app.Frames(1);
        LaunchWithoutKey();
        engine::PlayerPrefs::Get().DeleteKey("LanguageType");
        EXPECT_EQ(game->Update(), "started");
        EXPECT_EQ(game->Installed(path), bytes);
    }
}

TEST_F(HotUpdate, BringsBackWhatIsGone) {
    for (const bool hasKey : {true, false}) {
        const auto start = [&] { EXPECT_EQ((hasKey ? Launch() : LaunchWithoutKey()).Update(), "started"); };
        const auto installed = [&] {
            return game->Installed("Etc/a").value_or("-") + game->Installed("Etc/b").value_or("-");
        };
        FileTool::CleanDirectory(device.path);
        site.Publish({.version = "1.0.1",
                      .baseVersion = "1.0.1",
                      .files = {{"all.jab", ContentSite::Archive({{"Etc/a", "package"}, {"Etc/b", "package"}})}}});
        site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{"Etc/b", "patch"}}});
        start();
        for (const char* lost : {"Patch/Etc/a", "Patch/Etc/b", "Patch"}) {
            std::filesystem::remove_all(device / lost);
            start();
            EXPECT_EQ(installed(), "packagepatch") << lost;
        }
        std::filesystem::remove(device / "Patch/Etc/a");
        site.Publish({.version = "1.0.3", .baseVersion = "1.0.1", .files = {{"Etc/b", "newer"}}});
        start();
        EXPECT_EQ(installed(), "packagenewer");
        const auto requests = site.Requests().size();
        start();
        EXPECT_EQ(site.Requests().size(), requests + (hasKey ? 2 : 1)) << "only for the index";
    }
}

TEST_F(HotUpdate, RepairsOnlyOnceWhatAHotPatchSkips) {
    site.Publish(PatchOf({{"Etc/a", "1"}, {"Etc/b", "2"}}));
    const auto start = [&] {
        Launch();
        BDHUManager::Instance()->RegisterCSharpPatchs("ProcessHotfixCompareFile", "checkDownloadRes",
                                                      [](Object*, const Value& item) {
                                                          if (TextOf(item) != "1.0.1/Etc/b") return;
                                                          BDHUManager::SetSaveRt(true);
                                                          BDHUManager::Instance()->SetBreakFlag();
                                                      });
        EXPECT_EQ(game->Update(), "started");
        return site.Requests().size();
    };
    start();
    const auto requests = start();
    EXPECT_EQ(start(), requests + 2) << "only for the index and its signature";
    std::filesystem::remove(device / "Patch/Etc/a");
    start();
    EXPECT_EQ(game->Installed("Etc/a"), "1");
}

TEST_F(HotUpdate, RepairsAVersionThatWasUploadedAgain) {
    const auto publish = [&](const std::string& news, const std::string& more) {
        site.Publish(PatchOf({{"Script/News.lua", "return '" + news + "'"}, {"Etc/a", "1"}, {more, "1"}}));
    };
    publish("first", "Etc/b");
    ASSERT_EQ(Launch().Update(), "started");
    publish("again", "Etc/c");
    FileTool::Write(device / "Patch/Script/News.lua", "junk");
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_THROW(LuaText("require('News')"), Exception);
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_EQ(LuaText("require('News')"), "again");
    EXPECT_FALSE(game->Installed("Etc/b"));
    const auto requests = site.Requests().size();
    ASSERT_EQ(Launch().Run(), "started");
    EXPECT_EQ(LuaText("require('News')"), "again");
    EXPECT_EQ(site.Requests().size(), requests + 2) << "only for the index and its signature";
}

TEST_F(HotUpdate, StartsWhileItsVersionIsUploadedAgain) {
    for (const bool hasKey : {true, false}) {
        const auto start = [&] { return (hasKey ? Launch() : LaunchWithoutKey()).Update(); };
        FileTool::CleanDirectory(device.path);
        site.Publish(PatchOf({{"Etc/a", "first"}, {"Etc/b", "first"}}));
        ASSERT_EQ(start(), "started");
        site.Publish(PatchOf({{"Etc/a", "again"}, {"Etc/b", "again"}}));
        site.Serve(site.PathOf("1.0.1/Etc/b"), {.status = 404});
        std::filesystem::remove(device / "Patch/Etc/a");
        for (int i = 0; i < 3; ++i) EXPECT_EQ(start(), "started") << i;
        site.Serve(site.PathOf("1.0.1/Etc/b"), {.body = "again"});
        EXPECT_EQ(start(), "started");
        EXPECT_EQ(game->Installed("Etc/a"), "again");
        EXPECT_EQ(game->Installed("Etc/b"), "again");
    }
}

TEST_F(HotUpdate, MayHaveAFolderInPlaceOfADamagedFile) {
    for (const bool hasKey : {true, false}) {
        const auto start = [&] { return (hasKey ? Launch() : LaunchWithoutKey()).Update(); };
        FileTool::CleanDirectory(device.path);
        site.Publish(PatchOf({{"Script/Shop.lua", "return 1"}}));
        ASSERT_EQ(start(), "started");
        FileTool::Write(device / "Patch/Script/Shop.lua", "return ((");
        ASSERT_EQ(start(), "started");
        EXPECT_THROW(LuaText("require('Shop')"), Exception);
        site.Publish(PatchOf({{"Script/Shop.lua/Goods.lua", "return 2"}}, "1.0.2"));
        ASSERT_EQ(start(), "started");
        EXPECT_EQ(game->Installed("Script/Shop.lua/Goods.lua"), "return 2");
    }
}

TEST_F(HotUpdate, WithoutAPublicKeyFetchesThePublishersMistakeOnlyOnceMore) {
    const auto publish = [&](const std::string& script) {
        const std::string package = ContentSite::Archive({{"Script/Shop.lua", script}});
        site.Publish({.version = "1.0.1", .baseVersion = "1.0.1", .files = {{"all.jab", package}}});
    };
    const auto start = [&] {
        EXPECT_EQ(LaunchWithoutKey().Update(), "started");
        EXPECT_TRUE(game->Reach("Login"));
        CBus::Instance().luaEnv().DoString("pcall(require, 'Shop')");
    };
    publish("return return");
    for (int i = 0; i < 4; ++i) start();
    EXPECT_EQ(site.RequestsFor("1.0.1/all.jab"), 2);
    publish("return 1");
    for (int i = 0; i < 2; ++i) {
        FileTool::Write(device / "Patch/Script/Shop.lua", "return ((");
        start();
        start();
        EXPECT_EQ(game->Installed("Script/Shop.lua"), "return 1") << "damage is repaired each time";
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
