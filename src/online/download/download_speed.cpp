#include "online/download/download_speed.h"

#include <algorithm>

#include "framework/utils/utils_time.h"

namespace rail::online {

DownloadSpeedUnit DownloadSpeedUnit::Create(const String& iKey, std::int64_t iSize, std::int64_t iTime) {
    DownloadSpeedUnit sample;
    sample.key = iKey;
    sample.size = iSize;
    sample.timeTicks = iTime;
    return sample;
}

void DownloadSpeed::Init(std::int64_t startTime, float windowSeconds) {
    const std::lock_guard guard(_lock);
    Clear();
    _noCounter = 0;
    _sampleStartTimeTick = startTime;
    _sampleInterval = windowSeconds;
    AddSpeedPoint(DownloadSpeedUnit::Create("StartPoint", 0, startTime));
}

void DownloadSpeed::AddSpeedPoint(DownloadSpeedUnit sample) {
    if (!sample.Valid()) return;
    const std::lock_guard guard(_lock);
    DropOlderThanWindow(sample.timeTicks);  // bounds the memory while nobody reads the rate
    sample.no = ++_noCounter;
    _speedPoints.push_back(std::move(sample));
}

void DownloadSpeed::Clear() {
    const std::lock_guard guard(_lock);
    _noCounter = -1;
    _sampleStartTimeTick = _sampleTotalDataSize = 0;
    _sampleInterval = 30;
    _speedPoints.clear();
}

std::int64_t DownloadSpeed::SampleCostTime() {
    const std::lock_guard guard(_lock);
    DropOlderThanWindow(UtilsTime::GetCurDateTimeTicks());
    _sampleTotalDataSize = 0;
    for (const DownloadSpeedUnit& sample : _speedPoints) _sampleTotalDataSize += sample.size;
    if (_speedPoints.empty()) return 0;
    return std::max<std::int64_t>(0, _speedPoints.back().timeTicks - _speedPoints.front().timeTicks);
}

std::int64_t DownloadSpeed::SampleTotalDataSize() const {
    const std::lock_guard guard(_lock);
    return _sampleTotalDataSize;
}

float DownloadSpeed::CalcDownloadSpeed() {
    const std::lock_guard guard(_lock);
    const std::int64_t time = SampleCostTime();
    return time < 1 ? 0 : static_cast<float>(_sampleTotalDataSize) / static_cast<float>(time);
}

std::int64_t DownloadSpeed::TotalCostTime() const {
    const std::lock_guard guard(_lock);
    if (_speedPoints.size() < 2) return 0;
    return std::max<std::int64_t>(0, UtilsTime::GetCurDateTimeTicks() - _sampleStartTimeTick);
}

void DownloadSpeed::DropOlderThanWindow(std::int64_t now) {
    const auto window = static_cast<std::int64_t>(_sampleInterval * 1000);
    // Samples seem to come from the future once the device's clock has been set back.
    const auto isOutside = [&](std::int64_t age) { return age < 0 || age >= window; };
    while (!_speedPoints.empty() && isOutside(now - _speedPoints.front().timeTicks)) _speedPoints.pop_front();
}

}  // namespace rail::online
