#pragma once

#include <optional>
#include <string_view>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "data/framework/manager_base.h"
#include "engine/math/vector.h"
#include "engine/render/render_settings.h"
#include "engine/scene/scene_manager.h"

namespace rail::engine {
class GameObject;
}

namespace rail::story {

// The camera of timeline scenes in the train's world. While it is on, it replaces the world camera and the ambient
// lighting.
class TimeLineCameraManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "TimeLineCameraManager";

    void InitParams() override;
    void Clear() override;
    void Destroy() override;

    // The first call instantiates `prefabPath`, and throws if that is missing. Colours read "255,128,0"; an empty
    // colour or cube map keeps the current one. Deactivation restores the lighting from before the latest activation,
    // in the scene that was active then.
    void SetActive(bool isActive, const String& profilePath, float posX, float posY, float posZ, float rotationX,
                   float fov, const String& skyColorStr, const String& equatorColorStr, const String& groundColorStr,
                   const String& prefabPath, const String& cubeMapPath, bool isUseTrilight);

private:
    struct Shot {
        String profilePath;
        engine::Vector3 position;
        float rotationX;
        float fov;
        String skyColor, equatorColor, groundColor;
        String cubeMapPath;
        bool isUseTrilight;
    };

    struct Lighting {
        static Lighting Current();
        void ApplyTo(const engine::Scene& scene) const;

        engine::Color sky, equator, ground;
        Shared<engine::Texture> cubeMap;
        engine::AmbientMode mode;
    };

    void SetUpShot(const Shot& shot);
    void ShowWorldCamera(bool isShown);

    Ref<engine::GameObject> _gameObject;
    String _profilePath, _cubeMapPath;  // those loaded last
    std::optional<Lighting> _savedLighting;
    Ref<engine::Scene> _litScene;  // whose lighting was saved
    bool _hasHiddenWorldCamera = false;
};

}  // namespace rail::story
