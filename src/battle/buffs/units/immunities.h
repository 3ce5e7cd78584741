#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

class Unit;

// The lasting buffs that keep buffs, hits or aiming away from their carrier.
void DescribeImmunities(ClassRegistry& classes);

bool HasStunImmunity(Unit& unit);  // whatever its chance; rolls nothing

}  // namespace rail::battle
