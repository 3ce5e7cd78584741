#pragma once

#include <vector>

#include "base/object/ref.h"
#include "engine/render/renderer.h"

namespace rail {

namespace engine {
class GameObject;
}

// Makes a model flash white when it is hit. Its owner calls `OnUpdate` each frame.
class RenderWhiteFlash : public Object {
public:
    void Init(const engine::GameObject* go);  // a null object disables flashing
    void Flash();                             // ignored during the cooldown
    void OnUpdate();

    bool isGlowing() const { return _isGlowing; }

private:
    void Show(float intensity);

    std::vector<Ref<engine::Renderer>> _renderAry;
    engine::PropertyBlock _block;
    float _glowDuration = 0.1f;  // in game seconds
    float _coolingTime = 0.1f;   // between flash starts, in real seconds
    float _whiteValue = 2;
    float _glowTimer = 0;
    double _lastflashTime = 0;
    bool _isGlowing = false;
    bool _hasInit = false;
};

}  // namespace rail
