#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/string.h"

// The furniture of a room as JSON. The client form has one member per piece and a trailing comma:
//
//     {"0":[{"id":81300101,"ufid":7,"skinId":0,"x":3,"y":4,"z":0}],}
//
// The server form is only written: [{"id":"7","x":3,"y":4,"z":0}]
namespace rail::home {

struct LayoutEntry {
    std::int32_t id = 0;  // of the furniture record
    String ufid = "";     // the piece's unique id in the player's home
    std::int32_t skinId = 0;
    std::int32_t x = 0, y = 0;
    std::int32_t z = 0;  // its level in a stack

    friend bool operator==(const LayoutEntry&, const LayoutEntry&) = default;
};

using RoomLayout = std::vector<LayoutEntry>;

// Throws FormatException, naming the faulty piece. An empty text and "null" are empty layouts.
RoomLayout ParseLayout(std::string_view json);
// The same, and also throws if a piece names furniture or a skin that the tables lack.
RoomLayout ParseCheckedLayout(std::string_view json);

std::string WriteClientLayout(const RoomLayout& layout);
std::string WriteServerLayout(const RoomLayout& layout);

}  // namespace rail::home
