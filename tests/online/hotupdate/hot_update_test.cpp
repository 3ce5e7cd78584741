/*
 * Plays whole hot updates of the sample game against a local content server and checks what the
 * player is shown, what lands on the device and which files the server was asked for. A typical
 * test publishes or spoils content on `site`, starts a game with Launch and drives it with Run,
 * Update or Confirm, which return the text of a dialog or "started". The server and the device's
 * folder outlive the game, so a second Launch in a test acts as a restart on the same device.
 * Platform, network and similar settings are changed after Launch and before the update runs. The
 * last test kills child processes that update from this process's server.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <cstdlib>
#include <future>

#include "base/bytes/base64.h"
#include "base/registry/class.h"
#include "base/value/conversion.h"
#include "core/files/hash_tool.h"
#include "core/hotpatch/bdhu_manager.h"
#include "engine/lua/environment.h"
#include "engine/platform/outside_calls.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/system_info.h"
#include "engine/render/sprite.h"
#include "online/download/download_info.h"
#include "online/hotupdate/hotfix_view.h"
#include "resources/loading/res_manager.h"
#include "tests/child_process.h"
#include "tests/online/hotupdate/updating_game.h"
#include "ui/localisation/translate_manager.h"

namespace rail::online {
namespace {

using engine::GameObject;
using testing::StartsWith;

constexpr const char* downloadFailed = "下载失败，是否重试？ The download failed. Try again?";

TEST_F(HotUpdate, InstallsAPatchOnceAndLaterOnlyWhatHasChanged) {
    site.Publish(PatchOf({{"Script/News.lua", "return 'first'"}, {"Etc/a", "same"}, {"Etc/empty", ""}}));
    // The size offered is the sum of the files' bytes: 14 for the News script, 4 for "same" and 0
    // for the empty file make 18B.
    EXPECT_EQ(Launch().Run(), "发现18B的更新，现在下载？ Download it now?");
    EXPECT_EQ(game->Confirm(), "started");
    EXPECT_EQ(LuaText("require('News')"), "first");
    // An empty file has to exist after the update. Installed returns no value for a missing file,
    // which would not equal "".
    EXPECT_EQ(game->Installed("Etc/empty"), "");
    // The second line of Version.cfg is the package's version and the third the patch's. This
    // patch is based on 1.0.0, so only the third line moves to 1.0.1.
    EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.1\n");
    EXPECT_EQ(GameSetting::Instance().serverAdress, "http://127.0.0.1");
    EXPECT_EQ(game->faults, "");

    // Run is used instead of Update because it accepts nothing: a needless second offer would come
    // back as its text and fail the test. The request count stays at 1 over both starts.
    EXPECT_EQ(Launch().Run(), "started");
    EXPECT_EQ(site.RequestsFor("1.0.1/Etc/a"), 1);

    site.Publish(PatchOf({{"Script/News.lua", "return 'second'"}, {"Etc/a", "same"}}, "1.0.2"));
    EXPECT_EQ(Launch().Update(), "started");
    EXPECT_EQ(LuaText("require('News')"), "second");
    // Etc/a has the same bytes in 1.0.2 as in 1.0.1, so the installed copy is kept and its new
    // address is not requested.
    EXPECT_EQ(site.RequestsFor("1.0.2/Etc/a"), 0);
}

TEST_F(HotUpdate, OfAPackageFetchesOnlyDifferingArchivesAndPutsThePatchOnTop) {
    for (const bool isInBackground : {false, true}) {
        SCOPED_TRACE(isInBackground ? "through the background service" : "through the download manager");
        // The previous round's game has to end before the folder it works in is emptied.
        game.reset();
        FileTool::CleanDirectory(device.path);
        // Must come before Publish, since the platform is part of the path under which the files
        // are served.
        if (isInBackground) site.platform = "IOS";
        // The device starts with one file equal to the package's, one that already equals the
        // patch's, and two that neither version contains. Of those two the .asset file has to go,
        // while the .bytes file stays.
        FileTool::Write(device / "Patch/Asset/same.asset", "same");
        FileTool::Write(device / "Patch/Asset/patched.asset", "from the patch");
        FileTool::Write(device / "Patch/Asset/stale.asset", "stale");
        FileTool::Write(device / "Patch/Asset/stale.bytes", "kept");
        // Each archive stands for one decision. same.jab holds only what the device already has,
        // overridden.jab is named by the patch as replaced, new.jab must be fetched, and
        // unlisted.jab, marked false, is installed although nothing on the device differs from it.
        site.Publish(
            {.version = "1.0.1",
             .baseVersion = "1.0.1",
             .files = {{"same.jab", ContentSite::Archive({{"Asset/same.asset", "same"}})},
                       {"overridden.jab", ContentSite::Archive({{"Asset/gone.asset", "gone"}})},
                       {"new.jab", ContentSite::Archive({{"Asset/new.asset", "new"}, {"Asset/patched.asset", "old"}})},
                       {"unlisted.jab", ContentSite::Archive({{"Etc/unlisted", "always"}}), false}}});
        // Published second, so the index ends up naming package 1.0.1 together with patch 1.0.2.
        // Both versions are installed in a single update.
        site.Publish({.version = "1.0.2",
                      .baseVersion = "1.0.1",
                      .files = {{"Asset/patched.asset", "from the patch"}},
                      .overriddenArchives = {"overridden.jab"}});
        Launch();
        if (isInBackground) {
            engine::Application::Get().platform = engine::Platform::IPhone;
            engine::SystemInfo::Get().deviceModel = "iPhone10,1";
        }
        EXPECT_EQ(game->Update(), "started");
        EXPECT_EQ(game->Installed("Asset/new.asset"), "new");
        // new.jab carries "old" for this path. Unpacking it after the patch, or without regard to
        // the patch, would leave the wrong bytes here.
        EXPECT_EQ(game->Installed("Asset/patched.asset"), "from the patch");
        EXPECT_EQ(game->Installed("Etc/unlisted"), "always");
        EXPECT_EQ(game->Installed("Asset/stale.asset"), std::nullopt);
        EXPECT_EQ(game->Installed("Asset/stale.bytes"), "kept");
        // Counts cannot be negative, so a sum of 0 means that neither archive was requested.
        EXPECT_EQ(site.RequestsFor("1.0.1/same.jab") + site.RequestsFor("1.0.1/overridden.jab"), 0);
        EXPECT_EQ(game->Versions(), "1.0.0\n1.0.1\n1.0.2\n");
        // Makes sure that the round really took the way it is meant to test, as both ways give the
        // same files.
        EXPECT_EQ(GameObject::Find("BackgroundDownloadManager") != nullptr, isInBackground);
    }
}

TEST_F(HotUpdate, FetchesManySmallFilesAsTheirMergedArchive) {
    // The counts lie on either side of the pruneFileCount of 3 set below. Two small files are
    // fetched one by one, while four arrive in a single request for merged.jab.
    for (const int count : {2, 4}) {
        std::map<std::string, std::string> small;
        const std::string version = Format("1.0.{0}", count);
        // The version serves as the content, so in the second round the files left by the first
        // are out of date and have to be fetched again.
        for (int i = 0; i < count; ++i) small[Format("Etc/{0}", i)] = version;
        PublishedVersion patch = PatchOf({{"merged.jab", ContentSite::Archive(small)}}, version);
        // The small files are listed beside the archive that contains them, which leaves the
        // choice between the two to the game.
        for (const auto& [path, bytes] : small) patch.files.push_back({path, bytes});
        site.Publish(patch);
        Launch();
        GameSetting::Instance().pruneFileCount = 3;
        EXPECT_EQ(game->Update(), "started");
        EXPECT_EQ(game->Installed("Etc/1"), version);
        EXPECT_EQ(site.RequestsFor(version + "/merged.jab"), count > 3 ? 1 : 0);
        EXPECT_EQ(site.RequestsFor(version + "/Etc/1"), count > 3 ? 0 : 1);
    }
}

TEST_F(HotUpdate, PromptsAfterEachKindOfFailureAndThenRecovers) {
    const PublishedVersion patch = PatchOf({{"Etc/a", "bytes"}});
    const std::string desc = site.PathOf("1.0.1/desc.bin");
    struct Case {
        const char* name;
        std::function<void()> spoil;
        const char* prompt;
    };
    const Case cases[] = {
        {"no index", [&] { site.Serve("/index_Release.txt", {.status = 500}); }, "(02)网络连接失败"},
        {"a version that is a path", [&] { site.Announce("1.0.0", "../1.0.1"); }, "(02)网络连接失败"},
        {"no description", [&] { site.Serve(desc, {.status = 404}); }, "(00)网络连接失败"},
        {"a damaged description", [&] { site.Serve(desc, {.body = "junk"}); }, "(02)网络连接失败"},
        {"a hostile description",
         [&] {
             site.Publish(PatchOf({{"../outside", "x"}}));
         },
         "(02)网络连接失败"},
        {"another description than announced",
         [&] { site.Announce("1.0.0", "1.0.1", ",," + HashTool::CreateMD5("x")); }, "(00)"},
        {"wrong bytes", [&] { site.Serve(site.PathOf("1.0.1/Etc/a"), {.body = "BYTES"}); }, downloadFailed},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        game.reset();
        FileTool::CleanDirectory(device.path);
        // Publishes a sound patch first and then spoils one part of it, so that each case fails
        // for its own reason only.
        site.Publish(patch);
        c.spoil();
        ASSERT_THAT(Launch().Update(), StartsWith(c.prompt));
        // A failed update must not record the new version, or the next start would take the patch
        // for installed.
        EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.0\n");
        // Compares the whole text, so this skips only the case whose expected prompt is exactly
        // "(00)". The case without a description expects a longer prompt and goes on to recover.
        if (c.prompt == std::string("(00)")) continue;  // only a new start reads the index again

        // Publishing again replaces the spoiled pages. The same game then recovers: the first
        // Confirm answers the failure and leads to the offer, the second accepts it.
        site.Publish(patch);
        ASSERT_THAT(game->Confirm(), StartsWith("发现"));
        EXPECT_EQ(game->Confirm(), "started");
        EXPECT_EQ(game->Installed("Etc/a"), "bytes");
    }
    EXPECT_FALSE(std::filesystem::exists(device / "outside"));
}

TEST_F(HotUpdate, PromptsAtOnceWhileItsFailureReportIsOnTheWay) {
    std::promise<void> prompted;
    const std::shared_future<void> afterPrompt = prompted.get_future().share();
    std::atomic<bool> isAnswered = false;
    // The report's answer is held back until the prompt has been seen. A game that waited for the
    // answer would show its prompt only after `isAnswered` had become true. The limit of eight
    // seconds keeps such a game from hanging the test.
    site.Handle("/bug_report_detail", [&](const auto&) {
        afterPrompt.wait_for(std::chrono::seconds(8));
        isAnswered = true;
        return ContentSite::Page();
    });
    site.Publish(PatchOf({{"Etc/a", "bytes"}}));
    site.Serve(site.PathOf("1.0.1/Etc/a"), {.status = 500});
    Launch();
    const std::string address = site.Url("");
    GameSetting::Instance().serverAdress = address.substr(0, address.rfind(':'));
    GameSetting::Instance().serverPort = address.substr(address.rfind(':') + 1);

    EXPECT_EQ(game->Update(), downloadFailed);
    EXPECT_FALSE(isAnswered);
    prompted.set_value();
    // Also proves that the report was sent at all. Without this, a game that reported nothing
    // would pass.
    EXPECT_TRUE(Eventually([&] { return isAnswered.load(); }));
}

TEST_F(HotUpdate, PromptsIfTheIndexNamesNothingToFetchForAnOldPatch) {
    // The device has package 1.0.2 with the older patch 1.0.1. The index then names 1.0.2 for
    // both, and Announce serves only the index, so there is no folder behind it.
    FileTool::Write(device / "Version.cfg", "1.0.0\n1.0.2\n1.0.1\n");
    site.Announce("1.0.2", "1.0.2");
    EXPECT_EQ(LaunchWithoutKey().Run(), downloadFailed);
}

TEST_F(HotUpdate, LetsAPatchTakeOverAStepAndGoOn) {
    site.Publish(PatchOf({{"Etc/a", "bytes"}}));
    Launch();
    std::string seen;
    BDHUManager::Instance()->RegisterCSharpPatchs(
        "ProcessHotfixCompareFile", "beforeAfterPatchDescDownload", [&](Object* step, const Value&) {
            const Class& type = step->GetClass();
            // The hook stands in for the step: it calls WriteDownInfos and ChangeState itself and
            // then sets the break flag. Without its call of ChangeState the update would have
            // nothing to carry it on to "started".
            type.Call(step, "WriteDownInfos", {});
            const std::array<Value, 1> item = {"1.0.1/Etc/a"};
            seen += Format(" {0} {1}", TextOf(type.Get(*step, "state")),
                           TextOf(type.Call(step, "GetPatchSizeByPath", item)));
            type.Call(step, "ChangeState", std::array<Value, 1>{true});
            BDHUManager::Instance()->SetBreakFlag();
        });
    BDHUManager::Instance()->RegisterCSharpPatchs(
        "DownloadManager", "beforeInitDownloadTargets", [&](Object*, const Value& targets) {
            const Collection* planned = targets.GetCollection();
            seen += planned == nullptr ? " null" : " " + Convert<DownloadTarget>::Unbox(planned->At(0))->fileName.Str();
        });
    EXPECT_EQ(game->Update(), "started");
    // The order matters too. The download manager's target comes first, so it has been handed over
    // by the time WriteDownInfos returns. Then follow the state, 2, and the size of "bytes", 5.
    // The target is named without its version, whereas GetPatchSizeByPath takes the path with it.
    EXPECT_EQ(seen, " Etc/a 2 5");
    EXPECT_EQ(game->Installed("Etc/a"), "bytes");
}

TEST_F(HotUpdate, ForgetsWhatFailedVerificationOnceTheServerHasANewerPatch) {
    site.Publish(PatchOf({{"Etc/a", "first"}}));
    // Stops at the offer with Run, so that the break below is in place before the download begins.
    ASSERT_THAT(Launch().Run(), StartsWith("发现"));
    BDHUManager::Instance()->PushPlaceHolder("Downloader", "onDownloadStateOKMove", true);
    // The server's bytes are right. It is this break in the downloader that makes the update end
    // in the verification prompt.
    BDHUManager::Instance()->AddPatch("Downloader", BDHUManager::PATCH_TYPE_PH_BREAK, "");
    ASSERT_EQ(game->Confirm(), "校验失败，是否重试？ Verification failed. Try again?");

    BDHUManager::Instance()->RemovePatch("Downloader");
    site.Publish(PatchOf({{"Etc/a", "the second"}}, "1.0.2"));
    // The retry has to read the index again and offer 1.0.2, instead of insisting on the file of
    // 1.0.1 that failed.
    ASSERT_THAT(game->Confirm(), StartsWith("发现"));
    EXPECT_EQ(game->Confirm(), "started");
}

TEST_F(HotUpdate, InTheBackgroundNamesADamagedFileAsTheCause) {
    site.platform = "IOS";
    site.Publish(PatchOf({{"Etc/a", "bytes"}}));
    // Same length, different bytes. The download manager's way answers this with the general
    // failure prompt, while the background service names the damage.
    site.Serve(site.PathOf("1.0.1/Etc/a"), {.body = "BYTES"});
    FileTool::Write(device / "Patch/Etc/a", "old");
    Launch();
    engine::Application::Get().platform = engine::Platform::IPhone;
    engine::SystemInfo::Get().deviceModel = "iPad9,1";
    EXPECT_EQ(game->Update(), "文件已损坏 Some files are damaged");
    // The file in use is replaced only by a verified one, so the old content survives the failure.
    EXPECT_EQ(game->Installed("Etc/a"), "old");
}

TEST_F(HotUpdate, TakesTheIndexFromTheBackupServerOrTheDevice) {
    // A template that is filled in twice, with the index's own name and with a port. The versions
    // equal the app's, so no download is offered, and the port afterwards tells which index was
    // used: 1 for the backup server's, 2 for the device's.
    const std::string current = "// {0}\n*,*,*,*,1.0.0,1.0.0,http://127.0.0.1:{1},n,s";
    site.ServeSigned("/backup/index_Release.txt", Format(current, "index_Release.txt", 1));
    EXPECT_EQ(Launch().Run(), "started");
    EXPECT_EQ(GameSetting::Instance().serverLoginPort, "1");

    const std::string local = Format(current, "index_Debug.txt", 2);
    FileTool::Write(device / "index_Debug.txt", local);
    FileTool::Write(device / "index_Debug.txt.sig", site.publisher.Sign(local));
    EXPECT_EQ(Launch().Run(), "started");
    EXPECT_EQ(GameSetting::Instance().serverLoginPort, "2");

    // The device's signed index_Debug.txt is still there from the step before. With a list that
    // names only another device and a stored BuildMode of 1, the game must still end up in Release
    // and take the port from the server's index.
    site.Serve("/UID_WhileList.txt", {.body = "another device\n"});
    Launch();
    engine::PlayerPrefs::Get().SetInt("BuildMode", 1);
    EXPECT_EQ(game->Run(), "started");
    EXPECT_EQ(GameSetting::Instance().buildMode(), BuildMode::Release);
    EXPECT_EQ(GameSetting::Instance().serverLoginPort, "1");
}

TEST_F(HotUpdate, SendsAnOldAppToItsUpdatePage) {
    // A package that differs in the second number cannot be installed by a hot update, unlike
    // package 1.0.1 in the tests above, which the 1.0.0 app downloads.
    site.Announce("1.1.0", "1.1.0");
    EXPECT_EQ(Launch().Run(), "请先更新客户端 Please update the app first");
    UpdatingGame::Tap("Btn_Confirm_Only");
    EXPECT_EQ(engine::OutsideCalls::Get().Calls().back().target, "browser");
    EXPECT_TRUE(engine::Application::Get().IsQuitting());
}

TEST_F(HotUpdate, OnMobileDataLetsThePlayerQuitInstead) {
    site.Publish(PatchOf({{"Etc/a", "bytes"}}));
    Launch();
    engine::Application::Get().networkReachability = engine::NetworkReachability::Carrier;
    EXPECT_EQ(game->Run(), "正在使用移动网络，仍要下载5B的更新？ You are on mobile data. Download it all the same?");
    UpdatingGame::Tap("Btn_Cancel");
    EXPECT_TRUE(engine::Application::Get().IsQuitting());
    // The size in the prompt comes from the description, so the player can refuse before a single
    // byte of the patch's files is fetched.
    EXPECT_EQ(site.RequestsFor("1.0.1/Etc/a"), 0);
}

TEST_F(HotUpdate, DuringTheGameLeavesItsManagersAlone) {
    site.Announce("1.0.0", "1.0.0");
    ASSERT_EQ(Launch().Run(), "started");
    ASSERT_TRUE(game->Reach("Login"));
    const Ref<ResManager> resources = CBus::Instance().Get<ResManager>();
    const GameObject& panel = GameObject::Create("Panel");
    // Stands for a picture on an open panel. Its texture would be lost if the update replaced or
    // emptied the resource manager.
    const Ref picture = resources->GetRes<engine::Sprite>("UI/Bag/Title", panel);

    site.Publish(PatchOf({{"Translate/en/Pack", "words"}}));
    bool isFinished = false;
    CBus::Instance().Get<ui::TranslateManager>().StartDownloadRes(true, false, [&] { isFinished = true; });
    // The game is already launched, so this does not load the entrance scene again. It runs frames
    // until the language download is over, accepting the offer if one appears.
    EXPECT_EQ(game->Update(), "started");
    EXPECT_TRUE(isFinished);
    EXPECT_EQ(game->Installed("Translate/en/Pack"), "words");
    EXPECT_EQ(CBus::Instance().Find<ResManager>(), resources.Get());
    EXPECT_TRUE(picture && picture->texture) << "open panels keep what they show";
    EXPECT_EQ(game->faults, "");
}

TEST_F(HotUpdate, ACancelledLanguageDownloadEndsAtAnyStepAndCanBeRepeated) {
    site.Announce("1.0.0", "1.0.0");
    ASSERT_EQ(Launch().Run(), "started");
    ASSERT_TRUE(game->Reach("Login"));
    auto& translations = CBus::Instance().Get<ui::TranslateManager>();
    const PublishedVersion patch = PatchOf({{"Translate/en/Pack", "words"}});
    const std::string versions = game->Versions();
    int finished = 0;

    // The server stalls on this request. The empty path cancels before the first one.
    for (const std::string& stalled :
         {std::string(), std::string("/index_Release.txt"), site.PathOf(patch.version + "/desc.bin"),
          site.PathOf(patch.version + "/Translate/en/Pack")}) {
        SCOPED_TRACE(stalled);
        // Replaces the page that the previous round made stall, so each round has exactly one
        // stalling request.
        site.Publish(patch);
        // The delay keeps the request open long enough for the cancellation to arrive while it is
        // under way.
        site.Serve(stalled, {.status = 500, .delay = std::chrono::milliseconds(300)});
        // Requests of earlier rounds stay in the list. Only one beyond this count shows that the
        // current round has reached its step.
        const auto earlier = std::ssize(site.Requests());
        translations.StartDownloadRes(true, false, [&] { ++finished; });
        // Looks at the requests before running a frame, so that the loop ends with no further
        // frame between seeing the request and cancelling. Dialogs with a single button are
        // confirmed on the way, as the later steps are not reached otherwise.
        ASSERT_TRUE(stalled.empty() || Eventually([&] {
                        const auto requests = site.Requests();
                        if (std::ssize(requests) > earlier && requests.back().path.starts_with(stalled)) return true;
                        game->app.Frame();
                        if (GameObject::Find("Btn_Confirm_Only") != nullptr) game->Tap("Btn_Confirm_Only");
                        return false;
                    }));
        translations.CancelDownload();
        // Gives the cancelled steps a chance to run on before the checks below look for anything
        // they left behind.
        game->app.Frames(2);
        EXPECT_FALSE(translations.isDownloading);
        EXPECT_FALSE(FileTool::isDownloadAbort) << "scripts download too";
        EXPECT_EQ(GameObject::Find("Downloading(Clone)"), nullptr);
        EXPECT_EQ(GameObject::Find("loadingCamera"), nullptr);
        EXPECT_EQ(game->Versions(), versions);
    }
    EXPECT_EQ(finished, 0);

    site.Publish(patch);
    translations.StartDownloadRes(true, false, [&] { ++finished; });
    EXPECT_EQ(game->Update(), "started");
    // Exactly one call: the repeated download reports its end, and none of the cancelled ones does
    // so late.
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(game->Installed("Translate/en/Pack"), "words");
    EXPECT_FALSE(game->Said("Exception")) << game->faults;  // no cancelled step has gone on
}

TEST_F(HotUpdate, WithoutAVideoShowsDigitsInTheColourOfTheProgress) {
    Launch();
    GameSetting::Instance().videoResConfig = GameSetting::Instance().shortVideoResConfig = " # ";
    // Nothing is published, so the game does not get as far as "started". Its Downloading(Clone)
    // view, which would be gone by then, is needed below.
    game->Run();
    struct Case {
        float progress;
        const char* units;
        bool showsTens, showsHundreds;
    };
    // The sample has no digits, so the log names those that are asked for.
    const Case cases[] = {
        {0.05f, "r_5", false, false}, {0.53f, "r_2", true, false}, {0.75f, "y_5", true, false}, {2, "g_1", true, true}};
    for (const Case& c : cases) {
        // Without this, a digit logged for an earlier case could satisfy the check.
        game->faults.clear();
        GameObject::Find("Downloading(Clone)")->GetComponent<HotfixView>()->ShowProgress(c.progress);
        EXPECT_TRUE(game->Said(std::string("UI_jiazai_shuzi/SZ_") + c.units)) << c.progress << game->faults;
        EXPECT_EQ(GameObject::Find("Img_P2") != nullptr, c.showsTens);
        EXPECT_EQ(GameObject::Find("Img_P1") != nullptr, c.showsHundreds);
    }
}

// Run by the next test, in a process of its own.
TEST(KilledUpdate, DISABLED_Child) {
    // Starts no server of its own. The parent passes its server's address, the device's folder and
    // the public key through the environment, the key in Base64 because its raw bytes may not fit
    // into a variable.
    UpdatingGame game(std::getenv("UPDATE_SERVER"), std::getenv("UPDATE_DEVICE"),
                      DecodeBase64(std::getenv("UPDATE_KEY")));
    EXPECT_EQ(game.Update(), "started");
}

TEST_F(HotUpdate, LeavesOnlyWholeFilesWhenKilledAndCompletesLater) {
    std::map<std::string, std::string> files, packed;
    PublishedVersion package{.version = "1.0.1", .baseVersion = "1.0.1"},
        patch{.version = "1.0.2", .baseVersion = "1.0.1"};
    for (std::uint32_t i = 0; i < 40; ++i) {
        const std::string path = Format("Asset/{0}.asset", i);
        FileTool::Write(device / "Patch/" + path, "old");
        const std::string& bytes = files[path] = RandomBytes(200'000, i + 1);
        // The first ten files go into the package's archive and the other thirty into the patch as
        // single files, so that kills can hit both kinds of installation.
        i < 10 ? void(packed[path] = bytes) : patch.files.push_back({path, bytes});
    }
    package.files.push_back({"all.jab", ContentSite::Archive(packed)});
    site.Publish(package);
    site.Publish(patch);
    // Runs this same test program again through env, which sets the variables. The disabled test
    // has to be enabled and selected explicitly.
    const std::vector<std::string> command = {"env",
                                              "UPDATE_SERVER=" + site.Url(""),
                                              "UPDATE_DEVICE=" + device.path,
                                              "UPDATE_KEY=" + EncodeBase64(site.publisher.Public()),
                                              "TMPDIR=" + device.path,
                                              std::filesystem::read_symlink("/proc/self/exe"),
                                              "--gtest_also_run_disabled_tests",
                                              "--gtest_filter=KilledUpdate.*"};
    // Does two jobs: it counts the files that have their new bytes, and it fails the test if one
    // is missing or is neither wholly old nor wholly new.
    const auto countNewFiles = [&] {
        return std::ranges::count_if(files, [&](const auto& file) {
            const std::optional<std::string> bytes = FileTool::Read(device / "Patch/" + file.first);
            EXPECT_TRUE(bytes == file.second || bytes == "old") << file.first;
            return bytes == file.second;
        });
    };
    // Each run gets further than the one before.
    for (std::size_t requests = 2; countNewFiles() < 40; requests += 2) {
        ASSERT_LT(requests, 60u);
        // At least one file is still old here, so the new versions must not have been recorded
        // yet.
        EXPECT_NE(FileTool::Read(device / "Version.cfg"), "1.0.0\n1.0.1\n1.0.2\n");
        const std::size_t last = site.Requests().size() + requests;
        ChildProcess child(command);
        // Waits until the server has seen this run's allowance, or until the child has ended by
        // itself. A child that is still running is ended when it goes out of scope.
        Eventually([&] { return site.Requests().size() >= last || !child.IsRunning(); });
    }
    // A last run without interruption. It has to succeed even if all files are already in place,
    // and it records the versions if the last kill came before that.
    EXPECT_TRUE(ChildProcess(command).Succeeds());
    EXPECT_EQ(countNewFiles(), 40);
    EXPECT_EQ(FileTool::Read(device / "Version.cfg"), "1.0.0\n1.0.1\n1.0.2\n");
}

}  // namespace
}  // namespace rail::online
