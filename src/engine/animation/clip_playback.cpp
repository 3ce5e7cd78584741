#include "engine/animation/clip_playback.h"

#include <algorithm>
#include <cmath>

#include "base/registry/class.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::engine {

ClipPlayback::ClipPlayback(GameObject& root, Shared<AnimationClip> clip)
    : _root(root), _clip(std::move(clip)), _length(_clip ? _clip->Length() : 0) {
    for (std::size_t i = 0; _clip && i < _clip->tracks.size(); ++i) Bind(root, i);
}

void ClipPlayback::Bind(GameObject& root, std::size_t trackIndex) {
    const AnimationClip::Track& track = _clip->tracks[trackIndex];
    const Transform* place = track.path.IsNullOrEmpty() ? &root.GetTransform() : root.GetTransform().Find(track.path);
    Object* object = nullptr;
    if (place != nullptr && track.type != nullptr) {
        GameObject& owner = place->Owner();
        object = owner.GetClass().IsA(*track.type) ? static_cast<Object*>(&owner) : owner.GetComponent(*track.type);
    }
    const std::string_view member = track.member;
    const std::size_t dot = member.find('.');
    const Field* field = object == nullptr ? nullptr : track.type->FindField(member.substr(0, dot));
    const Field* part = nullptr;
    if (field != nullptr && dot != std::string_view::npos && field->type->kind == ValueKind::Struct) {
        part = ClassIn(*field->type->slot).FindField(member.substr(dot + 1));
    }
    const bool isComplete = field != nullptr && (part == nullptr) == (dot == std::string_view::npos);
    if (!isComplete || field->isReadOnly) {
        Log::Warning("The animation " + _clip->name.Str() + " moves " + track.member.Str() + " of \"" +
                     track.path.Str() + "\", which " + root.name.Str() + " doesn't have");
        return;
    }
    auto known = std::ranges::find_if(
        _members, [&](const Member& other) { return other.object == object && other.field == field; });
    if (known == _members.end()) known = _members.insert(known, {.object = object, .field = field, .parts = {}});
    known->parts.push_back({.field = part, .track = trackIndex});
}

void ClipPlayback::Show(double playedTime) const {
    const bool loops = _clip && _clip->loop && _length > 0;
    const auto time = static_cast<float>(loops ? playedTime - std::floor(playedTime / _length) * _length : playedTime);
    for (const Member& member : _members) {
        Object* object = member.object.Get();
        if (object == nullptr) continue;
        const auto valueOf = [&](const Part& part) { return _clip->tracks[part.track].curve.Evaluate(time); };
        if (member.parts.front().field == nullptr) {
            member.field->Set(object, valueOf(member.parts.front()));
            continue;
        }
        const Value whole = member.field->Get(object);
        for (const Part& part : member.parts) part.field->Set(SelfOf(whole), valueOf(part));
        member.field->Set(object, whole);
    }
}

void ClipPlayback::CallEvents(double from, double to) const {
    if (!_clip || _clip->events.empty()) return;
    const Shared<AnimationClip> clip = _clip;  // keep alive: an event may play another clip
    const Ref<GameObject> root = _root;
    const float length = _length;
    const bool loops = clip->loop && length > 0;
    const int lastRound = loops ? static_cast<int>(to / length) : 0;
    // `from` may be the very end of the round before, whose last events are then still due.
    for (int round = loops ? std::max(static_cast<int>(from / length) - 1, 0) : 0; round <= lastRound; ++round) {
        for (const AnimationEvent& event : clip->events) {
            const double time = event.time + static_cast<double>(round) * length;
            if (time >= from && time < to && root) root->SendMessage(event.method, event.text);
        }
    }
}

}  // namespace rail::engine
