/*
 * Registers the light types, the components that light a scene and the text mesh with the class
 * registry. Each class is added with its base and a list of pairs of a name and a member pointer.
 * The string is the name that the registry gets, so renaming a C++ member needs only a new pointer
 * here.
 */
#include "base/registry/class_builder.h"
#include "engine/render/light.h"
#include "engine/render/render_classes.h"
#include "engine/render/text_mesh.h"

namespace rail::engine {

void DescribeLights(ClassRegistry& classes) {
    // Both enumerations are added ahead of `Light`, whose fields use them.
    classes.AddEnumeration<LightType>(
        "Engine.LightType",
        {{"Spot", LightType::Spot}, {"Directional", LightType::Directional}, {"Point", LightType::Point}});
    classes.AddEnumeration<LightShadows>(
        "Engine.LightShadows",
        {{"None", LightShadows::None}, {"Hard", LightShadows::Hard}, {"Soft", LightShadows::Soft}});
    classes.Add<Light, Behaviour>("Engine.Light")
        .Field("type", &Light::type)
        .Field("color", &Light::color)
        .Field("intensity", &Light::intensity)
        .Field("range", &Light::range)
        .Field("spotAngle", &Light::spotAngle)
        .Field("shadows", &Light::shadows);
    classes.Add<ReflectionProbe, Behaviour>("Engine.ReflectionProbe")
        .Field("texture", &ReflectionProbe::texture)
        .Field("size", &ReflectionProbe::size)
        .Field("intensity", &ReflectionProbe::intensity);
    classes.Add<HeightFog, Behaviour>("Engine.HeightFog")
        .Field("camera", &HeightFog::camera)
        .Field("color", &HeightFog::color)
        .Field("density", &HeightFog::density)
        .Field("bottom", &HeightFog::bottom)
        .Field("top", &HeightFog::top);
    // The base is `Renderer` here, not `Behaviour` as for the classes above.
    classes.Add<TextMesh, Renderer>("Engine.TextMesh")
        .Field("text", &TextMesh::text)
        .Field("color", &TextMesh::color)
        .Field("characterSize", &TextMesh::characterSize);
}

}  // namespace rail::engine
