#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/animation/animation_clip.h"
#include "engine/scene/behaviour.h"

namespace rail {

namespace engine {
class Animator;
class GameObject;
}  // namespace engine

// Records the movement of its object's descendants, driven by physics or an animator state, as an animation clip:
//
//     recorder.StartRecord("Roll", 3);   // and three seconds later
//     recorder.Save();
//
// A sample is kept only if it differs from the previous one at the configured precision.
class PhyAnim2Anim final : public engine::Behaviour {
public:
    using Curves = std::vector<std::pair<std::string_view, engine::AnimationCurve>>;  // by member name

    // One object's samples.
    class FrameData {
    public:
        FrameData(std::string path, engine::GameObject& object, std::int32_t precisionPosition,
                  std::int32_t precisionRotation);

        void AddOneData(float time);
        void SetPrecision(std::int32_t pp, std::int32_t pr);
        void Clear();
        Curves GetCurve() const;  // only for values with at least two samples

        std::string fullName;  // relative to the recorder
        Ref<engine::GameObject> go;

    private:
        struct Sample {
            float time, value;
        };
        // Local position x, y, z, then world angles x, y, z.
        std::array<std::vector<Sample>, 6> _samples;
        std::int32_t precisionPos, precisionRot;
    };

    void StartRecord(std::string_view staName, float length);
    void InsertFrameCurveData();
    void SetPrecision(std::int32_t pp, std::int32_t pr);  // applies to the objects being recorded
    // Writes the curves into the clip and saves it. Throws if the file can't be written.
    void Save();

    OrderedMap<std::string, FrameData> frameData;  // by path
    float runningTime = 0;
    bool hasDone = true;
    Shared<engine::AnimationClip> resultClip;
    Ref<engine::Animator> targetAnimator;
    String resultAnimName = "HomeCapsuleBallRoll";
    String resultAnimPath;  // a folder
    std::int32_t curSelectAnim = 0;
    float animLength = -1;
    std::int32_t precisionPosition = 100'000, precisionRotation = 100'000;

protected:
    void Awake() override;

private:
    void FixedUpdate() override;
    void AddBelow(const engine::Transform& parent, const std::string& prefix);
};

}  // namespace rail
