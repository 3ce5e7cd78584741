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

// Where a bone lies on its parent when nothing moves it. A bone's parent stands before it.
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
    String attachment;  // what it shows at first, "" for nothing
    Color color = Color::white;
};

enum class BoneMove : std::uint8_t { Rotate, Translate, Scale };

// How a bone moves, or which attachment a slot shows, during an animation.
struct BoneTimeline {
    struct Key {
        float time = 0;
        Vector2 value;           // degrees in x for rotations
        bool isStepped = false;  // stays until the next key
    };

    String bone;
    BoneMove move = BoneMove::Rotate;
    std::vector<Key> keys;  // by time
};

struct SlotTimeline {
    struct Key {
        float time = 0;
        String attachment;
    };

    String slot;
    std::vector<Key> keys;
};

class SkeletonMotion final : public Object {
public:
    String name;
    float length = 0;  // in seconds
    std::vector<BoneTimeline> bones;
    std::vector<SlotTimeline> slots;
};

// A figure made of bones, with its costumes and movements.
class SkeletonData final : public Asset {
public:
    int FindBone(std::string_view boneName) const;  // -1 when there is none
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
