/*
 * Declares the function that registers the battle's bullet classes.
 */
#pragma once

namespace rail {

class ClassRegistry;

namespace battle {
void DescribeBattleBullets(ClassRegistry& classes);
}

}  // namespace rail
