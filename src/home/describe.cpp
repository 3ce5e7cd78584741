/*
 * Collects the home module's class descriptions in one registry, taking in the shared data and
 * train descriptions before its own.
 */
#include "home/describe.h"

#include "base/registry/class_registry.h"
#include "data/describe_data.h"
#include "home/behaviour/behaviour_classes.h"
#include "home/managers/manager_classes.h"
#include "train/describe.h"

namespace rail {

void DescribeHome(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Include(DescribeTrain);
    classes.Include(home::DescribeRooms);
    classes.Include(home::DescribeHomeManager);
    classes.Include(home::DescribeFurniture);
    classes.Include(home::DescribeHomeCamera);
    classes.Include(home::DescribeCreatures);
    classes.Include(home::DescribeHomeScenes);
    // This and DescribeCharacterManagers are not declared in home/describe.h, so they depend on
    // the other includes.
    classes.Include(home::DescribeBehaviourTrees);
    classes.Include(home::DescribeCharacterManagers);
    classes.Include(home::DescribeCharacters);
}

}  // namespace rail
