#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"

namespace rail::battle {

class GhostEffect;

// Lists the live afterimages, and makes them fade faster when there are too many.
class GhostEffectManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "GhostEffectManager";

    void Destroy() override;

    void Reg(GhostEffect& ghost);  // only this changes the pace
    void UnReg(const GhostEffect& ghost);
    void Accelerate(std::int32_t level);

private:
    std::vector<Ref<GhostEffect>> _ghosts;
    std::int32_t _curLevel = 1;
};

}  // namespace rail::battle
