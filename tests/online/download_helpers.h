#pragma once

#include <chrono>
#include <functional>
#include <random>
#include <string>
#include <thread>
#include <utility>

#include "online/download/downloader.h"

namespace rail::online {

// Switches the workers' pauses off while it lives.
class WithoutDownloadPauses {
public:
    ~WithoutDownloadPauses() {
        Downloader::DefaultSleepInterruptMS = _betweenFiles;
        Downloader::MIN_READ_INTERVAL = _least;
        Downloader::MAX_READ_INTERVAL = _most;
        Downloader::HeartBeatTimeoutMS = _heartBeat;
    }

private:
    const std::int32_t _betweenFiles = std::exchange(Downloader::DefaultSleepInterruptMS, 0);
    const std::int32_t _least = std::exchange(Downloader::MIN_READ_INTERVAL, 0);
    const std::int32_t _most = std::exchange(Downloader::MAX_READ_INTERVAL, 0);
    const std::int32_t _heartBeat = Downloader::HeartBeatTimeoutMS;
};

inline std::string RandomBytes(std::size_t size, std::uint32_t seed = 1) {
    std::minstd_rand random(seed);
    std::string bytes(size, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random() >> 8);
    return bytes;
}

// Returns false after half a minute.
inline bool Eventually(const std::function<bool()>& isTrue) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!isTrue()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

}  // namespace rail::online
