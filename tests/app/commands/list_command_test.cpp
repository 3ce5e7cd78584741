#include "app/commands/list_command.h"

#include <gtest/gtest.h>

#include "core/files/signed_files.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"
#include "online/download/hotfix_desc.h"
#include "resources/archives/jab_packer.h"
#include "tests/packaged_key.h"

namespace rail {
namespace {

using engine::Files;

TEST(SigningTool, SignsAVersionWithWhatItsArchivesHold) {
    const engine::TempFolder server;
    const std::string folder = server / "JP/Android/1.0.7";
    const std::string archive = PackJab({.files = {{.path = "Asset/a.asset", .bytes = "packed"}}});
    Files::Write(folder + "/all.jab", archive);
    Files::Write(folder + "/Script/News.lua", "return 1");
    Files::Write(folder + "/desc.bin", WriteHotfixDesc(online::PublishedVersion{.version = "1.0.7"}));
    Files::Write(server / "index_Release.txt", "*,*,*,*,1.0.0,1.0.7,a:1,b,c\n");
    const auto sign = [&](const std::string& what) {
        const std::string settings = "SIGN_KEY=" + server / "key.pem" + " PUBLIC_KEY=" + server / "key.txt" +
                                     " RAIL='" + Files::ApplicationFolder() + "/rail'";
        return std::system((settings + " tools/sign.sh " + what + " >/dev/null 2>&1").c_str()) == 0;
    };
    ASSERT_TRUE(sign(folder + " " + server / "index_Release.txt"));

    const engine::HeadlessApp app;
    const PackagedKey key(DecodeBase64(Files::Read(server / "key.txt")));
    const SignedFiles files(Files::Read(folder + "/files.txt.sig"), Files::Read(folder + "/files.txt"));
    EXPECT_EQ(files.Place(), "JP/Android/1.0.7/files.txt");
    EXPECT_TRUE(files.Matches("all.jab", archive));
    EXPECT_TRUE(files.Matches("Asset/a.asset", "packed"));
    EXPECT_TRUE(files.Matches("Script/News.lua", "return 1"));
    EXPECT_TRUE(files.Lists("desc.bin"));
    EXPECT_FALSE(files.Lists("files.txt"));
    EXPECT_TRUE(IsSignedFor("index_Release.txt", Files::Read(server / "index_Release.txt"),
                            Files::Read(server / "index_Release.txt.sig")));

    ASSERT_TRUE(sign(folder)) << "again";
    std::filesystem::rename(folder, server / "JP/Android/1.0.8");
    EXPECT_FALSE(sign(server / "JP/Android/1.0.8")) << "it describes another version";
}

TEST(SigningTool, ListsTheSampleUpdateForThePhoneThatPlaysIt) {
    const engine::TempFolder copy;
    std::filesystem::copy("content/patch", copy / "patch", std::filesystem::copy_options::recursive);
    ASSERT_EQ(std::system(("'" + Files::ApplicationFolder() + "/rail' list " + copy / "patch").c_str()), 0);
    EXPECT_TRUE(Files::Read(copy / "patch/files.txt").starts_with("// CN/Android/1.0.1/files.txt\n"));
}

}  // namespace
}  // namespace rail
