/*
 * Turns the playing tracks into bone poses and the corners of the visible attachments. Apply notes
 * what each track plays, switches the attachments of slots and marks the pose as outdated. The
 * bones are computed only when PoseOf is next asked for one. PosedIn combines a slot's attachment
 * with the pose of its bone, and VisibleAttachments and GetBounds are built on that. `_shown` runs
 * parallel to the slots of the data, so an index is valid for both.
 */
#include "engine/skeleton/skeleton.h"

#include <algorithm>

#include "base/error/exception.h"

namespace rail::engine {

namespace {

Vector2 Turned(Vector2 v, float degrees) {
    // Turning (1, 0) by 90 degrees gives (0, 1).
    const float sine = Sin(degrees * degreesToRadians), cosine = Cos(degrees * degreesToRadians);
    return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}

// Samples the timeline. Before the first key, returns that key's value.
Vector2 ValueAt(const BoneTimeline& timeline, float time) {
    const auto& keys = timeline.keys;
    // Finds the first key later than `time`, so a key exactly at `time` already applies.
    const auto next = std::ranges::upper_bound(keys, time, {}, &BoneTimeline::Key::time);
    // Needs at least one key; ComputePose skips empty timelines.
    if (next == keys.begin()) return keys.front().value;
    const BoneTimeline::Key& last = *(next - 1);
    if (next == keys.end() || last.isStepped) return last.value;
    // The divisor is above zero, since `last` is not later than `time` and `next` is. Keys of 10
    // at 1 s and 20 at 3 s give 12.5 at 1.5 s.
    return Lerp(last.value, next->value, (time - last.time) / (next->time - last.time));
}

void ToSetUp(BonePose& pose, const BoneData& bone, BoneMove move) {
    switch (move) {
        case BoneMove::Rotate: pose.rotation = bone.rotation; break;
        case BoneMove::Translate: pose.position = bone.position; break;
        case BoneMove::Scale: pose.scale = bone.scale; break;
    }
}

// Values are relative to the setup pose: rotation and position are added, scale is multiplied. A
// scale value of 3 with a share of 0.5 multiplies by 2, and a share of 0 changes nothing.
void Add(BonePose& pose, BoneMove move, Vector2 value, float share) {
    switch (move) {
        case BoneMove::Rotate: pose.rotation += value.x * share; break;
        case BoneMove::Translate: pose.position += value * share; break;
        case BoneMove::Scale: pose.scale *= Lerp(Vector2::one, value, share); break;
    }
}

}  // namespace

Skeleton::Skeleton(SkeletonData& data) : _data(data), _shown(data.slots.size()) { ResetAttachments(); }

Attachment* Skeleton::FindAttachment(int slot, std::string_view name) const {
    Attachment* found = _skin ? _skin->Find(slot, name) : nullptr;
    const Skin* common = _data->DefaultSkin();
    return found == nullptr && common != nullptr ? common->Find(slot, name) : found;
}

void Skeleton::SetSkin(Shared<Skin> skin) {
    if (skin == _skin) return;
    // Holds the old skin until the end, because its entries are still needed to find the names of
    // what is shown.
    const Shared<Skin> old = std::exchange(_skin, std::move(skin));
    // Removing the skin leaves the shown attachments as they are.
    if (!_skin) return;
    for (std::size_t i = 0; i < _shown.size(); ++i) {
        const int slot = static_cast<int>(i);
        // Attachments of the previous skin are replaced by name. Without a previous skin, use the setup attachments.
        String name = old ? String() : _data->slots[i].attachment;
        for (const Skin::Entry& entry : old ? old->entries : std::vector<Skin::Entry>()) {
            // If the old skin has no entry for what the slot shows, the name stays empty and the
            // slot is left alone.
            if (entry.slot == slot && entry.attachment == _shown[i]) name = entry.name;
        }
        // Only the new skin is searched, not the default one. If it lacks the name, the slot goes
        // on showing its previous attachment.
        Attachment* found = name.IsNullOrEmpty() ? nullptr : _skin->Find(slot, name);
        if (found != nullptr) _shown[i] = Shared<Attachment>(found);
    }
}

void Skeleton::SetSkin(std::string_view name) {
    Skin* skin = _data->FindSkin(name);
    if (skin == nullptr) throw ArgumentException(_data->name.Str() + " has no skin " + std::string(name));
    SetSkin(Shared<Skin>(skin));
}

void Skeleton::SetAttachment(std::string_view slot, std::string_view attachment) {
    const int index = _data->FindSlot(slot);
    if (index < 0) throw ArgumentException(_data->name.Str() + " has no slot " + std::string(slot));
    Attachment* found = attachment.empty() ? nullptr : FindAttachment(index, attachment);
    if (found == nullptr && !attachment.empty()) {
        throw ArgumentException(_data->name.Str() + " has no " + std::string(attachment) + " for its slot " +
                                std::string(slot));
    }
    SetAttachment(index, Shared<Attachment>(found));
}

void Skeleton::ResetAttachments() {
    for (std::size_t i = 0; i < _shown.size(); ++i) {
        const String& name = _data->slots[i].attachment;
        _shown[i] = name.IsNullOrEmpty() ? nullptr : Shared<Attachment>(FindAttachment(static_cast<int>(i), name));
    }
}

void Skeleton::Apply(const SkeletonTracks& tracks) {
    _layers.clear();
    _isPosed = false;
    for (const SkeletonTracks::Playing& playing : tracks.Tracks()) {
        if (!playing.now) continue;
        const TrackEntry& now = *playing.now;
        Layer& layer = _layers.emplace_back();
        layer.now = {.motion = now.motion, .time = now.Progress()};
        // Slots follow only the current motion, not the one being faded out. Later tracks
        // overwrite what earlier ones set.
        ShowSlotsOf(now);
        if (!playing.before) continue;
        // With a mixTime of 0.1 and a mixLength of 0.4, the current motion gets 0.25 and the
        // previous one 0.75.
        layer.now.share = Clamp(now.mixTime / now.mixLength, 0.0f, 1.0f);
        layer.before = {
            .motion = playing.before->motion, .time = playing.before->Progress(), .share = 1 - layer.now.share};
    }
}

void Skeleton::ShowSlotsOf(const TrackEntry& entry) {
    if (!entry.motion) return;
    for (const SlotTimeline& timeline : entry.motion->slots) {
        const int slot = _data->FindSlot(timeline.slot);
        const auto next = std::ranges::upper_bound(timeline.keys, entry.Progress(), {}, &SlotTimeline::Key::time);
        // Before its first key, a timeline leaves the slot unchanged. Slots that this skeleton
        // lacks are skipped.
        if (slot < 0 || next == timeline.keys.begin()) continue;
        const String& name = (next - 1)->attachment;
        // A key with an empty name hides the slot. So does an unknown name, where SetAttachment by
        // name would throw.
        SetAttachment(slot, name.IsNullOrEmpty() ? nullptr : Shared<Attachment>(FindAttachment(slot, name)));
    }
}

const BonePose& Skeleton::PoseOf(int bone) const {
    // `scale` is compared because it can change without a call to Apply. The returned reference
    // points into the cache, which the next computation overwrites.
    if (!_isPosed || !(_posedScale == scale)) ComputePose();
    return _pose.at(static_cast<std::size_t>(bone));
}

void Skeleton::ComputePose() const {
    const std::vector<BoneData>& bones = _data->bones;
    _pose.resize(bones.size());
    for (std::size_t i = 0; i < bones.size(); ++i) {
        _pose[i] = {.position = bones[i].position, .rotation = bones[i].rotation, .scale = bones[i].scale};
    }
    const auto each = [&](const Part& part, const auto& act) {
        if (!part.motion) return;
        for (const BoneTimeline& timeline : part.motion->bones) {
            const int bone = _data->FindBone(timeline.bone);
            if (bone >= 0 && !timeline.keys.empty()) act(timeline, static_cast<std::size_t>(bone));
        }
    };
    for (const Layer& layer : _layers) {
        // A higher track overrides the lower ones for whatever it animates.
        for (const Part* part : {&layer.before, &layer.now}) {
            // Both parts are reset before either is added. Otherwise resetting a bone for the
            // current motion would discard the share of the previous one. A bone that only one of
            // them animates is blended with its setup pose.
            each(*part,
                 [&](const BoneTimeline& line, std::size_t bone) { ToSetUp(_pose[bone], bones[bone], line.move); });
        }
        for (const Part* part : {&layer.before, &layer.now}) {
            each(*part, [&](const BoneTimeline& line, std::size_t bone) {
                Add(_pose[bone], line.move, ValueAt(line, part->time), part->share);
            });
        }
    }
    // Compose each bone with its parent, from the root down.
    for (std::size_t i = 0; i < bones.size(); ++i) {
        // Parents must precede their children in the data, because the parent's entry has to be
        // composed already. A bone whose parent isn't found is treated as a root.
        const int parent = bones[i].parent.IsNullOrEmpty() ? -1 : _data->FindBone(bones[i].parent);
        // For a root, the skeleton's own scale takes the place of a parent.
        const BonePose above = parent < 0 ? BonePose{.scale = scale} : _pose[static_cast<std::size_t>(parent)];
        BonePose& pose = _pose[i];
        // With a parent at (10, 0), turned by 90 degrees and scaled by 2, a child at (3, 0) is
        // scaled to (6, 0), turned to (0, 6) and ends at (10, 6).
        pose.position = above.position + Turned(pose.position * above.scale, above.rotation);
        // Mirroring one axis reverses the direction of turning, so 30 degrees become -30.
        // Mirroring both axes doesn't.
        const float turn = above.scale.x * above.scale.y < 0 ? -1.0f : 1.0f;
        pose.rotation = above.rotation + pose.rotation * turn;
        pose.scale *= above.scale;
    }
    _posedScale = scale;
    _isPosed = true;
}

std::optional<PosedAttachment> Skeleton::PosedIn(std::size_t slot) const {
    const int bone = _shown[slot] ? _data->FindBone(_data->slots[slot].bone) : -1;
    if (bone < 0) return std::nullopt;
    const BonePose& pose = PoseOf(bone);
    const Attachment& shown = *_shown[slot];
    const Vector2 half = shown.size * 0.5f;
    const auto place = [&](Vector2 corner) {
        // The attachment's own rotation and offset come first, then the bone's scale and rotation.
        // Under an uneven scale a rotated attachment is therefore skewed.
        const Vector2 onBone = shown.position + Turned(corner, shown.rotation);
        return ToVector3(pose.position + Turned(onBone * pose.scale, pose.rotation));
    };
    // The corners go round the quad, so neighbours in the list share an edge.
    return PosedAttachment{
        .attachment = &shown,
        .corners = {place({-half.x, -half.y}), place({-half.x, half.y}), place(half), place({half.x, -half.y})},
        .color = _data->slots[slot].color * color};
}

std::vector<PosedAttachment> Skeleton::VisibleAttachments() const {
    std::vector<PosedAttachment> visible;
    for (std::size_t i = 0; i < _shown.size(); ++i) {
        if (const auto posed = PosedIn(i)) visible.push_back(*posed);
    }
    return visible;
}

Bounds Skeleton::GetBounds() const {
    std::optional<Bounds> bounds;
    for (std::size_t i = 0; i < _shown.size(); ++i) {
        const auto posed = PosedIn(i);
        if (!posed) continue;
        // Starts at the first corner instead of the origin, which would otherwise always be
        // enclosed. If nothing is visible, the result is a default Bounds.
        if (!bounds) bounds = {.center = posed->corners.front(), .extents = {}};
        for (const Vector3& corner : posed->corners) bounds->Enclose(corner);
    }
    return bounds.value_or(Bounds());
}

}  // namespace rail::engine
