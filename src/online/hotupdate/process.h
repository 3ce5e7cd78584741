#pragma once

#include <cstdint>
#include <functional>

#include "base/containers/ordered_map.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/text/string.h"

namespace rail::online {

class HotfixController;
class ProcessGroup;

// The numbers aren't the order in which they run; see `HotfixController`.
enum class HotfixState : std::int32_t {
    CheckVersion,
    WriteVersionCfg,
    CompareIndex,
    DownloadPatch,
    DeletePatch,
    DeleteUnnecessaryAssets,
    VerificationFile,
    Finished,
};

// One step of a hot update. `Finish` runs the following steps inside the same call, and the last of them destroys the
// controller, so nothing may come after it.
class ProcessBase : public Object {
public:
    explicit ProcessBase(HotfixController& controller);
    void SetParams(ProcessGroup& group, HotfixState state, HotfixState nextState);
    void SetFinishCallBack(std::function<void()> callBack) { _finishCallBack = std::move(callBack); }

    virtual void Excute();        // overrides call this first
    virtual void Update() {}      // every frame
    virtual void UpdateView() {}  // at each refresh of the screen, if `isShowPercentBar`
    void Finish();
    void GoToNextStep() { ChangeState(true); }
    void ChangeState(bool isNext);  // false skips to the end

    HotfixState state() const { return _state; }
    float percent() const { return _percent; }

    String name = "";  // the status text
    String info = "";  // replaces it if `isShowPercentBar`
    bool isShowPercentBar = false;

protected:
    // Runs `work`. If it throws, logs that, shows the retry prompt and returns false.
    bool Attempt(const std::function<void()>& work) const;

    const Ref<HotfixController> _hotfixController;
    float _percent = 0;

private:
    Ref<ProcessGroup> _group;
    HotfixState _state = HotfixState::Finished;
    HotfixState _nextState = HotfixState::Finished;
    std::function<void()> _finishCallBack;
};

// A chain of steps, each of which knows the next.
class ProcessGroup final : public Object {
public:
    void AddProcess(HotfixState state, Shared<ProcessBase> process, HotfixState nextState);
    void Execute(HotfixState firstState, std::function<void()> whenFinished);
    void ExcuteState(HotfixState state);
    void Clear() { _callback = nullptr; }
    void Destroy();

    Shared<ProcessBase> currentState() const { return _currentState; }  // after the end, still the last one

private:
    OrderedMap<HotfixState, Shared<ProcessBase>> _processDic;
    std::function<void()> _callback;
    Shared<ProcessBase> _currentState;
};

}  // namespace rail::online
