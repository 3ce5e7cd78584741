#pragma once

#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "engine/math/bounds.h"
#include "engine/math/color.h"
#include "engine/skeleton/skeleton_data.h"
#include "engine/skeleton/skeleton_tracks.h"

namespace rail::engine {

// Where a bone is in the figure's own space.
struct BonePose {
    Vector2 position;
    float rotation = 0;  // degrees
    Vector2 scale{1, 1};
};

// One figure: what it wears, and how it stands right now.
class Skeleton {
public:
    explicit Skeleton(SkeletonData& data);

    SkeletonData& Data() const { return *_data; }

    Skin* GetSkin() const { return _skin.Get(); }
    // Slots that showed the old skin's attachment, or nothing yet, show the new one's.
    void SetSkin(Shared<Skin> skin);
    void SetSkin(std::string_view name);  // throws Argument for one that the figure doesn't have

    // What a slot shows; null for nothing.
    Attachment* GetAttachment(int slot) const { return _shown.at(static_cast<std::size_t>(slot)).Get(); }
    void SetAttachment(int slot, Shared<Attachment> attachment) {
        _shown.at(static_cast<std::size_t>(slot)) = std::move(attachment);
    }
    void SetAttachment(std::string_view slot, std::string_view attachment);  // by names; "" for nothing
    Attachment* FindAttachment(int slot, std::string_view name) const;       // in the skin, then in the default one
    void ShowSetUp();  // the attachments that the figure begins with

    // Takes what the tracks say now.
    void Apply(const SkeletonTracks& tracks);
    const BonePose& PoseOf(int bone) const;
    Bounds GetBounds() const;  // around all that is shown

    Color color = Color::white;
    Vector2 scale{1, 1};  // below 0 turns it round

private:
    struct Part {  // of a pose: a motion at one moment
        Shared<SkeletonMotion> motion;
        float time = 0;
        float share = 1;
    };
    struct Layer {  // a track's motion, and the one that gives way to it
        Part before, now;
    };

    void ShowSlotsOf(const TrackEntry& entry);
    void WorkOutPose() const;

    Ref<SkeletonData> _data;
    Shared<Skin> _skin;
    std::vector<Shared<Attachment>> _shown;
    std::vector<Layer> _layers;
    mutable std::vector<BonePose> _pose;  // worked out when someone asks
    mutable Vector2 _posedScale;
    mutable bool _isPosed = false;
};

}  // namespace rail::engine
