#include "framework/threading/threader.h"

#include <utility>

#include "base/error/exception.h"
#include "base/object/shared.h"
#include "engine/time/callback.h"
#include "framework/utils/type_title.h"

namespace rail {

using engine::BackgroundThread;

void Threader::InitOperations(ThreadCurOperation iCurrent, ThreadPrevOperation iPrev, ThreadNextOperation iNext) {
    _prevOperation = iPrev ? std::move(iPrev) : [this] { return PrevExecute(); };
    _curOperation = iCurrent ? std::move(iCurrent) : [this] { return CurExecute(); };
    _nextOperation = iNext ? std::move(iNext) : [this](bool succeeded) { return NextExecute(succeeded); };
}

bool Threader::Init(ThreadCurOperation iCurrent, ThreadPrevOperation iPrev, ThreadNextOperation iNext) {
    InitOperations(std::move(iCurrent), std::move(iPrev), std::move(iNext));
    _initialized = true;
    return _curOperation != nullptr;
}

bool Threader::NextExecute(bool) {
    if (!_stopped && !_canceled && !_interrupted) return true;
    _executing = false;
    return false;
}

void Threader::Execute() {
    if (!IsCounted()) throw InvalidOperationException(GetThreaderName().Str() + " can't run: no Shared holds it");
    if (_executing.exchange(true)) return;
    _timeWatch.Stop();
    _interrupted = false;
    const std::lock_guard guard(_executorLock);
    _executor = engine::BackgroundThreads::Get().Start(
        GetThreaderName().Str(), _priority,
        [self = Shared<Threader>(this)](BackgroundThread& thread) { self->Run(thread); });
}

void Threader::Run(BackgroundThread& thread) {
    bool hasThrown = true;
    bool isFinished = true;
    engine::Callback::Run([&] {
        isFinished = RunCycles(thread);
        hasThrown = false;
    });
    if (!isFinished) return;
    if (hasThrown) _succeeded = false;
    StopWatch();
    _executing = false;
    _sleeping = false;
    _stopped = true;
    OnFinished();
}

// Returns false if an external `Abort` interrupted its sleep.
bool Threader::RunCycles(BackgroundThread& thread) {
    const auto isToEnd = [this] { return _interrupted || _canceled; };
    bool goesOn = true;
    while (goesOn) {
        if (isToEnd()) break;
        _timeWatch.Restart();
        _costTime = 0;
        if (_prevOperation) _sleeping = _prevOperation();
        if (!_sleeping) {
            if (isToEnd()) break;
            _succeeded = _curOperation();
            if (isToEnd()) break;
            goesOn = _nextOperation(_succeeded);
            StopWatch();
        }
        if (goesOn && !thread.Sleep(_sleepInterrupt)) return false;
    }
    if (goesOn) Abort();
    return true;
}

void Threader::StopWatch() {
    _timeWatch.Stop();
    _costTime = _timeWatch.ElapsedMilliseconds();
}

void Threader::Stop() {
    _interrupted = true;
    _sleeping = false;
}

void Threader::Abort() {
    Thread executor;
    {
        const std::lock_guard guard(_executorLock);
        executor = std::exchange(_executor, nullptr);
    }
    StopWatch();
    _executing = false;
    _stopped = true;
    _sleeping = false;
    if (executor != nullptr) executor->End();
}

void Threader::Dispose() {
    _timeWatch.Stop();
    _costTime = 0;
    _executing = false;
    _canceled = false;
    _interrupted = false;
    Stop();
}

Threader::Thread Threader::Executor() const {
    const std::lock_guard guard(_executorLock);
    return _executor;
}

String Threader::GetThreaderName() const { return TypeTitle(typeid(*this)); }

String Threader::ThreadName() const {
    const Thread executor = Executor();
    return executor == nullptr ? String() : String(executor->name);
}

std::int64_t Threader::ThreadId() const {
    const Thread executor = Executor();
    return executor == nullptr ? -1 : executor->id;
}

bool Threader::Activated() const {
    const Thread executor = Executor();
    return _sleeping || _executing || (executor != nullptr && executor->IsAlive());
}

}  // namespace rail
