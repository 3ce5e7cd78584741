#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "engine/time/service.h"

namespace rail::engine {

enum class GraphicsDevice : std::uint8_t { OpenGLES2, OpenGLES3, Vulkan, Metal };

// Hardware information, read at engine start. Overwrite the fields to simulate another device.
class SystemInfo : public Service<SystemInfo> {
public:
    SystemInfo();

    std::int64_t FreeMemory() const;  // in bytes
    bool SupportsTextureFormat(int format) const { return !missingTextureFormats.contains(format); }

    std::int64_t totalMemory = 0;  // in bytes
    int systemMemorySize = 0;      // in MB
    std::string deviceUniqueIdentifier;
    std::string deviceModel;
    std::string deviceName;
    GraphicsDevice graphicsDevice = GraphicsDevice::OpenGLES3;
    int graphicsShaderLevel = 50;
    std::set<int> missingTextureFormats;
};

}  // namespace rail::engine
