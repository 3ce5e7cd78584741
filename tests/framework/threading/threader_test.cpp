#include "framework/threading/threader.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <thread>

#include "base/error/exception.h"
#include "base/object/shared.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

using namespace std::chrono_literals;

template <class Condition>
bool Becomes(const Condition& condition) {
    for (int i = 0; i < 5000 && !condition(); ++i) std::this_thread::sleep_for(1ms);
    return condition();
}

class Worker : public Threader {
public:
    explicit Worker(std::chrono::milliseconds sleep = 1ms) { _sleepInterrupt = sleep; }

    void Prepare() { Init(); }
    void ForgetThatItStopped() { _stopped = false; }

    std::function<bool()> work = [] { return true; };
    std::function<bool()> isIdle = [] { return false; };
    std::atomic<int> cycles = 0;
    std::atomic<int> finished = 0;
    int lastCycle = 0;  // 0 means unlimited

protected:
    bool PrevExecute() override { return Threader::PrevExecute() || isIdle(); }
    bool CurExecute() override {
        ++cycles;
        return work();
    }
    bool NextExecute(bool iSucceed) override { return cycles != lastCycle && Threader::NextExecute(iSucceed); }
    void OnFinished() override { ++finished; }
};

// Blocks an operation until it is opened.
class Gate {
public:
    bool Pass() {
        isReached = true;
        std::unique_lock guard(_lock);
        _opened.wait(guard, [this] { return _isOpen; });
        return true;
    }
    void Open() {
        {
            const std::lock_guard guard(_lock);
            _isOpen = true;
        }
        _opened.notify_all();
    }

    std::atomic<bool> isReached = false;

private:
    std::mutex _lock;
    std::condition_variable _opened;
    bool _isOpen = false;
};

class ThreaderTest : public testing::Test {
protected:
    engine::HeadlessApp app;
};

TEST_F(ThreaderTest, KeepsRunningRegardlessOfResultsUntilStopped) {
    const auto worker = MakeShared<Worker>();
    worker->Prepare();
    worker->work = [] { return false; };
    EXPECT_EQ(worker->ThreadId(), -1);
    worker->Execute();
    const std::int64_t id = worker->ThreadId();
    worker->Execute();
    EXPECT_EQ(worker->ThreadId(), id) << "one run at a time";
    EXPECT_EQ(worker->ThreadName(), "Worker");
    EXPECT_TRUE(Becomes([&] { return worker->cycles >= 3; }));
    worker->Stop();
    EXPECT_TRUE(Becomes([&] { return worker->finished == 1; }));
    EXPECT_TRUE(worker->Stopped() && !worker->Executing() && !worker->Succeeded());
}

TEST_F(ThreaderTest, EndsWhenNextExecuteReturnsFalse) {
    const auto worker = MakeShared<Worker>(1h);
    worker->Prepare();
    worker->lastCycle = 1;
    worker->work = [] {
        std::this_thread::sleep_for(2ms);
        return true;
    };
    worker->Execute();
    EXPECT_TRUE(Becomes([&] { return worker->finished == 1; })) << "without a last sleep";
    EXPECT_EQ(worker->cycles, 1);
    EXPECT_GE(worker->CostTime(), 2);

    // Stopped stays set, so the next run ends after one cycle too, unless it is cleared.
    worker->lastCycle = 3;
    worker->Execute();
    EXPECT_TRUE(Becomes([&] { return worker->finished == 2; }));
    EXPECT_EQ(worker->cycles, 2);
}

TEST_F(ThreaderTest, SleepsWhilePausedOrBeforeItIsReady) {
    const auto worker = MakeShared<Worker>();
    worker->Execute();
    std::this_thread::sleep_for(5ms);
    EXPECT_TRUE(worker->Activated() && worker->Sleeping());
    worker->Pause();
    worker->Stop();
    EXPECT_TRUE(Becomes([&] { return worker->finished == 1; }));

    worker->Prepare();
    worker->ForgetThatItStopped();
    worker->Execute();
    std::this_thread::sleep_for(5ms);
    EXPECT_EQ(worker->cycles, 0);
    EXPECT_TRUE(Becomes([&] { return worker->CostTime() == 0; })) << "once the new thread has begun";
    worker->Resume();
    EXPECT_TRUE(Becomes([&] { return worker->cycles > 1; }));
}

TEST_F(ThreaderTest, CancelFinishesOnlyTheRunningOperation) {
    const auto worker = MakeShared<Worker>();
    Gate gate;
    worker->Prepare();
    worker->work = [&] { return gate.Pass(); };
    worker->Execute();
    EXPECT_TRUE(Becomes([&] { return gate.isReached.load(); }));
    worker->Cancel();
    gate.Open();
    EXPECT_TRUE(Becomes([&] { return worker->finished == 1; }));
    EXPECT_EQ(worker->cycles, 1);
    EXPECT_TRUE(worker->Succeeded());
    EXPECT_EQ(worker->ThreadId(), -1);
    worker->Dispose();
    EXPECT_TRUE(worker->Interrupted() && !worker->Canceled());
}

TEST_F(ThreaderTest, AbortWakesASleepingWorkerWithoutCallingOnFinished) {
    const auto worker = MakeShared<Worker>(1h);
    worker->Prepare();
    worker->isIdle = [] { return true; };
    worker->Execute();
    EXPECT_TRUE(Becomes([&] { return worker->Sleeping(); }));
    worker->Abort();
    EXPECT_TRUE(!worker->Valid() && worker->Stopped() && !worker->Executing());
    EXPECT_TRUE(Becomes([&] { return worker->OwnerCount() == 1; }));
    EXPECT_EQ(worker->finished, 0);
}

TEST_F(ThreaderTest, AnErrorInItsWorkEndsTheRunAsAFailure) {
    const auto worker = MakeShared<Worker>();
    worker->Prepare();
    worker->work = [&]() -> bool {
        if (worker->cycles == 2) throw Exception("the line is dead");
        return true;
    };
    worker->Execute();
    EXPECT_TRUE(Becomes([&] { return worker->finished == 1; }));
    EXPECT_TRUE(worker->Stopped() && !worker->Succeeded());
}

TEST(Threader, LivesAsLongAsItRunsAndTheEngineWaitsForIt) {
    std::atomic<bool> isDone = false;
    {
        const engine::HeadlessApp app;
        const auto worker = MakeShared<Worker>(1h);
        worker->Prepare();
        worker->work = [&] {
            std::this_thread::sleep_for(5ms);
            isDone = true;
            return true;
        };
        worker->Execute();
        EXPECT_TRUE(Becomes([&] { return worker->cycles == 1; }));
    }
    EXPECT_TRUE(isDone);

    Worker unowned;
    EXPECT_THROW(unowned.Execute(), InvalidOperationException);
}

}  // namespace
}  // namespace rail
