#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "engine/math/bounds.h"
#include "engine/math/color.h"
#include "engine/skeleton/skeleton_data.h"
#include "engine/skeleton/skeleton_tracks.h"

namespace rail::engine {

// A bone's transform in skeleton space.
struct BonePose {
    Vector2 position;
    float rotation = 0;  // degrees
    Vector2 scale{1, 1};
};

// An attachment as it is shown, in skeleton space.
struct PosedAttachment {
    const Attachment* attachment;
    std::array<Vector3, 4> corners;  // of its image: lower left, upper left, upper right, lower right
    Color color;
};

// A skeleton instance: its skin, attachments and current pose.
class Skeleton {
public:
    explicit Skeleton(SkeletonData& data);

    SkeletonData& Data() const { return *_data; }
    bool IsLoaded() const { return static_cast<bool>(_data); }  // false once its data has been unloaded

    Skin* GetSkin() const { return _skin.Get(); }
    // Slots that were empty or showed the old skin's attachment switch to the new skin's.
    void SetSkin(Shared<Skin> skin);
    void SetSkin(std::string_view name);  // throws ArgumentException for an unknown skin

    // Returns the slot's current attachment, or null.
    Attachment* GetAttachment(int slot) const { return _shown.at(static_cast<std::size_t>(slot)).Get(); }
    void SetAttachment(int slot, Shared<Attachment> attachment) {
        _shown.at(static_cast<std::size_t>(slot)) = std::move(attachment);
    }
    void SetAttachment(std::string_view slot, std::string_view attachment);  // "" clears the slot
    Attachment* FindAttachment(int slot, std::string_view name) const;       // searches the skin, then the default skin
    void ResetAttachments();                                                 // restores the setup pose's attachments

    // Applies the tracks' current state.
    void Apply(const SkeletonTracks& tracks);
    const BonePose& PoseOf(int bone) const;
    std::vector<PosedAttachment> VisibleAttachments() const;  // from back to front
    Bounds GetBounds() const;                                 // encloses them

    Color color = Color::white;
    Vector2 scale{1, 1};  // negative flips it

private:
    struct Part {  // an animation sampled at one time
        Shared<SkeletonMotion> motion;
        float time = 0;
        float share = 1;
    };
    struct Layer {  // a track's animation and the one fading out
        Part before, now;
    };

    std::optional<PosedAttachment> PosedIn(std::size_t slot) const;
    void ShowSlotsOf(const TrackEntry& entry);
    void ComputePose() const;

    Ref<SkeletonData> _data;
    Shared<Skin> _skin;
    std::vector<Shared<Attachment>> _shown;
    std::vector<Layer> _layers;
    mutable std::vector<BonePose> _pose;  // computed lazily
    mutable Vector2 _posedScale;
    mutable bool _isPosed = false;
};

}  // namespace rail::engine
