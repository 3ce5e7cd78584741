#pragma once

#include <string_view>
#include <vector>

#include "engine/assets/asset.h"

namespace rail::engine {

// A drawing program of the graphics processor. Here it is a name and what materials start with.
class Shader final : public Asset {
public:
    // Among those that the build contains; null when there is none.
    static Shader* Find(std::string_view name);

    // The number that stands for a property's name in this run of the program, from any thread.
    static int PropertyToID(std::string_view name);
    static std::string_view PropertyName(int id);

    int passCount = 1;
    int renderQueue = 2000;
    std::vector<String> properties;  // the names that it reads
};

}  // namespace rail::engine
