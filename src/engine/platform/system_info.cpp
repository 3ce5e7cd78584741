/*
 * Reads facts about a Linux machine from system files into plain fields, once, in the constructor;
 * only FreeMemory reads again on each call. Where a file isn't found, the helpers give empty text
 * or 0.
 */
#include "engine/platform/system_info.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "engine/platform/files.h"

namespace rail::engine {

namespace {

std::string FirstLine(const std::string& path) {
    std::string text = Files::Find(path).value_or("");
    text.resize(std::min(text.find('\n'), text.size()));
    return text;
}

// The machine id is private, so the game sees only its FNV-1a hash.
std::string HashOf(std::string_view text) {
    std::uint64_t hash = 0xcbf29ce484222325u;
    // The cast keeps bytes above 127 from being sign-extended, which would change the upper bits
    // of the hash.
    for (const char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 0x100000001b3u;
    char digits[17];
    std::snprintf(digits, sizeof digits, "%016llx", static_cast<unsigned long long>(hash));
    return digits;
}

// A line such as "MemAvailable:   12345678 kB".
std::int64_t MemoryLine(std::string_view name) {
    const std::string text = Files::Find("/proc/meminfo").value_or("");
    const std::size_t start = text.find(name);
    // The parse skips the spaces and stops before "kB", so "2048 kB" gives 2097152 bytes.
    return start == text.npos ? 0 : std::strtoll(text.c_str() + start + name.size(), nullptr, 10) * 1024;
}

}  // namespace

// The size in MB relies on totalMemory being declared, and so initialized, first.
SystemInfo::SystemInfo() : totalMemory(MemoryLine("MemTotal:")), systemMemorySize(static_cast<int>(totalMemory >> 20)) {
    // The last byte is never handed out, so the name stays terminated even if it is cut off.
    char host[256] = "";
    ::gethostname(host, sizeof host - 1);
    deviceName = host;
    const std::string model = FirstLine("/sys/class/dmi/id/product_name");
    deviceModel = model.empty() ? "Linux" : model;
    deviceUniqueIdentifier = HashOf(FirstLine("/etc/machine-id") + "rail" + deviceName) + HashOf(deviceName);
}

std::int64_t SystemInfo::FreeMemory() const { return MemoryLine("MemAvailable:"); }

}  // namespace rail::engine
