#include "framework/utils/counter.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

class CounterTest : public testing::Test {
protected:
    CounterTest() {
        SetClock([] { return now; });
        now = DateTime({.year = 2024}, TimeZone::Utc);
    }
    ~CounterTest() override { SetClock(nullptr); }

    // Returns what this update reported: the value and state, or nothing.
    template <class T>
    std::string Feed(Counter<T>& counter, T amount, std::int64_t milliseconds = 0) {
        now = now + TimeSpan::Milliseconds(milliseconds);
        told = "";
        const bool isOver = counter.Update(amount);
        return told + (isOver ? "over" : "");
    }

    static inline DateTime now;
    std::string told;
    TimeCounter::CounterUpdated write = [this](float value, float, CounterType, CounterState state, bool) {
        told += Format("{0} {1};", value, state == CounterState::End ? "end" : "counting");
    };
};

TEST_F(CounterTest, ReportsProgressOncePerIntervalAndTheEndOnce) {
    TimeCounter counter(write);
    EXPECT_EQ(Feed(counter, 10.0f), "") << "it hasn't started";
    counter.Start();
    EXPECT_EQ(Feed(counter, 10.0f, 5000), "") << "the first only starts the interval";
    EXPECT_EQ(Feed(counter, 1.0f, 1000), "");
    EXPECT_EQ(Feed(counter, 1.0f, 1), "18 counting;");
    counter.Pause();
    EXPECT_EQ(Feed(counter, 18.0f, 5000), "");
    counter.Resume();
    EXPECT_EQ(Feed(counter, 18.0f), "0 end;over");
    EXPECT_EQ(Feed(counter, 1.0f), "");
    EXPECT_EQ(counter.DeltaTime(), TimeSpan::Milliseconds(11001));
}

TEST_F(CounterTest, ALoopingCounterRestarts) {
    TimeCounter counter(write, 2, CounterMode::CountUp, true);
    counter.Start();
    EXPECT_EQ(Feed(counter, 2.5f), "2.5 end;");
    EXPECT_TRUE(counter.IsCounting());
    EXPECT_EQ(counter.Value(), 0);
    EXPECT_EQ(counter.Interval(), 100) << "a reset doesn't keep it";
    counter.ResetMaxValue(4);
    EXPECT_EQ(Feed(counter, 2.5f), "");
    EXPECT_EQ(Feed(counter, 1.5f), "4 end;");
}

TEST_F(CounterTest, CountsIntegersToo) {
    Counter<std::int32_t> crates(CounterType::NumberCounter, 3);
    const auto listener = std::make_unique<Object>();
    int ends = 0;
    crates.OnCounterUpdated.Add(*listener, [&](int, int, CounterType, CounterState, bool) { ++ends; });
    crates.Start();
    EXPECT_EQ(Feed(crates, 2), "");
    EXPECT_EQ(crates.GetValue(), "1");
    EXPECT_EQ(Feed(crates, 1), "over");
    EXPECT_EQ(ends, 1);
    crates.OnCounterUpdated.Remove(*listener);
    crates.Restart();
    EXPECT_EQ(Feed(crates, 3), "over");
    EXPECT_EQ(ends, 1);
}

}  // namespace
}  // namespace rail
