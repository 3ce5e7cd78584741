/*
 * Slides queued objects forward when one ahead of them is disabled, and turns an object by a
 * random share of its speed each frame. A disabled candidate calls `DoMove` on its follower, which
 * walks the `next` links, and each `Slide` looks back along `per` for the position to move to.
 */
#include "ui/behaviours/auto_motion.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/math/random.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/tweens.h"

namespace rail::ui {

namespace {

constexpr int longestCandidateQueue = 1000;  // ends the walk if a template links a circle

}  // namespace

void AutoCandidate::Start() {
    localPos = GetTransform().LocalPosition();
    curIndex = Index;
}

void AutoCandidate::OnDisable() {
    if (next) next->DoMove();
}

void AutoCandidate::DoMove() {
    HOT_PATCH(AutoCandidate, DoMove);
    AutoCandidate* candidate = this;
    for (int left = longestCandidateQueue; candidate != nullptr && left > 0; --left) {
        candidate->Slide();
        candidate = candidate->next.Get();
    }
}

AutoCandidate* AutoCandidate::GetPre(std::int32_t index) const {
    AutoCandidate* candidate = per.Get();
    for (int left = longestCandidateQueue; candidate != nullptr && left > 0; --left) {
        if (candidate->Index == index) return candidate;
        candidate = candidate->per.Get();
    }
    return nullptr;
}

void AutoCandidate::Slide() {
    // A candidate in slot 3 goes to 2 and moves to where the one with `Index` 2 started. If there
    // is none it stays put, though `curIndex` has still dropped.
    const AutoCandidate* target = GetPre(--curIndex);
    if (target == nullptr) return;
    // Ends a slide still under way, so that two don't pull at the same position.
    engine::Tweens::Get().Kill(GetTransform());
    engine::MoveLocal(GetTransform(), target->localPos, moveTime)->ease = moveType;
}

void AutoRotation::Update() {
    const float share = static_cast<float>(engine::Random::Range(0, 10)) / 10;
    engine::Transform& transform = GetTransform();
    transform.SetLocalEulerAngles(transform.LocalEulerAngles() + rot * engine::Clock::Get().DeltaTime() * share);
}

}  // namespace rail::ui
