#pragma once

namespace rail::engine {

class Camera;
class RenderTexture;

// Draws what a camera sees into the target's picture, on the CPU: meshes and sprites with the colours and main textures
// of their materials, lit from the camera. Shaders, particles and image effects don't show.
void PaintView(const Camera& camera, RenderTexture& target);

}  // namespace rail::engine
