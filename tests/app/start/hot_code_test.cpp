/*
 * Checks that a patched module runs only if its hash stands in a file list whose signature fits
 * the packaged public key. Each case writes the code, the signed list and the version file to the
 * device, applies the patch twice and looks for the module's class in the ClassRegistry. The
 * class's own call counter then shows what ran, in which order and how often.
 */
#include "app/start/hot_code.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "core/files/file_tool.h"
#include "core/files/signed_files.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "framework/encryption/signature.h"
#include "tests/packaged_key.h"
#include "tests/signing_key.h"

namespace rail {
namespace {

TEST(HotCode, RunsOnlyCodeWithAValidSignature) {
    const std::string code = engine::Files::Read(engine::Files::ApplicationFolder() + "/hot_update_module.so");
    const SigningKey publisher;
    // Takes the bytes to hash as a parameter, so that a case can list a hash which doesn't match
    // the code on the device.
    const auto listOf = [](const std::string& bytes) {
        return SignedFiles::Write("JP/Android/1.0.1/files.txt", {{"Scripts/HotUpdate.dll.bytes", Sha256(bytes)}});
    };
    struct Case {
        const char* name;
        std::string key, list;
        bool runs;
    };
    // The case that loads the module comes last: the registry is shared by the whole process, so
    // its class could still be found by a later case that expects none.
    const Case cases[] = {
        {"no public key", "", listOf(code), false},
        {"a stranger's key", SigningKey().Public(), listOf(code), false},
        {"the list of other code", publisher.Public(), listOf(code + "x"), false},
        {"all is well", publisher.Public(), listOf(code), true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const engine::HeadlessApp app;
        const PackagedKey key(c.key);
        const std::string device = engine::Application::Get().persistentDataPath;
        FileTool::Write(device + "/Patch/Scripts/HotUpdate.dll.bytes", code);
        FileTool::Write(device + "/patch.files", publisher.Sign(c.list) + c.list);
        FileTool::Write(device + "/Version.cfg", "1.0.0\n1.0.0\n1.0.1\n");
        EXPECT_NO_THROW(HotCode::ApplyHotUpdateDlls()) << "although the module's main class throws";
        // Applied again to show that nothing runs twice: a second round would turn calls from 12
        // into 1212.
        HotCode::ApplyHotUpdateDlls();
        const Class* type = ClassRegistry::Get().Find("HotUpdateMain");
        ASSERT_EQ(type != nullptr, c.runs);
        if (!c.runs) continue;
        EXPECT_EQ(type->FindField("calls")->Get(nullptr), Value(12)) << "woken, then started, once";
    }
}

}  // namespace
}  // namespace rail
