#pragma once

#include <span>
#include <string_view>

#include "base/text/string.h"
#include "engine/skeleton/skeleton_player.h"
#include "resources/loading/reference_key.h"

namespace rail {

// Applies skins and attachments from other skeletons' assets, which stay loaded as long as the caller's key. Missing
// items are logged and skipped. The arguments are JSON from Lua; invalid JSON throws before anything changes.
class CharacterUtil {
public:
    struct CharacterSkinInfo {
        String resPath;   // of the skeleton data
        String skinPath;  // a skin name in that data
    };
    struct AttachmentInfo {
        String resPath;
        String targetSlotName, targetAttachName;    // the source, in the asset's default skin
        String replaceSlotName, replaceAttachName;  // the destination on the skeleton
    };
    using SkinInfos = std::span<const CharacterSkinInfo>;

    static engine::SkeletonData* GetSkeletonData(std::string_view targetSpineUrl, const ResKey& gcKey);
    static engine::Skin* GetTargetSkin(const ResKey& gcKey, std::string_view resUrl, std::string_view skinName);

    // Modifies the skeleton's own skin, matching slots by name: {"1": {"resPath": …, "skinPath": …}, …}
    static void ChangeSpineSkin(engine::SkeletonPlayer& figure, const ResKey& gcKey, std::string_view skinJson,
                                bool takeOn);
    // Single attachments: {"any": {"any": {"resPath": …, "targetSlotName": …, …}, …}, …}
    static void ChangeSpineAttachment(engine::SkeletonPlayer& figure, const ResKey& gcKey,
                                      std::string_view attachmentsJson, bool takeOn);

    // Builds a new skin from the current one, for skeletons with the same slot order. Only the first skin of each list
    // is used: {"1": [{"resPath": …, "skinPath": …}], …}
    static void ChangeSkin(engine::SkeletonPlayer& figure, const ResKey& gcKey, std::string_view takeOnSkinJson,
                           std::string_view takeOffSkinJson);
    static void ChangeSkin(engine::SkeletonPlayer& figure, const ResKey& gcKey, SkinInfos takeOnSkinInfos,
                           SkinInfos takeOffSkinInfos);
};

}  // namespace rail
