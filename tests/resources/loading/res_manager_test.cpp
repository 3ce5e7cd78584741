#include <gtest/gtest.h>

#include "engine/assets/text_asset.h"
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

    game.bundles().GCCollection(true, true);
    EXPECT_TRUE(rules);
    player = nullptr;
    game.bundles().GCCollection(true, true);
    EXPECT_FALSE(rules);
}

}  // namespace
}  // namespace rail
