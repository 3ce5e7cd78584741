/*
 * Declares the functions that enter the train module's classes in the registry, with a single one
 * for callers outside. The registry is merely forward-declared, which is enough for passing
 * references.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeTrain(ClassRegistry& classes);

namespace train {

// One for each folder.
void DescribeBodies(ClassRegistry& classes);
void DescribeCameras(ClassRegistry& classes);
void DescribeCoaches(ClassRegistry& classes);
void DescribeEnvironment(ClassRegistry& classes);
void DescribeJourney(ClassRegistry& classes);
void DescribeRouteEvents(ClassRegistry& classes);
void DescribeScenery(ClassRegistry& classes);
void DescribeTouch(ClassRegistry& classes);
void DescribeTrainManager(ClassRegistry& classes);
void DescribeWorld(ClassRegistry& classes);

}  // namespace train

}  // namespace rail
