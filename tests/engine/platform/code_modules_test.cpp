/*
 * Loads a built library from its bytes and uses the class it brings through the registry alone.
 * The caller's function decides whether the bytes are accepted.
 */
#include "engine/platform/code_modules.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "engine/platform/files.h"

namespace rail::engine {
namespace {

TEST(CodeModules, RegisterClassesOnlyIfTrusted) {
    const std::string bytes = Files::Read(Files::ApplicationFolder() + "/beacon_module.so");
    const auto trustAll = [](std::string_view) { return true; };
    const ClassRegistry& classes = ClassRegistry::Get();

    // Must run before the load that succeeds, which registers the class and would spoil the check
    // for nullptr.
    EXPECT_THROW(CodeModules::Load(bytes, [](std::string_view) { return false; }), InvalidOperationException);
    EXPECT_EQ(classes.Find("Later.Beacon"), nullptr);
    // Consent isn't enough: the bytes must also be a library.
    EXPECT_THROW(CodeModules::Load("no library", trustAll), Exception);

    const std::vector<const Class*> brought = CodeModules::Load(bytes, trustAll);
    ASSERT_EQ(brought.size(), 1u);
    EXPECT_EQ(classes.Find("Later.Beacon"), brought[0]);
    const Value beacon = brought[0]->Make({});
    EXPECT_EQ(brought[0]->Call(beacon.GetObject(), "Shine", {}), Value("bright"));
}

}  // namespace
}  // namespace rail::engine
