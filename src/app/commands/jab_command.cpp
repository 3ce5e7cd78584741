/*
 * Packs or unpacks, depending on FROM: a folder is packed, and whatever else, even a path that
 * doesn't exist, goes to Decode. Returns 0 on success, 1 for a failure or an exception, and 2 for
 * a wrong number of arguments.
 */
#include "app/commands/jab_command.h"

#include <cstdio>
#include <exception>
#include <filesystem>

#include "engine/engine.h"
#include "engine/platform/files.h"
#include "resources/archives/jab_packer.h"
#include "resources/archives/utils_jab.h"

namespace rail {

int RunJabCommand(std::span<char* const> arguments) {
    if (arguments.size() != 2) {
        std::fputs("jab FROM TO: packs a folder into an archive, or unpacks an archive into a folder\n", stderr);
        return 2;
    }
    const engine::Engine engine;
    const std::string from = arguments[0], to = arguments[1];
    try {
        if (!std::filesystem::is_directory(from)) return UtilsJab::Decode(from, to, 1 << 16) ? 0 : 1;
        // The whole folder is read before the archive is written.
        const JabContent content = ReadJabContent(from);
        engine::Files::Write(to, PackJab(content));
        std::printf("Packed %zu files\n", content.files.size());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
