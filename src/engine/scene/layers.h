#pragma once

#include <string_view>

namespace rail::engine {

// The project's one table of layers.
class Layers {
public:
    static int Find(std::string_view name);     // -1 when there is none
    static std::string_view NameOf(int layer);  // "" for an unnamed one
};

// Drawing order between canvases and renderers: by sorting layer first.
class SortingLayers {
public:
    static int IdOf(std::string_view name);  // 0, the default layer's, for an unknown name
    static std::string_view NameOf(int id);
    static int OrderOf(int id);
};

}  // namespace rail::engine
