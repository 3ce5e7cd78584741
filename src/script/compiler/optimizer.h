#pragma once

#include <vector>

#include "script/compiler/script.h"

namespace rail::gs {

// Turns lines as the source wrote them into commands that machines run: resolves labels, picks the command for a
// comparison's operator or a path, passes variables as slot numbers where the command wants them, and ends the script
// with a return. Throws as3r::Error with the line.
void LowerLines(std::vector<Line>& lines, const NameTable& labels);

// Replaces lowered commands by cheaper ones with the same effect.
void OptimizeLines(std::vector<Line>& lines);

}  // namespace rail::gs
