#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/error/exception.h"

namespace rail {

enum class PlatformType : std::int32_t;

// Device information for error reports. The device isn't queried until the application allows it.
class UtilsDevices {
public:
    enum class IpAddressType : std::int32_t { Ip4, Ip6 };

    static bool Enable();
    static void SetEnable(bool isEnabled);

    // These return "UnKnown" if the value is unavailable or not allowed.
    static std::string GetDeviceModel();
    static std::string GetDeviceName();
    static std::string GetIpAddress(IpAddressType iIpType = IpAddressType::Ip4);
    // In bytes; 0 if unavailable or not allowed.
    static std::int64_t GetRunningMemoryTotalSize();
    static std::int64_t GetRunningMemoryRestSize();
};

class UnknownPlatformTypeException : public NotImplementedException {
public:
    explicit UnknownPlatformTypeException(PlatformType iPlatform);
    std::string_view TypeName() const override { return "UnknownPlatformTypeException"; }
};

class UtilsPlatform {
public:
    static std::string_view ConvertToBuildTarget(PlatformType iPlatform);  // "Pc64"
};

}  // namespace rail
