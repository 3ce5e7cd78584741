/*
 * Checks how a packing strategy, a text with one rule per line, turns an asset path and its type
 * into a bundle name. Each case loads its strategy into a fresh BundleNames and then asks for
 * names, so no rule carries over. A table pins exact names for ordinary and noisy rules, and a
 * second test feeds random rules and checks only a limit on length.
 */
#include "resources/loading/bundle_names.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

using enum ResType;

TEST(BundleNames, FollowThePackingStrategy) {
    struct Case {
        const char* strategy;
        const char* path;
        const char* name;
        ResType type = Other;
    };
    constexpr Case cases[] = {
        {"UI/Common", "ui/common/deep/a", "ui/common.asset"},
        {"ui/icon/*", "UI/Icon/hero/a.png", "ui/icon/hero"},
        {"ui/icon/*", "ui/icon/a.png", "ui/icon.asset"},
        {"effect/*/*", "effect/a.png", "effect.asset"},
        {"effect/*/*", "effect/fire/a.png", "effect/fire.asset"},
        {"effect/*/*", "effect/fire/big/x/a.png", "effect/fire/big.asset"},
        {"home/furniture/*.prefab recursive", "home/furniture/chair/a", "home/furniture/chair/a.asset", Prefab},
        {"home/furniture/*.prefab recursive", "home/furniture/chair/a", "home/furniture/chair.asset"},
        {"ui/icon/*.png", "ui/icon/a.png", "ui/icon.asset"},
        {"art/*.png recursive\nui/big flatten", "art/ui/big/x.png", "art/x.png.asset"},
        {"a\na/b/*\r\n\r\n// a/b/c\n", "a\\b/c/d", "a/b/c"},  // the longest folder wins
        {"a/*\n  a/* \t\na", "a/b/c", "a.asset"},             // same prefix, so the last line wins
        {"\xef\xbb\xbf站台", "站台/灯", "站台.asset"},
        {"// nothing", "ui/x/y", "ui/x.asset", Prefab},
        {"", "ui/x/y", "ui/x/y.asset", Prefab},
        {"", "a/b/c", "a/b.asset", Prefab},
        {"", "ui/x/y.png", "ui/x.asset"},
        {"scenes", "Scenes\\Battle", "scenes/battle.scene.asset", Scene},
        {"ui/*", "ui/icon/Hero", "ui/icon/Hero", AssetBundle},
        {"*.\n*\n */ flatten\n*.* recursive recursive\n/", "a/b", "a/b.asset"},  // noise
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.strategy) + " : " + c.path);
        BundleNames names;
        names.LoadABStrategy(c.strategy);
        EXPECT_EQ(names.GetBundleName(c.path, c.type), c.name);
    }
}

TEST(BundleNames, ToleratesACorruptStrategy) {
    constexpr const char* scraps[] = {"a",        "/",          "*",   ".",     " ", "\n",
                                      " flatten", " recursive", "*/*", "*.png", "b", "\xff"};
    // Starts from a fixed value so that failures repeat. The first draw, 145081249 % 12, gives a
    // length of 1 and the second, 226572209 % 12, picks scrap 5, so the first strategy is a single
    // line break.
    std::uint32_t chance = 1;
    const auto random = [&](std::uint32_t below) { return (chance = chance * 1664525 + 1013904223) / 7 % below; };
    for (int turn = 0; turn < 5000; ++turn) {
        std::string strategy;
        for (std::uint32_t length = random(12); length > 0; --length) strategy += scraps[random(std::size(scraps))];
        SCOPED_TRACE(strategy);
        BundleNames names;
        names.LoadABStrategy(strategy);
        for (const char* path : {"a/b/a.png", "b", "", "/a/"}) {
            // Whatever the rules say, a name may be at most the path plus the six characters of
            // ".asset"; for the empty path that leaves six.
            EXPECT_LE(names.GetBundleName(path, Prefab).Size(), std::string_view(path).size() + 6);
        }
    }
}

}  // namespace
}  // namespace rail
