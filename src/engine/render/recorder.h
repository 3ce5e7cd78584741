#pragma once

#include <cstdint>
#include <vector>

#include "base/object/shared.h"
#include "engine/render/material.h"
#include "engine/time/service.h"

namespace rail::engine {

enum class DrawKind : std::uint8_t {
    Camera,  // a camera starts rendering
    Blit,
    FullScreen,
    Mesh,
    SetGlobal,
    SetTarget,
    Clear,
    SetView,
    SetViewport,
    ImagePass,  // an effect receives the camera's image
    Other,
};

// One recorded GPU command.
struct DrawCommand {
    DrawKind kind = DrawKind::Other;
    Shared<Texture> source = {};
    Shared<Texture> target = {};     // null for the screen
    Shared<Material> material = {};  // a copy with its values at the time
    int pass = -1;                   // -1 is all passes
    String name = {};                // of the property, mesh, camera or effect
    ShaderValues::Stored value = {};
};

// Records draw commands in order, for inspection. It costs nothing outside `Start` and `Stop`.
class Recorder : public Service<Recorder> {
public:
    void Start() { _isRecording = true; }
    void Stop() { _isRecording = false; }
    std::vector<DrawCommand> Take() { return std::exchange(_commands, {}); }

    bool IsRecording() const { return _isRecording; }
    void Add(DrawCommand command);

private:
    bool _isRecording = false;
    std::vector<DrawCommand> _commands;
};

}  // namespace rail::engine
