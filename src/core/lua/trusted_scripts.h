#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace rail {

// Reads a Lua script by its path below "Script/": the hot update's copy if it may run, else the packaged one.
//
// Downloaded scripts may run if "digests.txt" beside them is signed and lists the SHA-256 digest of every one of them,
// as `./dev sign FOLDER` writes it. Otherwise none of them does, because half a patch wouldn't fit the packaged
// scripts. A build without a public key runs them unchecked, after a warning.
std::optional<std::string> ReadTrustedScript(std::string_view path);

}  // namespace rail
