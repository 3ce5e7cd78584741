#pragma once

#include <string>
#include <vector>

#include "engine/log/log.h"

namespace rail {

// Captures log messages during its lifetime.
struct LogLines {
    std::vector<std::string> text;

private:
    engine::LogSubscription _listening =
        engine::Log::Subscribe([this](const engine::LogLine& line) { text.push_back(line.text); });
};

}  // namespace rail
