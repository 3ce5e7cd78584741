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

// The device's memory in bytes, as reported by the app's native Android helper.
class DeviceUtils {
public:
    // Created on first use. Throws MissingKeyException on platforms without the helper.
    static const Shared<engine::NativeObject>& AjGameTools();
    static std::int64_t GetTotalMemory();
    static std::int64_t GetAvailMemory();
    static std::int64_t GetAndroidTotalMemory() { return GetTotalMemory(); }
    static std::int64_t GetAndroidAvailMemory() { return GetAvailMemory(); }
};

}  // namespace rail
