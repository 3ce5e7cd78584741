/*
 * Loads assets from loose files in a temporary folder that serves as the application's data path.
 * Write puts a file under resources/, and Resources::Load is then asked for it by its path without
 * the extension. What can't be loaded gives null, and complaints are gathered in said.
 */
#include "engine/assets/resources.h"

#include <gtest/gtest.h>

#include "engine/assets/asset_store.h"
#include "engine/assets/bundle_manifest.h"
#include "engine/assets/sprite_atlas.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "tests/engine/assets/lamp.h"

namespace rail::engine {
namespace {

class ResourcesTest : public testing::Test {
protected:
    ResourcesTest() {
        ClassRegistry::Get().Include(DescribeLamp);
        Application::Get().dataPath = folder.path;
    }
    void Write(const std::string& path, std::string_view bytes) { Files::Write(folder / "resources/" + path, bytes); }

    HeadlessApp app;
    TempFolder folder;
    std::string said;
    LogSubscription heard = Log::Subscribe([this](const LogLine& line) { said += line.text + '\n'; });
};

TEST_F(ResourcesTest, AreFoundByPathWithoutExtension) {
    EXPECT_EQ(Resources::Load<TextAsset>("keys/iv"), nullptr);
    // The first three bytes are the UTF-8 byte order mark, which Text() must leave out.
    Write("keys/iv.txt",
          "\xef\xbb\xbf"
          "abc");
    Write("keys/iv.prefab", R"({"components": [{"class": "Lamp", "label": {"asset": "iv.txt"}}]})");
    auto* text = Resources::Load<TextAsset>("keys/iv");
    ASSERT_NE(text, nullptr) << "what was missing is looked for again";
    EXPECT_EQ(text->Text(), "abc");
    EXPECT_EQ(Resources::Load<GameObject>("keys/iv")->GetComponent<Lamp>()->label, text);
    EXPECT_EQ(Resources::Load<Timetable>("keys/iv"), nullptr);

    // The file is found and parsed, but Lamp is a component, so the result is null and the log
    // says why.
    Write("bad.asset", R"({"class": "Test.Lamp"})");
    EXPECT_EQ(Resources::Load("bad"), nullptr);
    EXPECT_EQ(said, "resources/bad.asset: a Test.Lamp is not an asset\n");
}

TEST_F(ResourcesTest, AtlasSpritesAreRequestedFromListeners) {
    Write("coin.asset", R"({"class": "Timetable", "stops": [5]})");
    Write("Shop.spriteatlas", R"({"sprites": [{"asset": "coin.asset"}]})");
    Write("a.asset", R"({"class": "Timetable", "next": {"atlas": "Shop", "sprite": "coin"}})");
    // The listener is called with the atlas name and answers through give; here it loads the atlas
    // file itself.
    AssetStore::Get().atlasRequested.Add([](const std::string& name, const AssetStore::ProvideAtlas& give) {
        if (auto* atlas = Resources::Load<SpriteAtlas>(name)) give(*atlas);
    });
    EXPECT_EQ(Resources::Load<Timetable>("a")->next->stops, std::vector<int>{5});

    // Shop is found but holds only coin, so gem can't be resolved.
    Write("b.asset", R"({"class": "Timetable", "next": {"atlas": "Shop", "sprite": "gem"}})");
    Resources::Load("b");
    EXPECT_EQ(said, "b.asset, .next: no atlas Shop has it\n");
}

TEST_F(ResourcesTest, ManifestListsDependencies) {
    Write("Manifest.asset", R"({"class": "BundleManifest", "bundles": {
        "map": ["lamps", "texts"], "lamps": ["glass"], "glass": ["texts", "map"], "texts": []}})");
    const auto* manifest = Resources::Load<BundleManifest>("Manifest");
    EXPECT_EQ(manifest->AllBundles(), (std::vector<std::string>{"glass", "lamps", "map", "texts"}));
    EXPECT_EQ(manifest->DirectDependencies("map"), (std::vector<std::string>{"lamps", "texts"}));
    // Nearest first and without repeats: lamps and texts are direct, and glass comes through
    // lamps. glass names texts again and map itself, and neither is added, so the circle ends.
    EXPECT_EQ(manifest->AllDependencies("map"), (std::vector<std::string>{"lamps", "texts", "glass"}));
    EXPECT_TRUE(manifest->AllDependencies("none").empty());
}

}  // namespace
}  // namespace rail::engine
