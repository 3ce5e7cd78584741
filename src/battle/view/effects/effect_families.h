/*
 * Declares the functions through which each family registers its kinds, so that the caller needs
 * none of their definitions. ClassRegistry is only passed by reference, so a forward declaration
 * is enough.
 */
#pragma once

// The families of effect kinds, for effect_classes.cpp.

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeSkeletalEffects(ClassRegistry& classes);
void DescribeCompositeEffects(ClassRegistry& classes);
void DescribeParticleEffects(ClassRegistry& classes);
void DescribeAssetEffects(ClassRegistry& classes);
void DescribeFigureEffects(ClassRegistry& classes);
void DescribeScreenEffects(ClassRegistry& classes);
void DescribePostEffects(ClassRegistry& classes);
void DescribeShakes(ClassRegistry& classes);

}  // namespace rail::battle
