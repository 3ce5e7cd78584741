#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeUnitBuffs(ClassRegistry& classes);  // all kinds of this folder

// Each is defined in the source of its family.
void DescribeActionBuffs(ClassRegistry& classes);
void DescribeAttributeChanges(ClassRegistry& classes);
void DescribeControlStates(ClassRegistry& classes);
void DescribeDamageModifiers(ClassRegistry& classes);
void DescribeImmunities(ClassRegistry& classes);
void DescribeLifeAndDeathBuffs(ClassRegistry& classes);
void DescribeMovementBuffs(ClassRegistry& classes);
void DescribePeriodicEffects(ClassRegistry& classes);
void DescribePresentationBuffs(ClassRegistry& classes);
void DescribeWeatherBuffs(ClassRegistry& classes);

}  // namespace rail::battle
