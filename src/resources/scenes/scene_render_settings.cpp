/*
 * Keeps the lighting of scenes by name and puts one scene's values into the engine. A lookup
 * returns an entry of the list, `Apply` then copies that entry into the engine's global render
 * settings, and `SaveSettings` changes the list that later lookups read. The last function
 * registers the types and their fields under string names, so that scripts can read an entry,
 * change it and save it back.
 */
#include "resources/scenes/scene_render_settings.h"

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "framework/settings/settings_classes.h"

namespace rail {

// Overwrites the engine's global settings one by one and keeps nothing of the old values, so the
// only way back is to apply another entry. The fog values are written even when fog is off. A
// field added to the data has no effect on the engine until it is also copied here.
void SceneRenderSettingsData::Apply() const {
    engine::RenderSettings& scene = engine::RenderSettings::Get();
    scene.ambientMode = ambientSettings.mode;
    scene.ambientEquatorColor = ambientSettings.equatorColor;
    scene.ambientGroundColor = ambientSettings.groundColor;
    scene.ambientSkyColor = ambientSettings.skyColor;
    scene.ambientLight = ambientSettings.light;
    scene.ambientIntensity = ambientSettings.intensity;
    scene.flareFadeSpeed = flareSettings.fadeSpeed;
    scene.flareStrength = flareSettings.strength;
    scene.fog = fogSettings.fog;
    scene.fogMode = fogSettings.mode;
    scene.fogColor = fogSettings.color;
    scene.fogDensity = fogSettings.density;
    scene.fogStartDistance = fogSettings.startDistance;
    scene.fogEndDistance = fogSettings.endDistance;
    scene.defaultReflectionMode = reflectionSettings.defaultMode;
    scene.reflectionBounces = reflectionSettings.bounces;
    scene.reflectionIntensity = reflectionSettings.intensity;
    scene.haloStrength = haloStrength;
    scene.subtractiveShadowColor = subtractiveShadowColor;
}

// The result points at the list's own entry, so don't hold it across `SaveSettings`, which can add
// to the list and reorder it.
const SceneRenderSettingsData* SceneRenderSettingsList::GetSettings(std::string_view iSceneName,
                                                                    bool iAllowNull) const {
    const SceneRenderSettingsData* settings = Exist(iSceneName);
    // Stays silent for an empty name and while the log switch is off, even when a null result
    // isn't allowed. Callers must therefore test the result and not rely on the log.
    if (settings == nullptr && !iSceneName.empty() && !iAllowNull && GameSetting::Instance().logSwitch_hotfix) {
        // The text says that the scene has no render settings and names the development menu entry
        // that collects them.
        engine::Log::Error(
            Format("GetSettings():该场景渲染设定信息不存在，请确认并收集!(Scene:{0})\n"
                   "菜单 : 开发工具 -> {1} -> 采样 -> 场景渲染设定。",
                   iSceneName, "Oriv"));
    }
    return settings;
}

// The name is the key, so an entry without one is refused before the list is touched. Saving a new
// scene to a list of 4 makes 5; saving that scene again updates its entry and leaves 5.
bool SceneRenderSettingsList::SaveSettings(const SceneRenderSettingsData& iSettings) {
    if (!iSettings.Valid()) return false;
    if (SceneRenderSettingsData* known = Exist(iSettings.sceneName)) {
        // The name stays the same, so the order by name still holds and no sort is needed.
        known->ApplyData(iSettings);
    } else {
        list.push_back(iSettings);
        Sort(true);
    }
    // True means that the list in memory has the data; no step here writes it to a file.
    return true;
}

// The compiler checks the member pointers but not the strings: renaming a C++ field leaves its
// registered name as it was.
void DescribeSceneRenderSettings(ClassRegistry& classes) {
    using A = AmbientSettings;
    DescribeRecord<A>(classes, "ZR.Core.Settings.Data.AmbientSettings")
        .Field("mode", &A::mode, Shown("Source"))
        .Field("equatorColor", &A::equatorColor, Shown("Equator"))
        .Field("groundColor", &A::groundColor, Shown("Ground"))
        .Field("skyColor", &A::skyColor, Shown("Sky"))
        .Field("light", &A::light, Shown("Light"))
        .Field("intensity", &A::intensity, Shown("Intensity"));

    using L = FlareSettings;
    DescribeRecord<L>(classes, "ZR.Core.Settings.Data.FlareSettings")
        .Field("fadeSpeed", &L::fadeSpeed, Shown("Fade speed"))
        .Field("strength", &L::strength, Shown("Strength"));

    using F = FogSettings;
    DescribeRecord<F>(classes, "ZR.Core.Settings.Data.FogSettings")
        .Field("fog", &F::fog, Shown("On"))
        .Field("mode", &F::mode, Shown("Mode"))
        .Field("color", &F::color, Shown("Colour"))
        .Field("density", &F::density, Shown("Density"))
        .Field("startDistance", &F::startDistance, Shown("From"))
        .Field("endDistance", &F::endDistance, Shown("To"));

    using R = ReflectionSettings;
    DescribeRecord<R>(classes, "ZR.Core.Settings.Data.ReflectionSettings")
        .Field("bounces", &R::bounces, Shown("Bounces"))
        .Field("intensity", &R::intensity, Shown("Intensity"))
        .Field("defaultMode", &R::defaultMode, Shown("Source"));

    using S = SceneRenderSettingsData;
    // Held in a variable because the shortcuts below need its `members` after the fields are
    // added.
    DescribeRecord<S> scene(classes, "ZR.Core.Settings.Data.SceneRenderSettingsData");
    scene.Field("sceneName", &S::sceneName, Shown("Scene"))
        .Field("scenePath", &S::scenePath, Shown("Asset"))
        .Field("ambientSettings", &S::ambientSettings, Group("Ambient light"))
        .Field("flareSettings", &S::flareSettings, Group("Flares"))
        .Field("fogSettings", &S::fogSettings, Group("Fog"))
        .Field("reflectionSettings", &S::reflectionSettings, Group("Reflections"))
        .Field("haloStrength", &S::haloStrength, Shown("Halos"))
        .Field("subtractiveShadowColor", &S::subtractiveShadowColor, Shown("Shadows"));
    AddShortcut<&S::sceneName>(scene.members, "SceneName");
    AddShortcut<&S::scenePath>(scene.members, "ScenePath");
    AddShortcut<&S::haloStrength>(scene.members, "HaloStrength");
    AddShortcut<&S::subtractiveShadowColor>(scene.members, "SubtractiveShadowColor");
    // Two pointers form a path, first to the part and then to a field in it: "AmbientMode" stands
    // for `ambientSettings.mode`.
    AddShortcut<&S::ambientSettings, &A::mode>(scene.members, "AmbientMode");
    AddShortcut<&S::ambientSettings, &A::equatorColor>(scene.members, "AmbientEquatorColor");
    AddShortcut<&S::ambientSettings, &A::groundColor>(scene.members, "AmbientGroundColor");
    AddShortcut<&S::ambientSettings, &A::skyColor>(scene.members, "AmbientSkyColor");
    AddShortcut<&S::ambientSettings, &A::light>(scene.members, "AmbientLight");
    AddShortcut<&S::ambientSettings, &A::intensity>(scene.members, "AmbientIntensity");
    AddShortcut<&S::flareSettings, &L::fadeSpeed>(scene.members, "FlareFadeSpeed");
    AddShortcut<&S::flareSettings, &L::strength>(scene.members, "FlareStrength");
    // This is the on/off flag alone; the whole group is registered as "fogSettings".
    AddShortcut<&S::fogSettings, &F::fog>(scene.members, "Fog");
    AddShortcut<&S::fogSettings, &F::color>(scene.members, "FogColor");
    AddShortcut<&S::fogSettings, &F::density>(scene.members, "FogDensity");
    AddShortcut<&S::fogSettings, &F::mode>(scene.members, "FogMode");
    AddShortcut<&S::fogSettings, &F::startDistance>(scene.members, "FogStartDistance");
    AddShortcut<&S::fogSettings, &F::endDistance>(scene.members, "FogEndDistance");
    AddShortcut<&S::reflectionSettings, &R::defaultMode>(scene.members, "DefaultReflectionMode");
    AddShortcut<&S::reflectionSettings, &R::bounces>(scene.members, "ReflectionBounces");
    AddShortcut<&S::reflectionSettings, &R::intensity>(scene.members, "ReflectionIntensity");

    DescribeRecord<SceneRenderSettingsList>(classes, "ZR.Core.Settings.Data.SceneRenderSettingsList")
        .Field("list", &SceneRenderSettingsList::list);
    DescribeSettingsAsset<SceneRenderSettings>(
        classes, "ZR.Core.Settings.SceneRenderSettings",
        {.editor =
             Drawn<ListViewAttribute>("Scenes", "sceneName", GUIOperateOptions::DefaultPagination, 30, true, false)})
        .StaticProperty("Instance", &SceneRenderSettings::GetInstance)
        .Method("GetSettings",
                +[](SceneRenderSettings& scenes, std::string_view iSceneName, bool iAllowNull) {
                    // A missing scene gives the script an empty value. Since the script holds a
                    // copy, its changes reach the list only through `SaveSettings`, which matches
                    // by name: a copy that was renamed to an unused name is added as a second
                    // entry.
                    const S* settings = scenes.GetSettings(iSceneName, iAllowNull);
                    // A copy; the script must save it.
                    return settings == nullptr ? Value() : Convert<S>::Box(*settings);
                },
                {false})
        .Method("SaveSettings", &SceneRenderSettings::SaveSettings);
}

}  // namespace rail
