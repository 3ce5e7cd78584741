/*
 * Enters the creature classes and their manager into the class registry, each with its base class
 * and the names of its fields and methods. HomeCreature is added before HomePlant and HomeFish,
 * which name it as their base. The strings are independent of the C++ names: renaming a member in
 * the code doesn't change the name it is registered under, and changing a string does.
 */
#include "base/registry/class_builder.h"
#include "home/creatures/home_creature_manager.h"
#include "home/creatures/home_fish.h"
#include "home/describe.h"

namespace rail::home {

void DescribeCreatures(ClassRegistry& classes) {
    // isLoaded is read-only because it has to agree with the view, which LoadRes(), Hide() and
    // Destroy() change along with it. The spelling of "SetLocalPostion" is part of the registered
    // name. Pointers to virtual methods call the override of the actual object, so "LoadRes" and
    // "FixedStep" need no second entry in a derived class.
    classes.Add<HomeCreature, FurnitureCreature>("HomeCreature")
        .ReadOnlyField("isLoaded", &HomeCreature::isLoaded)
        .Method("SetOwner", &HomeCreature::SetOwner)
        .Method("GetOwner", &HomeCreature::GetOwner)
        .Method("SetLocalPostion", &HomeCreature::SetLocalPostion)
        .Method("GetTran", &HomeCreature::GetTran)
        .Method("FixedStep", &HomeCreature::FixedStep)
        .Method("LoadRes", &HomeCreature::LoadRes)
        .Method("Hide", &HomeCreature::Hide)
        .Method("CloneData", &HomeCreature::CloneData);
    // Has nothing of its own to add: its LoadRes() is reached through the entry of HomeCreature.
    classes.Add<HomePlant, HomeCreature>("HomePlant");
    classes.Add<HomeFish, HomeCreature>("HomeFish")
        .ReadOnlyField("targetForward", &HomeFish::targetForward)
        .Field("speed", &HomeFish::speed)
        .Method("FastMove", &HomeFish::FastMove)
        .Method("RandomMoveState", &HomeFish::RandomMoveState)
        .Method("DoRotate", &HomeFish::DoRotate)
        .Method("IsStop", &HomeFish::IsStop)
        .Method("RandomPos", &HomeFish::RandomPos)
        .Method("GetTimeBounds", &HomeFish::GetTimeBounds)
        .Method("GetCenterPos", &HomeFish::GetCenterPos);
    // lstCreatureFurs is read-only, as the manager keeps each piece in it once. useOldCamCheck is
    // static, so it chooses the camera test for every manager.
    classes.Add<HomeCreatureManager, ManagerBase>("HomeCreatureManager")
        .ReadOnlyField("lstCreatureFurs", &HomeCreatureManager::lstCreatureFurs)
        .StaticField("useOldCamCheck", &HomeCreatureManager::useOldCamCheck)
        .Method("Start", &HomeCreatureManager::Start)
        .Method("FixedStep", &HomeCreatureManager::FixedStep)
        .Method("ClearInfo", &HomeCreatureManager::ClearInfo)
        .Method("RemoveFurniture", &HomeCreatureManager::RemoveFurniture)
        .Method("AddFurCreature", &HomeCreatureManager::AddFurCreature)
        .Method("AddFurCreatureNum", &HomeCreatureManager::AddFurCreatureNum)
        .Method("AddFurCreatures", &HomeCreatureManager::AddFurCreatures)
        .Method("AddFurIndexCreature", &HomeCreatureManager::AddFurIndexCreature)
        .Method("RemoveFurCreatureById", &HomeCreatureManager::RemoveFurCreatureById)
        .Method("RemoveFurCreatureNum", &HomeCreatureManager::RemoveFurCreatureNum)
        .Method("RemoveFurCreatures", &HomeCreatureManager::RemoveFurCreatures)
        .Method("RemoveFurCreatureByIndex", &HomeCreatureManager::RemoveFurCreatureByIndex)
        .Method("RemoveFurAllCreatures", &HomeCreatureManager::RemoveFurAllCreatures)
        .Method("IsFurInCamera", &HomeCreatureManager::IsFurInCamera)
        .Method("IsFurInCameraOptimize", &HomeCreatureManager::IsFurInCameraOptimize)
        .Method("IsFurInCameraOld", &HomeCreatureManager::IsFurInCameraOld)
        .Method("IsPointInCamera", &HomeCreatureManager::IsPointInCamera)
        .Method("GetPointInCameraSide", &HomeCreatureManager::GetPointInCameraSide);
}

}  // namespace rail::home
