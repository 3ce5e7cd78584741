/*
 * Orders text files through the resource manager's preload queue and checks which callbacks come,
 * and in which order. Every callback adds its path to one string, with a question mark if nothing
 * was loaded, and the tests compare that string after running frames. Orders wait until the queue
 * is started with the number of loads allowed at once.
 */
#include <gtest/gtest.h>

#include <thread>

#include "core/frame/oef.h"
#include "engine/assets/text_asset.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using engine::TextAsset;

class PreloadQueue : public testing::Test {
protected:
    void Order(const std::string& path, const Object& key) {
        const auto whenLoaded = [this](const PreloadOrder& order, const engine::AssetLoad& load) {
            done += order.path.Str() + (load.asset ? " " : "? ");
            // Runs after the path is recorded, so an exception thrown here doesn't lose the
            // record.
            if (whenDone) whenDone();
        };
        game.resources().AddPreload(path, nullptr, ResType::Other, key, whenLoaded, {}, false);
    }
    // Loads finish on other threads, so wait for the expected ones, then a little longer.
    void RunUntil(const std::string& expected) {
        // Gives up after 2000 frames of at least a millisecond each. The 20 extra frames catch
        // callbacks that shouldn't come.
        for (int i = 0; i < 2000 && done != expected; ++i) Frame();
        for (int i = 0; i < 20; ++i) Frame();
        EXPECT_EQ(done, expected);
    }
    void Frame() {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        game.app.Frame();
    }

    PackedGame game{"", {{"a/1.txt", "1"}, {"a/2.txt", "2"}, {"b/3.txt", "3"}, {"b/4.txt", "4"}}};
    std::string done;
    std::function<void()> whenDone;
};

TEST_F(PreloadQueue, LoadsAFewAtATimeInOrder) {
    // Lives until the end of the test, because the collection below would drop bundles whose key
    // is gone.
    const Object battle;
    for (const char* path : {"a/1", "none/0", "b/none", "b/3", "a/2"}) Order(path, battle);
    game.resources().StartPreloadQueue(1);
    EXPECT_FALSE(game.IsLoaded("b.asset")) << "its turn comes later";
    RunUntil("a/1 none/0? b/none? b/3 a/2 ");
    game.Collect();
    EXPECT_TRUE(game.IsLoaded("b.asset")) << "the battle holds it";

    Order("b/4", battle);
    game.resources().StartPreloadQueue(1);
    RunUntil("a/1 none/0? b/none? b/3 a/2 b/4 ");
}

TEST_F(PreloadQueue, AnExceptionInACallbackDoesNotStallTheQueue) {
    whenDone = [] { throw Exception("no seat left"); };
    Order("a/1", {});
    Order("a/2", {});
    game.resources().StartPreloadQueue(1);
    RunUntil("a/1 a/2 ");
}

TEST_F(PreloadQueue, StopCancelsEarlierLoadsAndFreesTheirSlots) {
    const Object battle;
    for (const char* path : {"a/1", "a/2", "b/3"}) Order(path, battle);
    game.resources().StartPreloadQueue(2);
    // Puts the stop in a later step than the start, so these loads are cancelled without calling
    // back.
    ++OEF::Instance().currentFrame;
    game.resources().StopPreload();
    RunUntil("");

    Order("a/1", battle);
    game.resources().StartPreloadQueue(1);
    game.resources().StopPreload();  // in the same step: this one still calls back
    Order("b/3", battle);
    Order("b/4", battle);
    game.resources().StartPreloadQueue(1);
    // Only one load is allowed at once, so b.asset can be loaded already only if a/1 no longer
    // counts.
    EXPECT_TRUE(game.IsLoaded("b.asset")) << "the stop freed the place";
    RunUntil("a/1 b/3 b/4 ");
}

}  // namespace
}  // namespace rail
