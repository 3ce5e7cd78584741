/*
 * Answers queries about the device's name, address and memory, and turns a platform value into its
 * build name. The device queries share one flag, off at start, and give a fallback without
 * touching the system until SetEnable turns it on. Memory figures come from a Java helper on
 * Android and from SystemInfo elsewhere. The build name is a plain table lookup that ignores the
 * flag.
 */
#include "framework/utils/utils_devices.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <memory>

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "engine/platform/native_bridge.h"
#include "engine/platform/system_info.h"

namespace rail {

using engine::SystemInfo;

namespace {

constexpr const char* unknown = "UnKnown";
bool isEnabled = false;

// Prefers the publisher's native helper, which reports a phone's memory more accurately.
std::int64_t AskGameTools(std::string_view method) {
    constexpr std::string_view tools = "com.tolvan.tools.GameTools";
    // Looks the class up first, so a build without the helper reports 0, the same value as for a
    // query that isn't allowed.
    if (engine::OutsideCalls::Get().Find(tools) == nullptr) return 0;
    return engine::NativeBridge::Make(tools)->Call(method).Integer();
}

bool IsAndroid() { return engine::Application::Get().platform == engine::Platform::Android; }

struct BuildTarget {
    PlatformType platform;
    std::string_view name;
};
constexpr BuildTarget buildTargets[] = {
    {PlatformType::IOS, "iOS"},
    {PlatformType::Android, "Android"},
    {PlatformType::Ps4, "Ps4"},
    {PlatformType::Ps5, "Ps5"},
    {PlatformType::XboxOne, "XboxOne"},
    {PlatformType::StandaloneWindows, "Pc"},
    {PlatformType::StandaloneWindows64, "Pc64"},
};

}  // namespace

bool UtilsDevices::Enable() { return isEnabled; }

void UtilsDevices::SetEnable(bool enabled) { isEnabled = enabled; }

std::string UtilsDevices::GetDeviceModel() { return isEnabled ? SystemInfo::Get().deviceModel : unknown; }

std::string UtilsDevices::GetDeviceName() { return isEnabled ? SystemInfo::Get().deviceName : unknown; }

std::string UtilsDevices::GetIpAddress(IpAddressType iIpType) {
    if (!isEnabled) return unknown;
    // The buffer starts zeroed and its last byte is withheld from gethostname, so a name that is
    // cut off still ends in a null.
    std::array<char, 256> host{};
    ::gethostname(host.data(), host.size() - 1);
    // Naming a socket type keeps getaddrinfo from listing the same address once per type.
    const addrinfo wanted{.ai_family = iIpType == IpAddressType::Ip4 ? AF_INET : AF_INET6, .ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    const int error = ::getaddrinfo(host.data(), nullptr, &wanted, &found);
    // Takes ownership before the error check, so both returns below free the list. A null pointer
    // is fine, as unique_ptr then skips its deleter.
    const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> addresses(found, &::freeaddrinfo);
    if (error != 0) return unknown;  // a network failure must not prevent its own report
    std::array<char, NI_MAXHOST> text{};
    ::getnameinfo(found->ai_addr, found->ai_addrlen, text.data(), text.size(), nullptr, 0, NI_NUMERICHOST);
    return text.data();
}

std::int64_t UtilsDevices::GetRunningMemoryTotalSize() {
    if (!isEnabled) return 0;
    return IsAndroid() ? AskGameTools("getTotalMemory") : SystemInfo::Get().totalMemory;
}

std::int64_t UtilsDevices::GetRunningMemoryRestSize() {
    if (!isEnabled) return 0;
    return IsAndroid() ? AskGameTools("getAvailMemory") : SystemInfo::Get().FreeMemory();
}

UnknownPlatformTypeException::UnknownPlatformTypeException(PlatformType iPlatform)
    : NotImplementedException(Format("Unknown Platform Type!(Platform:{0})", iPlatform)) {}

std::string_view UtilsPlatform::ConvertToBuildTarget(PlatformType iPlatform) {
    // A platform must have a row in the table, or this throws. The returned view points to a
    // string literal and stays valid.
    const auto found = std::ranges::find(buildTargets, iPlatform, &BuildTarget::platform);
    if (found == std::end(buildTargets)) throw UnknownPlatformTypeException(iPlatform);
    return found->name;
}

}  // namespace rail
