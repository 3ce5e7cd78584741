#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// The lasting buffs that change the hits which their carrier deals or takes.
void DescribeDamageModifiers(ClassRegistry& classes);

}  // namespace rail::battle
