/*
 * Adds up deltas from its owner until a target is reached, telling listeners about progress and
 * the end. A new counter is idle: `Start` must come first, as `Update` ignores deltas unless the
 * state is counting and not paused. The deltas alone move the value, while the clock only spaces
 * out the progress reports and measures the time since the start. The counter type is just handed
 * on to listeners.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/text/format.h"
#include "base/time/date_time.h"
#include "engine/time/listeners.h"

namespace rail {

enum class CounterState : std::int32_t { None, Idle, Counting, End };
enum class CounterType : std::int32_t { TimeCounter, NumberCounter, ProgressCount };
enum class CounterMode : std::int32_t { CountDown, CountUp };

// Counts down from a target to zero, or up to it, by the deltas passed to `Update`. It reports progress at most once
// per interval, reports the end, and then restarts if it loops.
template <class T>
class Counter {
public:
    using CounterUpdated =
        std::function<void(T iCurValue, T iDstValue, CounterType iType, CounterState iState, bool iLoop)>;
    static constexpr std::int64_t defaultInterval = 100;  // in milliseconds

    Counter(CounterType iType, T iDstValue, const CounterUpdated& iOnCounterUpdate = {},
            CounterMode iMode = CounterMode::CountDown, bool iLoop = false, std::int64_t iInterval = defaultInterval)
        : _type(iType), _mode(iMode), _isLoop(iLoop), _dstValue(iDstValue) {
        Init(iInterval);
        if (iOnCounterUpdate) OnCounterUpdated.Add(iOnCounterUpdate);
    }

    // Leaves the value as it is, so after an end use `Restart` to count again from the beginning.
    void Start() {
        _state = CounterState::Counting;
        _isPausing = false;
        _startTime = DateTime::UtcNow();
    }
    // The state stays at counting, so `IsCounting` is still true, and `DeltaTime` goes on growing.
    void Pause() { _isPausing = true; }
    void Resume() { _isPausing = false; }
    void End() {
        _isPausing = false;
        // Set before the listeners run, so they see the end, and one that calls `Restart` has its
        // new state kept.
        _state = CounterState::End;
        Notify(_state);
    }
    void Reset() { Init(defaultInterval); }
    void Restart() {
        Reset();
        Start();
    }
    // Counting up, the new target applies from the next update. Counting down, the value starts
    // from it only after the next reset.
    void ResetMaxValue(T iValue) { _dstValue = iValue; }  // keeps the current value

    // Returns true if this update finished the count.
    bool Update(T iDeltaValue) {
        if (_isPausing || _state != CounterState::Counting) return false;
        // The value isn't clamped: with 0.25 left and a delta of 0.5, the end is reported with
        // -0.25.
        _value = _mode == CounterMode::CountUp ? _value + iDeltaValue : _value - iDeltaValue;
        if (IsCountOver()) {
            if (!_isLoop) {
                End();
                return true;
            }
            // Reports the end before the restart replaces the value. The caller gets false, so
            // only listeners learn that a round is over.
            Notify(CounterState::End);
            Restart();
            return false;
        }
        const DateTime now = DateTime::UtcNow();
        // The first update only sets the time to measure from. At an interval of 100, updates at
        // 0, 100 and 150 milliseconds report at 150 alone, as the gap must be larger than the
        // interval.
        if (_lastUpdateTime == DateTime()) _lastUpdateTime = now;
        if (now - _lastUpdateTime > TimeSpan::Milliseconds(_interval)) {
            _lastUpdateTime = now;
            Notify(_state);
        }
        return false;
    }

    CounterType Type() const { return _type; }
    CounterMode Mode() const { return _mode; }
    CounterState State() const { return _state; }
    bool IsIdle() const { return _state == CounterState::Idle; }
    bool IsCounting() const { return _state == CounterState::Counting; }
    bool Loop() const { return _isLoop; }
    bool Pausing() const { return _isPausing; }
    std::int64_t Interval() const { return _interval; }  // in milliseconds
    TimeSpan DeltaTime() const {                         // since the last start
        // Zero before the first start, and also if the system clock was set back to before it.
        return _startTime == DateTime() ? TimeSpan() : std::max(DateTime::UtcNow() - _startTime, TimeSpan());
    }
    T DstValue() const { return _dstValue; }
    T Value() const { return _value; }
    std::string GetValue() const { return Format("{0}", _value); }

    engine::Listeners<T, T, CounterType, CounterState, bool> OnCounterUpdated;

private:
    void Init(std::int64_t interval) {
        _isPausing = false;
        _interval = interval;
        _state = CounterState::Idle;
        _value = _mode == CounterMode::CountUp ? T() : _dstValue;
    }
    bool IsCountOver() const { return _mode == CounterMode::CountUp ? _dstValue <= _value : _value <= T(); }
    void Notify(CounterState state) { OnCounterUpdated.Notify(_value, _dstValue, _type, state, _isLoop); }

    const CounterType _type;
    const CounterMode _mode;
    const bool _isLoop;
    CounterState _state = CounterState::None;
    bool _isPausing = false;
    std::int64_t _interval = defaultInterval;
    DateTime _startTime;
    DateTime _lastUpdateTime;  // of the last progress report
    T _dstValue;
    T _value = T();
};

// Counts seconds.
class TimeCounter : public Counter<float> {
public:
    explicit TimeCounter(const CounterUpdated& iOnCounterUpdate, float iDstValue = 30,
                         CounterMode iMode = CounterMode::CountDown, bool iLoop = false, std::int64_t iInterval = 1000)
        : Counter(CounterType::TimeCounter, iDstValue, iOnCounterUpdate, iMode, iLoop, iInterval) {}
};

}  // namespace rail
