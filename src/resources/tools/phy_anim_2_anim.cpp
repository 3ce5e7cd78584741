/*
 * Samples the transforms of an object's descendants on fixed updates and turns the samples into an
 * animation clip file. Awake collects the objects by path, StartRecord clears their samples and
 * sets the recording time, and FixedUpdate then adds samples until that time is used up. Save gets
 * the curves from each FrameData, passes them through ForReplay and writes the clip. It doesn't
 * wait for the recording to end, so the caller has to choose the moment.
 */
#include "resources/tools/phy_anim_2_anim.h"

#include "base/registry/convert.h"
#include "core/files/file_tool.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/animation/animator.h"
#include "engine/assets/object_writer.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"

namespace rail {

using namespace engine;

namespace {

// Must stay in the order of the values in AddOneData, since both are indexed alike. Save
// recognizes the angles by the "localEuler" prefix.
constexpr std::string_view members[] = {
    "localPosition.x",    "localPosition.y",    "localPosition.z",
    "localEulerAngles.x", "localEulerAngles.y", "localEulerAngles.z",
};

// Prepares a recorded curve for a clip: a value that was constant holds until it starts moving, and angles are
// unwrapped past 360.
AnimationCurve ForReplay(const AnimationCurve& recorded, bool isAngle) {
    const float step = Clock::Get().fixedDeltaTime;
    std::vector<AnimationCurve::Key> keys;
    for (AnimationCurve::Key key : recorded.Keys()) {
        if (!keys.empty()) {
            const AnimationCurve::Key last = keys.back();
            // Takes the short way round from the previous key: 350 followed by 10 becomes 370, and
            // a 20 after that becomes 380. Without this the replay would spin back through the
            // whole circle.
            if (isAngle) key.value = last.value + DeltaAngle(last.value, key.value);
            // A longer gap means that unchanged samples were left out. With a step of 0.02, keys
            // at 0.02 and 0.10 get an extra one at 0.08 with the old value, so the curve doesn't
            // drift across the gap. The factor 1.5 leaves room for rounding errors in the summed
            // times.
            if (key.time - last.time > 1.5f * step) keys.push_back({.time = key.time - step, .value = last.value});
        }
        keys.push_back(key);
    }
    return AnimationCurve(std::move(keys));
}

}  // namespace

PhyAnim2Anim::FrameData::FrameData(std::string path, GameObject& object, std::int32_t precisionPosition,
                                   std::int32_t precisionRotation)
    : fullName(std::move(path)), go(object), precisionPos(precisionPosition), precisionRot(precisionRotation) {}

void PhyAnim2Anim::FrameData::AddOneData(float time) {
    // An object that no longer exists adds nothing, but its earlier samples remain.
    if (!go) return;
    const Vector3 position = go->GetTransform().LocalPosition(), angles = go->GetTransform().EulerAngles();
    const float values[] = {position.x, position.y, position.z, angles.x, angles.y, angles.z};
    for (std::size_t i = 0; i < _samples.size(); ++i) {
        std::vector<Sample>& samples = _samples[i];
        const auto precision = static_cast<float>(i < 3 ? precisionPos : precisionRot);
        // At precision 100, 1.234 and 1.239 both become 123 and count as equal, while 1.241
        // becomes 124. The comparison is with the last kept sample, so a slow drift is recorded
        // once it adds up.
        const auto rounded = [&](float value) { return std::trunc(value * precision); };
        // Always keep the second sample, so that a constant value has a curve too.
        if (samples.size() < 2 || rounded(samples.back().value) != rounded(values[i])) {
            samples.push_back({.time = time, .value = values[i]});
        }
    }
}

void PhyAnim2Anim::FrameData::SetPrecision(std::int32_t pp, std::int32_t pr) {
    precisionPos = pp;
    precisionRot = pr;
}

void PhyAnim2Anim::FrameData::Clear() {
    for (auto& samples : _samples) samples.clear();
}

PhyAnim2Anim::Curves PhyAnim2Anim::FrameData::GetCurve() const {
    Curves curves;
    for (std::size_t i = 0; i < _samples.size(); ++i) {
        if (_samples[i].size() < 2) continue;
        std::vector<AnimationCurve::Key> keys;
        for (const Sample& sample : _samples[i]) keys.push_back({.time = sample.time, .value = sample.value});
        curves.emplace_back(members[i], AnimationCurve(std::move(keys)));
    }
    return curves;
}

void PhyAnim2Anim::Awake() { AddBelow(GetTransform(), ""); }

void PhyAnim2Anim::AddBelow(const Transform& parent, const std::string& prefix) {
    for (int i = 0; i < parent.ChildCount(); ++i) {
        GameObject& child = parent.GetChild(i).Owner();
        // The recorder's own name is not part of the path; a grandchild becomes
        // "child/grandchild".
        const std::string path = prefix.empty() ? child.name.Str() : prefix + "/" + child.name.Str();
        if (frameData.Contains(path)) {
            // The first object keeps the path. The second isn't recorded, but its children are
            // still visited and can be added under paths that are free.
            Log::Error("存在同名路径" + path);
        } else {
            // Precision is copied here, so later changes to the two fields don't reach existing
            // entries; SetPrecision does.
            frameData.Add(path, FrameData(path, child, precisionPosition, precisionRotation));
        }
        AddBelow(child.GetTransform(), path);
    }
}

void PhyAnim2Anim::StartRecord(std::string_view staName, float length) {
    HOT_PATCH(PhyAnim2Anim, StartRecord, staName, length);
    // Only samples are cleared; the hierarchy isn't searched again, so objects added after Awake
    // are not recorded.
    for (auto& [path, data] : frameData) data.Clear();
    hasDone = false;
    runningTime = 0;
    // A new clip leaves the previous one untouched for anyone who still holds it.
    resultClip = MakeShared<AnimationClip>();
    if (targetAnimator) targetAnimator->Play(staName, 0, 0);
    animLength = length;
}

void PhyAnim2Anim::FixedUpdate() {
    if (!hasDone) InsertFrameCurveData();
}

void PhyAnim2Anim::InsertFrameCurveData() {
    // animLength counts down the time left. A length of 0.05 with a step of 0.02 gives samples at
    // 0, 0.02 and 0.04, and then it is below zero.
    if (animLength <= 0) return;
    for (auto& [path, data] : frameData) data.AddOneData(runningTime);
    const float step = Clock::Get().fixedDeltaTime;
    runningTime += step;
    animLength -= step;
}

void PhyAnim2Anim::SetPrecision(std::int32_t pp, std::int32_t pr) {
    for (auto& [path, data] : frameData) data.SetPrecision(pp, pr);
}

void PhyAnim2Anim::Save() {
    HOT_PATCH(PhyAnim2Anim, Save);
    if (!resultClip) resultClip = MakeShared<AnimationClip>();
    resultClip->name = resultAnimName;
    // Save can be called again for the same recording, so curves from an earlier call are removed
    // first.
    resultClip->ClearCurves();
    for (const auto& [path, data] : frameData) {
        for (const auto& [member, curve] : data.GetCurve()) {
            const bool isAngle = member.starts_with("localEuler");
            resultClip->SetCurve(path, &ClassIn(slotOf<Transform>), member, ForReplay(curve, isAngle));
        }
    }
    FileTool::Write(resultAnimPath.Str() + "/" + resultAnimName.Str() + ".anim", WriteObject(*resultClip));
}

}  // namespace rail
