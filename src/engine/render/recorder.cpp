#include "engine/render/recorder.h"

#include <utility>

namespace rail::engine {

void Recorder::Add(DrawCommand command) {
    if (!_isRecording) return;
    // Copy the material, since effects reuse it with other values.
    if (command.material) command.material = MakeShared<Material>(*command.material);
    _commands.push_back(std::move(command));
}

}  // namespace rail::engine
