#include "online/hotpatch/patch_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "devtools/console/bm_console_base.h"
#include "devtools/console/extern_oriv_console.h"
#include "engine/lua/environment.h"
#include "engine/net/tcp_server.h"
#include "engine/platform/files.h"
#include "online/hotpatch/patch_package.h"
#include "resources/loading/res_manager.h"
#include "script/compiler/assembler.h"
#include "script/compiler/container.h"
#include "script/files/file.h"
#include "tests/core/started_game.h"
#include "tests/damage.h"
#include "tests/online/download_helpers.h"
#include "tests/online/publisher.h"

namespace rail::online {
namespace {

using testing::HasSubstr;
using PatchFiles = std::map<std::string, std::string>;

constexpr const char* unpatchedBundle = "ui.asset";
constexpr const char* overridingScript = "beforeGetBundlePathFromAsset:\n override\n ret \"script\"";

std::string PatchModuleBytes() { return engine::Files::Read(engine::Files::ApplicationFolder() + "/patch_module.so"); }

class Patches : public testing::Test {
protected:
    static std::string Folder() { return engine::Application::Get().persistentDataPath + "/BDHU"; }
    static String Bundle() { return CBus::Instance().Get<ResManager>().GetBundlePathFromAsset("UI/Shop"); }
    static void Lua(const std::string& code) {
        CBus::Instance().luaEnv().DoString("local patches = Game.BDHUManager.Instance " + code);
    }

    static Value Entries(const PatchFiles& files) {
        const auto entries = MakeShared<as3r::AS3DynamicObject>();
        for (const auto& [name, bytes] : files) {
            const bool isText = name.ends_with(".txt") || name.ends_with(".lua");
            entries->Add(name, isText ? Value(bytes) : MakeShared<as3r::ByteArray>(bytes, as3r::Endian::littleEndian));
        }
        return entries;
    }
    std::string Package(const PatchFiles& files, std::string_view endian = as3r::Endian::littleEndian) const {
        return publisher.Signed(PackPatches(Entries(files), endian));
    }
    void Send(const PatchFiles& files) const {
        PatchManager::Get().loadEncTzqB64("info", EncodeBase64(Package(files)));
    }
    void Install(const PatchFiles& files) const {
        for (const auto& [name, bytes] : files) publisher.WriteSigned(Folder() + "/" + name, bytes);
    }

    StartedGame game;
    Publisher publisher;
};

TEST_F(Patches, OfEveryKindReplaceAnOperationOfTheGame) {
    const std::string compiled = gs::WriteContainer(*gs::GSAssemblerLite().assemble(overridingScript),
                                                    {.flags = 15,
                                                     .commandSeed = PatchManager::COMMAND_SEED,
                                                     .zipSeed = PatchManager::ZIP_SEED,
                                                     .storesSeeds = false});
    const std::string skip = "if label == 'beforeGetBundlePathFromAsset' then patches:SetBreakFlag() end";
    struct Case {
        const char* list;
        PatchFiles files;
        String result;  // null if the kind can only skip
        std::string lua = {};
    };
    const Case cases[] = {
        {"m -2 fix.so\r\nResManager 1 Fixes.BundleFix", {{"fix.so", PatchModuleBytes()}}, "module:UI/Shop"},
        {"m -2 fix.so\r\nResManager 2 Fixes.BundleFix", {{"fix.so", PatchModuleBytes()}}, "module:UI/Shop"},
        {"ResManager 3 fix.txt", {{"fix.txt", overridingScript}}, "script"},
        {"ResManager 4 fix.gs", {{"fix.gs", compiled}}, "script"},
        {"ResManager 5 fix.lua", {{"fix.lua", "Game.BDHUManager.Instance:SetBreakFlag()"}}, nullptr},
        {"ResManager 6 key", {}, nullptr, "patches:PushFunc('key', function(_, label) " + skip + " end)"},
        {"ResManager 7 key", {}, nullptr, "patches:PushClosure('key', function(label) " + skip + " end)"},
        {"ResManager 8",
         {},
         "UI/Shop!",
         "patches:RegisterCSharpPatchs('ResManager', 'beforeGetBundlePathFromAsset', function(_, path) "
         "Game.BDHUManager.saveRt = path .. '!' patches:SetBreakFlag() end)"},
        {"ResManager 9 nothing", {}, unpatchedBundle},
        {"// a comment\r\n\r\nResManager 10 beforeGetBundlePathFromAsset held", {}, "held"},
        {"ResManager 11 beforeGetBundlePathFromAsset held", {}, unpatchedBundle},
    };
    game.Start();
    for (const bool isFromFolder : {false, true}) {
        for (const Case& c : cases) {
            SCOPED_TRACE(Format("{0}, from a {1}", c.list, isFromFolder ? "folder" : "package"));
            PatchFiles files = c.files;
            files["patch.txt"] = c.list;
            if (isFromFolder) {
                Install(files);
                PatchManager::Get().LoadFolder(Folder());
            } else {
                Send(files);
            }
            Lua(c.lua);
            EXPECT_EQ(Bundle(), c.result);
            EXPECT_EQ(Bundle(), c.result) << "the second time";
            PatchManager::Get().Clear();
            PatchManager::Get().dll = nullptr;
            EXPECT_EQ(Bundle(), unpatchedBundle);
        }
    }
    EXPECT_EQ(game.faults, "");
}

TEST_F(Patches, OnTheDeviceComeBeforePackagedOnesAndPackagesOverrideBoth) {
    Install({{"patch.txt", "GameSetting 3 early.txt\r\nResManager 10 beforeGetBundlePathFromAsset device"},
             {"early.txt", "afteInstance:\n set $this.uidLength 5\n ret"}});
    FileTool::Write(game.packaged / "BDHU/patch.txt", "ResManager 10 beforeGetBundlePathFromAsset app\r\nOther 11 x");
    game.Start();
    EXPECT_EQ(Bundle(), "device");
    EXPECT_TRUE(BDHUManager::HasBDID("Other"));
    EXPECT_EQ(GameSetting::Instance().uidLength, 5) << "a patch can reach the settings before they are read";

    const std::string inner =
        Package({{"patch.txt", "ResManager 10 beforeGetBundlePathFromAsset nested"}}, as3r::Endian::bigEndian);
    Send({{"patch.txt", "inner -4 inner.txt"}, {"inner.txt", EncodeBase64(inner)}});
    EXPECT_EQ(Bundle(), "nested");
}

TEST_F(Patches, WithoutThePublishersSignatureAreRefused) {
    game.Start();
    const PatchFiles files = {{"patch.txt", "First 11 x\r\nResManager 3 fix.txt"}, {"fix.txt", overridingScript}};
    const std::string body = PackPatches(Entries(files), as3r::Endian::littleEndian);
    PatchManager& patches = PatchManager::Get();
    const auto loadChanged = [&](const std::string& file) {
        Install(files);
        FileTool::Write(Folder() + "/" + file, files.at(file) + " ");
        patches.LoadFolder(Folder());
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"a stranger's package", [&] { patches.loadEncTzqB64("info", EncodeBase64(body + SigningKey().Sign(body))); }},
        {"one inside a good package",
         [&] {
             Send({{"patch.txt", "p -3 p"}, {"p", body + SigningKey().Sign(body)}});
         }},
        {"a changed list", [&] { loadChanged("patch.txt"); }},
        {"a changed script", [&] { loadChanged("fix.txt"); }},
        {"a module",
         [&] { patches.LoadDllBytes(as3r::ByteArray(PatchModuleBytes(), as3r::Endian::bigEndian), nullptr); }},
    };
    for (const auto& [name, load] : cases) {
        SCOPED_TRACE(name);
        game.faults.clear();
        load();
        EXPECT_TRUE(game.Said("no valid signature")) << game.faults;
        EXPECT_FALSE(BDHUManager::HasBDID("First") || patches.dll);
    }
}

TEST_F(Patches, CountOnlyForTheVersionThatTheyName) {
    game.Start();
    HotfixSetting::Instance().clientPatchVersion = "1.0.2";
    Send({{"patch.txt", "// for 1.0.1\r\nOld 11 x"}});
    Send({{"patch.txt", "// for 1.0.2\r\nRight 11 x"}});
    Send({{"patch.txt", "// by Ada\r\nAny 11 x"}});
    EXPECT_FALSE(BDHUManager::HasBDID("Old"));
    EXPECT_TRUE(BDHUManager::HasBDID("Right") && BDHUManager::HasBDID("Any"));
    EXPECT_TRUE(game.Said("it is for 1.0.1 and not for 1.0.2"));
}

TEST_F(Patches, OfAListWithOtherLineEndsAreMissed) {
    game.Start();
    std::string warning;
    const auto log = engine::Log::Subscribe([&](const engine::LogLine& line) { warning = line.text; });
    Send({{"patch.txt", "First 11 x\nSecond 11 x\n"}});
    EXPECT_TRUE(BDHUManager::HasBDID("First") && !BDHUManager::HasBDID("Second"));
    EXPECT_TRUE(warning.starts_with("BDHU::only CR LF ends a line of patch.txt")) << warning;
}

TEST_F(Patches, BeforeABadLineStayAndNoFileLeavesTheStorage) {
    game.Start();
    const std::string outside = as3r::File::app_storage_pre_path() + "../rail_outside";
    Send({{"patch.txt",
           "__afterBDHULoad 5 after.lua\r\nf -5 after.lua ../rail_outside\r\nKept 11 x\r\nBad x\r\nLost 11 x"},
          {"after.lua", "isLoaded = true"}});
    EXPECT_FALSE(std::filesystem::exists(outside));
    EXPECT_TRUE(game.Said("加载BDHU发生致命错误，没有完整加载"));
    EXPECT_TRUE(BDHUManager::HasBDID("Kept"));
    EXPECT_FALSE(BDHUManager::HasBDID("Lost") || BDHUManager::HasBDID("__afterBDHULoad"));
    EXPECT_NO_THROW(Lua("assert(isLoaded)"));
}

TEST_F(Patches, ThatAreScriptsSurviveCollectionsAndTheirOwnFaults) {
    game.Start();
    PatchManager& patches = PatchManager::Get();
    Send({{"patch.txt", "ResManager 3 fix.txt\r\nBroken 3 broken.txt\r\nFailing 3 failing.txt"},
          {"fix.txt", overridingScript},
          {"broken.txt", "main:\n endFor"},
          {"failing.txt", "main:\n noSuchCommand"}});
    for (const auto& [destroyScripts, recreateMachine] : {std::pair(false, false), {true, false}, {true, true}}) {
        EXPECT_EQ(Bundle(), "script");
        patches.GC(destroyScripts, recreateMachine);
    }
    EXPECT_EQ(Bundle(), "script");

    EXPECT_FALSE(patches.BDBreak("Broken", "", nullptr, {}));
    EXPECT_TRUE(game.Said("BDHU_RAW_GS编译失败"));
    EXPECT_FALSE(BDHUManager::HasBDID("Broken"));
    EXPECT_TRUE(patches.RunPatch("Failing", "", nullptr, {}).IsUndefined());
    EXPECT_EQ(Bundle(), "script");

    bool breaksOnWorker = true;
    std::thread([&] {
        breaksOnWorker = patches.BDBreak("ResManager", "beforeGetBundlePathFromAsset", nullptr, {});
    }).join();
    EXPECT_FALSE(breaksOnWorker);
}

TEST_F(Patches, ThatAreScriptsMayReachOtherPatchesAndLookAtTheGame) {
    game.Start();
    Send({{"patch.txt", "ResManager 3 fix.txt\r\nTool 3 tool.txt"},
          {"fix.txt", overridingScript},
          {"tool.txt",
           "outer:\n set $kept 7\n get $__param0\n cgf GetBundlePathFromAsset \"UI/Shop\"\n ret $kept\n"
           "tree:\n logHierarchy true\n ret $reg\n"
           "dump:\n dump \"ResManager\"\n ret $reg"}});
    PatchManager& patches = PatchManager::Get();
    EXPECT_EQ(patches.RunPatch("Tool", "outer", nullptr, CBus::Instance().GetManager("ResManager")), Value(7));
    EXPECT_THAT(patches.RunPatch("Tool", "tree", nullptr, {}).TextView(), HasSubstr("Canvas\n\tUICanvas\n"));
    EXPECT_EQ(patches.RunPatch("Tool", "dump", nullptr, {}).TextView(), "\nCBus.ResManager");
}

TEST_F(Patches, CanForwardTheLogToADesktopTool) {
    game.Start();
    engine::TcpServer desktop;
    desktop.Bind("127.0.0.1", 0);
    desktop.Listen(1);
    Send({{"patch.txt", "__afterBDHULoad 3 link.txt"},
          {"link.txt",
           Format("__afterBDHULoad:\n connectZelt \"127.0.0.1:{0}\" \"127.0.0.1:0\"\n ret", desktop.LocalEnd().port)}});
    engine::TcpClient link = desktop.Accept();
    ASSERT_TRUE(Eventually([&] {
        game.app.Frame();
        engine::Log::Info("hello, desktop");
        return link.UnreadBytes() > 100;
    }));
    std::string received(link.UnreadBytes(), '\0');
    link.Receive(received);
    EXPECT_THAT(received, HasSubstr("hello, desktop"));
}

TEST_F(Patches, CanHoldTheGameAtAConsoleThatDeletesThem) {
    Install({{"patch.txt", "__StartUpConsole 9\r\nEntrance 10 beforeAwake"}});
    game.Start();
    EXPECT_FALSE(GameSetting::Instance().isDownloadingFinish);
    EXPECT_EQ(BMConsoleBase::curStatus, ConsoleStatus::Lite);

    ExternOrivConsole::Run("huc_deleteBDHU");
    EXPECT_EQ(BMConsoleBase::Lines().back().text, "再次点击生效");
    EXPECT_TRUE(std::filesystem::exists(Folder()));
    ExternOrivConsole::Run("huc_deleteBDHU");
    EXPECT_FALSE(std::filesystem::exists(Folder()) || BDHUManager::HasBDID("Entrance"));

    ExternOrivConsole::Run("huc_start");
    EXPECT_TRUE(game.Reach("Login"));
    EXPECT_EQ(BMConsoleBase::curStatus, ConsoleStatus::Close);
}

using PatchesFuzz = Patches;

TEST_F(PatchesFuzz, DamagedListsAndPackagesAreLoggedOrThrow) {
    const PatchFiles files = {{"patch.txt", "A 3 a.txt\r\nB 4 b\r\nC 10 point 5\r\np -3 p\r\nq -4 a.txt\r\nm -2 b\r\n"},
                              {"a.txt", "main:\n ret 1"},
                              {"b", gs::WriteContainer(*gs::GSAssemblerLite().assemble("main:\n ret 2"))},
                              {"p", Package({{"patch.txt", "D 11 x"}})}};
    const std::string package = PackPatches(Entries(files), as3r::Endian::littleEndian);
    Damage lists(files.at("patch.txt")), packages(package);
    for (int round = 0; round < 100; ++round) {
        PatchFiles damaged = files;
        damaged["patch.txt"] = lists.Next();
        if (damaged["patch.txt"].find("-5") == std::string::npos)
            Send(damaged);  // that would write to the user's folder
        try {
            PatchManager::Get().loadEncTzqB64("index", EncodeBase64(publisher.Signed(packages.Next())));
        } catch (const Exception&) {
        }
        for (const char* id : {"A", "B", "C"}) PatchManager::Get().BDBreak(id, "", nullptr, {});
    }
}

}  // namespace
}  // namespace rail::online
