#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/settings/game_setting.h"

namespace rail {

// What error reports say of the device. Nothing is asked of it before the program allows that.
class UtilsDevices {
public:
    enum class IpAddressType : std::int32_t { Ip4, Ip6 };

    static bool Enable();
    static void SetEnable(bool isEnabled);

    // "UnKnown" for what may not or can't be told.
    static std::string GetDeviceModel();
    static std::string GetDeviceName();
    static std::string GetIpAddress(IpAddressType iIpType = IpAddressType::Ip4);
    // In bytes, 0 likewise.
    static std::int64_t GetRunningMemoryTotalSize();
    static std::int64_t GetRunningMemoryRestSize();
};

class UtilsPlatform {
public:
    static std::string_view ConvertToBuildTarget(PlatformType iPlatform);  // "Pc64"; throws NotImplemented
};

}  // namespace rail
