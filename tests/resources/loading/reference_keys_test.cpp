/*
 * Tests what keeps a bundle loaded: counted and uncounted strings, live objects, white lists and
 * prewarming. Each test loads x or y with some key, releases or destroys that key, and looks at
 * the bundle after a collection. Releasing a key usually only removes the hold, and the unloading
 * waits for Collect, BatchRelease or the timed collection.
 */
#include <gtest/gtest.h>

#include "core/frame/oef.h"
#include "engine/assets/text_asset.h"
#include "engine/scene/game_object.h"
#include "tests/resources/packed_game.h"
#include "ui/components/ui_base.h"
#include "ui/panels/lua_behaviour.h"

namespace rail {
namespace {

using engine::TextAsset;

// Stands for a key that survives a batch release, unless that release is told to take hard keys
// too.
class HardKey : public Object, public IResGCKey {
public:
    bool isHardGCKey() const override { return true; }
};

class ReferenceKeys : public testing::Test {
protected:
    void Load(const char* path, const ResKey& key) const {
        EXPECT_NE(game.resources().GetRes<TextAsset>(path, key), nullptr) << game.said;
    }

    // With an empty strategy each folder becomes one bundle, a.asset and b.asset. It must stay
    // declared before bundles, which is initialised from it.
    PackedGame game{"", {{"a/x.txt", "x"}, {"b/y.txt", "y"}}};
    ResLoaderBundle& bundles = game.bundles();
};

TEST_F(ReferenceKeys, StringKeysAreCountedUnlessTheyStartWithAHash) {
    struct Case {
        const char* key;
        bool isLeftAfterOneRelease;
    };
    // Two loads with "shop" count two, so one release leaves one and the bundle stays. "#shop" is
    // held once however often it is used, so its first release frees the bundle, and the second
    // must pass without effect.
    for (const Case& c : {Case{"shop", true}, Case{"#shop", false}}) {
        SCOPED_TRACE(c.key);
        Load("a/x", c.key);
        Load("a/x", c.key);
        game.resources().UnloadRes("a/x", false, c.key);
        game.Collect();
        EXPECT_EQ(game.IsLoaded("a.asset"), c.isLeftAfterOneRelease);
        game.resources().UnloadRes("a/x", false, c.key);
        game.Collect();
        EXPECT_FALSE(game.IsLoaded("a.asset"));
    }
}

TEST_F(ReferenceKeys, AnObjectKeyHoldsItsBundleUntilDestroyed) {
    auto shop = std::make_unique<Object>();
    Load("a/x", *shop);
    // A GCKeyStruct made from the object is the same key as the object itself, so this second load
    // adds nothing.
    Load("a/x", GCKeyStruct(*shop, false));
    EXPECT_EQ(game.FindLoaded("a.asset")->keys.size(), 1u);
    // Has to be made while the object still exists. Releasing with it afterwards finds a dead key
    // and leaves the list at one entry.
    const GCKeyStruct gone(*shop, false);
    shop = nullptr;
    bundles.ReleaseGCKeyOnAB(game.FindLoaded("a.asset"), gone);
    EXPECT_EQ(game.FindLoaded("a.asset")->keys.size(), 1u) << "only a collection drops it";
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("a.asset"));
}

TEST_F(ReferenceKeys, SceneChangesReleaseAllButHardKeys) {
    const Object soft;
    const HardKey hard;
    Load("a/x", soft);
    Load("a/x", hard);
    Load("b/y", soft);
    // No Collect follows, as BatchRelease unloads by itself. The last argument limits it to
    // bundles whose name starts with that text, and an empty text takes them all. The second
    // argument spares hard keys: of the two on a.asset, the next call leaves one, and the call
    // with false leaves none.
    bundles.BatchRelease(true, true, "b");
    EXPECT_FALSE(game.IsLoaded("b.asset"));
    EXPECT_EQ(game.FindLoaded("a.asset")->keys.size(), 2u) << "its name doesn't begin with b";
    bundles.BatchRelease(true, true, "");
    ASSERT_TRUE(game.IsLoaded("a.asset"));
    EXPECT_EQ(game.FindLoaded("a.asset")->keys.size(), 1u);
    bundles.BatchRelease(true, false, "");
    EXPECT_FALSE(game.IsLoaded("a.asset"));
}

TEST_F(ReferenceKeys, WhiteListsAreReappliedOnEveryLoad) {
    const std::vector<String> list{"a.asset", "b.asset"};
    // A white list's name serves as a key on its bundles, and only the uncounted kind that starts
    // with a hash is accepted.
    EXPECT_THROW(bundles.SetWhiteList(list, "Loading"), ArgumentException);
    bundles.SetWhiteList(list, "#Loading");
    for (const char* turn : {"first", "again"}) {
        SCOPED_TRACE(turn);
        // Loading with null adds no key of its own, so only the white list can hold the bundle.
        // The second turn shows that the list's key returns after ReleaseABRefsDirectly has
        // removed it.
        Load("a/x", nullptr);
        game.Collect();
        EXPECT_TRUE(game.IsLoaded("a.asset"));
        bundles.ReleaseABRefsDirectly(*game.FindLoaded("a.asset"));
        game.Collect();
        EXPECT_FALSE(game.IsLoaded("a.asset"));
    }
    Load("a/x", nullptr);
    Load("b/y", nullptr);
    bundles.ReleaseGCKeyOnABName("a.asset", "#Loading");
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("a.asset"));
    EXPECT_TRUE(game.IsLoaded("b.asset")) << "another name keeps its key";
    bundles.ClearWhiteList("#Loading");
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("b.asset"));
}

TEST_F(ReferenceKeys, APrewarmedBundleWaitsForItsFirstUser) {
    const auto order = MakeShared<PreloadOrder>("a/x", ResType::Other, nullptr);
    game.resources().PrewarmSyn({&order, 1});
    // Nobody has used the bundle yet, but it must outlast this collection. Once shop has used it,
    // prewarming no longer protects it and it goes after shop's scope ends.
    game.Collect();
    EXPECT_TRUE(game.IsLoaded("a.asset"));
    {
        const Object shop;
        Load("a/x", shop);
        game.Collect();
    }
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("a.asset"));
}

TEST_F(ReferenceKeys, AreCollectedEveryTenSecondsIfAnythingChanged) {
    const auto passSeconds = [&](int seconds) {
        // One long frame and one fixed update, so the timer is looked at once, after the whole
        // span, and not once per second.
        game.app.Frame(seconds);
        OEF::Instance().FixedUpdate();
    };
    OEF::Instance().SetSysPause(true);
    Load("a/x", nullptr);
    passSeconds(19);
    EXPECT_TRUE(game.IsLoaded("a.asset")) << "the first 20 seconds belong to the start";
    passSeconds(2);
    EXPECT_FALSE(game.IsLoaded("a.asset"));

    // On the test's clock this is second 21. The key is released at 32, and nothing is collected
    // by 43. Loading b/y then counts as a change; at 52 only 9 seconds have passed, and at 54 the
    // collection runs and drops a.asset too.
    Load("a/x", "key");
    passSeconds(11);
    bundles.ReleaseGCKeyBroadCast("key");
    passSeconds(11);
    EXPECT_TRUE(game.IsLoaded("a.asset")) << "this release doesn't count as a change";
    Load("b/y", nullptr);
    passSeconds(9);
    EXPECT_TRUE(game.IsLoaded("a.asset"));
    passSeconds(2);
    EXPECT_FALSE(game.IsLoaded("a.asset"));
}

TEST_F(ReferenceKeys, TheDumpListsKeysPerBundle) {
    const HardKey hard;
    engine::GameObject& shop = engine::GameObject::Create("Shop");
    auto& panel = shop.AddComponent<ui::LuaBehaviour>();
    auto& picture = shop.AddComponent<ui::UIBase>();
    picture.SetRoot(&panel);
    Load("b/y", "shop");
    Load("b/y", "shop");
    Load("b/y", hard);
    Load("b/y", panel);
    Load("b/y", picture);
    Load("a/x", nullptr);
    // "1/2" means that one of two loaded bundles has keys. The counted "shop" appears once per
    // load, and picture is listed under the root set above, with itself as the child. The null
    // load leaves a.asset without a root, though it is still loaded because no collection has run.
    EXPECT_EQ(bundles.dump(false),
              "========GC根(1/2)========\n"
              "88B\tb.asset\n\t\tshop\n\t\tshop\n\t\t【强】[object]System.Object\n"
              "\t\t[LuaBHV]" +
                  panel.ToText() + "\n\t\t[root]" + panel.ToText() + "[child]" + picture.ToText() +
                  "\n"
                  "========已加载素材(2)========\n"
                  "88B\tb.asset\t[GCRoot]\n"
                  "88B\ta.asset\t[无根，在白名单或准备回收]\n");
}

}  // namespace
}  // namespace rail
