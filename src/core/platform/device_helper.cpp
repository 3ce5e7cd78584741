/*
 * Answers questions about the device from two sources. The model and the identifier come from the
 * engine's system information, while the memory sizes are asked of a native helper object, which
 * is created once and shared by later calls.
 */
#include "core/platform/device_helper.h"

#include "core/platform/platform_helper.h"
#include "engine/platform/native_bridge.h"
#include "engine/platform/system_info.h"

namespace rail {

using engine::NativeBridge;
using engine::NativeObject;
using engine::SystemInfo;

namespace {

bool IsModel(std::string_view part) {
    // The platform is tested first, so an iPad too must run as `IPhone` to be recognised, and
    // elsewhere the model isn't searched.
    return PlatformSetting::IsCurIPhoneNotEditor() && DeviceHelper::GetDeviceModel().find(part) != std::string::npos;
}

std::int64_t Ask(std::string_view method) {
    const Shared<NativeObject>& tools = DeviceUtils::AjGameTools();
    return tools == nullptr ? 0 : tools->Call(method).Integer();
}

}  // namespace

const std::string& DeviceHelper::GetDeviceUniqueIdentifier() { return SystemInfo::Get().deviceUniqueIdentifier; }
const std::string& DeviceHelper::GetDeviceModel() { return SystemInfo::Get().deviceModel; }
bool DeviceHelper::IsIPhone() { return IsModel("iPhone"); }
bool DeviceHelper::IsIPad() { return IsModel("iPad"); }

const Shared<NativeObject>& DeviceUtils::AjGameTools() {
    static Shared<NativeObject> tools;
    // Only an object is kept. After a null result or an exception, the next call tries again.
    if (tools == nullptr) tools = NativeBridge::Make("com.tolvan.tools.GameTools");
    return tools;
}

std::int64_t DeviceUtils::GetTotalMemory() { return Ask("getTotalMemory"); }
std::int64_t DeviceUtils::GetAvailMemory() { return Ask("getAvailMemory"); }

}  // namespace rail
