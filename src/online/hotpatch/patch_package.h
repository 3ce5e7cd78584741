#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.h"

// A patch list ("patch.txt") has one entry per line, and only CR LF ends a line:
//
//     // class id, kind, name, extra
//     LevelManager 3 level.gs
//     Entrance 10 beforeAwake
//     fonts -5 font.bin Fonts/main.bin
//
// A first line like "// for 1.0.2" makes a list from outside count only while that is the patch version. Otherwise an
// old signed list could be sent again after a later version has replaced it.
//
// A package holds a list with everything that it names, as one script object keyed by name. It is stored as TZQ,
// deflated, scrambled, and followed by the 64 bytes of its signature.
namespace rail::online {

inline constexpr std::string_view patchListName = "patch.txt";

struct PatchLine {
    std::string id;
    std::string kind;  // a number, unless the list is damaged
    std::string name;
    std::optional<std::string> extra;
};

std::vector<PatchLine> ParsePatchList(std::string_view text);
std::string_view VersionOfPatchList(std::string_view text);  // empty if it names none

// These two work on the package without its signature.
std::string PackPatches(const Value& entries, std::string_view endian);
std::string InflatePatches(std::string_view package);  // returns the TZQ bytes; throws if damaged

// Splits the signature off the end. `VerifiedPart` returns nullopt unless it is the publisher's.
std::string_view WithoutSignature(std::string_view bytes);
std::optional<std::string_view> VerifiedPart(std::string_view bytes);
// For a file whose signature is beside it, in "<path>.sig".
bool IsSignedFile(const std::string& path, std::string_view bytes);

}  // namespace rail::online
