/*
 * Registers the classes through which scripts read and change the engine's quality settings and a
 * set of tier values. `DescribeQuality` adds each class and fills it using the helper templates,
 * which turn a member or variable known at compile time into a plain function. The setters write
 * straight to the shared `QualitySettings` object and bypass `GameSetting`, so these changes
 * aren't stored as the player's levels. The tier values are separate statics, and nothing here
 * applies them to the engine.
 */
#include "core/settings/quality_classes.h"

#include "base/registry/class_builder.h"
#include "engine/render/quality_settings.h"

namespace rail {

using engine::QualitySettings;

namespace {

// These empty types only give `classes.Add` a distinct type for each script class.
class QualitySettingsHelper {};
class IngameGraphicsSettingHelper {};
class IngameSettingLuaface {};

// Only scripts use these.
struct IngameGraphicsSettingValues {
    static inline float LodTier1 = 0;
    static inline float LodTier2 = 0;
    static inline float LodTier3 = 0;
    static inline float ShadowDistanceTier1 = 0;
    static inline float ShadowDistanceTier2 = 0;
    static inline float ShadowDistanceTier3 = 0;
};

// The address is a template argument, so each variable gets its own function. It reads at call
// time and sees what scripts last wrote.
template <float* place>
float Read() {
    return *place;
}

template <auto member, class Given>
void Set(Given value) {
    // Must be a reference, or the assignment would change only a copy.
    auto& place = QualitySettings::Get().*member;
    // `Given` is the type scripts pass, and the cast converts it to the setting's own type. The
    // range isn't checked.
    place = static_cast<std::remove_reference_t<decltype(place)>>(value);
}

// The prefix keeps one list of setters usable for two classes: "Set" gives "SetVSync" and
// "SetGraphic" gives "SetGraphicVSync".
template <class T>
void AddSetters(ClassBuilder<T> scripts, const std::string& prefix) {
    scripts.Static(prefix + "VSync", Set<&QualitySettings::vSyncCount, int>)
        .Static(prefix + "LodBias", Set<&QualitySettings::lodBias, float>)
        .Static(prefix + "ShadowProjection", Set<&QualitySettings::shadowProjection, int>)
        .Static(prefix + "ShadowResolution", Set<&QualitySettings::shadowResolution, int>)
        .Static(prefix + "ShadowDistance", Set<&QualitySettings::shadowDistance, float>)
        .Static(prefix + "ShadowCascades", Set<&QualitySettings::shadowCascades, int>);
}

template <class T>
void AddTiers(ClassBuilder<T> scripts, const std::string& prefix) {
    using Values = IngameGraphicsSettingValues;
    scripts.Static(prefix + "LodTier1", Read<&Values::LodTier1>)
        .Static(prefix + "LodTier2", Read<&Values::LodTier2>)
        .Static(prefix + "LodTier3", Read<&Values::LodTier3>)
        .Static(prefix + "ShadowDistanceTier1", Read<&Values::ShadowDistanceTier1>)
        .Static(prefix + "ShadowDistanceTier2", Read<&Values::ShadowDistanceTier2>)
        .Static(prefix + "ShadowDistanceTier3", Read<&Values::ShadowDistanceTier3>);
}

}  // namespace

void DescribeQuality(ClassRegistry& classes) {
    // The plus sign before the lambda converts it to a plain function pointer, like those `Set`
    // provides.
    classes.Add<QualitySettingsHelper>("QualitySettingsHelper")
        .Static("SetTextureMipmapLimit", Set<&QualitySettings::textureMipmapLimit, int>)
        .Static(
            "GetTextureMipmapLimit", +[] { return QualitySettings::Get().textureMipmapLimit; });
    AddSetters(classes.Add<IngameGraphicsSettingHelper>("IngameGraphicsSettingHelper"), "Set");

    auto forScripts = classes.Add<IngameSettingLuaface>("IngameSettingLuaface");
    // The builder is passed by value and used again on the next line, so its copies must add to
    // the same class.
    AddSetters(forScripts, "SetGraphic");
    AddTiers(forScripts, "GetGraphicsSetValue");

    using Values = IngameGraphicsSettingValues;
    auto values = classes.Add<Values>("IngameGraphicsSettingValues");
    values.StaticField("LodTier1", &Values::LodTier1)
        .StaticField("LodTier2", &Values::LodTier2)
        .StaticField("LodTier3", &Values::LodTier3)
        .StaticField("ShadowDistanceTier1", &Values::ShadowDistanceTier1)
        .StaticField("ShadowDistanceTier2", &Values::ShadowDistanceTier2)
        .StaticField("ShadowDistanceTier3", &Values::ShadowDistanceTier3);
    // The getters read the same variables as the fields above, so a script may use either.
    AddTiers(values, "Get");
}

}  // namespace rail
