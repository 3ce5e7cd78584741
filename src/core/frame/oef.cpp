#include "core/frame/oef.h"

#include <chrono>
#include <optional>
#include <utility>

#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/product.h"
#include "engine/log/log.h"
#include "engine/skeleton/skeleton_player.h"

namespace rail {

namespace {

thread_local std::unique_ptr<OEF> driver;

// Measures real time, independent of the game clock.
class StopWatch {
public:
    double Milliseconds() const {
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - _start).count();
    }
    float Seconds() const { return static_cast<float>(Milliseconds() / 1000); }

private:
    std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();
};

// Runs a part of a step. If the step is profiled, appends "--<label>=<milliseconds>" to its output; otherwise the clock
// isn't read, which would cost a battle without views a tenth of its time.
template <class Part>
void RunPart(std::string* timings, const char* label, const Part& part) {
    if (timings == nullptr) return part();
    const StopWatch watch;
    part();
    *timings += Format("--{0}={1:F3}\n", label, watch.Milliseconds());
}

// While in scope, skeleton updates only accumulate their time.
class DeferSkeletonUpdates {
public:
    DeferSkeletonUpdates() { engine::SkeletonPlayer::deferUpdates = true; }
    ~DeferSkeletonUpdates() { engine::SkeletonPlayer::deferUpdates = false; }
    DeferSkeletonUpdates(const DeferSkeletonUpdates&) = delete;
    DeferSkeletonUpdates& operator=(const DeferSkeletonUpdates&) = delete;
};

}  // namespace

void OEFDelayCallUnit::methodShell() {
    if (timer >= 1) {
        --timer;
        return;
    }
    OEF::Instance().Remove(*this);
    callback();
}

OEF& OEF::Instance() {
    if (driver == nullptr) driver = std::make_unique<OEF>();
    return *driver;
}

OEF::OEF() {
    for (auto& list : _lists) list = std::make_unique<CallbackList>();
}
OEF::~OEF() = default;

void OEF::AddTo(ListKind kind, Object& target, Step step) {
    CallbackList& list = *_lists[kind];
    const auto found = list.byTarget.find(&target);
    if (found != list.byTarget.end()) {
        // A duplicate, unless the entry is from a destroyed object at the same address.
        if (found->second->item.target) return;
        found->second->isReadyToDestroy = true;
    }
    step.target = target;
    step.key = &target;
    list.byTarget[&target] = list.nodes.AddLast(std::move(step));
}

void OEF::Add(Object& target, StepMethod method) {
    AddTo(TimeScalable, target, {.target = {}, .method = std::move(method), .delayed = {}});
}
void OEF::AddUnscalable(Object& target, StepMethod method) {
    AddTo(Default, target, {.target = {}, .method = std::move(method), .delayed = {}});
}
void OEF::AddCantPauseLink(Object& target, StepMethod method) {
    AddTo(CantPause, target, {.target = {}, .method = std::move(method), .delayed = {}});
}
void OEF::AddUpdateLink(Object& target, StepMethod method) {
    AddTo(PerFrame, target, {.target = {}, .method = std::move(method), .delayed = {}});
}

void OEF::Remove(const Object& target) {
    HOT_PATCH(OEF, Remove, target);
    for (const auto& list : _lists) {
        const auto found = list->byTarget.find(&target);
        if (found == list->byTarget.end()) continue;
        found->second->isReadyToDestroy = true;
        list->byTarget.erase(found);
    }
}

Shared<OEFDelayCallUnit> OEF::DelayCall(std::int32_t delayFrame, std::function<void()> callback) {
    HOT_PATCH(OEF, DelayCall, delayFrame, callback);
    auto unit = MakeShared<OEFDelayCallUnit>(delayFrame, std::move(callback));
    AddTo(TimeScalable, *unit,
          {.target = {}, .method = {"methodShell", [call = unit.Get()] { call->methodShell(); }}, .delayed = unit});
    return unit;
}

void OEF::DelayCanPauseCall(std::int32_t delayFrame, std::function<void()> callback) {
    HOT_PATCH(OEF, DelayCanPauseCall, delayFrame, callback);
    const auto unit = MakeShared<OEFDelayCallUnit>(delayFrame, std::move(callback));
    AddTo(CantPause, *unit,
          {.target = {}, .method = {"methodShell", [call = unit.Get()] { call->methodShell(); }}, .delayed = unit});
}

void OEF::AddRecycleList(Product& product) {
    _productRecyleLink.AddFirst(&product, [&product] { product.RecycleForOEF(); });
}

void OEF::RecycleProducts() {
    // A product queued meanwhile goes to the front and waits for the next step.
    const std::uint32_t run = ++_recycleRuns;
    R::LinkNode<Product*>* following = nullptr;
    for (auto* node = _productRecyleLink.first; node != nullptr; node = following) {
        following = node->next;
        node->Remove({.isDestroyed = true, .isPooled = true});
        if (run != _recycleRuns) return;  // recycling this product has called this function, which did the rest
    }
}

void OEF::Walk(ListKind kind, std::string* timings) {
    CallbackList& list = *_lists[kind];
    Node* node = list.nodes.first;
    while (node != nullptr && !_isClear) {
        Node* const following = node->next;
        if (node->isReadyToDestroy || !node->item.target) {
            // A target that was destroyed without `Remove` still has its entry, and its address will be used again.
            if (!node->isReadyToDestroy) list.byTarget.erase(node->item.key);
            node->Remove({.isDestroyed = true, .isPooled = true});
            node = following;
            continue;
        }
        _currentNode = node;
        if (timings == nullptr) {
            node->item.method.run();
        } else {
            RunTimed(node->item, *timings);
        }
        // An entry added by the last callback runs in this pass, except in the default list.
        node = kind == Default ? following : node->next;
    }
}

void OEF::RunTimed(const Step& step, std::string& timings) {
    const StopWatch watch;
    step.method.run();
    const Object* target = step.target.Get();  // it may just have been destroyed
    timings += Format("{0:F3} \t{1}/{2}\n", watch.Milliseconds(),
                      target == nullptr ? std::string_view("?") : target->GetClass().ShortName(), step.method.name);
}

void OEF::UpdateTimeScalableLink(std::string* timings) {
    if (IsPaused()) return;
    ++synFrame;
    Walk(TimeScalable, timings);
}

void OEF::UpdateDefaultLink(std::string* timings) {
    if (!IsPaused()) Walk(Default, timings);
}

void OEF::UpdateUpdateLink() {
    ++renderFrame;
    Walk(PerFrame, nullptr);
}

void OEF::RunFixedStep(std::string* timings) {
    const GameSetting& setting = GameSetting::Instance();
    RunPart(timings, "ts1", [&] {
        // Keeps skeleton updates out of the profile of the repeated runs.
        std::optional<DeferSkeletonUpdates> deferred;
        if (timings != nullptr) deferred.emplace();
        for (std::int32_t run = 1; run < setting.processSpeed; ++run) UpdateTimeScalableLink(timings);
    });
    RunPart(timings, "ts2", [&] {
        if (setting.processSpeed > 0) UpdateTimeScalableLinkLastTime(timings);
    });
    RunPart(timings, "def", [&] { UpdateDefaultLink(timings); });
    RunPart(timings, "cp", [&] { UpdateCantPauseLink(timings); });
    RunPart(timings, "rec", [&] { RecycleProducts(); });

    _isClear = false;
    _cleared.clear();
    _currentNode = nullptr;
    debuggingObject = nullptr;
    ++currentFrame;
}

void OEF::FixedUpdate() {
    HOT_PATCH(OEF, FixedUpdate);
    const StopWatch watch;
    if (debug_efficient_oneoff <= 0) {
        RunFixedStep(nullptr);
        debug_lastFixedUpdateTime = watch.Seconds();
        return;
    }
    --debug_efficient_oneoff;
    std::string timings;
    RunFixedStep(&timings);
    engine::Log::Info(Format("====OEF::#={0} {1:F3}ms\n{2}", currentFrame, watch.Milliseconds(), timings));
}

void OEF::Update() {
    HOT_PATCH(OEF, Update);
    const StopWatch watch;
    UpdateUpdateLink();
    debug_lastUpdateTime = watch.Seconds();
}

void OEF::Clear() {
    HOT_PATCH(OEF, Clear);
    _currentNode = nullptr;
    debuggingObject = nullptr;
    _isClear = true;
    for (auto& list : _lists) _cleared.push_back(std::exchange(list, std::make_unique<CallbackList>()));
    ++_recycleRuns;
    _productRecyleLink.Clear();
}

void OEF::Destory() {
    Clear();
    driver.reset();
}

Object* OEF::GetCurrentTarget() const {
    if (_currentNode == nullptr) return nullptr;
    for (const ListKind kind : {TimeScalable, Default, CantPause, PerFrame}) {
        for (const auto& [target, node] : _lists[kind]->byTarget) {
            if (node == _currentNode) return node->item.target.Get();
        }
    }
    return nullptr;
}

}  // namespace rail
