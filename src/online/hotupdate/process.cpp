#include "online/hotupdate/process.h"

#include "core/hotpatch/breaks_at.h"
#include "engine/log/log.h"
#include "online/hotupdate/hotfix_controller.h"

namespace rail::online {

ProcessBase::ProcessBase(HotfixController& controller) : _hotfixController(controller) {}

void ProcessBase::SetParams(ProcessGroup& group, HotfixState state, HotfixState nextState) {
    _group = group;
    _state = state;
    _nextState = nextState;
}

void ProcessBase::Excute() {
    _percent = 0;
    isShowPercentBar = false;
}

void ProcessBase::Finish() {
    const std::function<void()> callBack = std::exchange(_finishCallBack, nullptr);
    GoToNextStep();
    if (callBack) callBack();
}

void ProcessBase::ChangeState(bool isNext) {
    const Shared<ProcessBase> self(this);
    if (_group) _group->ExcuteState(isNext ? _nextState : HotfixState::Finished);
}

bool ProcessBase::Attempt(const std::function<void()>& work) const {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        engine::Log::Error(std::string("The hot update failed: ") + error.what());
        _hotfixController->SetModel(StartText::DownloadFailed);
        _hotfixController->ProcessFail();
        return false;
    }
}

void ProcessGroup::AddProcess(HotfixState state, Shared<ProcessBase> process, HotfixState nextState) {
    process->SetParams(*this, state, nextState);
    _processDic.Add(state, std::move(process));
}

void ProcessGroup::Execute(HotfixState firstState, std::function<void()> whenFinished) {
    _callback = std::move(whenFinished);
    ExcuteState(firstState);
}

void ProcessGroup::ExcuteState(HotfixState state) {
    const Shared<ProcessGroup> self(this);
    if (BreaksAt("ProcessGroup", "beforeStateExecute", this, state)) return;
    if (state != HotfixState::Finished) {
        const Shared<ProcessBase> process = _currentState = _processDic.Get(state);
        process->Excute();
    } else if (const std::function<void()> callback = _callback) {
        callback();
    }
    BreaksAt("ProcessGroup", "afterStateExecute", this, state);
}

void ProcessGroup::Destroy() {
    Clear();
    _processDic.Clear();
    _currentState = nullptr;
}

}  // namespace rail::online
