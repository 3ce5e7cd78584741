#include "app/start/hot_code.h"

#include <gtest/gtest.h>

#include "base/bytes/base64.h"
#include "base/registry/class_registry.h"
#include "core/files/file_tool.h"
#include "core/settings/game_setting.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "tests/signing_key.h"

namespace rail {
namespace {

TEST(HotCode, RunsOnlyCodeWithAValidSignature) {
    const std::string code = engine::Files::Read(engine::Files::ApplicationFolder() + "/hot_update_module.so");
    const SigningKey maker, stranger;
    struct Case {
        const char* name;
        std::string key, signature;
        bool runs;
    };
    const std::string key = EncodeBase64(maker.Public());
    const Case cases[] = {
        {"no key in the settings", "", maker.Sign(code), false},
        {"no signature", key, "", false},
        {"a stranger's signature", key, stranger.Sign(code), false},
        {"the signature of other code", key, maker.Sign(code + "x"), false},
        {"all is well", key, maker.Sign(code), true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const engine::HeadlessApp app;
        GameSetting::Instance().hotCodeKey = c.key;
        const std::string path = GameSetting::Instance().GetPatchPath().Str() + "/Patch/Scripts/HotUpdate.dll.bytes";
        FileTool::Write(path, code);
        if (!c.signature.empty()) FileTool::Write(path + ".sig", c.signature);
        EXPECT_NO_THROW(HotCode::ApplyHotUpdateDlls()) << "although the module's main class throws";
        HotCode::ApplyHotUpdateDlls();
        const Class* type = ClassRegistry::Get().Find("HotUpdateMain");
        ASSERT_EQ(type != nullptr, c.runs);
        if (!c.runs) continue;
        EXPECT_EQ(type->FindField("calls")->Get(nullptr), Value(12)) << "woken, then started, once";
    }
}

}  // namespace
}  // namespace rail
