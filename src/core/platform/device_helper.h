#pragma once

#include <cstdint>
#include <string>

#include "base/object/shared.h"

namespace rail {

namespace engine {
class NativeObject;
}

class DeviceHelper {
public:
    static const std::string& GetDeviceUniqueIdentifier();
    static const std::string& GetDeviceModel();
    static bool IsIPhone();
    static bool IsIPad();
    static bool IsIPhoneOrIPad() { return IsIPhone() || IsIPad(); }
};

// The device's memory in bytes, as the app's own tools on an Android phone count it.
class DeviceUtils {
public:
    // Made on first use; a machine without them throws MissingKey.
    static const Shared<engine::NativeObject>& AjGameTools();
    static std::int64_t GetTotalMemory();
    static std::int64_t GetAvailMemory();
    static std::int64_t GetAndroidTotalMemory() { return GetTotalMemory(); }
    static std::int64_t GetAndroidAvailMemory() { return GetAvailMemory(); }
};

}  // namespace rail
