#pragma once

#include <string_view>
#include <vector>

#include "engine/assets/asset.h"

namespace rail::engine {

// A shader. Only its name and default property values are modelled.
class Shader final : public Asset {
public:
    // Returns null if the build doesn't contain it.
    static Shader* Find(std::string_view name);

    // Interns a property name. The id is valid for this run only. Thread-safe.
    static int PropertyToID(std::string_view name);
    static std::string_view PropertyName(int id);

    int passCount = 1;
    int renderQueue = 2000;
    std::vector<String> properties;  // the properties it reads
};

}  // namespace rail::engine
