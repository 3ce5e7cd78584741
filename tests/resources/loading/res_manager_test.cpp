/*
 * Covers the manager's own services: the link between an asset's life and its key, paths used as
 * keys, registered materials, and the source path an asset has in the editor. The first two tests
 * load from packed bundles and need a Collect before a released asset disappears, while the last
 * works on path strings alone.
 */
#include <gtest/gtest.h>

#include "engine/animation/timeline.h"
#include "engine/assets/text_asset.h"
#include "engine/media/audio.h"
#include "engine/render/material.h"
#include "engine/render/sprite.h"
#include "engine/scene/game_object.h"
#include "resources/loading/editor_loader.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using engine::TextAsset;

TEST(ResManager, AnAssetStaysAsLongAsItsKeyLives) {
    const PackedGame game("", {{"Text/Rules/Chess.txt", "white begins"}});
    auto player = std::make_unique<Object>();
    const Ref<TextAsset> rules = game.resources().GetRes<TextAsset>("Text/Rules/Chess", *player);
    ASSERT_TRUE(rules) << game.said;
    EXPECT_EQ(rules->Text(), "white begins");

    game.Collect();
    EXPECT_TRUE(rules);
    // Destroying the key is all the caller does; there is no explicit release. The asset goes at
    // the next collection, which the Ref shows by turning false.
    player = nullptr;
    game.Collect();
    EXPECT_FALSE(rules);
}

TEST(ResManager, APathCanBeItsOwnKey) {
    const PackedGame game("", {{"a/x.txt", "x"}});
    // With true as the last argument the null key is replaced by the path, so "a/x" is also the
    // key to release. The release names the bundle directly, and its capital A doesn't matter.
    game.resources().GetRes<TextAsset>("a/x", nullptr, true);
    game.Collect();
    ASSERT_TRUE(game.IsLoaded("a.asset"));
    game.resources().ReleaseGCKey("a/x", ResType::AssetBundle, "A.asset");
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("a.asset"));
}

TEST(ResManager, KeepsTheMaterialsThatAreRegisteredWithIt) {
    const PackedGame game("", {});
    // The temporary pointer ends with this statement, so the material lives on only if the manager
    // keeps a hold of its own.
    game.resources().AddBuildInMaterial("glow", *MakeShared<engine::Material>());
    EXPECT_EQ(game.resources().GetBuildInMaterial("glow").MainColor(), engine::Color::white);
}

TEST(ResManager, ResolvesAnAssetsSourcePath) {
    const PackedGame game("", {});
    struct Case {
        const char* path;
        const ClassSlot* type;
        ResType resType;
        const char* source;
    };
    // An extension already in the path is kept. Otherwise a Prefab or Scene gets its extension
    // from the ResType, while AssetBundle leaves the choice to the class: "a/b" becomes a/b.png
    // for a Sprite but a/b.txt for a TextAsset.
    const Case cases[] = {
        {"a/b", nullptr, ResType::Prefab, "a/b.prefab"},
        {"a/b.fbx", nullptr, ResType::Prefab, "a/b.fbx"},
        {"a/b", nullptr, ResType::Scene, "a/b.scene"},
        {"a/b.png", nullptr, ResType::Other, "a/b.png"},
        {"a/b", &slotOf<engine::Sprite>, ResType::AssetBundle, "a/b.png"},
        {"a/b", &slotOf<engine::GameObject>, ResType::AssetBundle, "a/b.prefab"},
        {"a/b", &slotOf<engine::TimelineAsset>, ResType::AssetBundle, "a/b.playable"},
        {"a/b", &slotOf<engine::AudioMixer>, ResType::AssetBundle, "a/b.mixer"},
        {"a/b.fbx", &slotOf<engine::GameObject>, ResType::AssetBundle, "a/b.fbx"},
        {"a/b", &slotOf<TextAsset>, ResType::AssetBundle, "a/b.txt"},
        {"a/b.json", &slotOf<TextAsset>, ResType::AssetBundle, "a/b.json"},
    };
    for (const Case& c : cases) {
        // A case without a slot passes a null class, which is allowed where the ResType or the
        // path settles the extension.
        const Class* type = c.type == nullptr ? nullptr : &ClassIn(*c.type);
        EXPECT_EQ(ResLoaderEditor::GetFinalPath(c.path, type, c.resType),
                  "Assets/GameRes/Res/" + std::string(c.source));
    }
    EXPECT_EQ(game.said, "");
}

}  // namespace
}  // namespace rail
