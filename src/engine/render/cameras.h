#pragma once

#include <vector>

#include "engine/time/listeners.h"
#include "engine/time/service.h"

namespace rail::engine {

class Camera;
class CameraEffect;

// Renders all active cameras once per frame.
class Cameras : public Service<Cameras> {
public:
    Cameras();

    Listeners<Camera&> preCull;  // fired before a camera culls

    const std::vector<Camera*>& Active() const { return _active; }
    Camera* Current() const { return _current; }
    void Draw(Camera& camera);

private:
    friend class Camera;

    static void SortByDepth(std::vector<Camera*>& cameras);
    void DrawAll();
    static void DrawEffects(const Camera& camera);

    std::vector<Camera*> _active;   // in the order they were enabled
    std::vector<Camera*> _drawing;  // this frame's cameras; a member to reuse the capacity
    Camera* _current = nullptr;
};

}  // namespace rail::engine
