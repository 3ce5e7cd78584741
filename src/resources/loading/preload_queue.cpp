// Loading ahead of need: a few assets at a time while the game runs, or whole bundles at once.

#include <utility>

#include "base/containers/ordered_map.h"
#include "base/text/format.h"
#include "core/frame/oef.h"
#include "core/settings/game_setting.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/asset_file.h"
#include "engine/log/log.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/preload_order.h"

namespace rail {

using engine::Log;

namespace {

bool EchoOn() { return GameSetting::Instance().logSwitch_resLoader; }

}  // namespace

// One of the loads that run side by side. It takes order after order until the queue is empty.
struct ResLoaderBundle::PreloadQueueThreadUnit {
    std::int32_t startAtTimeStamp;  // the fixed step it began in
    std::int32_t generation;
};

void ResLoaderBundle::AddPreload(const Shared<PreloadOrder>& order) { preloadList.push_back(order); }

void ResLoaderBundle::AddPreloadList(PreloadOrders orders) {
    preloadList.insert(preloadList.end(), orders.begin(), orders.end());
}

void ResLoaderBundle::StartPreloadQueue(std::int32_t numThreads) {
    if (EchoOn()) {
        Log::Info(Format("ResLoaderBundle::======开始异步加载队列，当前线程={0}，最大线程={1}，{2}个素材",
                         runningPreloadQueueThreads, numThreads, preloadList.size()));
    }
    while (runningPreloadQueueThreads < numThreads && !preloadList.empty()) {
        ++runningPreloadQueueThreads;
        LoadNext({.startAtTimeStamp = OEF::Instance().currentFrame, .generation = _preloadGeneration});
    }
}

// An order whose bundle can't be loaded makes way for the next one.
void ResLoaderBundle::LoadNext(PreloadQueueThreadUnit slot) {
    while (!preloadList.empty()) {
        const Shared<PreloadOrder> order = preloadList.front();
        preloadList.pop_front();
        const String bundleName = GetBundleName(order->path, order->resType, order->isGuideFile);
        const ABUnit* unit = LoadAssetBundle(bundleName, order->gcKey, nullptr, order->path);
        if (unit == nullptr) {
            engine::AssetLoad nothing;
            nothing.isDone = true;
            if (order->callback) order->callback(*order, nothing);
            continue;
        }
        const Shared<engine::AssetLoad> load =
            unit->assetBundle->LoadAssetAsync(engine::AssetNameOf(order->path), order->type);
        load->completed = [loader = Ref<ResLoaderBundle>(*this), slot, order](engine::AssetLoad* request) {
            if (loader) loader->OnPreloaded(slot, *order, *request);
        };
        return;
    }
    --runningPreloadQueueThreads;
}

void ResLoaderBundle::OnPreloaded(const PreloadQueueThreadUnit& slot, PreloadOrder& order, engine::AssetLoad& request) {
    if (slot.startAtTimeStamp < clearAsynPreloadTimestamp) {
        if (EchoOn()) Log::Info(Format("[已取消]队列异步加载完毕：{0}", order.path));
        return;
    }
    if (order.callback) order.callback(order, request);
    if (slot.generation != _preloadGeneration) return;  // its place is free since the stop
    if (EchoOn()) {
        Log::Info(preloadList.empty() ? Format("队列异步加载完毕：{0}，队列已空", order.path)
                                      : Format("队列异步加载完毕：{0}，下一项：{1}，还有{2}项", order.path,
                                               preloadList.front()->path, preloadList.size() - 1));
    }
    LoadNext(slot);
}

void ResLoaderBundle::StopPreload(bool clearQueue) {
    ++_preloadGeneration;
    runningPreloadQueueThreads = 0;
    clearAsynPreloadTimestamp = OEF::Instance().currentFrame;
    if (clearQueue) preloadList.clear();
}

void ResLoaderBundle::PrewarmSyn(PreloadOrders prewarmList) {
    OrderedMap<String, String> paths;  // the first of each bundle
    for (const Shared<PreloadOrder>& order : prewarmList) {
        if (order->path.IsNullOrEmpty()) continue;
        const String name = GetBundleName(order->path, order->resType, order->isGuideFile);
        if (!name.IsNullOrEmpty() && !paths.Contains(name)) paths.Add(name, order->path);
    }
    bool& echo = GameSetting::Instance().logSwitch_resLoader;
    if (echo) {
        std::string pairs;
        for (const auto& [name, path] : paths) pairs += Format("{0}[{1}, {2}]", pairs.empty() ? "" : "\n", name, path);
        Log::Info(Format("ResLoaderBundle::=======同步预热{0}个素材 = {1}个AB包\n{2}", prewarmList.size(), paths.Size(),
                         pairs));
    }
    const bool wasOn = std::exchange(echo, false);  // the list above says it all
    for (const auto& [name, path] : paths) LoadAssetBundle(name, SP_GC_KEY_PREWARM, nullptr, path);
    echo = wasOn;
}

}  // namespace rail
