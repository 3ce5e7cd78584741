#pragma once

namespace rail::battle {

class Unit;

bool HasStunImmunity(Unit& unit);  // whatever its chance; rolls nothing

}  // namespace rail::battle
