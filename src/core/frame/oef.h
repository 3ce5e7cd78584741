#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <memory_resource>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/object/object.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/waiting/holders.h"
#include "data/framework/linked_list.h"

namespace rail {

class Product;

// A target's per-step callback, with a name for profiling output.
struct StepMethod {
    const char* name = "";
    std::function<void()> run;
};

// A call delayed by a number of steps. Keep it to cancel the call with `OEF::Remove`.
class OEFDelayCallUnit : public Object {
public:
    OEFDelayCallUnit(std::int32_t delay, std::function<void()> call) : timer(delay), callback(std::move(call)) {}
    void methodShell();

    std::int32_t timer;  // steps remaining
    std::function<void()> callback;
};

// The frame driver, where game objects register their per-step callbacks. A target has at most one callback per list
// and is responsible for removing them.
//
//     list           added by           runs                                         while paused
//     time-scalable  Add                `processSpeed` times per fixed step          no
//     default        AddUnscalable      once per fixed step, after the one above     no
//     can't-pause    AddCantPauseLink   once per fixed step, after the one above     yes
//     update         AddUpdateLink      once per rendered frame                      yes
//
// Products recycled during a fixed step return to their factories at its end. Each thread has its own driver.
// Exceptions aren't caught: one aborts the step, and `GetCurrentTarget` then tells whose callback threw.
class OEF : public Object {
public:
    static OEF& Instance();  // thread-local

    OEF();
    ~OEF() override;

    void Add(Object& target, StepMethod method);
    void AddUnscalable(Object& target, StepMethod method);
    void AddCantPauseLink(Object& target, StepMethod method);
    void AddUpdateLink(Object& target, StepMethod method);
    void Remove(const Object& target);

    // Fires in the (`delayFrame` + 1)th run of the time-scalable list.
    Shared<OEFDelayCallUnit> DelayCall(std::int32_t delayFrame, std::function<void()> callback);
    void DelayCanPauseCall(std::int32_t delayFrame, std::function<void()> callback);  // also counts down while paused

    void AddRecycleList(Product& product);
    void RecycleProducts();  // last in, first out

    void FixedUpdate();
    void Update();

    // Each runs one list once and appends its callbacks' times to `timings`, if given.
    void UpdateTimeScalableLink(std::string* timings = nullptr);
    void UpdateTimeScalableLinkLastTime(std::string* timings = nullptr) { UpdateTimeScalableLink(timings); }
    void UpdateDefaultLink(std::string* timings = nullptr);
    void UpdateCantPauseLink(std::string* timings = nullptr) { Walk(CantPause, timings); }
    void UpdateUpdateLink();

    bool IsSysPause() const { return pauses.IsHeld(); }
    void SetSysPause(bool isPause) { pauses.Set(*this, isPause); }  // the one pause that scripts and panels share

    void Clear();  // aborts a running iteration; nothing runs until the next fixed step ends
    void Destory();

    Object* GetCurrentTarget() const;

    std::int32_t currentFrame = 0;  // fixed steps completed
    std::int32_t synFrame = 0;      // runs of the time-scalable list
    std::int32_t renderFrame = 0;
    Holders pauses;  // each pauser holds it for itself, so that nobody ends another's pause
    bool isEffectPause = false;
    Product* debuggingObject = nullptr;       // the last product processed, for error reports
    std::int32_t debug_efficient_oneoff = 0;  // how many upcoming fixed steps to profile and log
    float debug_lastFixedUpdateTime = 0;      // in seconds
    float debug_lastUpdateTime = 0;

private:
    struct Step {
        Ref<Object> target;
        StepMethod method;
        Shared<OEFDelayCallUnit> delayed;  // kept alive until it fires
        const Object* key = nullptr;       // in `byTarget`; may dangle
    };
    using Node = R::LinkNode<Step>;

    struct CallbackList {
        R::LinkHead<Step> nodes;
        std::pmr::unsynchronized_pool_resource entries;  // pooled products join and leave all the time
        std::pmr::unordered_map<const Object*, Node*> byTarget{&entries};
    };
    enum ListKind : std::uint8_t { Default, TimeScalable, CantPause, PerFrame, ListCount };  // in the order of removal

    bool IsPaused() const { return IsSysPause() || isEffectPause; }
    void AddTo(ListKind kind, Object& target, Step step);
    void Walk(ListKind kind, std::string* timings);
    static void RunTimed(const Step& step, std::string& timings);
    void RunFixedStep(std::string* timings);

    std::array<std::unique_ptr<CallbackList>, ListCount> _lists;
    std::vector<std::unique_ptr<CallbackList>> _cleared;  // kept alive: a callback in one of them may still be running
    R::LinkHead<Product*> _productRecyleLink;
    std::uint32_t _recycleRuns = 0;  // how often that list has been emptied
    Node* _currentNode = nullptr;
    bool _isClear = false;
};

}  // namespace rail
