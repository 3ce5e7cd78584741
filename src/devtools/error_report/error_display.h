#pragma once

#include "base/object/object.h"
#include "engine/log/log.h"

namespace rail {

// Creates and shows an error report for the first exception or failed assertion in the log.
class ErrorDisplay : public Object {
public:
    void Start();
    void Stop() { _subscription = {}; }

private:
    void OnLine(const engine::LogLine& line);

    engine::LogSubscription _subscription;
};

}  // namespace rail
