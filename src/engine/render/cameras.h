#pragma once

#include <vector>

#include "engine/time/listeners.h"
#include "engine/time/service.h"

namespace rail::engine {

class Camera;
class CameraEffect;

// Lets all active cameras draw, once a frame.
class Cameras : public Service<Cameras> {
public:
    Cameras();

    Listeners<Camera&> preCull;  // told before a camera decides what it sees

    const std::vector<Camera*>& Active() const { return _active; }
    Camera* Current() const { return _current; }
    void Draw(Camera& camera);

private:
    friend class Camera;

    static void SortByDepth(std::vector<Camera*>& cameras);
    void DrawAll();
    static void DrawEffects(const Camera& camera);

    std::vector<Camera*> _active;   // as they were enabled
    std::vector<Camera*> _drawing;  // those of this frame, kept for its memory
    Camera* _current = nullptr;
};

}  // namespace rail::engine
