/*
 * Attaches a command buffer to a camera, records two renders and checks where the buffer's mesh
 * was drawn and with which values.
 */
#include "engine/render/command_buffer.h"

#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(CommandBuffer, RunsWithItsCameraAndLeavesTheSharedMaterialUnchanged) {
    HeadlessApp app;
    auto& camera = GameObject::Create("camera").AddComponent<Camera>();
    const auto target = MakeShared<RenderTexture>(TargetDescription{.width = 4, .height = 4});
    const auto material = MakeShared<Material>();
    const auto buffer = MakeShared<CommandBuffer>();
    PropertyBlock block;
    block.SetFloat("_Glow", 2);
    buffer->SetRenderTarget(target);
    buffer->DrawMesh(Mesh(), {}, material, 0, block);

    Recorder::Get().Start();
    camera.AddCommandBuffer(buffer);
    camera.Render();
    camera.RemoveCommandBuffer(buffer);
    camera.Render();

    const std::vector<DrawCommand> commands = Recorder::Get().Take();
    // The recording covers both renders, so a buffer that still ran after its removal would raise
    // the count. The block's _Glow must show on the recorded material only: writing it into the
    // shared one would change every other user of that material.
    ASSERT_EQ(commands.size(), 4u);
    EXPECT_EQ(commands[2].target.Get(), target.Get());
    EXPECT_EQ(commands[2].material->GetFloat("_Glow"), 2);
    EXPECT_FALSE(material->Has("_Glow"));
}

}  // namespace
}  // namespace rail::engine
