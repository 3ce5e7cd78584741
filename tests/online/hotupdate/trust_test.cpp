/*
 * Checks that the game accepts an index, a patch and installed files only if the publisher's
 * signature covers them for that very name, version and path. Each case puts altered, unsigned or
 * replayed content on the server or the device, expects it to be refused, and then publishes a
 * proper version to show that the game recovers. The last test shows that a game without a public
 * key works without signatures.
 */
#include <gmock/gmock.h>

#include "core/files/hash_tool.h"
#include "tests/online/hotupdate/updating_game.h"

namespace rail::online {
namespace {

using testing::StartsWith;

// Lua code whose middle the update's own checksum leaves out.
std::string Returning(const std::string& text) {
    // Both runs of dots are Lua comments, so only the return statement has an effect. Texts of
    // equal length, such as "hole" and "none", give scripts of equal size.
    return "--" + std::string(200, '.') + "\nreturn '" + text + "' --" + std::string(200, '.');
}

TEST_F(HotUpdate, FollowsOnlyAnIndexThatIsSignedForItsName) {
    // Differs from a normal index in its high patch number and its game server's address. The
    // other addresses are the site's own.
    const std::string farAway = Format("*,*,*,*,1.0.0,1.0.32767,http://evil.example:80,{0},{0}", site.Url(""));
    const std::string forPlayers = "// index_Release.txt\n" + farAway, forDebugging = "// index_Debug.txt\n" + farAway;
    struct Case {
        const char* name;
        std::string index, signature;
    };
    const Case cases[] = {
        {"no signature", forPlayers, ""},
        {"a stranger's", forPlayers, SigningKey().Sign(forPlayers)},
        {"of another text", forPlayers, site.publisher.Sign(forPlayers + " ")},
        {"for another file", forDebugging, site.publisher.Sign(forDebugging)},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        FileTool::CleanDirectory(device.path);
        site.Serve("/index_Release.txt", {.body = c.index});
        site.Serve("/index_Release.txt.sig", {.body = c.signature});
        ASSERT_THAT(Launch().Run(), StartsWith("(02)"));
        // The settings must not have taken over anything from the refused index.
        EXPECT_NE(GameSetting::Instance().serverAdress, "http://evil.example");

        site.Publish(PatchOf({{"Etc/a", "honest"}}));
        ASSERT_THAT(game->Confirm(), StartsWith("发现"));
        EXPECT_EQ(game->Confirm(), "started");
        EXPECT_EQ(game->Installed("Etc/a"), "honest");
    }
}

TEST_F(HotUpdate, SurvivesAVersionThatItsPublisherMistyped) {
    site.Announce("1.0.0", "1.0.32767");
    ASSERT_THAT(Launch().Run(), StartsWith("(00)"));
    site.Publish(PatchOf({{"Etc/a", "honest"}}));
    // 1.0.1 is lower than the version announced before. It is accepted because a version that was
    // only announced, and not installed, does not count as the device's.
    EXPECT_EQ(Launch().Update(), "started");
    EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.1\n");
}

TEST_F(HotUpdate, InstallsOnlyWhatIsSignedForItsVersionAndPath) {
    const std::string table = RandomBytes(1000), holed = Returning("hole"), mended = Returning("none");
    std::string evilTable = table;
    evilTable[500] ^= 1;
    // Guards the premise: if the checksum noticed the changed bit in byte 500, the first case
    // would no longer show that the signed list is what matters.
    ASSERT_EQ(HashTool::CreateOrivCRC(evilTable), HashTool::CreateOrivCRC(table));
    const PublishedVersion old = PatchOf({{"BinaryConfig/LogicFactory.bin", table}, {"Script/News.lua", holed}}),
                           next = PatchOf({{"BinaryConfig/LogicFactory.bin", table}, {"Script/News.lua", mended}},
                                          "1.0.2");
    const auto replay = [&](const std::string& file) { site.Replay("1.0.1/" + file, "1.0.2/" + file); };
    struct Case {
        const char* name;
        std::function<void()> attack;
    };
    const Case cases[] = {
        {"a table with the same size and checksum",
         [&] { site.Serve(site.PathOf("1.0.2/BinaryConfig/LogicFactory.bin"), {.body = evilTable}); }},
        {"an older script of the publisher", [&] { replay("Script/News.lua"); }},
        {"the older list and description too",
         [&] {
             // These four files agree with each other and the signature is genuine. The list names
             // the folder of 1.0.1, though, so it does not hold for 1.0.2.
             for (const char* file : {"Script/News.lua", "desc.bin", "files.txt", "files.txt.sig"}) replay(file);
         }},
        {"a description of more files",
         [&] {
             PublishedVersion more = next;
             more.files.push_back({"Script/Evil.lua", "return 1"});
             // Replaces only the description. The signed list still has the hash of the original
             // one.
             site.Serve(site.PathOf("1.0.2/desc.bin"), {.body = WriteHotfixDesc(more)});
         }},
        {"no list", [&] { site.Serve(site.PathOf("1.0.2/files.txt"), {.status = 404}); }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        FileTool::CleanDirectory(device.path);
        site.Publish(old);
        site.Publish(next);
        c.attack();
        const std::string prompt = Launch().Update();
        // The cases fail at different stages, so the prompt may vary as long as the game does not
        // start.
        ASSERT_NE(prompt, "started");
        EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.0\n");

        site.Publish(next);
        // The folder is not emptied first, so leftovers of the refused attempt must not get in the
        // way.
        ASSERT_EQ(Launch().Update(), "started");
        EXPECT_EQ(game->Installed("BinaryConfig/LogicFactory.bin"), table);
        EXPECT_EQ(LuaText("require('News')"), "none");
    }
}

TEST_F(HotUpdate, RecoversFromWhatWasInstalledBeforeItWasSigned) {
    // The recorded patch number is higher than the one the site offers, so recovery means going
    // down to 1.0.1. The scripts "evil" and "good" have the same size, which therefore cannot tell
    // them apart.
    FileTool::Write(device / "Version.cfg", "1.0.0\n1.0.0\n1.0.32767\n");
    FileTool::Write(device / "Patch/Script/News.lua", Returning("evil"));
    FileTool::Write(device / "Patch/Script/CommonTips.lua", "error('locked')");
    FileTool::Write(device / "Patch/Config/GameSetting.txt", "junk");
    FileTool::Write(device / "index_Debug.txt", "*,*,*,*,1.0.0,1.0.32767,http://evil.example:80,n,s");
    site.Publish(PatchOf({{"Script/News.lua", Returning("good")}}));
    ASSERT_EQ(Launch().Update(), "started");
    EXPECT_EQ(LuaText("require('News')"), "good");
    EXPECT_EQ(game->Versions(), "1.0.0\n1.0.0\n1.0.1\n");
}

TEST_F(HotUpdate, UsesInstalledFilesOnlyAsTheirVersionSignsThem) {
    site.Publish(PatchOf({{"Script/News.lua", "return 'first'"}, {"Script/Old.lua", "return 'with a hole'"}}));
    ASSERT_EQ(Launch().Update(), "started");
    site.Publish(PatchOf({{"Script/News.lua", "return 'second'"}}, "1.0.2"));
    Launch();
    FileTool::Write(game->packaged / "Script/Old.lua", "return 'packaged'");
    ASSERT_EQ(game->Update(), "started");
    // Old.lua is still on the device, but the list of 1.0.2 does not contain it, so the packaged
    // copy is used.
    EXPECT_EQ(LuaText("require('News') .. ' ' .. require('Old')"), "second packaged");

    // Keeps the length of the original. This start falls back to the packaged script, and the next
    // one fetches the signed script again.
    FileTool::Write(device / "Patch/Script/News.lua", "return 'sec0nd'");
    Launch();
    FileTool::Write(game->packaged / "Script/News.lua", "return 'packaged'");
    ASSERT_EQ(game->Update(), "started");
    EXPECT_EQ(LuaText("require('News')"), "packaged");
    ASSERT_EQ(Launch().Update(), "started") << "and repaired";
    EXPECT_EQ(LuaText("require('News')"), "second");
}

TEST_F(HotUpdate, WithoutAPublicKeyNeedsNoSignatures) {
    site.Publish(PatchOf({{"Script/News.lua", "return 'first'"}}));
    site.Serve("/index_Release.txt.sig", {.status = 404});
    site.Serve(site.PathOf("1.0.1/files.txt"), {.status = 404});
    ASSERT_EQ(LaunchWithoutKey().Update(), "started");
    EXPECT_EQ(LuaText("require('News')"), "first");
    ASSERT_EQ(LaunchWithoutKey().Run(), "started");
    EXPECT_EQ(LuaText("require('News')"), "first");
}

}  // namespace
}  // namespace rail::online
