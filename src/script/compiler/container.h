#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "script/compiler/script.h"

// The binary form in which scripts ship without their source:
//
//     flags, [body seed], body       the seed is present, and the body a zlib stream, with BA_XOR or COMPRESS
//     body: [flags again, if it was compressed], [command seed], the script's lists as one TZQ value
//
// The seeds only scramble. Whoever loads a downloaded container checks its origin first.
namespace rail::gs {

constexpr std::uint8_t ENCRYPT_OPTION_MASK_NONE = 0;
constexpr std::uint8_t ENCRYPT_OPTION_MASK_COMMAND_XOR = 1;  // the command codes are XORed with the command seed
constexpr std::uint8_t ENCRYPT_OPTION_MASK_BA_XOR = 2;       // every word of the compressed body, with the body seed
constexpr std::uint8_t ENCRYPT_OPTION_MASK_TZQ = 4;          // required: there is no other encoding
constexpr std::uint8_t ENCRYPT_OPTION_MASK_COMPRESS = 8;     // on its own, only the first word is XORed

struct ContainerSeeds {
    std::int32_t commandSeed = -1;     // -1: the stored one
    std::uint32_t zipSeed = 0;         // 0: the stored one
    std::uint32_t defaultZipSeed = 0;  // used when that is 0 too
};

// Returns null if the container holds null. Damaged data throws.
Shared<Script> ReadContainer(std::string_view bytes, const ContainerSeeds& seeds = {});

struct ContainerFormat {
    std::uint8_t flags = ENCRYPT_OPTION_MASK_TZQ;
    std::int32_t commandSeed = 0;
    std::uint32_t zipSeed = 0;
    bool storesSeeds = true;  // otherwise zeros stand in their place, and the reader must know them
};

std::string WriteContainer(const Script& script, const ContainerFormat& format = {});

}  // namespace rail::gs
