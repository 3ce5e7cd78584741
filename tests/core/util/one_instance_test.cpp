/*
 * Checks that singletons are destroyed with the running app, even those first made during its
 * teardown. Destructors form a chain in which each singleton makes the next, and MadeLate at its
 * end counts how often it was destroyed.
 */
#include "core/util/one_instance.h"

#include <gtest/gtest.h>

#include "engine/testing/headless_app.h"
#include "engine/time/main_queue.h"

namespace rail {
namespace {

int endedCount = 0;

struct MadeLate {
    ~MadeLate() { ++endedCount; }
};

template <int number>
struct MadeWhileEnding {
    ~MadeWhileEnding() {
        // The chain counts down from 20 to 0, so teardown has to repeat until nothing new appears.
        if constexpr (number > 0) {
            OneInstance<MadeWhileEnding<number - 1>>::Get();
        } else {
            OneInstance<MadeLate>::Get();
        }
    }
};

// Uses another singleton after the last frame, as scene objects do while they are destroyed.
struct EndsWithTheMainQueue {
    ~EndsWithTheMainQueue() { OneInstance<MadeWhileEnding<20>>::Get(); }
};

TEST(OneInstance, EndsWithItsEngineHoweverLateItIsMade) {
    {
        const engine::HeadlessApp app;
        OneInstance<MadeWhileEnding<20>>::Get();
    }
    EXPECT_EQ(OneInstance<MadeLate>::Find(), nullptr);
    EXPECT_EQ(endedCount, 1);
    {
        const engine::HeadlessApp app;
        // No frame runs here, so the closure and the object it holds stay in the queue until
        // teardown.
        engine::MainQueue::Get().Post([kept = std::make_shared<EndsWithTheMainQueue>()] {});
    }
    EXPECT_EQ(OneInstance<MadeLate>::Find(), nullptr);
    EXPECT_EQ(endedCount, 2);
}

}  // namespace
}  // namespace rail
