#pragma once

#include <cstdint>
#include <string_view>

#include "engine/math/color.h"
#include "engine/render/render_settings.h"
#include "framework/data/list_json_data.h"
#include "framework/settings/ssettings.h"

namespace rail {

class ClassRegistry;

class AmbientSettings final : public JsonDataOf<AmbientSettings> {
public:
    engine::AmbientMode mode = engine::AmbientMode::Skybox;
    engine::Color equatorColor;
    engine::Color groundColor;
    engine::Color skyColor;
    engine::Color light;
    float intensity = 0;
};

class FlareSettings final : public JsonDataOf<FlareSettings> {
public:
    float fadeSpeed = 0;
    float strength = 0;
};

class FogSettings final : public JsonDataOf<FogSettings> {
public:
    bool fog = false;
    engine::FogMode mode = engine::FogMode::Linear;
    engine::Color color;
    float density = 0;
    float startDistance = 0;
    float endDistance = 0;
};

class ReflectionSettings final : public JsonDataOf<ReflectionSettings> {
public:
    std::int32_t bounces = 1;
    float intensity = 0;
    engine::DefaultReflectionMode defaultMode = engine::DefaultReflectionMode::Skybox;
};

// A scene's lighting and bundle path.
class SceneRenderSettingsData final : public JsonDataOf<SceneRenderSettingsData> {
public:
    const String& Key() const { return sceneName; }
    bool Valid() const override { return !sceneName.IsNullOrEmpty(); }
    bool Equals(const SceneRenderSettingsData& iSettings) const {
        return iSettings.Valid() && iSettings.sceneName == sceneName;
    }
    void Apply() const;  // applies them to the engine

    String sceneName;
    String scenePath;  // the scene's asset path, which locates its bundle
    AmbientSettings ambientSettings;
    FlareSettings flareSettings;
    FogSettings fogSettings;
    ReflectionSettings reflectionSettings;
    float haloStrength = 0;
    engine::Color subtractiveShadowColor;
};

class SceneRenderSettingsList final : public ListJsonData<SceneRenderSettingsList, SceneRenderSettingsData> {
public:
    // Returns null for an unknown scene, and logs an error unless `iAllowNull` is set.
    const SceneRenderSettingsData* GetSettings(std::string_view iSceneName, bool iAllowNull) const;
    // Updates the scene's entry, or adds one and sorts by name. Returns false if the entry has no name.
    bool SaveSettings(const SceneRenderSettingsData& iSettings);
};

// The render settings of all scenes. Hot updates replace them at startup.
class SceneRenderSettings final : public SListSettings<SceneRenderSettings, SceneRenderSettingsList> {
public:
    const SceneRenderSettingsData* GetSettings(std::string_view iSceneName, bool iAllowNull = false) const {
        return body.GetSettings(iSceneName, iAllowNull);
    }
    // For scenes that needn't have settings: logs nothing.
    const SceneRenderSettingsData* FindSettings(std::string_view sceneName) const {
        return body.GetSettings(sceneName, true);
    }
    bool SaveSettings(const SceneRenderSettingsData& iSettings) { return body.SaveSettings(iSettings); }
};

void DescribeSceneRenderSettings(ClassRegistry& classes);

}  // namespace rail
