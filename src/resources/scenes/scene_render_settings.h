#pragma once

#include <string_view>

#include "base/text/string.h"

namespace rail {

// How a scene is lit and where its bundle is.
class SceneRenderSettingsData {
public:
    void Apply() const {}

    String scenePath;
};

// The render settings of all scenes.
class SceneRenderSettings {
public:
    static SceneRenderSettings& Instance();
    const SceneRenderSettingsData* GetSettings(std::string_view) const { return nullptr; }
};

}  // namespace rail
