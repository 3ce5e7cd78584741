#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/text/string.h"
#include "engine/skeleton/skeleton_player.h"
#include "resources/loading/reference_key.h"

namespace rail {

// Dresses skeletal figures in attachments of other figures' assets, which stay loaded as long as the
// caller's key. What can't be found is an error line, and the rest is put on. Texts are JSON as Lua builds
// it; a faulty one throws before anything changes.
class CharacterUtil {
public:
    struct CharacterSkinInfo {
        String resPath;   // of the skeleton data
        String skinPath;  // a skin's name in it
    };
    struct AttachmentInfo {
        String resPath;
        String targetSlotName, targetAttachName;    // where the asset's default skin has it
        String replaceSlotName, replaceAttachName;  // where the figure gets it
    };
    using SkinInfos = std::span<const CharacterSkinInfo>;

    static engine::SkeletonData* GetSkeletonData(std::string_view targetSpineUrl, const ResKey& gcKey);
    static engine::Skin* GetTargetSkin(const ResKey& gcKey, std::string_view resUrl, std::string_view skinName);

    // Into the figure's own skin, by the names of the slots: {"1": {"resPath": …, "skinPath": …}, …}
    static void ChangeSpineSkin(engine::SkeletonPlayer& figure, const ResKey& gcKey, std::string_view skinJson,
                                bool takeOn);
    // Single attachments: {"any": {"any": {"resPath": …, "targetSlotName": …, …}, …}, …}
    static void ChangeSpineAttachment(engine::SkeletonPlayer& figure, const ResKey& gcKey,
                                      std::string_view attachmentsJson, bool takeOn);

    // A new skin made of the current one, for figures whose slots have the same order. Of each list in a text
    // the first skin counts: {"1": [{"resPath": …, "skinPath": …}], …}
    static void ChangeSkin(engine::SkeletonPlayer& figure, const ResKey& gcKey, std::string_view takeOnSkinJson,
                           std::string_view takeOffSkinJson);
    static void ChangeSkin(engine::SkeletonPlayer& figure, const ResKey& gcKey, SkinInfos takeOnSkinInfos,
                           SkinInfos takeOffSkinInfos);
};

}  // namespace rail
