#pragma once

#include <memory>
#include <string_view>

#include "base/text/string.h"
#include "data/framework/manager_base.h"

// What the platform needs of managers that live on higher floors. Each of those derives from its interface here, and
// the platform finds it on the bus.

namespace rail {

class FactoryLanguagePack;
class SceneInfo;

namespace engine {
class Camera;
class Transform;
}  // namespace engine

class PanelHost : public ManagerBase {
public:
    static constexpr std::string_view busName = "UIManager";

    virtual void OpenPanel(std::string_view path) = 0;
    virtual void SetHomePage(const String& path) = 0;  // the bottom of the back stack
    virtual void DisposeClosedPanels() = 0;
    virtual engine::Camera* UICamera() = 0;  // null if no scene has one
};

class LoadingScreen : public ManagerBase {
public:
    static constexpr std::string_view busName = "LoadingManager";

    virtual void SetLoadingPercent(SceneInfo& scene, float progress) = 0;
};

struct TranslateFileInfo {
    String path;
    bool isDefaultLanguage;
};

class ResourceTranslator : public ManagerBase {
public:
    static constexpr std::string_view busName = "TranslateManager";

    virtual const TranslateFileInfo* MapResPath(std::string_view path) = 0;  // null when the path is not translated
};

class TableTranslator : public ManagerBase {
public:
    static constexpr std::string_view busName = "LanguageManager";

    virtual void LoadLanguage(const String& lang, bool useCache, bool lazyExpand) = 0;
    virtual std::shared_ptr<const FactoryLanguagePack> GetLanguagePack(const String& factoryName,
                                                                       bool createEmptyOnNull) = 0;
};

class MainSceneGuide : public ManagerBase {
public:
    static constexpr std::string_view busName = "GuideManager";

    virtual bool ExcuteGuideInMainScene() = 0;  // returns whether a guide took over the main scene
};

class TrainScenes : public ManagerBase {
public:
    static constexpr std::string_view busName = "MainManager";

    static String TRAIN_MAP_SCENE_NAME();
    virtual void OnTrainMapLoaded() = 0;
    virtual void SetBgSceneName(const String& scene) { bgSceneName = scene; }

    String bgSceneName;  // the scene being loaded behind the panels
};

class TrainView : public ManagerBase {
public:
    static constexpr std::string_view busName = "TrainManager";

    virtual void SetCameraFar(int distance) = 0;
    virtual void SetProfileIsBloom(bool isOn) = 0;
    virtual void SetProfileAntiAliasing(bool isOn) = 0;
    virtual const engine::Transform* CameraRig() const = 0;  // null without a train map
};

class TrainLights : public ManagerBase {
public:
    static constexpr std::string_view busName = "TrainEnvirParamManager";

    virtual void SetLightShadow(int quality) = 0;
};

class TrainCameras : public ManagerBase {
public:
    static constexpr std::string_view busName = "TrainCameraManager";

    virtual engine::Camera* WorldCamera() const = 0;  // null while its scene isn't loaded
};

}  // namespace rail
