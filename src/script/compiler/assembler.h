#pragma once

#include <cstdint>
#include <string_view>

#include "script/compiler/assembler_options.h"
#include "script/compiler/script.h"
#include "script/dynamic/air_object.h"

namespace rail::as3r {
class File;
}

namespace rail::gs {

// Compiles script text: one command to a line, its arguments separated by blanks or commas.
//
//     total:$count:
//         set $sum 0
//         for $i 0 $count
//             $sum = $sum+$i*2
//         endFor
//         ret $sum
//
// Bad source throws as3r::Error with the line. One instance serves any number of scripts, one at a time.
class GSAssemblerLite : public as3r::AirObject {
public:
    static constexpr std::int32_t version = Script::currentVersion;

    // Returns null for an empty text. "#" followed by Base64 is read as a container.
    Shared<Script> assemble(std::string_view text, const GSAssemblerOptions& options = {},
                            const String& scriptName = {});
    // Files that end in ".bin" or ".gs" are containers. The name defaults to the file's.
    Shared<Script> assembleFile(const as3r::File& file, const GSAssemblerOptions& options = {},
                                const String& scriptName = {});
    // A command seed of -1 and a zip seed of 0 select the seeds that the container stores.
    Shared<Script> assembleTZQ(std::string_view tzq, std::int32_t commandSeed = -1, std::uint32_t zipSeed = 0) const;

    std::uint32_t defaultZipSeed = 0;    // for containers that store none
    std::int32_t currentLineIndex = -1;  // from 0: the source line being read, or at which reading failed

protected:
    // Parses `text` and builds its script. Override this to accept another syntax.
    virtual Shared<Script> AssembleText(std::string_view text, const GSAssemblerOptions& options, const String& name);
};

}  // namespace rail::gs
