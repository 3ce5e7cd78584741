#pragma once

#include <string_view>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/render/render_settings.h"

namespace rail {

// The sky and the fog, for those who change them for a while.
struct RenderSettingsData {
    String SkyboxMaterialResPath;
    Shared<engine::Material> SkyboxMaterial;  // none leaves the sky as it is
    bool IsChangeFog = false;                 // else nothing below counts
    bool FogEnable = false;
    String StrFogColor;  // "255,128,0"; counts before the colour
    engine::Color FogColor;
    String StrFogMode;  // "Exponential"; counts before the mode
    engine::FogMode FogMode = engine::FogMode::Linear;
    float Density = 0;
};

class RenderSettingsUtil {
public:
    static RenderSettingsData GetCurrentRenderSettingsData();
    static void SetRenderSettings(const RenderSettingsData& data);
    static void SetSkybox(Shared<engine::Material> material);  // also none
    static void SetSkybox(const RenderSettingsData& data);
    static void SetFog(const RenderSettingsData& data);  // what is switched off keeps its look

    // Red, green and blue in 255ths, as far as they go; alpha is 0. Throws Format for less than three numbers.
    static engine::Color GetColorFromStr(std::string_view colorStr);
    static engine::FogMode GetFogModeFromStr(std::string_view fogModeStr);  // linear for any other text
};

// What shiny things mirror, unless patches have their own.
class RenderSettingsHelper {
public:
    static Shared<engine::Texture> GetCustomReflectionCubemap();
    static void SetCustomReflectionCubemap(const Shared<engine::Texture>& texture);
};

}  // namespace rail
