#pragma once

#include <cstdint>
#include <deque>
#include <mutex>

#include "framework/data/json_data.h"

namespace rail::online {

class DownloadSpeedUnit final : public JsonDataOf<DownloadSpeedUnit> {
public:
    static DownloadSpeedUnit Create(const String& iKey, std::int64_t iSize, std::int64_t iTime);
    bool Valid() const override { return !key.IsNullOrEmpty(); }

    std::int64_t no = -1;
    String key;             // the file's name
    std::int64_t size = 0;  // negative when a file starts over
    std::int64_t timeTicks = 0;
};

// The download rate over a sliding window. Times are `UtilsTime::GetCurDateTimeTicks`. Thread-safe.
class DownloadSpeed {
public:
    void Init(std::int64_t startTime, float windowSeconds);
    void AddSpeedPoint(DownloadSpeedUnit sample);
    void Clear();

    // From the first to the last sample in the window. It drops the older ones and updates `SampleTotalDataSize`.
    std::int64_t SampleCostTime();
    std::int64_t SampleTotalDataSize() const;
    float CalcDownloadSpeed();           // in bytes per millisecond
    std::int64_t TotalCostTime() const;  // since the start; 0 with fewer than two samples

private:
    void DropOlderThanWindow(std::int64_t now);

    mutable std::recursive_mutex _lock;
    std::int64_t _noCounter = -1;
    std::int64_t _sampleStartTimeTick = 0;
    float _sampleInterval = 30;
    std::int64_t _sampleTotalDataSize = 0;
    std::deque<DownloadSpeedUnit> _speedPoints;
};

}  // namespace rail::online
