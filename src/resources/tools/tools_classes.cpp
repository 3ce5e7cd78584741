/*
 * Describes the tool classes to a registry under text names. OriginPackAssetTool offers static
 * members only, while ConvertAsset and PhyAnim2Anim are registered with engine::Behaviour as their
 * base and offer instance members. The names are separate strings, so renaming a C++ member
 * doesn't change the name it is registered under.
 */
#include "resources/tools/tools_classes.h"

#include "base/registry/class_builder.h"
#include "engine/animation/animator.h"
#include "resources/tools/convert_asset.h"
#include "resources/tools/origin_pack_asset_tool.h"
#include "resources/tools/phy_anim_2_anim.h"

namespace rail {

void DescribeTools(ClassRegistry& classes) {
    using Pack = OriginPackAssetTool;
    // The folders are registered by address, so they are the same variables that the tool's
    // methods read.
    classes.Add<Pack>("OriginPackAssetTool")
        .StaticField("originFolder", &Pack::originFolder)
        .StaticField("listFolder", &Pack::listFolder)
        .Static("Init", &Pack::Init)
        .Static("Add", &Pack::Add)
        .Static("AddAssetPath", &Pack::AddAssetPath)
        .Static("Print", &Pack::Print)
        .Static("ResListDiff", &Pack::ResListDiff)
        .Static("GetDependenceAsset", &Pack::GetDependenceAsset)
        .Static("GetOriginPackAsset", &Pack::GetOriginPackAsset);
    // Writing the profile goes through SetProfile, which also applies it to the effects.
    classes.Add<ConvertAsset, engine::Behaviour>("ConvertAsset")
        .StoredProperty("profile", &ConvertAsset::profile, &ConvertAsset::SetProfile)
        .Method("Refresh", &ConvertAsset::Refresh)
        .Method("SetBloom", &ConvertAsset::SetBloom)
        .Method("SetColorGradingEffect", &ConvertAsset::SetColorGradingEffect)
        .Method("SetVignette", &ConvertAsset::SetVignette);
    // resultClip has a getter but no setter. The precision fields matter until Awake has copied
    // them; after that, SetPrecision is the way to change the recorded objects.
    classes.Add<PhyAnim2Anim, engine::Behaviour>("PhyAnim2Anim")
        .Field("targetAnimator", &PhyAnim2Anim::targetAnimator)
        .Field("resultAnimName", &PhyAnim2Anim::resultAnimName)
        .Field("resultAnimPath", &PhyAnim2Anim::resultAnimPath)
        .Field("curSelectAnim", &PhyAnim2Anim::curSelectAnim)
        .Field("precisionPosition", &PhyAnim2Anim::precisionPosition)
        .Field("precisionRotation", &PhyAnim2Anim::precisionRotation)
        .Property(
            "resultClip", +[](const PhyAnim2Anim& recorder) { return recorder.resultClip; })
        .Method("StartRecord", &PhyAnim2Anim::StartRecord)
        .Method("SetPrecision", &PhyAnim2Anim::SetPrecision)
        .Method("Save", &PhyAnim2Anim::Save);
}

}  // namespace rail
