// Preloading: a few assets at a time in the background, or whole bundles at once.

#include <utility>

#include "base/containers/ordered_map.h"
#include "base/text/format.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/asset_file.h"
#include "engine/log/log.h"
#include "engine/time/callback.h"
#include "engine/time/main_queue.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/preload_order.h"

namespace rail {

using engine::Log;

namespace {

// Suppresses the loader's per-bundle logging.
class SuppressLoaderLog {
public:
    // The old value is kept rather than assumed to be true, so if logging was already off, it
    // stays off afterwards. The destructor restores it even when a load throws.
    SuppressLoaderLog() : _wasOn(std::exchange(ResLoaderBundle::echoOn(), false)) {}
    ~SuppressLoaderLog() { ResLoaderBundle::echoOn() = _wasOn; }

private:
    const bool _wasOn;
};

}  // namespace

// One of the concurrent load slots. It takes orders until the queue is empty.
struct ResLoaderBundle::PreloadQueueThreadUnit {
    std::int32_t startAtTimeStamp;  // the fixed step in which it started
    // The value of `_preloadGeneration` when the slot started. Once they differ, a stop has
    // already taken this slot out of the count.
    std::int32_t generation;
};

// Only queues the order. Loading begins when StartPreloadQueue next runs, or when a slot that is
// already running gets to it.
void ResLoaderBundle::AddPreload(const Shared<PreloadOrder>& order) {
    HOT_PATCH(ResLoaderBundle, AddPreload, order);
    preloadList.push_back(order);
}

void ResLoaderBundle::AddPreloadList(PreloadOrders orders) {
    HOT_PATCH(ResLoaderBundle, AddPreloadList, orders);
    preloadList.insert(preloadList.end(), orders.begin(), orders.end());
}

// `numThreads` limits the total, not the number to add. With 2 slots running and a limit of 5, up
// to three more start, fewer if the queue runs out first. A limit at or below the running count
// starts none.
void ResLoaderBundle::StartPreloadQueue(std::int32_t numThreads) {
    HOT_PATCH(ResLoaderBundle, StartPreloadQueue, numThreads);
    if (echoOn()) {
        Log::Info(Format("ResLoaderBundle::======开始异步加载队列，当前线程={0}，最大线程={1}，{2}个素材",
                         runningPreloadQueueThreads, numThreads, preloadList.size()));
    }
    while (runningPreloadQueueThreads < numThreads && !preloadList.empty()) {
        // Counted before LoadNext, which takes the slot off the count again if it finds the queue
        // empty.
        ++runningPreloadQueueThreads;
        LoadNext({.startAtTimeStamp = OEF::Instance().currentFrame, .generation = _preloadGeneration});
    }
}

// Takes one order and starts its load. The load's completion calls OnPreloaded, which calls this
// again with the same slot, so a slot is a chain of callbacks and not a thread.
void ResLoaderBundle::LoadNext(PreloadQueueThreadUnit slot) {
    if (preloadList.empty()) {
        --runningPreloadQueueThreads;
        return;
    }
    const Shared<PreloadOrder> order = preloadList.front();
    preloadList.pop_front();
    ABUnit& bundle = BundleOf(order->path, order->resType, order->isGuideFile);
    const ABUnit* unit = LoadAssetBundle(bundle, order->gcKey, nullptr, order->path);
    const Shared<engine::AssetLoad> load =
        unit == nullptr ? MakeShared<engine::AssetLoad>()
                        : unit->assetBundle->LoadAssetAsync(engine::AssetNameOf(order->path), order->type);
    // The loader is held weakly, since it may be gone when the load finishes. The order is shared,
    // because it has already left the queue and nothing else here keeps it alive.
    load->completed = [loader = Ref<ResLoaderBundle>(*this), slot, order](engine::AssetLoad* request) {
        if (loader) loader->OnPreloaded(slot, *order, *request);
    };
    if (unit != nullptr) return;
    // Report a missing bundle like a missing asset, in a later frame.
    load->isDone = true;
    // Completing it right here would also recurse through OnPreloaded and LoadNext once for each
    // missing bundle in a row. The lambda's copy keeps the load alive until it runs.
    engine::MainQueue::Get().Post([load] { load->completed(load.Get()); });
}

void ResLoaderBundle::OnPreloaded(const PreloadQueueThreadUnit& slot, PreloadOrder& order, engine::AssetLoad& request) {
    // Compares the slot's start, not the order's. After a stop in frame 100, a slot started in
    // frame 99 skips its callback. One started in frame 100 still runs it, and then ends at the
    // generation check below.
    if (slot.startAtTimeStamp < clearAsynPreloadTimestamp) {
        if (echoOn()) Log::Info(Format("[已取消]队列异步加载完毕：{0}", order.path));
        return;
    }
    // An exception in the callback must not stall this slot.
    if (order.callback) engine::Callback::Run([&] { order.callback(order, request); });
    // Going on would run a slot that isn't counted and later lower the count for a slot it doesn't
    // own.
    if (slot.generation != _preloadGeneration) return;  // the slot was freed by a stop
    if (echoOn()) {
        Log::Info(preloadList.empty() ? Format("队列异步加载完毕：{0}，队列已空", order.path)
                                      : Format("队列异步加载完毕：{0}，下一项：{1}，还有{2}项", order.path,
                                               preloadList.front()->path, preloadList.size() - 1));
    }
    LoadNext(slot);
}

// Loads under way aren't aborted. Their slots end when they complete, while the count is reset at
// once, so new slots can start immediately. Without `clearQueue`, the waiting orders stay for the
// next StartPreloadQueue.
void ResLoaderBundle::StopPreload(bool clearQueue) {
    HOT_PATCH(ResLoaderBundle, StopPreload, clearQueue);
    ++_preloadGeneration;
    runningPreloadQueueThreads = 0;
    clearAsynPreloadTimestamp = OEF::Instance().currentFrame;
    if (clearQueue) preloadList.clear();
}

// Loads bundles, not the assets in them, and each bundle once: three orders of which two share a
// bundle make two loads. The orders' own keys and callbacks aren't used, as every bundle is held
// by the prewarm key.
void ResLoaderBundle::PrewarmSyn(PreloadOrders prewarmList) {
    HOT_PATCH(ResLoaderBundle, PrewarmSyn, prewarmList);
    OrderedMap<ABUnit*, String> paths;  // the first path of each bundle
    for (const Shared<PreloadOrder>& order : prewarmList) {
        if (order->path.IsNullOrEmpty()) continue;
        ABUnit& bundle = BundleOf(order->path, order->resType, order->isGuideFile);
        if (!paths.Contains(&bundle)) paths.Add(&bundle, order->path);
    }
    if (echoOn()) {
        std::string pairs;
        for (const auto& [bundle, path] : paths) {
            pairs += Format("{0}[{1}, {2}]", pairs.empty() ? "" : "\n", bundle->bundleName, path);
        }
        Log::Info(Format("ResLoaderBundle::=======同步预热{0}个素材 = {1}个AB包\n{2}", prewarmList.size(), paths.Size(),
                         pairs));
    }
    // Must come after the summary above, which is logged only while `echoOn()` is still true.
    const SuppressLoaderLog silence;
    for (const auto& [bundle, path] : paths) LoadAssetBundle(*bundle, SP_GC_KEY_PREWARM, nullptr, path);
}

}  // namespace rail
