/*
 * Packs small source trees from one temporary folder into another and reads the result back as
 * bundle files. Each test writes its sources first and then runs the packer, directly where its
 * counts matter or through a helper that turns a thrown Exception into text. The target folder
 * outlives a single packing within a test, so later packings also show what happens to earlier
 * output.
 */
#include "resources/packing/bundle_packer.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/error/exception.h"
#include "engine/assets/bundle_file.h"
#include "engine/assets/bundle_manifest.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"

namespace rail {
namespace {

using engine::Files;

class BundlePackerTest : public testing::Test {
protected:
    void Write(const std::string& path, const std::string& bytes) const {
        Files::Write(folder / "from/" + path, bytes);
    }
    // Packs and returns the message of the Exception, so an empty string means that the packing
    // went through.
    std::string FaultsOf(std::string_view strategy) const {
        try {
            BundlePacker(folder / "from", strategy).Write(folder / "to");
        } catch (const Exception& error) {
            return error.Message();
        }
        return "";
    }

    engine::HeadlessApp app;
    engine::TempFolder folder;
};

// The strategy gives each material its own bundle, while the shader and the atlas fall into
// bundles named after their folders. Bundle names are lower case, but the stored path keeps its
// case. Both link forms lead to shader.asset: "../" starts at the material's folder, "/" at the
// source root.
TEST_F(BundlePackerTest, WritesBundlesWithTheirDependencies) {
    Write("Shader/Lit.shader", "{}");
    Write("Lamps/Red.mat", R"({"shader": {"asset": "../Shader/Lit.shader"}})");
    Write("Lamps/Blue.mat", R"({"shader": {"asset": "/Shader/Lit.shader"}})");
    Write("UI/Icon.spriteatlas", R"({"sprites": []})");
    const BundlePacker packer(folder / "from", "lamps/*.mat recursive");
    EXPECT_EQ(packer.FileCount(), 4u);
    EXPECT_EQ(packer.AtlasDictionary(), "Icon#UI\n");
    packer.Write(folder / "to");
    const std::string first = Files::Read(folder / "to/Asset");

    const engine::BundleFile lamp(folder / "to/lamps/red.asset");
    EXPECT_EQ(lamp.Name(), "lamps/red.asset");
    EXPECT_EQ(lamp.Dependencies()[0], "shader.asset");
    EXPECT_EQ(lamp.Find("red")[0].path, "Lamps/Red.mat");
    const engine::BundleFile manifest(folder / "to/Asset");
    EXPECT_EQ(manifest.Read(manifest.Entries()[0]),
              R"({"class":"Engine.BundleManifest","bundles":{"lamps/blue.asset":["shader.asset"],)"
              R"("lamps/red.asset":["shader.asset"],"shader.asset":[],"ui.asset":[]}})");

    std::filesystem::remove_all(folder / "from/Lamps");
    EXPECT_EQ(FaultsOf("lamps"), "");
    EXPECT_FALSE(std::filesystem::exists(folder / "to/lamps")) << "of an earlier packing";
    EXPECT_TRUE(std::filesystem::exists(folder / "to/shader.asset"));
}

// One packing reports a syntax error, a broken link and a name clash together. The link is
// resolved from a/, hence a/None.shader, and text.txt clashes with TEXT.txt because names are
// compared without case or subfolder.
TEST_F(BundlePackerTest, ReportsAllErrorsAndKeepsTheOldBundles) {
    Write("a/text.txt", "old");
    ASSERT_EQ(FaultsOf(""), "");
    const std::string old = Files::Read(folder / "to/a.asset");

    Write("a/text.txt", "new");
    Write("a/Lamp.mat", R"({"shader": {"asset": "None.shader"}})");
    Write("a/b/TEXT.txt", "");
    Write("a/c.prefab", "{");
    EXPECT_EQ(FaultsOf("a"),
              "a/c.prefab: parse error at line 1, column 2: syntax error while parsing object key - unexpected end of "
              "input; expected string literal\n"
              "a/Lamp.mat links to a/None.shader, which isn't there\n"
              "a/text.txt has the name of a/b/TEXT.txt, in the same bundle a.asset\n"
              "so nothing was packed");
    EXPECT_EQ(Files::Read(folder / "to/a.asset"), old);
}

// A single foreign file in the target stops the packing before that file is touched.
TEST_F(BundlePackerTest, ReplacesNothingButBundles) {
    Write("a/text.txt", "text");
    Files::Write(folder / "to/diary.txt", "dear");
    EXPECT_EQ(FaultsOf(""), (folder / "to") + " isn't replaced: it contains files that aren't bundles");
    EXPECT_EQ(Files::Read(folder / "to/diary.txt"), "dear");
}

}  // namespace
}  // namespace rail
