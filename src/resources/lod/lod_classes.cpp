/*
 * Registers the LOD, mesh-loading, culling and free-camera classes with a ClassRegistry, tying
 * string names to C++ members. DescribeLod is the way in: it includes the engine and data
 * descriptions, then runs one helper per group of classes, all adding to the same registry. An
 * entry points straight at a field, goes through accessors or calls a function, and that choice
 * decides whether a write runs the class's own code. The registered name is the string, so
 * renaming a C++ member needn't change it.
 */
#include "resources/lod/lod_classes.h"

#include "base/registry/class_builder.h"
#include "base/registry/optional.h"
#include "data/describe_data.h"
#include "engine/describe.h"
#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "resources/lod/chunk_records.h"
#include "resources/lod/display_manager.h"
#include "resources/lod/free_camera.h"
#include "resources/lod/free_camera_2.h"
#include "resources/lod/lod_asset_load_manager.h"
#include "resources/lod/lod_group.h"
#include "resources/lod/lod_group_manager.h"
#include "resources/lod/lod_utils.h"
#include "resources/lod/vjm_loader_group.h"
#include "resources/lod/vjm_simple_mesh.h"

namespace rail {

using namespace LODGroupIJob;

namespace {

// Covers level selection from the plain records up to the managers. The classes differ in how a
// change takes effect: LOD and Bounds are bare data, while LODGroup passes changes on to
// LODGroupManager, which works from its own copies.
void DescribeLevels(ClassRegistry& classes) {
    // The values follow the order of declaration, from None as 0 to Failed as 6. A new enumerator
    // needs a pair here too, or the registry has no name for it.
    classes.AddEnumeration<LoadState>("LODGroupIJob.LoadState", {{"None", LoadState::None},
                                                                 {"UnLoading", LoadState::UnLoading},
                                                                 {"Suspended", LoadState::Suspended},
                                                                 {"UnLoaded", LoadState::UnLoaded},
                                                                 {"Loading", LoadState::Loading},
                                                                 {"Loaded", LoadState::Loaded},
                                                                 {"Failed", LoadState::Failed}});
    // The unqualified name means the cube from LODGroupIJob, brought in by the using directive.
    // The box type with separate extents is written engine::Bounds, as in the IsInCamera entry of
    // FreeCamera.
    classes.Add<Bounds>("LODGroupIJob.Bounds").Field("center", &Bounds::center).Field("size", &Bounds::size);
    // Setting a field of this record notifies nobody. A group picks up new heights or renderers
    // when the list goes through SetLODs, which leads to LODGroupManager::Refresh.
    classes.Add<LOD>("LODGroupIJob.LOD")
        .Field("screenRelativeTransitionHeight", &LOD::screenRelativeTransitionHeight)
        .Field("m_Renderers", &LOD::m_Renderers)
        .Field("m_Streaming", &LOD::m_Streaming);
    // Bounds and levels are bound through their accessors because the manager keeps copies of the
    // bounds and heights: a direct write to the members would leave selection working with old
    // values. SetLODs ignores an empty list, so writing one keeps the present levels. m_CurrentLOD
    // can only be read, since UpdataState relies on it to know which level to hide; an outside
    // write would leave the wrong level showing.
    classes.Add<LODGroup, engine::Behaviour>("LODGroupIJob.LODGroup")
        .StoredProperty("m_Bounds", &LODGroup::GetBounds, &LODGroup::SetBounds)
        .StoredProperty("m_LODs", &LODGroup::GetLODs, &LODGroup::SetLODs)
        .ReadOnlyField("m_CurrentLOD", &LODGroup::m_CurrentLOD)
        .Method("SetLODs", &LODGroup::SetLODs)
        .Method("GetLODs", &LODGroup::GetLODs)
        .Method("RecalculateBounds", &LODGroup::RecalculateBounds);
    // Instance is passed as a function, so the manager is looked up on access and not while
    // classes are being registered. Setting ForceDirty makes the next check select again even if
    // the camera is still, but that check still waits for cullInterval to pass. StartCull may be
    // called again, as it drops its earlier subscription first.
    classes.Add<LODGroupManager>("LODGroupIJob.JobSystem.LODGroupManager")
        .StaticProperty("Instance", LODGroupManager::Instance)
        .Field("ForceDirty", &LODGroupManager::ForceDirty)
        .Field("cullInterval", &LODGroupManager::cullInterval)
        .Method("StartCull", &LODGroupManager::StartCull)
        .Static("Clean", LODGroupManager::Clean);
    classes.Add<LODUtils>("LODGroupIJob.Utils.LODUtils")
        .StaticField("kLODColors", &LODUtils::kLODColors)
        .StaticField("kLODNames", &LODUtils::kLODNames)
        .StaticField("kLODCulled", &LODUtils::kLODCulled)
        .StaticField("kDefaultLODColor", &LODUtils::kDefaultLODColor);
    // Both state and Clean are static, so the state can be read or reset without an instance.
    // StartLoading calls LoadOver itself; calling LoadOver by name as well would notify
    // TrainScenes a second time.
    classes.Add<LodAssetLoadManager, ManagerBase>("LODGroupIJob.Streaming.LodAssetLoadManager")
        .StaticField("state", &LodAssetLoadManager::state)
        .Field("firstLoadProcess", &LodAssetLoadManager::firstLoadProcess)
        .Method("StartLoading", &LodAssetLoadManager::StartLoading)
        .Method("LoadOver", &LodAssetLoadManager::LoadOver)
        .Static("Clean", LodAssetLoadManager::Clean);
}

// Covers the components that bring in meshes and the per-level record between them. LODGroup
// drives VJMLoaderGroup directly in C++ for its streaming levels; the entries here open the same
// methods to calls by name.
void DescribeMeshLoaders(ClassRegistry& classes) {
    classes.AddEnumeration<MeshType>("MeshType", {{"FBX", MeshType::FBX}, {"Mesh", MeshType::Mesh}});
    classes.Add<VJMeshLoader, engine::Component>("VJMeshLoader")
        .Field("meshType", &VJMeshLoader::meshType)
        .Field("objName", &VJMeshLoader::objName)
        .Field("meshPath", &VJMeshLoader::meshPath)
        .Field("matPath", &VJMeshLoader::matPath)
        .Field("mode", &VJMeshLoader::mode)
        .Field("reveiveShadow", &VJMeshLoader::reveiveShadow);
    classes.Add<VJMeshLodData>("VJMeshLodData")
        .Field("Index", &VJMeshLodData::Index)
        .Field("screenRelativeTransitionHeight", &VJMeshLodData::screenRelativeTransitionHeight)
        .Field("loaders", &VJMeshLodData::loaders);
    // LODGroup::Show passes its level index to LoadLod and Unload on the loader group of the same
    // object. Calls by name bypass the LODGroup and leave its m_CurrentLOD as it was, so a level
    // unloaded this way isn't requested again while the group's selected level stays the same.
    classes.Add<VJMLoaderGroup, engine::Component>("VJMLoaderGroup")
        .Field("data", &VJMLoaderGroup::data)
        .Field("bounds", &VJMLoaderGroup::bounds)
        .Field("gcKey", &VJMLoaderGroup::gcKey)
        .Field("artState", &VJMLoaderGroup::artState)
        .ReadOnlyField("isActived", &VJMLoaderGroup::isActived)
        .ReadOnlyField("lodGroup", &VJMLoaderGroup::lodGroup)
        .Field("callback", &VJMLoaderGroup::callback)
        .Method("Execute", &VJMLoaderGroup::Execute)
        .Method("LoadLod", &VJMLoaderGroup::LoadLod)
        .Method("LoadMaxLod", &VJMLoaderGroup::LoadMaxLod)
        .Method("Unload", &VJMLoaderGroup::Unload)
        .Method("UnloadAll", &VJMLoaderGroup::UnloadAll);
    // The three WIP_ switches are static: setting one through the registry changes it for all
    // instances, not just for one mesh. The state is exposed for reading only.
    classes.Add<VJMSimpleMesh, engine::Behaviour>("VJMSimpleMesh")
        .StaticField("WIP_USE_ASYNC", &VJMSimpleMesh::WIP_USE_ASYNC)
        .StaticField("WIP_USE_SHARED_MESH", &VJMSimpleMesh::WIP_USE_SHARED_MESH)
        .StaticField("WIP_ALLOW_SUSPEND", &VJMSimpleMesh::WIP_ALLOW_SUSPEND)
        .Field("data", &VJMSimpleMesh::data)
        .Field("gcKey", &VJMSimpleMesh::gcKey)
        .Field("artState", &VJMSimpleMesh::artState)
        .ReadOnlyField("state", &VJMSimpleMesh::state)
        .Method("Execute", &VJMSimpleMesh::Execute)
        .Method("Unload", &VJMSimpleMesh::Unload);
}

// Registers these records purely as fields, with no accessors, methods or base class, so filling
// one in runs none of their code and reaches no live LODGroup.
void DescribeChunks(ClassRegistry& classes) {
    classes.Add<MeshData>("LODGroupIJob.MeshData")
        .Field("position", &MeshData::position)
        .Field("eugler", &MeshData::eugler)
        .Field("scale", &MeshData::scale)
        .Field("meshType", &MeshData::meshType)
        .Field("objName", &MeshData::objName)
        .Field("meshPath", &MeshData::meshPath)
        .Field("matPath", &MeshData::matPath);
    // Distinct from VJMeshLodData, although both have Index and screenRelativeTransitionHeight. A
    // field added to one type has to be registered for that type separately.
    classes.Add<LodData>("LODGroupIJob.LodData")
        .Field("Index", &LodData::Index)
        .Field("screenRelativeTransitionHeight", &LodData::screenRelativeTransitionHeight)
        .Field("meshGroupsName", &LodData::meshGroupsName)
        .Field("meshGroups", &LodData::meshGroups);
    classes.Add<LodGroupData>("LODGroupIJob.LodGroupData")
        .Field("position", &LodGroupData::position)
        .Field("eugler", &LodGroupData::eugler)
        .Field("scale", &LodGroupData::scale)
        .Field("lod", &LodGroupData::lod);
}

using WatchFilter = std::function<bool(engine::GameObject* object)>;

// Adapts the culling API to positional arguments. The C++ side groups its options in the Watching
// struct and takes filters by reference, so two small lambdas translate; the other entries bind
// members directly. LeaveHidden and Destory aren't registered here.
void DescribeCulling(ClassRegistry& classes) {
    // The two s_ fields are static defaults that a watcher's own fields are initialized from.
    // Changing them affects watchers created later, while a live one is tuned through
    // defaultEnableDistance, iterationSpeed and startIterationSpeed. The name and gcKey are const
    // members, hence read-only.
    classes.Add<GOCullingWatcher>("Common.Display.GOCullingWatcher")
        .StaticField("s_defaultEnableDistance", &GOCullingWatcher::s_defaultEnableDistance)
        .StaticField("s_iterationSpeed", &GOCullingWatcher::s_iterationSpeed)
        .ReadOnlyField("name", &GOCullingWatcher::name)
        .ReadOnlyField("gcKey", &GOCullingWatcher::gcKey)
        .Field("defaultEnableDistance", &GOCullingWatcher::defaultEnableDistance)
        .Field("iterationSpeed", &GOCullingWatcher::iterationSpeed)
        .Field("startIterationSpeed", &GOCullingWatcher::startIterationSpeed)
        .Method("AddGO",
                +[](GOCullingWatcher& watcher, engine::GameObject& go, float offset, bool isUnique, bool now) {
                    // The braces fill Watching by position, so the order must match its fields:
                    // enableDisOffset, checkDuplicateFirst, updateNow. Swapping the two flags
                    // would still compile. The defaults below cover the last three parameters:
                    // passing only an object gives {-1, false, false}, and the negative offset
                    // selects half the renderer's width.
                    watcher.AddGO(go, {offset, isUnique, now});
                },
                {-1.0f, false, false})
        .Method("AddGORecursive",
                +[](GOCullingWatcher& watcher, engine::GameObject& root, const WatchFilter& filter, float offset,
                    bool isRecursive, bool isUnique, bool now) {
                    // Registered filters take a pointer, but GOCullingWatcher::Filter takes a
                    // reference, so this passes on the address, which is never null. It holds
                    // `filter` by reference and is therefore valid only during this call. Wrapping
                    // also hides an empty std::function from AddGORecursive: it throws
                    // std::bad_function_call when first invoked.
                    const auto accepts = [&](engine::GameObject& object) { return filter(&object); };
                    // Here isRecursive is a separate argument and not part of Watching, though it
                    // sits between the offset and the flags in the registered signature. It
                    // defaults to true, so the children of rejected objects are tried unless the
                    // caller says otherwise.
                    watcher.AddGORecursive(root, accepts, isRecursive, {offset, isUnique, now});
                },
                {-1.0f, true, false, false})
        .Method("RemoveGO", &GOCullingWatcher::RemoveGO)
        .Method("Clear", &GOCullingWatcher::Clear)
        .Method("Debug_FullUpdate", &GOCullingWatcher::Debug_FullUpdate);
    classes.Add<DisplayManager, ManagerBase>("Common.Display.DisplayManager")
        .Method("AddWatcher", &DisplayManager::AddWatcher)
        .Method("RemoveWatcher", &DisplayManager::RemoveWatcher)
        .Method("GetWatcher", &DisplayManager::GetWatcher)
        .Method("FixedUpdate", &DisplayManager::FixedUpdate);
}

// Exposes the camera's tuning values as writable fields and its actions as methods. IsMoving has a
// getter and no setter, and m_cameraRoll is read-only, so neither can be assigned by name.
void DescribeFreeCamera(ClassRegistry& classes) {
    using C = FreeCamera;
    // IsInCamera is overloaded, so its address alone is ambiguous; the casts at the end pick the
    // Vector3 and the engine::Bounds versions. Both are registered under one name and differ only
    // in the parameter type. A further overload needs its own cast and entry.
    classes.Add<C, engine::Behaviour>("FreeCamera")
        .Field("enableInputCapture", &C::enableInputCapture)
        .Field("lockAndHideCursor", &C::lockAndHideCursor)
        .Field("holdRightMouseCapture", &C::holdRightMouseCapture)
        .Field("ignoreUI", &C::ignoreUI)
        .Field("mainPosY", &C::mainPosY)
        .Field("mainPosZ", &C::mainPosZ)
        .Field("minRot", &C::minRot)
        .Field("maxRot", &C::maxRot)
        .Field("heightScale", &C::heightScale)
        .Field("offsetScale", &C::offsetScale)
        .Field("zScale", &C::zScale)
        .Field("rotSpeed", &C::rotSpeed)
        .Field("lookSpeed", &C::lookSpeed)
        .Field("moveSpeed", &C::moveSpeed)
        .Field("sprintSpeed", &C::sprintSpeed)
        .Field("m_useScrollSpeedIncrease", &C::m_useScrollSpeedIncrease)
        .Field("m_speedIncreaseValue", &C::m_speedIncreaseValue)
        .Field("m_yaw", &C::m_yaw)
        .Field("m_pitch", &C::m_pitch)
        .ReadOnlyField("m_cameraRoll", &C::m_cameraRoll)
        .Field("offset", &C::offset)
        .Field("height", &C::height)
        .Field("fieldOfView", &C::fieldOfView)
        .Field("minFieldOfView", &C::minFieldOfView)
        .Field("maxFieldOfView", &C::maxFieldOfView)
        .Field("interpolationTime", &C::interpolationTime)
        .Property("IsMoving", &C::IsMoving)
        .Static("CheckCanMove", &C::CheckCanMove)
        .Method("CaptureInput", &C::CaptureInput)
        .Method("ReleaseInput", &C::ReleaseInput)
        .Method("AdjustCamera", &C::AdjustCamera)
        .Method("SetCameraAngle", &C::SetCameraAngle)
        .Method("SetCamera", &C::SetCamera)
        .Method("ChangeCameraBackYaw", &C::ChangeCameraBackYaw)
        .Method("RefreshCameraRoll", &C::RefreshCameraRoll)
        .Method("BeginTrace", &C::BeginTrace)
        .Method("StopTrace", &C::StopTrace)
        .Method("Shake", &C::Shake)
        .Method("IsInCamera", static_cast<bool (C::*)(const engine::Vector3&) const>(&C::IsInCamera))
        .Method("IsInCamera", static_cast<bool (C::*)(const engine::Bounds&) const>(&C::IsInCamera))
        .Method("IsOutCamera", &C::IsOutCamera);
}

// Mixes direct fields with accessor-backed properties for the same camera, so the entry chosen by
// a caller matters: fields are written as they are, while properties and methods run the class's
// code.
void DescribeFreeCamera2(ClassRegistry& classes) {
    using C = FreeCamera2;
    // The target can be reached in three ways: the `_viewTarget` field, the ViewTarget property
    // and the SetViewTarget method. The last two run SetViewTarget, while a write to the field
    // skips it. ViewPos has a property and a method that share one setter, and Camera has only a
    // getter.
    classes.Add<C, engine::Behaviour>("FreeCamera2")
        .Field("ViewFov", &C::ViewFov)
        .Field("ViewDistance", &C::ViewDistance)
        .Field("ViewAngle", &C::ViewAngle)
        .Field("ViewDegree", &C::ViewDegree)
        .Field("SmoothTime", &C::SmoothTime)
        .Field("Custom_ViewFov", &C::Custom_ViewFov)
        .Field("Custom_ViewDistance", &C::Custom_ViewDistance)
        .Field("Custom_ViewAngle", &C::Custom_ViewAngle)
        .Field("Custom_ViewDegree", &C::Custom_ViewDegree)
        .Field("Custom_MoveSmoothTime", &C::Custom_MoveSmoothTime)
        .Field("Custom_MoveMaxSpeed", &C::Custom_MoveMaxSpeed)
        .Field("Custom_RoteteSmoothTime", &C::Custom_RoteteSmoothTime)
        .Field("Custom_RoteteMaxSpeed", &C::Custom_RoteteMaxSpeed)
        .Field("Custom_FovSmoothTime", &C::Custom_FovSmoothTime)
        .Field("Custom_FovMaxSpeed", &C::Custom_FovMaxSpeed)
        .Field("Custom_DisSmoothTime", &C::Custom_DisSmoothTime)
        .Field("Custom_DisMaxSpeed", &C::Custom_DisMaxSpeed)
        .Field("ViewOffsetHight", &C::ViewOffsetHight)
        .Field("ViewOffsetRight", &C::ViewOffsetRight)
        .Field("ViewOffsetForward", &C::ViewOffsetForward)
        .Field("SoftMove", &C::SoftMove)
        .Field("LimitMove", &C::LimitMove)
        .Field("MinLimitPos", &C::MinLimitPos)
        .Field("MaxLimitPos", &C::MaxLimitPos)
        .Field("FollowTargetDir", &C::FollowTargetDir)
        .Field("_viewTarget", &C::_viewTarget)
        .Property("ViewTarget", &C::ViewTarget, &C::SetViewTarget)
        .Property("ViewPos", &C::ViewPos, &C::SetViewPos)
        .Property("Camera", &C::Camera)
        .Method("SetViewTarget", &C::SetViewTarget)
        .Method("SetViewPos", &C::SetViewPos)
        .Method("SetCustomMoveSmoothTime", &C::SetCustomMoveSmoothTime)
        .Method("SetCustomViewAngle", &C::SetCustomViewAngle)
        .Method("SetCustomViewDegree", &C::SetCustomViewDegree)
        .Method("SetCustomViewDistance", &C::SetCustomViewDistance)
        .Method("AddCustomViewAngle", &C::AddCustomViewAngle)
        .Method("AddCustomViewDegree", &C::AddCustomViewDegree)
        .Method("AddCustomViewDistance", &C::AddCustomViewDistance)
        .Method("GetViewDegree", &C::GetViewDegree)
        .Method("SyncParameters", &C::SyncParameters)
        .Method("MouseViewExtend", &C::MouseViewExtend)
        .Method("EnableCamera", &C::EnableCamera)
        .Method("IsCanMovePos", &C::IsCanMovePos)
        .Method(
            "Shake", +[](C& camera, float dur, float x, float y, float z, int vibrato, float randomness) {
                // The registered call takes three separate floats and builds the vector argument
                // here, unlike FreeCamera, whose Shake is bound directly. The lambda captures
                // nothing, so the unary plus can turn it into a plain function pointer.
                camera.Shake(dur, {x, y, z}, vibrato, randomness);
            });
}

}  // namespace

// Runs the shared descriptions first, because the classes here name engine::Behaviour,
// engine::Component and ManagerBase as bases without describing them. A new helper has to be
// called from here to take effect.
void DescribeLod(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeData);
    DescribeLevels(classes);
    DescribeMeshLoaders(classes);
    DescribeChunks(classes);
    DescribeCulling(classes);
    DescribeFreeCamera(classes);
    DescribeFreeCamera2(classes);
}

}  // namespace rail
