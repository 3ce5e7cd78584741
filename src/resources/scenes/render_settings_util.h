#pragma once

#include <string_view>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/render/render_settings.h"

namespace rail {

// Sky and fog settings, for temporary overrides.
struct RenderSettingsData {
    String SkyboxMaterialResPath;
    Shared<engine::Material> SkyboxMaterial;  // null keeps the current sky
    bool IsChangeFog = false;                 // if false, the fields below are ignored
    bool FogEnable = false;
    String StrFogColor;  // "255,128,0"; overrides the colour field
    engine::Color FogColor;
    String StrFogMode;  // "Exponential"; overrides the mode field
    engine::FogMode FogMode = engine::FogMode::Linear;
    float Density = 0;
};

class RenderSettingsUtil {
public:
    static RenderSettingsData GetCurrentRenderSettingsData();
    static void SetRenderSettings(const RenderSettingsData& data);
    static void SetSkybox(Shared<engine::Material> material);  // may be null
    static void SetSkybox(const RenderSettingsData& data);
    static void SetFog(const RenderSettingsData& data);  // disabling fog keeps its parameters

    // Parses "r,g,b" in 0 to 255, with alpha 0. Throws FormatException for fewer than three numbers.
    static engine::Color GetColorFromStr(std::string_view colorStr);
    static engine::FogMode GetFogModeFromStr(std::string_view fogModeStr);  // defaults to linear
};

// Sets the environment reflections. Patches may override this.
class RenderSettingsHelper {
public:
    static Shared<engine::Texture> GetCustomReflectionCubemap();
    static void SetCustomReflectionCubemap(const Shared<engine::Texture>& texture);
};

}  // namespace rail
