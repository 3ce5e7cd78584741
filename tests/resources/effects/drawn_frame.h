/*
 * Records the draw commands of one frame so that tests can compare them. The constructor does all
 * the work, from starting the recorder to stopping it, so each new object advances the application
 * by a frame; Lines() and By() then just read the stored commands.
 */
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "base/text/format.h"
#include "engine/render/camera.h"
#include "engine/render/recorder.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail {

// The draw commands of one frame.
class DrawnFrame {
public:
    explicit DrawnFrame(engine::HeadlessApp& app) {
        engine::Recorder::Get().Start();
        app.Frame();
        commands = engine::Recorder::Get().Take();
        engine::Recorder::Get().Stop();
    }

    // Lines like "Hidden/Vj/Bloom 0: image > Bloom_down_0" or "copy: image > screen". Unnamed textures are "image".
    std::vector<std::string> Lines() const {
        std::vector<std::string> lines;
        for (const engine::DrawCommand& command : commands) {
            // A missing texture has a meaning that depends on its side: no source is "nothing",
            // and no target is the screen.
            const auto nameOf = [](const auto& texture, std::string_view none) {
                return texture ? std::string(texture->name.IsNull() ? "image" : texture->name.View())
                               : std::string(none);
            };
            // Other kinds of draw are left out of the lines but stay in commands, where By() can
            // find them.
            if (command.kind != engine::DrawKind::Blit && command.kind != engine::DrawKind::FullScreen) continue;
            const std::string by = command.material ? Format("{0} {1}", command.material->name, command.pass) : "copy";
            lines.push_back(by + ": " + nameOf(command.source, "nothing") + " > " + nameOf(command.target, "screen"));
        }
        return lines;
    }

    // The material's state at the last draw with that shader.
    const engine::Material& By(std::string_view shader, int pass = 0) const {
        // Searches from the end, so the latest matching draw wins. The result is backed by
        // commands, so copy it if the DrawnFrame is a temporary.
        const auto found = std::ranges::find_if(commands.rbegin(), commands.rend(), [&](const auto& command) {
            return command.material && command.material->name == shader && command.pass == pass;
        });
        if (found == commands.rend()) throw InvalidOperationException("nothing was drawn by " + std::string(shader));
        return *found->material;
    }

    std::vector<engine::DrawCommand> commands;
};

}  // namespace rail
