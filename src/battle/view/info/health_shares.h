#pragma once

#include <cstdint>

namespace rail::battle {

// How a bar takes a new value.
enum class BarChange : std::uint8_t {
    Jump,
    Glide,
    Redraw,  // at once, and also when the value is the same
};

// How a health bar divides its length. All are shares of the maximum hit points.
struct HealthShares {
    // Hit points and shield are squeezed to fit beside the share that can't be healed.
    float ShownHp() const { return (Overflows() ? hp / (hp + shield) : hp) * Healable(); }
    float ShownShield() const { return (Overflows() ? 1 - hp / (hp + shield) : shield) * Healable(); }

    float hp = 1;
    float shield = 0;
    float banHeal = 0;
    bool isBanHealCounted = true;  // otherwise they aren't squeezed for it

private:
    bool Overflows() const { return hp + shield > 1; }
    float Healable() const { return isBanHealCounted ? 1 - banHeal : 1; }
};

}  // namespace rail::battle
