/*
 * Collects draw commands in a list and replays them into the recorder. The target set last is kept
 * as state and copied into the commands added after it, so these carry their own target when
 * replayed. Replaying leaves the list as it is, so one buffer can run many times until it is
 * cleared.
 */
#include "engine/render/command_buffer.h"

#include <utility>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::engine {

void CommandBuffer::Clear() {
    _commands.clear();
    // Commands added after a clear have a null target until a new one is set.
    _target = nullptr;
}

void CommandBuffer::SetRenderTarget(Shared<RenderTexture> target) {
    _target = std::move(target);
    _commands.push_back({{.kind = DrawKind::SetTarget, .target = _target}});
}

void CommandBuffer::ClearRenderTarget(const Color& color) {
    _commands.push_back(
        {{.kind = DrawKind::Clear, .target = _target, .value = Vector4{color.r, color.g, color.b, color.a}}});
}

void CommandBuffer::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
    // The view is applied to a point first and the projection second, so the product has to be in
    // this order.
    _commands.push_back({{.kind = DrawKind::SetView, .target = _target, .value = projection * view}});
}

void CommandBuffer::SetViewport(const Rect& pixels) {
    const Vector4 value{pixels.x, pixels.y, pixels.width, pixels.height};
    _commands.push_back({{.kind = DrawKind::SetViewport, .target = _target, .value = value}});
}

void CommandBuffer::DrawMesh(const Mesh& mesh, const Matrix4x4& place, Shared<Material> material, int subMesh,
                             const PropertyBlock& block) {
    _commands.push_back({{.kind = DrawKind::Mesh,
                          .target = _target,
                          .material = std::move(material),
                          .pass = subMesh,
                          .name = mesh.name,
                          .value = place},
                         block});
}

void CommandBuffer::DrawRenderer(const Renderer& renderer, Shared<Material> material, int subMesh,
                                 const PropertyBlock& block) {
    // The renderer's name and place are read now: if it moves before the buffer runs, the command
    // still has the old matrix.
    _commands.push_back({{.kind = DrawKind::Mesh,
                          .target = _target,
                          .material = std::move(material),
                          .pass = subMesh,
                          .name = renderer.Owner().name,
                          .value = renderer.GetTransform().LocalToWorld()},
                         block,
                         renderer});
}

void CommandBuffer::Blit(Shared<Texture> source, Shared<RenderTexture> target) {
    // Uses its own target and leaves `_target` alone, so later draws still go to the target set
    // before the blit.
    _commands.push_back({{.kind = DrawKind::Blit, .source = std::move(source), .target = std::move(target)}});
}

void CommandBuffer::Execute() const {
    for (const Command& command : _commands) {
        if (command.draw.kind == DrawKind::SetTarget && _target) _target->drawnBy = *this;
    }
    Recorder& recorder = Recorder::Get();
    if (!recorder.IsRecording()) return;
    for (const Command& command : _commands) {
        DrawCommand draw = command.draw;
        // The override goes into a copy of the material. Written to the shared one, it would leak
        // into other draws and into the next run. Without a material the block isn't used.
        if (draw.material && !command.block.IsEmpty()) {
            draw.material = MakeShared<Material>(*draw.material);
            draw.material->Override(command.block);
        }
        recorder.Add(std::move(draw));
    }
}

}  // namespace rail::engine
