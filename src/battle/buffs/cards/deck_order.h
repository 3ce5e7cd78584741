/*
 * Declares the function that registers the buffs reordering a deck.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeDeckOrderBuffs(ClassRegistry& classes);

}  // namespace rail::battle
