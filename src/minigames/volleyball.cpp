#include "minigames/volleyball.h"

#include "engine/math/random.h"
#include "records/volley_serve_pos_fvo.h"
#include "records/volleyball_config_ca.h"

namespace rail {

const VolleyServePosFVO* GetRandomServePos(const VolleyballConfigCA& config) {
    const VolleyServePosFVO* drawn = nullptr;
    float total = 0;
    for (const VolleyServePosFVO& row : config.servePosData) {
        if (row.weight <= 0) continue;
        // Each row replaces the one drawn so far with its share of the weight seen so far.
        const auto weight = static_cast<float>(row.weight);
        total += weight;
        if (engine::Random::Range(0.0f, total) <= weight) drawn = &row;
    }
    return drawn;
}

}  // namespace rail
