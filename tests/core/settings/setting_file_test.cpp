/*
 * Checks the path of the settings text from raw lines to the live settings object. The first tests
 * feed text directly to the reader, or to the stricter FindSettingFaults, which reports mistakes
 * that the reader lets pass. The later ones build a package with keys and an encrypted file,
 * install a hot update over it, and ask GameSetting for its instance. An update counts only if its
 * list is signed with the packaged key and its file is readable to the last line; otherwise the
 * packaged settings apply.
 */
#include "core/settings/setting_file.h"

#include <gtest/gtest.h>

#include "base/bytes/base64.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/installed_files.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"
#include "framework/encryption/cipher.h"
#include "framework/encryption/signature.h"
#include "tests/damage.h"
#include "tests/signing_key.h"

namespace rail {
namespace {

TEST(SettingFile, ReadsItsLines) {
    const engine::HeadlessApp app;
    GameSetting setting;
    struct Case {
        std::string text;
        String GameSettingFields::*member;
        const char* value;
    };
    // The rules behind the cases: the last assignment wins, line ends may be of either kind, and
    // "//" or ";" inside quotes belongs to the value. The first "=" separates name and value, so
    // "a = b" stays whole. Comments, lines without an assignment and unknown names are skipped,
    // and null gives a null string rather than the text "null".
    const Case cases[] = {
        {"runMode = \"a\";", &GameSetting::runMode, "a"},
        {"runMode=\"first\"\r\n\r\nrunMode = \"second\"", &GameSetting::runMode, "second"},
        {"serverAdress = \"https://a.example/b\"; // an address", &GameSetting::serverAdress, "https://a.example/b"},
        {"serverAdress = \"file:///a/b\";", &GameSetting::serverAdress, "file:///a/b"},
        {"runMode = \"a;b\";", &GameSetting::runMode, "a;b"},
        {"runMode = \"a = b\";", &GameSetting::runMode, "a = b"},
        {"// runMode = \"a\";\n\n;\nno assignment\nnobodyKnowsThis = 1", &GameSetting::runMode, "default"},
        {"runMode = null", &GameSetting::runMode, nullptr},
    };
    for (const Case& c : cases) {
        // Reset each time, so that a line which assigns nothing shows as "default".
        setting.runMode = "default";
        setting.LoadSettingString(c.text);
        EXPECT_EQ(setting.*c.member, String(c.value)) << c.text;
    }
    // Numbers may carry a plus sign, and booleans may be written "False". Setting logSwitch_all
    // also turns on the single switches, such as logSwitch_hotfix.
    setting.LoadSettingString(
        "DownloadThreadNum = +3 // three\nIsSplitPackage = False\nlogSwitch_all = true\nErrorReportUrl = \"x\"");
    EXPECT_EQ(setting.DownloadThreadNum, 3);
    EXPECT_FALSE(setting.IsSplitPackage());
    EXPECT_TRUE(setting.logSwitch_hotfix);
}

TEST(SettingFile, StopsAtTheFirstInvalidLine) {
    const engine::HeadlessApp app;
    // Values must fit the member's type: no fraction, quotes, null or empty value for an integer,
    // no number for a boolean, no bare number for a string. 2147483648 is one more than a 32-bit
    // int holds.
    for (const std::string wrong :
         {"fps = 1.5", "fps = TRUE", "fps = true", "fps = 2147483648", "fps = \"60\"", "IsSplitPackage = 1",
          "IsEncryption = false", "runMode = 5", "fps = null", "fps = "}) {
        GameSetting setting;
        try {
            setting.LoadSettingString("cardMax = 7\n" + wrong + "\ncardMax = 8");
            ADD_FAILURE() << wrong;
        } catch (const Exception& error) {
            EXPECT_TRUE(error.Message().starts_with("GameSetting.txt line 2, ")) << error.Message();
        }
        EXPECT_EQ(setting.cardMax, 7);
        EXPECT_EQ(setting.fps, 60);
    }
}

TEST(SettingFile, MistakesThatTheGameWouldNotNoticeAreNamed) {
    const engine::HeadlessApp app;
    // A byte order mark, Windows line ends, an empty string and quotes inside a comment are all
    // correct and give no fault.
    EXPECT_EQ(FindSettingFaults("\xEF\xBB\xBFrunMode = \"a;b\"; // a \"comment\"\r\n\r\nrunMode = \"\"\r\nfps = 30;"),
              std::vector<std::string>());
    // In "a;b" without a final semicolon, the one inside the quotes ends the value, which leaves
    // "a without its closing quote. With a semicolon after the closing quote, as in the text
    // above, the value is whole.
    constexpr std::pair<const char*, const char*> cases[] = {
        {"runMode = \"xml;", "\"xml stands there, expected a closing quote"},
        {"runMode = \"a;b\"", "\"a stands there, expected a closing quote"},
        {"runMode = \";", "\" stands there, expected a closing quote"},
        {"runMoed = 1", "there is no such setting; did you mean \"runMode\"?"},
        {"runMode: 1", "expected \"name = value\""},
    };
    for (const auto& [line, fault] : cases) {
        // The comment line on top puts the tested line second, so the reported line number is
        // checked as well.
        const std::vector<std::string> faults = FindSettingFaults(Format("// settings\n{0}", line));
        ASSERT_EQ(faults.size(), 1u) << line;
        EXPECT_TRUE(faults[0].starts_with("GameSetting.txt line 2, ") && faults[0].ends_with(fault)) << faults[0];
    }
}

TEST(SettingFileFuzz, DamagedLinesAreErrorsOrOtherSettings) {
    const engine::HeadlessApp app;
    Damage damage(
        "runMode = \"a;b\"; // text\r\nfps = 30\nIsSplitPackage = true;\nserverAdress = "
        "\"https://a/b\"\nsafeAreaOrigin = 3");
    for (int i = 0; i < 3000; ++i) {
        GameSetting setting;
        // Damaged text may still be valid and give other settings. If not, the error must name a
        // line; an exception of another type would escape the handler and fail the test.
        try {
            setting.LoadSettingString(damage.Next());
        } catch (const Exception& error) {
            EXPECT_TRUE(error.Message().starts_with("GameSetting.txt line ")) << error.Message();
        }
    }
}

// A package with keys and a settings file, and a second settings file from a hot update.
class PatchedSettingFile : public testing::Test {
protected:
    // Writes the package that all these tests share, with port 1 in its settings. The member
    // initializers have already run by now: publicKey is built from `packaged`, and `device` from
    // the app's data path, so both must stay declared after what they use.
    PatchedSettingFile() {
        auto& application = engine::Application::Get();
        application.dataPath = packaged.path;
        application.streamingAssetsPath = packaged / "streaming";
        FileTool::Write(packaged / "resources/AesKey/SecretKey.txt", EncodeBase64(aesKey));
        FileTool::Write(packaged / "resources/AesKey/IV.txt", EncodeBase64(aesKey));
        FileTool::Write(publicKey, EncodeBase64(publisher.Public()));
        FileTool::Write(packaged / "streaming/Config/GameSetting.txt", Sealed("serverPort = \"1\""));
    }
    static std::string Sealed(std::string_view text) {
        return EncodeBase64(Encrypt(CipherKind::Aes, text, aesKey, aesKey));
    }
    // The list holds the hash of the settings, so a signature of the list covers their content
    // too.
    static std::string ListOf(const std::string& settings) {
        return SignedFiles::Write("JP/Android/1.0.1/files.txt", {{"Config/GameSetting.txt", Sha256(settings)}});
    }
    void Install(const std::string& settings, const std::string& signatureOfList) const {
        FileTool::Write(device + "/Patch/Config/GameSetting.txt", settings);
        // The signature stands directly before the list in the same file.
        FileTool::Write(device + "/patch.files", signatureOfList + ListOf(settings));
        FileTool::Write(device + "/Version.cfg", "1.0.0\n1.0.0\n1.0.1\n");
    }

    static constexpr std::string_view aesKey = "0123456789abcdef";
    const std::string second = Sealed("serverPort = \"2\"");
    engine::HeadlessApp app;
    engine::TempFolder packaged;
    const std::string publicKey = packaged / "resources/AesKey/SignKey.txt";
    const std::string device = engine::Application::Get().persistentDataPath;
    SigningKey publisher;
};

TEST_F(PatchedSettingFile, HoldsOnlyIfItIsSignedAndWhole) {
    const std::string wrongLine = Sealed("serverPort = \"2\"\nDownloadRetry = tow");
    struct Case {
        const char* name;
        std::string settings, signature;
        const char* port;
    };
    // Only the first case is whole. The others break one link each: the key, the signed content,
    // the syntax or the encryption. The last two carry a valid signature, so a signature alone is
    // not enough.
    const Case cases[] = {
        {"all is well", second, publisher.Sign(ListOf(second)), "2"},
        {"a stranger's signature", second, SigningKey().Sign(ListOf(second)), "1"},
        {"the signature of other settings", second, publisher.Sign(ListOf("")), "1"},
        {"a wrong line", wrongLine, publisher.Sign(ListOf(wrongLine)), "1"},
        {"not encrypted", "serverPort", publisher.Sign(ListOf("serverPort")), "1"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Both objects are made once and then kept. Without the release, each case would see the
        // settings of the case before it.
        OneInstance<HotfixSetting>::Release();
        OneInstance<GameSetting>::Release();
        InstalledFiles::Reload();
        Install(c.settings, c.signature);
        EXPECT_EQ(GameSetting::Instance().serverPort, c.port);
    }
}

TEST_F(PatchedSettingFile, IsIgnoredWithoutAPublicKey) {
    Install(second, publisher.Sign(ListOf(second)));
    // The key must be gone before the first call of Instance, which reads the files. The signature
    // itself is correct, but nothing is left to check it against.
    FileTool::DeleteFile(publicKey);
    EXPECT_EQ(GameSetting::Instance().serverPort, "1");
}

TEST_F(PatchedSettingFile, IsAcceptedOnceTheSigningToolHasPackagedItsKey) {
    const std::string list = packaged / "files.txt";
    FileTool::Write(list, ListOf(second));
    // Runs the real signing script with both key paths in its environment and returns whether it
    // succeeded. The script's path is relative, so the test depends on the working directory.
    const auto sign = [&](const std::string& privateKey) {
        const std::string keys = "SIGN_KEY=" + packaged / privateKey + " PUBLIC_KEY=" + publicKey;
        return std::system((keys + " tools/sign.sh " + list + " >/dev/null 2>&1").c_str()) == 0;
    };
    // The fixture has packaged the publisher's key, which does not belong to first.pem. Once that
    // key is deleted, the script packages the one of first.pem; signing with it again works, and
    // second.pem is refused.
    EXPECT_FALSE(sign("first.pem")) << "a packaged key is never replaced";
    FileTool::DeleteFile(publicKey);
    ASSERT_TRUE(sign("first.pem"));
    EXPECT_TRUE(sign("first.pem"));
    EXPECT_FALSE(sign("second.pem"));
    // Install writes the list anew, and the signature holds because ListOf gives the same bytes as
    // the signed file.
    Install(second, FileTool::Read(list + ".sig").value());
    EXPECT_EQ(GameSetting::Instance().serverPort, "2");
}

using PatchedSettingFileFuzz = PatchedSettingFile;

TEST_F(PatchedSettingFileFuzz, CorruptionIsReportedOrIgnored) {
    const HotfixSetting& files = HotfixSetting::Instance();
    Damage damage(Sealed("serverPort = \"2\"; // and a comment that makes it longer than a block or two"));
    for (int i = 0; i < 1000; ++i) {
        // Any result is accepted here, and so is an Exception. What must not happen is a crash or
        // an exception of another type.
        try {
            files.DecryptTxt(damage.Next());
        } catch (const Exception&) {
        }
    }
}

}  // namespace
}  // namespace rail
