#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/object/object.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "data/framework/linked_list.h"

namespace rail {

class Product;

// What runs each step for a target, with the name that measured steps print.
struct StepMethod {
    const char* name = "";
    std::function<void()> run;
};

// A call that waits for some runs of its list. Keep it to cancel it by `OEF::Remove`.
class OEFDelayCallUnit : public Object {
public:
    OEFDelayCallUnit(std::int32_t delay, std::function<void()> call) : timer(delay), callback(std::move(call)) {}
    void methodShell();

    std::int32_t timer;  // runs still to wait
    std::function<void()> callback;
};

// The frame driver: the one place where game objects register what they do every step. A target has
// at most one callback in each list and removes all of them by itself.
//
//     list           added by           runs                                         while paused
//     time-scalable  Add                `processSpeed` times per fixed step          no
//     default        AddUnscalable      once per fixed step, after the one above     no
//     can't-pause    AddCantPauseLink   once per fixed step, after the one above     yes
//     update         AddUpdateLink      once per rendered frame                      yes
//
// At the end of each fixed step the products recycled in it go back to their factories. Each thread
// has a driver of its own. Nothing is caught: an error ends the step, and `GetCurrentTarget` then
// names whose callback it was.
class OEF : public Object {
public:
    static OEF& Instance();  // of the calling thread

    OEF();
    ~OEF() override;

    void Add(Object& target, StepMethod method);
    void AddUnscalable(Object& target, StepMethod method);
    void AddCantPauseLink(Object& target, StepMethod method);
    void AddUpdateLink(Object& target, StepMethod method);
    void Remove(const Object& target);

    // Fires in the (`delayFrame` + 1)th run of the time-scalable list.
    Shared<OEFDelayCallUnit> DelayCall(std::int32_t delayFrame, std::function<void()> callback);
    void DelayCanPauseCall(std::int32_t delayFrame, std::function<void()> callback);  // counts while paused too

    void AddRecycleList(Product& product);
    void RecycleProducts();  // those queued last go first

    void FixedUpdate();
    void Update();

    void Clear();  // ends the walk that calls it; nothing runs until the next fixed step has ended
    void Destory();

    Object* GetCurrentTarget() const;

    std::int32_t currentFrame = 0;  // fixed steps completed
    std::int32_t synFrame = 0;      // runs of the time-scalable list
    std::int32_t renderFrame = 0;
    bool isSysPause = false;
    bool isEffectPause = false;
    Product* debuggingObject = nullptr;       // the product last worked on, for the error report
    std::int32_t debug_efficient_oneoff = 0;  // fixed steps to come that are measured and logged
    float debug_lastFixedUpdateTime = 0;      // in seconds
    float debug_lastUpdateTime = 0;

private:
    struct Step {
        Ref<Object> target;
        StepMethod method;
        Shared<OEFDelayCallUnit> delayed;  // kept until it has fired
        const Object* key = nullptr;       // in `byTarget`; may dangle
    };
    using Node = R::LinkNode<Step>;

    struct CallbackList {
        R::LinkHead<Step> nodes;
        std::unordered_map<const Object*, Node*> byTarget;
    };
    enum ListKind : std::uint8_t { Default, TimeScalable, CantPause, PerFrame, ListCount };  // in the order of removal

    bool IsPaused() const { return isSysPause || isEffectPause; }
    void AddTo(ListKind kind, Object& target, Step step);
    void Walk(ListKind kind, std::string* timings);
    static void RunTimed(const Step& step, std::string& timings);
    void RunFixedStep(std::string* timings);

    std::array<std::unique_ptr<CallbackList>, ListCount> _lists;
    std::vector<std::unique_ptr<CallbackList>> _cleared;  // by a callback that may still run in one of them
    R::LinkHead<Product*> _productRecyleLink;
    Node* _currentNode = nullptr;
    bool _isClear = false;
};

}  // namespace rail
