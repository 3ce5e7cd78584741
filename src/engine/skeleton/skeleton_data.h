#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "engine/assets/asset.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "engine/skeleton/skin.h"

namespace rail::engine {

// A bone's setup pose, relative to its parent. Parents are listed before their children.
struct BoneData {
    String name;
    String parent;  // "" for the root
    Vector2 position;
    float rotation = 0;
    Vector2 scale{1, 1};
};

struct SlotData {
    String name;
    String bone;
    String attachment;  // the initial attachment, or ""
    Color color = Color::white;
};

enum class BoneMove : std::uint8_t { Rotate, Translate, Scale };

// Keyframes for a bone's movement or a slot's attachment.
struct BoneTimeline {
    struct Key {
        float time = 0;
        Vector2 value;           // for rotations, degrees in x
        bool isStepped = false;  // holds the value until the next key
    };

    String bone;
    BoneMove move = BoneMove::Rotate;
    std::vector<Key> keys;  // sorted by time
};

struct SlotTimeline {
    struct Key {
        float time = 0;
        String attachment;
    };

    String slot;
    std::vector<Key> keys;
};

// An animation. It is an asset, so that skeletons can share one.
class SkeletonMotion final : public Asset {
public:
    float length = 0;  // in seconds
    std::vector<BoneTimeline> bones;
    std::vector<SlotTimeline> slots;
};

// A skeleton definition: bones, slots, skins and animations.
class SkeletonData final : public Asset {
public:
    int FindBone(std::string_view boneName) const;  // -1 if unknown
    int FindSlot(std::string_view slotName) const;
    Skin* FindSkin(std::string_view skinName) const;
    Skin* DefaultSkin() const { return FindSkin("default"); }
    SkeletonMotion* FindMotion(std::string_view motionName) const;

    std::vector<BoneData> bones;
    std::vector<SlotData> slots;
    std::vector<Shared<Skin>> skins;
    std::vector<Shared<SkeletonMotion>> motions;
};

}  // namespace rail::engine
