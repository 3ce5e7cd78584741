/*
 * Packs small in-memory sources into a PackedGame, requests them by path and checks the returned
 * asset, the loaded bundles and the text collected in said. Most requests go through
 * game.resources(); the guide and damage tests call a bundle loader directly. A bundle that
 * nothing holds is dropped at a collection, so the tests load first, then call Collect, then ask
 * IsLoaded. The key passed with a request decides whether the bundle survives that step.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "core/hotpatch/bdhu_manager.h"
#include "engine/assets/asset_store.h"
#include "engine/assets/sprite_atlas.h"
#include "engine/assets/text_asset.h"
#include "engine/render/material.h"
#include "engine/render/shader.h"
#include "engine/render/sprite.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "resources/loading/split_package_controller.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using engine::Files;
using engine::Material;
using engine::Sprite;
using engine::TextAsset;

// Gives nothing but the class, so the sprite test tells its sprites apart by pointer and not by
// content.
constexpr const char* sprite = R"({"class": "Engine.Sprite"})";
// The two files lie in different folders and so land in two bundles, shader.asset and lamps.asset.
// The material's reference makes the second depend on the first.
const PackedGame::Sources lamps{{"Shader/Lit.shader", "{}"},
                                {"Lamps/Lamp.mat", R"({"shader": {"asset": "/Shader/Lit.shader"}})"}};

TEST(BundleLoader, OpensABundleWithItsDependencies) {
    const PackedGame game("", lamps);
    // Must outlive the Collect below: a bundle requested with an object key is held while that
    // object lives.
    const Object key;
    const auto* lamp = game.resources().GetRes<Material>("Lamps/Lamp", key);
    ASSERT_NE(lamp, nullptr) << game.said;
    ASSERT_NE(lamp->GetShader(), nullptr);
    EXPECT_EQ(lamp->GetShader()->name, "Lit");
    // No request named the shader, so no key was given for its bundle. It survives this collection
    // only because the keyed lamp bundle depends on it.
    game.Collect();
    EXPECT_TRUE(game.IsLoaded("shader.asset")) << "held by the lamp's";
    EXPECT_EQ(game.said, "");
}

TEST(BundleLoader, AMissingDependencyIsLoggedAndRetriedAfterACollection) {
    PackedGame game("", lamps);
    const std::string shaders = game.Packaged("shader.asset");
    std::filesystem::rename(shaders, shaders + ".away");
    // A lost dependency doesn't fail the request: the material is still returned and the problem
    // is only logged. The string key then keeps lamps.asset loaded without an object to hold.
    EXPECT_NE(game.resources().GetRes<Material>("Lamps/Lamp", "#key"), nullptr);
    EXPECT_NE(game.said.find("lamps.asset依赖的shader.asset文件不存在"), std::string::npos) << game.said;

    std::filesystem::rename(shaders + ".away", shaders);
    // The file is back, but a repeated request alone doesn't pick it up. The dependency is tried
    // again only by a request that follows a collection.
    game.resources().GetRes<Material>("Lamps/Lamp", "#key");
    EXPECT_FALSE(game.IsLoaded("shader.asset"));
    game.Collect();
    game.resources().GetRes<Material>("Lamps/Lamp", "#key");
    EXPECT_TRUE(game.IsLoaded("shader.asset"));
}

TEST(BundleLoader, AMissingBundleKeepsNothingLoaded) {
    PackedGame game("", lamps);
    // The shader bundle stays on disk, so the failed request could have opened it as a dependency.
    // The check after Collect proves that nothing is left holding it.
    std::filesystem::remove(game.Packaged("lamps.asset"));
    EXPECT_EQ(game.resources().GetRes<Material>("Lamps/Lamp", "#key"), nullptr);
    // Two lines are expected in this order: first the bundle file that wasn't found, then the
    // asset path that was asked for.
    EXPECT_TRUE(
        game.said.starts_with("加载AB资源路径不存在: " + game.Packaged("lamps.asset") + "\n缺少资源路径: Lamps/Lamp\n"))
        << game.said;
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("shader.asset"));
    // Common file systems allow at most 255 bytes in a name, so with 300 even looking for the file
    // can fail with an error. The request must still give null and not throw.
    const std::string noFileName(300, 'a');
    EXPECT_EQ(game.resources().GetRes<Material>(noFileName + "/Lamp", "#key"), nullptr);
}

TEST(BundleLoader, ABundleNotYetDownloadedIsNoError) {
    const PackedGame game("", {});
    // In this phase an absent bundle is expected: the request gives null as in the test above, but
    // logs nothing. The flag is lowered again once the request is done.
    SplitPackageController::CurrentPhase().IsGuideAsset = true;
    EXPECT_EQ(game.resources().GetRes<TextAsset>("a/b", nullptr), nullptr);
    SplitPackageController::CurrentPhase().IsGuideAsset = false;
    EXPECT_EQ(game.said, "");
}

// Three lookups are covered. "ui/icon/coal" is listed in the folder's atlas "uiicon" + "Atlas",
// which wins over the loose ui/icon/coal.asset. "ui/icon/map" has no loose file and is found
// through "uiicon" + "map" + "Atlas". "ui/icon/coin" is in neither atlas and comes from its own
// file.
TEST(BundleLoader, SpritesComeFromTheFolderAtlasTheirOwnAtlasOrNoAtlas) {
    const PackedGame game("", {{"ui/icon/sheet/coal.asset", sprite},
                               {"ui/icon/sheet/map.asset", sprite},
                               {"ui/icon/uiiconAtlas.spriteatlas", R"({"sprites": [{"asset": "sheet/coal.asset"}]})"},
                               {"ui/icon/uiiconmapAtlas.spriteatlas", R"({"sprites": [{"asset": "sheet/map.asset"}]})"},
                               {"ui/icon/coal.asset", sprite},
                               {"ui/icon/coin.asset", sprite}});
    const Object key;
    const auto pathOf = [&](const char* path) { return game.resources().GetRes<Sprite>(path, key); };
    const auto inSheet = [&](const char* name) { return game.resources().GetRes<Sprite>(name, key); };
    EXPECT_EQ(pathOf("ui/icon/coal"), inSheet("ui/icon/sheet/coal"));
    EXPECT_EQ(pathOf("ui/icon/map"), inSheet("ui/icon/sheet/map"));
    ASSERT_NE(pathOf("ui/icon/coin"), nullptr);
    // Letter case in the path makes no difference: both spellings give the same object, not two
    // copies.
    EXPECT_EQ(pathOf("ui/icon/coin"), pathOf("UI/Icon/Coin"));
    EXPECT_EQ(pathOf("ui/icon/tea"), nullptr);
}

TEST(BundleLoader, ProvidesAtlasesByName) {
    const PackedGame game("", {{"Shop/Goods.spriteatlas", R"({"sprites": []})"}});
    // The setting and the dictionary file are both in place before the new ResManager is made and
    // registered, so it can find them whenever it reads them.
    GameSetting::Instance().IsUseAtlasData = true;
    const BundlePacker packer(game.folder / "sources", "");
    Files::Write(game.folder / "packaged/Config/AtlasDic.data", packer.AtlasDictionary());
    CBus::Instance().RegManager(Make<ResManager>(), CBus::OperationType::None);
    // The engine's store is asked by bare name, without the folder "Shop". The dictionary leads
    // from the name to the bundle, and a name it lacks gives null and a log line.
    const engine::SpriteAtlas* goods = engine::AssetStore::Get().RequestAtlas("Goods");
    ASSERT_NE(goods, nullptr);
    EXPECT_EQ(goods->name, "Goods");
    EXPECT_EQ(engine::AssetStore::Get().RequestAtlas("Tools"), nullptr);
    EXPECT_NE(game.said.find("无法找到为Tools分配的图集"), std::string::npos) << game.said;
}

// Models and text files are requested with their extension, except ".txt".
TEST(BundleLoader, FindsSingleFileBundles) {
    const PackedGame game("a/*.prefab recursive\nb/*.json recursive", {{"a/Hall.fbx", R"({"name": "Hall"})"},
                                                                       {"a/Lamp.prefab", R"({"name": "Lamp"})"},
                                                                       {"b/Rules.json", "{}"},
                                                                       {"b/Notes.txt", "none"}});
    for (const char* path : {"a/Hall.fbx", "a/Lamp"}) {
        EXPECT_NE(game.resources().GetRes<engine::GameObject>(path, nullptr), nullptr) << path;
    }
    for (const char* path : {"b/Rules.json", "b/Notes"}) {
        EXPECT_NE(game.resources().GetRes<TextAsset>(path, nullptr), nullptr) << path;
    }
}

TEST(BundleLoader, GuideFilesHaveSeparateBundles) {
    const PackedGame game("", {{"a/b.txt", "whole"}, {"generate_guide/a/b.txt", "guide"}});
    // The path is the same each time and only the flag differs. Going back to false at the end
    // shows that the guide's copy, once loaded, doesn't take the place of the ordinary one.
    for (const bool isGuideFile : {false, true, false}) {
        const Object* text = game.bundles().GetRes("a/b", ClassIn(slotOf<TextAsset>), nullptr, isGuideFile);
        ASSERT_NE(text, nullptr);
        EXPECT_EQ(static_cast<const TextAsset*>(text)->Text(), isGuideFile ? "guide" : "whole");
    }
}

TEST(BundleLoader, LoadingScreenAssetsOutliveTheirBundle) {
    const PackedGame game("", {{"UI/Loading/Tip.txt", "new"}, {"UI/Bag/Tip.txt", "gone"}});
    // A Ref turns false when its asset is destroyed. With null keys both bundles are free to go at
    // the next collection, so the Refs show which asset was destroyed along with its bundle.
    const Ref<TextAsset> shown = game.resources().GetRes<TextAsset>("UI/Loading/Tip", nullptr);
    const Ref<TextAsset> other = game.resources().GetRes<TextAsset>("UI/Bag/Tip", nullptr);
    ASSERT_TRUE(shown && other);
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("ui/loading.asset"));
    EXPECT_TRUE(shown);
    EXPECT_FALSE(other);
}

TEST(BundleLoader, SceneChangesKeepTheShadersOfTheLogin) {
    const PackedGame game("", {{"Shader/BuiltinShaders/Standard.shader", "{}"}});
    // No asset is requested here, so OnLogin itself must load the shader bundle, and with a hold
    // that ReleaseSoftKeys leaves in place.
    game.resources().OnLogin();
    game.resources().ReleaseSoftKeys();
    EXPECT_TRUE(game.IsLoaded("shader/builtinshaders.asset"));
}

TEST(BundleLoader, OffersTheScenesOfABundle) {
    PackedGame game("", {{"Scenes/Yard.scene", R"({"objects": [{"name": "Crane"}]})"}});
    // This only makes the scene available; the SceneManager then loads it by its name alone.
    // UnloadScene drops the bundle at once, without a Collect.
    game.resources().LoadScene("Scenes/Yard", "Yard");
    EXPECT_TRUE(engine::SceneManager::Get().LoadScene("Yard"));
    EXPECT_NE(engine::GameObject::Find("Crane"), nullptr);
    game.resources().UnloadScene("Scenes/Yard", "Yard");
    EXPECT_FALSE(game.IsLoaded("scenes/yard.scene.asset"));
    // Unlike a missing asset, which gives null, a missing scene throws. The try block is there to
    // compare the whole message, which ends with the requested path.
    try {
        game.resources().LoadScene("Scenes/Moon", "Moon");
        ADD_FAILURE();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "场景名称拼接失败：Scenes/Moon");
    }
}

TEST(BundleLoader, APatchMaySupplyAssetsOfTheRightClass) {
    const PackedGame game("", {{"a/b.txt", "packed"}});
    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    const auto text = MakeShared<TextAsset>("patched");
    patches.AddPatch("ResLoader", BDHUManager::PATCH_TYPE_PH_BREAK, "");
    patches.PushPlaceHolder("ResLoader", "beforeGetRes", Value(text));
    // The same pointer must come back, so the patched value replaces the packed one before any
    // lookup result is used. A value of another class is refused with an exception and isn't
    // passed on as a Sprite.
    EXPECT_EQ(game.resources().GetRes<TextAsset>("a/b", nullptr), text.Get());
    EXPECT_THROW(game.resources().GetRes<Sprite>("a/b", nullptr), InvalidCastException);
    // The manager is reached through a static instance, so the patch is removed here and can't
    // answer later requests.
    patches.Clear();
}

// With corrupt files, the game gets either the packed asset or null.
TEST(BundleLoader, SurvivesDamagedFiles) {
    PackedGame game("", {{"a/b.txt", "text"}, {"a/c.prefab", R"({"name": "C", "components": [{"class": "Image"}]})"}});
    // The fixed start value makes every run damage the same bytes, so a failure can be repeated.
    // Dividing by 7 keeps the weak low bits of such a generator from deciding the result alone.
    // The first step gives 1015568748, and a seventh of that is 145081249, so random(4) would be
    // 1.
    std::uint32_t chance = 1;
    const auto random = [&](std::size_t below) { return (chance = chance * 1664525 + 1013904223) / 7 % below; };
    for (const char* name : {"a.asset", "Asset"}) {
        const std::string path = game.Packaged(name);
        const std::string whole = Files::Read(path);
        for (int turn = 0; turn < 60; ++turn) {
            // Every third turn cuts the file at a random length, which may be 0; the other turns
            // keep its full length.
            std::string damaged = whole.substr(0, turn % 3 == 0 ? random(whole.size()) : whole.size());
            // Up to three bytes are overwritten. The test for an empty string is needed because
            // random(0) would divide by zero. With no flips and no cut the file stays whole, so a
            // correct result is allowed below.
            for (std::size_t flips = random(4); flips > 0 && !damaged.empty(); --flips) {
                damaged[random(damaged.size())] = static_cast<char>(random(256));
            }
            Files::Write(path, damaged, Files::Flush::Later);
            try {
                // A new loader each turn keeps bundles opened from an earlier turn's bytes from
                // answering the request.
                ResLoaderBundle loader;
                const Object* text = loader.GetRes("a/b", ClassIn(slotOf<TextAsset>), nullptr, false);
                EXPECT_TRUE(text == nullptr || static_cast<const TextAsset*>(text)->Text() == "text");
                loader.GetRes("a/c", ClassIn(slotOf<engine::GameObject>), nullptr, false);
                loader.Destroy();
            } catch (const Exception& error) {
                // An exception is acceptable only if it is the loader's own report of a failed
                // load; anything else, such as a parsing error that slips through, fails the test.
                EXPECT_TRUE(error.Message().starts_with("ResLoader::加载失败，请检查以下路径：\n")) << error.Message();
            }
        }
        // Puts the good file back before the next one is damaged, so that only one is corrupt at a
        // time and the last request below can succeed.
        Files::Write(path, whole);
    }
    game.said.clear();
    EXPECT_NE(game.resources().GetRes<TextAsset>("a/b", nullptr), nullptr) << game.said;
}

}  // namespace
}  // namespace rail
