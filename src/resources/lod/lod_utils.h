/*
 * Labels and colours that identify a LOD level by its number, with separate constants for a culled
 * group and for a default colour.
 */
#pragma once

#include <vector>

#include "base/text/string.h"
#include "engine/math/color.h"

namespace rail::LODGroupIJob {

// LOD level colours for scene authors.
struct LODUtils {
    // Index i belongs to the same level as kLODNames[i]; both lists have eight entries, so 7 is
    // the last valid index.
    static inline const std::vector<engine::Color> kLODColors{
        {0.4831376f, 0.6211768f, 0.0219608f, 1}, {0.279216f, 0.4078432f, 0.5835296f, 1},
        {0.2070592f, 0.5333336f, 0.6556864f, 1}, {0.5333336f, 0.16f, 0.0282352f, 1},
        {0.3827448f, 0.2886272f, 0.5239216f, 1}, {0.8f, 0.4423528f, 0, 1},
        {0.4486272f, 0.4078432f, 0.050196f, 1},  {0.7749016f, 0.6368624f, 0.0250984f, 1},
    };
    static inline const std::vector<String> kLODNames{"LOD 0", "LOD 1", "LOD 2", "LOD 3",
                                                      "LOD 4", "LOD 5", "LOD 6", "LOD 7"};
    static inline const String kLODCulled = "Culled";
    static constexpr engine::Color kDefaultLODColor{0.4f, 0, 0, 1};
};

}  // namespace rail::LODGroupIJob
