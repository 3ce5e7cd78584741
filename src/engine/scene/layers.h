#pragma once

#include <string_view>

namespace rail::engine {

// The project's layer table.
class Layers {
public:
    static int Find(std::string_view name);  // -1 if unknown
};

// The primary draw order of canvases and renderers.
class SortingLayers {
public:
    static int IdOf(std::string_view name);  // 0 (the default layer) for an unknown name
    static int OrderOf(int id);
};

}  // namespace rail::engine
