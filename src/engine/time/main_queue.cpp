#include "engine/time/main_queue.h"

#include <thread>
#include <utility>

#include "engine/time/loop.h"

namespace rail::engine {

namespace {

const std::thread::id mainThread = std::this_thread::get_id();  // set before `main`, hence by it

}  // namespace

MainQueue::MainQueue() {
    Loop::Get().Join(Phase::MainQueue, [this] { Pump(); });
}

bool MainQueue::IsMainThread() { return std::this_thread::get_id() == mainThread; }

void MainQueue::Post(std::function<void()> work) {
    const std::lock_guard guard(_lock);
    _waiting.push_back(std::move(work));
}

void MainQueue::Pump() {
    std::vector<std::function<void()>> ready;
    {
        const std::lock_guard guard(_lock);
        ready.swap(_waiting);
    }
    for (const auto& work : ready) Callback::Run(work);
}

}  // namespace rail::engine
