/*
 * Declares the single entry point for registering the home classes and the per-area functions it
 * passes to the registry, with ClassRegistry needed only by reference.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeHome(ClassRegistry& classes);

namespace home {

void DescribeRooms(ClassRegistry& classes);
void DescribeHomeManager(ClassRegistry& classes);
void DescribeFurniture(ClassRegistry& classes);
void DescribeCharacters(ClassRegistry& classes);
void DescribeHomeCamera(ClassRegistry& classes);
void DescribeCreatures(ClassRegistry& classes);
void DescribeHomeScenes(ClassRegistry& classes);

}  // namespace home

}  // namespace rail
